// Emoji that players type, out of the system's own font for them. They stand in a text as small pictures.
#pragma once
#include <map>
#include <optional>

#include "engine/screen/fonts.h"
#include "engine/screen/pictures.h"

namespace engine {

class Emoji {
 public:
  explicit Emoji(TextureAtlas& pages) : atlas_(pages) {}
  const Picture* Find(uint32_t code);  // none: it is not one, or the system has no such font

  // What joins, colours and varies emoji is not drawn: a family shows as its members.
  static bool IsModifier(uint32_t code) {
    return code == 0x200d || code == 0xfe0f || (code >= 0x1f3fb && code <= 0x1f3ff);
  }

 private:
  TextureAtlas& atlas_;
  uint32_t generation_ = 0;
  bool hasTriedFont_ = false;
  std::unique_ptr<FontFile> fontFile_;
  std::map<uint32_t, Picture> pictures_;  // that have been shown
};

}  // namespace engine
