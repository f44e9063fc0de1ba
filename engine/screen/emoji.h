// Emoji in texts that players type, as small pictures from the system's emoji font.
#pragma once
#include <map>
#include <optional>

#include "engine/screen/fonts.h"
#include "engine/screen/pictures.h"

namespace engine {

class Emoji {
 public:
  explicit Emoji(TextureAtlas& atlas) : atlas_(atlas) {}
  const Picture* Find(uint32_t code);  // null: not an emoji, or the system has no emoji font

  // Whether a character only joins emoji, or changes their skin colour or style. Such characters are not drawn, so an
  // emoji of a family, which consists of several joined ones, is shown as separate people.
  static bool IsModifier(uint32_t code) {
    return code == 0x200d || code == 0xfe0f || (code >= 0x1f3fb && code <= 0x1f3ff);
  }

 private:
  TextureAtlas& atlas_;
  uint32_t atlasGeneration_ = 0;
  bool hasTriedFont_ = false;
  std::unique_ptr<FontFile> fontFile_;
  std::map<uint32_t, Picture> pictures_;  // those shown so far
};

}  // namespace engine
