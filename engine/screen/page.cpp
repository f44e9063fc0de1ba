#include "engine/screen/page.h"

#include <algorithm>
#include <span>
#include <stdexcept>

namespace engine {

namespace {
// A rim keeps neighbours apart. It is clear, but has the colour of the picture's edge, or scaled and turned pictures
// get dark edges.
constexpr int rim = 1;

bool IsOwn(const Region& room) { return room.u1 - room.u0 == 1; }
}  // namespace

Pages::Pages(SDL_Renderer* renderer, int side) : renderer_(renderer), side_(side) { Clear(); }

Pages::~Pages() {
  for (auto& page : pages_) SDL_DestroyTexture(page.texture);
}

void Pages::Lose() {
  for (auto& page : pages_) SDL_DestroyTexture(page.texture);
  pages_.clear();
  Clear();
}

void Pages::Clear() {
  size_t kept = 0;
  std::erase_if(pages_, [&](Page& page) {
    if (page.texture && !page.isOwn && ++kept <= 2) {
      page = {page.texture};
      return false;
    }
    SDL_DestroyTexture(page.texture);
    return true;
  });
  static uint32_t last = 0;  // no two pages of a run share a number, whatever screen they belong to
  generation_ = ++last;
  white_ = {};
}

Region Pages::White() {
  if (white_.page >= 0) return white_;
  SDL_Surface* dot = SDL_CreateRGBSurfaceWithFormat(0, 4, 4, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_FillRect(dot, nullptr, 0xffffffff);
  white_ = Add(dot);
  SDL_FreeSurface(dot);
  white_.u0 = white_.u1 = (white_.u0 + white_.u1) / 2;  // its middle only, however large it is drawn
  white_.v0 = white_.v1 = (white_.v0 + white_.v1) / 2;
  return white_;
}

int Pages::NewPage(int width, int height) {
  SDL_Texture* texture = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (!texture) throw std::runtime_error(std::string("no texture: ") + SDL_GetError());
  SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
  SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
  auto place = std::ranges::find(pages_, nullptr, &Page::texture);
  if (place == pages_.end()) place = pages_.emplace(place);
  *place = {texture};
  return static_cast<int>(place - pages_.begin());
}

int Pages::PageFor(int width, int height) {  // one with room for it, at its x and y
  for (size_t i = 0; i < pages_.size(); ++i) {
    Page& page = pages_[i];
    if (page.x + width > side_ && page.y + page.shelf + height <= side_) {
      page.y += page.shelf;
      page.x = page.shelf = 0;
    }
    if (page.x + width <= side_ && page.y + height <= side_) return static_cast<int>(i);
  }
  return NewPage(side_, side_);  // as it is: each picture brings its rim, and nothing beyond is ever drawn
}

Region Pages::Reserve(int width, int height, int step) {
  if (width > side_ - 2 || height > side_ - 2 || width * height > side_ * side_ / 4) {
    int own = NewPage(width, height);
    pages_[own].x = pages_[own].y = side_;  // nothing else goes there
    pages_[own].isOwn = true;
    return {own, 0, 0, 1, 1, width, height};
  }
  width = (width + step - 1) / step * step;
  height = (height + step - 1) / step * step;
  int number = PageFor(width + 2 * rim, height + 2 * rim);
  Page& page = pages_[number];
  float k = 1.f / side_, left = page.x + rim, top = page.y + rim;
  page.x += width + 2 * rim;
  page.shelf = std::max(page.shelf, height + 2 * rim);
  return {number, left * k, top * k, (left + width) * k, (top + height) * k, width, height};
}

Region Pages::Write(const Region& room, SDL_Surface* picture) {
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> converted(nullptr, SDL_FreeSurface);
  if (picture->format->format != SDL_PIXELFORMAT_RGBA32) {
    converted.reset(SDL_ConvertSurfaceFormat(picture, SDL_PIXELFORMAT_RGBA32, 0));
    picture = converted.get();
  }
  ++changes_;
  SDL_Texture* texture = pages_[room.page].texture;
  if (IsOwn(room)) {
    SDL_UpdateTexture(texture, nullptr, picture->pixels, picture->pitch);
    return room;
  }
  int width = picture->w, height = picture->h;
  std::vector<uint32_t> framed(size_t(width + 2 * rim) * (height + 2 * rim));
  const uint32_t colourOnly = SDL_SwapLE32(0x00ffffff);
  for (int y = 0; y < height + 2 * rim; ++y) {
    const int fromY = std::clamp(y - rim, 0, height - 1);
    const auto* from = reinterpret_cast<uint32_t*>(static_cast<char*>(picture->pixels) + fromY * picture->pitch);
    const std::span row(&framed[size_t(y) * (width + 2 * rim)], width + 2 * rim);
    std::copy_n(from, width, row.begin() + rim);
    row.front() = from[0] & colourOnly;
    row.back() = from[width - 1] & colourOnly;
    if (fromY == y - rim) continue;
    for (uint32_t& pixel : row) pixel &= colourOnly;
  }
  SDL_Rect whole{static_cast<int>(std::lround(room.u0 * side_)) - rim,
                 static_cast<int>(std::lround(room.v0 * side_)) - rim, width + 2 * rim, height + 2 * rim};
  SDL_UpdateTexture(texture, &whole, framed.data(), whole.w * 4);
  float k = 1.f / side_;
  return {room.page, room.u0, room.v0, room.u0 + width * k, room.v0 + height * k, width, height};
}

Region Pages::Add(SDL_Surface* picture) { return Write(Reserve(picture->w, picture->h), picture); }

bool Pages::Drop(const Region& room) {
  if (!IsOwn(room)) return false;
  Page& page = pages_[room.page];
  SDL_DestroyTexture(page.texture);
  page.texture = nullptr;
  return true;
}

}  // namespace engine
