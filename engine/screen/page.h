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

class Pages {
 public:
  explicit Pages(SDL_Renderer* renderer, int side = 2048);
  ~Pages();

  // Shelf by shelf into the last page; a new page when it is full. What is larger than a quarter page gets a texture of
  // its own.
  Region Add(SDL_Surface* picture);
  // The same in two steps, for what comes and goes: room, and pictures that are written into it one after the other.
  // With a step there are few sizes, and more fit again.
  Region Reserve(int width, int height, int step = 1);
  Region Write(const Region& room, SDL_Surface* picture);
  bool Drop(const Region& room);  // gives a texture of its own back; false when the room lies among others

  SDL_Texture* Texture(int page) const { return pages_[page].texture; }
  size_t Count() const { return pages_.size(); }
  Region White();  // for plain areas

  // Everything goes. Whoever keeps a region compares the generation, and adds its picture again.
  void Clear();  // no longer wanted; two pages stay for what comes next, since making one takes longer than a frame
  void Lose();   // the phone has lost its textures
  uint32_t Generation() const { return generation_; }
  uint64_t Changes() const { return changes_; }  // grows with each picture that is written

 private:
  struct Page {
    SDL_Texture* texture;
    int x = 0, y = 0, shelf = 0;  // where the next picture goes; height of the present shelf
    bool isOwn = false;           // of one large picture
  };
  int NewPage(int width, int height);  // in a place that was given back, if there is one
  int PageFor(int width, int height);

  SDL_Renderer* renderer_;
  int side_;
  std::vector<Page> pages_;
  Region white_;
  uint32_t generation_ = 0;
  uint64_t changes_ = 0;
};

}  // namespace engine
