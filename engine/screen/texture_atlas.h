// Packs sprites, glyphs and small photos into large textures, the pages, so that a screen needs only a few draw calls.
#pragma once
#include <SDL_render.h>

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Region {   // the place of a picture in a page of the atlas
  int page = -1;  // -1: not in the atlas, or nothing of it is visible
  float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
  int width = 0, height = 0;  // real pixels
};

class TextureAtlas {
 public:
  static constexpr int defaultPageSide = 1664;  // pixels; two pages hold everything that a table shows
  explicit TextureAtlas(SDL_Renderer* renderer, int side);
  ~TextureAtlas();

  // Adds a picture to the first page with enough space, or to a new page. A picture larger than a quarter of a page
  // gets a texture of its own.
  Region Add(SDL_Surface* picture);
  // The same in two steps, for pictures that come and go: reserves space, into which one picture after the other can be
  // written. The size is rounded up to a multiple of `sizeStep`, so that more pictures fit into the space later.
  Region Reserve(int width, int height, int sizeStep = 1);
  Region Write(const Region& reserved, SDL_Surface* picture);
  void WriteRows(const Region& reserved, int firstRow, SDL_Surface* rows);  // for pictures that are unpacked in parts
  bool FreeOwnTexture(const Region& reserved);  // deletes a picture's own texture; false if it is in a page with others

  SDL_Texture* Texture(int page) const { return pages_[page].texture; }
  size_t PageCount() const { return pages_.size(); }
  Region WhiteRegion();  // for areas of one colour

  // Removes all pictures, but keeps a few empty textures for the next scene, because making one takes longer than a
  // frame.
  void Clear();
  void HandleLostTextures();  // removes all pictures after the phone has deleted the textures
  // Changes each time all pictures are removed. Code that keeps a region then has to add its picture again.
  uint32_t Generation() const { return generation_; }
  uint64_t WriteCount() const { return writeCount_; }  // grows with everything that is written

 private:
  class PagePacker;
  struct Page {
    SDL_Texture* texture;
    std::unique_ptr<PagePacker> packer;  // null: the texture belongs to one large picture
    bool isFree = false;                 // that picture is gone, and the next one of its size gets the texture
  };
  int NewPage(int width, int height);  // reuses the index of a deleted page, if there is one
  int GetSinglePicturePage(int width, int height);

  SDL_Renderer* renderer_;
  int pageSide_;
  std::vector<Page> pages_;
  Region whiteRegion_;
  uint32_t generation_ = 0;
  uint64_t writeCount_ = 0;
};

}  // namespace engine
