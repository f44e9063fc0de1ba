#include "engine/screen/emoji.h"

#include <fstream>
#include <iterator>

#include "engine/screen/image.h"

namespace engine {

static std::unique_ptr<FontFile> OpenSystemFont() {
  for (const char* path : {"/system/fonts/NotoColorEmoji.ttf", "/usr/share/fonts/truetype/noto/NotoColorEmoji.ttf"}) {
    std::ifstream file(path, std::ios::binary);
    if (file) return std::make_unique<FontFile>(std::string(std::istreambuf_iterator(file), {}));
  }
  return nullptr;
}

const Picture* Emoji::Find(uint32_t code) {
  if (atlasGeneration_ != atlas_.Generation()) pictures_.clear();
  atlasGeneration_ = atlas_.Generation();
  auto found = pictures_.find(code);
  if (found == pictures_.end()) {
    if (!hasTriedFont_) fontFile_ = OpenSystemFont();
    hasTriedFont_ = true;
    const Image image = fontFile_ ? fontFile_->ColourGlyph(code) : Image();
    if (!image) return nullptr;
    const Image small = image.Halved();  // still larger than any text
    found = pictures_.emplace(code, Picture{}).first;
    found->second.region = atlas_.Add(small.Surface());
    found->second.size = {static_cast<float>(small.Width()), static_cast<float>(small.Height())};
  }
  return &found->second;
}

}  // namespace engine
