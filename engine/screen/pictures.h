// Sprites by name. A picture is unpacked and put into a page when it is first drawn, which takes a fraction of a
// millisecond: a table that shows a new card does not halt.
#pragma once
#include <functional>
#include <map>

#include "engine/screen/texture_atlas.h"

namespace engine {

struct Picture {
  Vec2 size;                                       // design pixels
  float left = 0, right = 0, top = 0, bottom = 0;  // borders that are never stretched, in design pixels
  Region region;
  // where it comes from: a part of a file, and how many pixels that holds. It is packed in blocks of whole rows, each
  // after its length.
  std::string file;
  size_t fileOffset = 0, packedBytes = 0;
  int width = 0, height = 0;
};

class Pictures {
 public:
  explicit Pictures(TextureAtlas& pages) : atlas_(pages) {}

  std::function<std::string(const std::string& file)> load;

  // The index of a package: "btn_bet tienlen.lz4 4096 1708 360 108 240 72 20 20 24 24" is name, file, place and length
  // there, pixels, size and borders; "btn_bet = btn-secondary" is another name for a picture that is known already.
  void AddIndex(const std::string& package, std::string_view text);
  void RemoveIndex(const std::string& package);

  // Ready to be drawn, for as long as the pages keep their generation. An unknown name is logged once and gives a
  // checkerboard.
  const Picture& Get(const std::string& name);
  bool Has(const std::string& name) const { return picturesByName_.contains(name); }

 private:
  struct PackagePicture {
    std::string package;
    std::shared_ptr<Picture> picture;
  };
  bool Unpack(Picture& picture);
  void AddToAtlas(Picture& picture);

  TextureAtlas& atlas_;
  uint32_t generation_ = 0;
  std::map<std::string, std::vector<PackagePicture>, std::less<>> picturesByName_;  // the last one mounted holds
  std::map<std::string, std::string> packedFiles_;  // as they were packed: all of them take a few megabytes
  Picture placeholder_;
};

}  // namespace engine
