#include "engine/run/difference.h"

#include <algorithm>

namespace engine {

namespace {

constexpr int maxPixelShift = 1;
constexpr int maxColourDifference = 16;  // in each channel, whose values are 0 to 255

uint8_t* PixelAt(const SDL_Surface& picture, int x, int y) {
  return static_cast<uint8_t*>(picture.pixels) + y * picture.pitch + x * 4;
}

// Returns whether the pixel's colour is roughly in the range of the other picture's colours around this point. The
// range includes the mixed colours of an edge that moved by a fraction of a pixel.
bool HasMatchNearby(const uint8_t* pixel, const SDL_Surface& other, int x, int y) {
  int low[3] = {255, 255, 255}, high[3] = {0, 0, 0};
  const int left = std::max(0, x - maxPixelShift), right = std::min(other.w - 1, x + maxPixelShift);
  const int top = std::max(0, y - maxPixelShift), bottom = std::min(other.h - 1, y + maxPixelShift);
  for (int otherY = top; otherY <= bottom; ++otherY) {
    for (int otherX = left; otherX <= right; ++otherX) {
      const uint8_t* neighbour = PixelAt(other, otherX, otherY);
      for (int c = 0; c < 3; ++c) {
        low[c] = std::min<int>(low[c], neighbour[c]);
        high[c] = std::max<int>(high[c], neighbour[c]);
      }
    }
  }
  for (int c = 0; c < 3; ++c) {
    if (pixel[c] < low[c] - maxColourDifference || pixel[c] > high[c] + maxColourDifference) return false;
  }
  return true;
}

}  // namespace

double ShareOfDifferentPixels(const Image& picture, const Image& expected) {
  int width = picture.Width(), height = picture.Height(), count = 0;
  if (expected.Width() != width || expected.Height() != height) return 1;
  const SDL_Surface& first = *picture.Surface();
  const SDL_Surface& second = *expected.Surface();
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      count +=
          !HasMatchNearby(PixelAt(first, x, y), second, x, y) || !HasMatchNearby(PixelAt(second, x, y), first, x, y);
    }
  }
  return static_cast<double>(count) / (width * height);
}

}  // namespace engine
