// A picture in memory. Reads PNG and JPEG, scales, crops and writes PNG.
#pragma once
#include <SDL_surface.h>

#include <memory>
#include <string>
#include <string_view>

#include "engine/stage/math.h"

namespace engine {

struct Pixel {  // its members are in the order of the bytes in memory
  uint8_t r, g, b, a;
  Pixel(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) {}
  Pixel(Colour c) : Pixel(c.r, c.g, c.b, c.a) {}
  operator Colour() const { return {r, g, b, a}; }
  bool operator==(const Pixel& p) const { return Colour(*this) == Colour(p); }
  bool operator==(const Colour& c) const { return Colour(*this) == c; }
};

class Image {  // copies share their pixels, so a change to one changes all
 public:
  Image() = default;
  Image(int width, int height);  // transparent
  // Returns an empty image if the bytes are not a valid PNG or JPEG, or if the picture has more than `maxPixels`,
  // because decoding it could use up the memory. The default limit allows a phone's photo, which needs 64 MB. Photos
  // are turned upright.
  static Image Decode(std::string_view bytes, int maxPixels = 4096 * 4096);
  std::string EncodePng() const;

  explicit operator bool() const { return surface_ != nullptr; }
  bool operator==(const Image&) const = default;  // whether both are copies of one image; does not compare pixels
  int Width() const { return surface_ ? surface_->w : 0; }
  int Height() const { return surface_ ? surface_->h : 0; }
  Pixel& At(int x, int y) const;                           // the upper left corner is at 0, 0
  SDL_Surface* Surface() const { return surface_.get(); }  // RGBA32

  Image Scaled(int width, int height) const;  // stretched to this size; averages pixels if it shrinks
  // Many times faster than Scaled. Drops an odd last row or column, unless it is the only one.
  Image Halved() const;
  Image Crop(int x, int y, int width, int height) const;  // pixels outside the picture are transparent

 private:
  Image ApplyOrientation(int exifOrientation) const;
  explicit Image(SDL_Surface* surface) : surface_(surface, SDL_FreeSurface) {}
  std::shared_ptr<SDL_Surface> surface_;
};

}  // namespace engine
