// Emoji in texts that players type, as small pictures from the system's emoji font.
#pragma once
#include <map>
#include <optional>

#include "engine/screen/fonts.h"
#include "engine/screen/pictures.h"

namespace engine {

class EmojiPictures {
 public:
  explicit EmojiPictures(TextureAtlas& atlas) : atlas_(atlas) {}
  // Returns a picture that exists until the atlas is cleared. Returns null if the character is not an emoji, or if the
  // system has no emoji font.
  const Picture* Find(uint32_t codePoint);

  // Whether a character only joins emoji, or changes their skin colour or style. Such characters are not drawn, so a
  // family, which is several joined emoji, is shown as separate people.
  static bool IsJoinerOrModifier(uint32_t codePoint) {
    constexpr uint32_t joiner = 0x200d, emojiStyle = 0xfe0f, firstSkinColour = 0x1f3fb, lastSkinColour = 0x1f3ff;
    return codePoint == joiner || codePoint == emojiStyle ||
           (codePoint >= firstSkinColour && codePoint <= lastSkinColour);
  }

 private:
  TextureAtlas& atlas_;
  uint32_t lastSeenAtlasClearId_ = 0;
  bool hasTriedToOpenFont_ = false;
  std::unique_ptr<FontFile> fontFile_;
  std::map<uint32_t, Picture> picturesByCodePoint_;
};

}  // namespace engine
