// Sprites by name. A picture is unpacked into the texture atlas when it is first drawn. Unpacking takes a fraction of a
// millisecond, so a new card on the table does not delay the frame.
#pragma once
#include <functional>
#include <map>

#include "engine/screen/texture_atlas.h"

namespace engine {

struct Picture {
  Vec2 size;  // design pixels
  // Width or height of the borders that keep their size when the picture is stretched, in design pixels.
  float unstretchedLeft = 0, unstretchedRight = 0, unstretchedTop = 0, unstretchedBottom = 0;
  AtlasRegion region;
  // The part of a file that contains the pixels. They are packed in blocks of whole rows. Each block begins with its
  // length.
  std::string file;
  size_t fileOffset = 0, packedBytes = 0;
  int pixelWidth = 0, pixelHeight = 0;
};

class Pictures {
 public:
  explicit Pictures(TextureAtlas& atlas) : atlas_(atlas) {}

  std::function<std::string(const std::string& file)> load;  // returns a file's bytes, or "" if it is missing

  // Adds the index of a package. "btn_bet tienlen.lz4 4096 1708 360 108 240 72 20 20 24 24" is a picture: its name,
  // file, offset and length in the file, size in pixels, size in design pixels, and borders. "btn_bet = btn-secondary"
  // adds another name for a known picture. Throws if a line is invalid.
  void AddIndex(const std::string& package, std::string_view indexText);
  // Also clears the atlas. The pictures of other packages are unpacked again when they are drawn.
  void RemoveIndex(const std::string& package);

  // Returns a picture that can be drawn until the atlas is cleared. For an unknown name, logs a warning once and
  // returns a checkerboard.
  const Picture& Get(const std::string& name);
  // Also true for an unknown name that was already passed to Get.
  bool Has(const std::string& name) const { return picturesByName_.contains(name); }

 private:
  struct PackagePicture {
    std::string package;
    std::shared_ptr<Picture> picture;  // other names in the index may share it
  };
  bool UnpackToAtlas(Picture& picture);  // false if the file is missing or damaged
  void AddToAtlas(Picture& picture);     // adds a checkerboard if the picture cannot be unpacked

  TextureAtlas& atlas_;
  uint32_t lastSeenAtlasClearId_ = 0;
  std::map<std::string, std::vector<PackagePicture>, std::less<>> picturesByName_;  // the package added last wins
  std::map<std::string, std::string> contentByFileName_;  // all files together take a few megabytes
};

}  // namespace engine
