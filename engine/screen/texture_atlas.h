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

struct AtlasRegion {                     // where a picture is in the atlas
  int page = -1;                         // -1 if the picture is not in the atlas
  float u0 = 0, v0 = 0, u1 = 0, v1 = 0;  // left, top, right and bottom edge, as fractions of the texture's size
  int width = 0, height = 0;             // pixels of the texture
};

class TextureAtlas {
 public:
  static constexpr int defaultPageSide = 1664;  // pixels; two pages hold everything that a table shows
  explicit TextureAtlas(SDL_Renderer* renderer, int pageSide);
  ~TextureAtlas();

  // Adds a picture to the first page with enough space, or to a new page. A picture larger than a quarter of a page
  // gets a texture of its own.
  AtlasRegion Add(SDL_Surface* picture);
  // Reserves space that Write can fill with one picture after the other. The size is rounded up to a multiple of
  // `sizeStep`, so that more pictures fit into the space later.
  AtlasRegion Reserve(int width, int height, int sizeStep = 1);
  // Returns the part that the picture fills. If the space is a texture of its own, the picture must fill all of it.
  AtlasRegion Write(const AtlasRegion& reserved, SDL_Surface* picture);
  // Writes some rows of a picture that is decoded in parts. `firstRow` is the picture's row where they begin.
  void WriteRows(const AtlasRegion& reserved, int firstRow, SDL_Surface* rows);
  // Deletes the picture's texture. Returns false if other pictures share it.
  bool TryDeleteTexture(const AtlasRegion& reserved);

  SDL_Texture* Texture(int page) const { return pages_[page].texture; }
  // For tests. Also counts deleted pages.
  size_t PageCount() const { return pages_.size(); }
  AtlasRegion WhiteRegion();  // for areas of one colour

  // Removes all pictures. Keeps a few empty textures for the next scene, because creating one takes longer than a
  // frame.
  void Clear();
  void DiscardLostTextures();  // removes all pictures; call it after the phone deleted the textures
  // Changes when all pictures are removed. Code that keeps a region must then add its picture again.
  uint32_t LastClearId() const { return lastClearId_; }
  uint64_t WriteCount() const { return writeCount_; }

 private:
  class PagePacker;
  struct Page {
    SDL_Texture* texture;
    std::unique_ptr<PagePacker> packer;  // null if the texture belongs to one large picture
    bool isTextureReusable = false;      // the large picture is gone; the next picture of its size gets the texture
  };
  int NewPage(int width, int height);               // without a packer; may reuse the index of a deleted page
  int NewSinglePicturePage(int width, int height);  // reuses a texture of this size, if one is free

  SDL_Renderer* renderer_;
  int pageSide_;
  std::vector<Page> pages_;
  AtlasRegion whiteRegion_;  // not in the atlas until WhiteRegion is called
  uint32_t lastClearId_ = 0;
  uint64_t writeCount_ = 0;
};

}  // namespace engine
