#include "engine/screen/emoji.h"

#include <fstream>
#include <iterator>

#include "engine/screen/image.h"

namespace engine {

static std::unique_ptr<FontFile> OpenSystemEmojiFont() {
  for (const char* path : {"/system/fonts/NotoColorEmoji.ttf", "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf"}) {
    std::ifstream file(path, std::ios::binary);
    if (file) return std::make_unique<FontFile>(std::string(std::istreambuf_iterator(file), {}));
  }
  return nullptr;
}

const Picture* EmojiPictures::Find(uint32_t codePoint) {
  if (lastSeenAtlasClearId_ != atlas_.LastClearId()) picturesByCodePoint_.clear();
  lastSeenAtlasClearId_ = atlas_.LastClearId();
  auto found = picturesByCodePoint_.find(codePoint);
  if (found == picturesByCodePoint_.end()) {
    if (!hasTriedToOpenFont_) fontFile_ = OpenSystemEmojiFont();
    hasTriedToOpenFont_ = true;
    const Image image = fontFile_ ? fontFile_->ColourGlyph(codePoint) : Image();
    if (!image) return nullptr;
    const Image small = image.Halved();  // still large enough for text on a phone
    found = picturesByCodePoint_.emplace(codePoint, Picture{}).first;
    found->second.region = atlas_.Add(small.Surface());
    found->second.size = {static_cast<float>(small.Width()), static_cast<float>(small.Height())};
  }
  return &found->second;
}

}  // namespace engine
