// Pages: large textures that hold sprites, letters and small photos side by side, so that a whole screen is one call.
#pragma once
#include <SDL_render.h>

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

struct Region {   // where something lies in a page
  int page = -1;  // none: not there, or nothing to be seen
  float u0 = 0, v0 = 0, u1 = 0, v1 = 0;
  int width = 0, height = 0;  // real pixels
};

class TextureAtlas {
 public:
  static constexpr int defaultPageSide = 1664;  // pixels: two of them hold all that a table shows
  explicit TextureAtlas(SDL_Renderer* renderer, int side);
  ~TextureAtlas();

  // Into the first page that has room for it, or a new one. What is larger than a quarter page gets a texture of its
  // own.
  Region Add(SDL_Surface* picture);
  // The same in two steps, for what comes and goes: room, and pictures that are written into it one after the other.
  // With a step there are few sizes, and more fit again.
  Region Reserve(int width, int height, int step = 1);
  Region Write(const Region& room, SDL_Surface* picture);
  void WriteRows(const Region& room, int from, SDL_Surface* rows);  // of a picture that comes piece by piece
  bool FreeOwnTexture(const Region& room);  // gives a texture of its own back; false when the room lies among others

  SDL_Texture* Texture(int page) const { return pages_[page].texture; }
  size_t Count() const { return pages_.size(); }
  Region WhiteRegion();  // for plain areas

  // Everything goes. Whoever keeps a region compares the generation, and adds its picture again.
  void Clear();  // no longer wanted; what the next scene needs as well stays, since making it takes longer than a frame
  void Lose();   // the phone has lost its textures
  uint32_t Generation() const { return generation_; }
  uint64_t WriteCount() const { return writeCount_; }  // grows with each picture that is written

 private:
  class Room;
  struct Page {
    SDL_Texture* texture;
    std::unique_ptr<Room> packer;  // none: it is one large picture's own
    bool isFree = false;           // and waits for the next one
  };
  int NewPage(int width, int height);  // in a place that was given back, if there is one
  int GetSinglePicturePage(int width, int height);

  SDL_Renderer* renderer_;
  int pageSide_;
  std::vector<Page> pages_;
  Region whiteRegion_;
  uint32_t generation_ = 0;
  uint64_t writeCount_ = 0;
};

}  // namespace engine
