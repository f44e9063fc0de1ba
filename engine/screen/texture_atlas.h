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

struct AtlasRegion {  // the place of a picture in a page of the atlas
  int page = -1;      // -1: not in the atlas, or nothing of it is visible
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
  AtlasRegion Add(SDL_Surface* picture);
  // The same in two steps, for pictures that come and go: reserves space, into which one picture after the other can be
  // written. The size is rounded up to a multiple of `sizeStep`, so that more pictures fit into the space later.
  AtlasRegion Reserve(int width, int height, int sizeStep = 1);
  AtlasRegion Write(const AtlasRegion& reserved, SDL_Surface* picture);
  // Writes a part of a picture, from its row `firstRow` on, for pictures that are unpacked in parts.
  void WriteRows(const AtlasRegion& reserved, int firstRow, SDL_Surface* rows);
  // Deletes the texture if the picture has one of its own. Returns false if the picture shares a page with others.
  bool DeleteTextureIfUnshared(const AtlasRegion& reserved);

  SDL_Texture* Texture(int page) const { return pages_[page].texture; }
  // For tests. Also counts deleted pages.
  size_t PageCount() const { return pages_.size(); }
  AtlasRegion WhiteRegion();  // for areas of one colour

  // Removes all pictures, but keeps a few empty textures for the next scene, because making one takes longer than a
  // frame.
  void Clear();
  void HandleLostTextures();  // removes all pictures after the phone has deleted the textures
  // Changes each time all pictures are removed. Code that keeps a region then has to add its picture again.
  uint32_t LastClearId() const { return lastClearId_; }
  uint64_t WriteCount() const { return writeCount_; }  // grows with everything that is written

 private:
  class PagePacker;
  struct Page {
    SDL_Texture* texture;
    std::unique_ptr<PagePacker> packer;  // null: the texture belongs to one large picture
    bool isTextureReusable = false;      // that picture is gone, and the next one of its size gets the texture
  };
  int NewPage(int width, int height);  // reuses the index of a deleted page, if there is one
  int ReuseOrAddSinglePicturePage(int width, int height);

  SDL_Renderer* renderer_;
  int pageSide_;
  std::vector<Page> pages_;
  AtlasRegion whiteRegion_;
  uint32_t lastClearId_ = 0;
  uint64_t writeCount_ = 0;
};

}  // namespace engine
