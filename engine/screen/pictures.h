// Sprites by name. A picture is unpacked into the texture atlas when it is first drawn. That takes a fraction of a
// millisecond, so a new card on the table does not delay the frame.
#pragma once
#include <functional>
#include <map>

#include "engine/screen/texture_atlas.h"

namespace engine {

struct Picture {
  Vec2 size;  // design pixels
  // Borders that are never stretched, in design pixels.
  float borderLeft = 0, borderRight = 0, borderTop = 0, borderBottom = 0;
  Region region;
  // The part of a file that contains the picture, and its size there. The pixels are packed in blocks of whole rows.
  // Each block begins with its length.
  std::string file;
  size_t fileOffset = 0, packedBytes = 0;
  int pixelWidth = 0, pixelHeight = 0;
};

class Pictures {
 public:
  explicit Pictures(TextureAtlas& atlas) : atlas_(atlas) {}

  std::function<std::string(const std::string& file)> load;  // returns a file's bytes

  // Adds the index of a package. "btn_bet tienlen.lz4 4096 1708 360 108 240 72 20 20 24 24" is a picture: its name,
  // file, offset and length in the file, size in pixels, size in design pixels, and borders. "btn_bet = btn-secondary"
  // gives a picture that is already known another name.
  void AddIndex(const std::string& package, std::string_view text);
  void RemoveIndexAndClearAtlas(const std::string& package);  // other pictures are added again when drawn

  // Returns a picture that can be drawn until the atlas has another generation. An unknown name is logged once and
  // gives a checkerboard.
  const Picture& Get(const std::string& name);
  // Also true for an unknown name that was already passed to Get.
  bool Has(const std::string& name) const { return picturesByName_.contains(name); }

 private:
  struct PackagePicture {
    std::string package;
    std::shared_ptr<Picture> picture;
  };
  bool Unpack(Picture& picture);
  void AddToAtlas(Picture& picture);

  TextureAtlas& atlas_;
  uint32_t atlasGeneration_ = 0;
  std::map<std::string, std::vector<PackagePicture>, std::less<>> picturesByName_;  // the package added last wins
  std::map<std::string, std::string> packedFiles_;  // bytes by file name; all files take a few megabytes
  Picture placeholder_;
};

}  // namespace engine
