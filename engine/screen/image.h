// Pictures in memory: read from PNG or JPEG, scaled, cut, written as PNG. Copies share their pixels.
#pragma once
#include <SDL_surface.h>

#include <memory>
#include <string>
#include <string_view>

#include "engine/stage/math.h"

namespace engine {

struct Pixel {  // as it lies in memory
  uint8_t r, g, b, a;
  Pixel(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) {}
  Pixel(Colour c) : Pixel(c.r, c.g, c.b, c.a) {}
  operator Colour() const { return {r, g, b, a}; }
  bool operator==(const Pixel& p) const { return Colour(*this) == Colour(p); }
  bool operator==(const Colour& c) const { return Colour(*this) == c; }
};

class Image {
 public:
  Image() = default;
  Image(int width, int height);  // clear
  // None when the bytes are neither PNG nor JPEG, or broken. What claims more pixels is not even begun: it would take
  // the memory. The usual limit lets a phone's photo through, 64 MB while it is read.
  static Image Decode(std::string_view bytes, int maxPixels = 4096 * 4096);
  std::string EncodePng() const;

  explicit operator bool() const { return surface_ != nullptr; }
  bool operator==(const Image&) const = default;  // the same pixels, not equal ones
  int Width() const { return surface_ ? surface_->w : 0; }
  int Height() const { return surface_ ? surface_->h : 0; }
  Pixel& At(int x, int y) const;                           // from the upper left corner
  SDL_Surface* Surface() const { return surface_.get(); }  // RGBA32

  Image Scaled(int width, int height) const;              // stretched, bilinear
  Image Halved() const;                                   // many times faster than Scaled; an odd last row is left out
  Image Crop(int x, int y, int width, int height) const;  // what lies outside is clear

 private:
  Image ApplyOrientation(int turn) const;
  explicit Image(SDL_Surface* surface) : surface_(surface, SDL_FreeSurface) {}
  std::shared_ptr<SDL_Surface> surface_;
};

}  // namespace engine
