#include "engine/screen/texture_atlas.h"

#include <algorithm>
#include <optional>
#include <span>
#include <stdexcept>

#define STB_RECT_PACK_IMPLEMENTATION
#define STBRP_STATIC
#include <stb/stb_rect_pack.h>

namespace engine {

namespace {
// A border separates pictures. Its pixels have the colour of the picture's edge, with alpha 0. Otherwise, scaled and
// rotated pictures would get dark edges.
constexpr int borderPixels = 1;

bool IsWholeTexture(const AtlasRegion& region) { return region.u1 - region.u0 == 1; }
}  // namespace

class TextureAtlas::PagePacker {  // the free space of a page
 public:
  explicit PagePacker(int side) : nodes_(side) { stbrp_init_target(&context_, side, side, nodes_.data(), side); }
  PagePacker(const PagePacker&) = delete;

  std::optional<SDL_Point> Pack(int width, int height) {
    stbrp_rect place{};
    place.w = width;
    place.h = height;
    if (!stbrp_pack_rects(&context_, &place, 1)) return {};
    return SDL_Point{place.x, place.y};
  }

 private:
  std::vector<stbrp_node> nodes_;
  stbrp_context context_;
};

TextureAtlas::TextureAtlas(SDL_Renderer* renderer, int pageSide) : renderer_(renderer), pageSide_(pageSide) { Clear(); }

TextureAtlas::~TextureAtlas() {
  for (auto& page : pages_) SDL_DestroyTexture(page.texture);
}

void TextureAtlas::DiscardLostTextures() {
  for (auto& page : pages_) SDL_DestroyTexture(page.texture);
  pages_.clear();
  Clear();
}

void TextureAtlas::Clear() {
  // Enough for a table and its large background picture.
  int sharedPagesToKeep = 2, singlePicturePagesToKeep = 1;
  std::erase_if(pages_, [&](Page& page) {
    const bool isShared = page.packer != nullptr;
    int& countToKeep = isShared ? sharedPagesToKeep : singlePicturePagesToKeep;
    if (!page.texture || countToKeep == 0) {
      SDL_DestroyTexture(page.texture);
      return true;
    }
    --countToKeep;
    if (isShared) {
      page.packer = std::make_unique<PagePacker>(pageSide_);
    } else {
      page.isTextureReusable = true;
    }
    return false;
  });
  static uint32_t lastUsedId = 0;  // shared by all atlases, so that no number is used twice
  lastClearId_ = ++lastUsedId;
  whiteRegion_ = {};
}

AtlasRegion TextureAtlas::WhiteRegion() {
  if (whiteRegion_.page >= 0) return whiteRegion_;
  SDL_Surface* dot = SDL_CreateRGBSurfaceWithFormat(0, 4, 4, 32, SDL_PIXELFORMAT_RGBA32);
  SDL_FillRect(dot, nullptr, 0xffffffff);
  whiteRegion_ = Add(dot);
  SDL_FreeSurface(dot);
  // Only the centre is used, so that the border is not visible in a large area.
  whiteRegion_.u0 = whiteRegion_.u1 = (whiteRegion_.u0 + whiteRegion_.u1) / 2;
  whiteRegion_.v0 = whiteRegion_.v1 = (whiteRegion_.v0 + whiteRegion_.v1) / 2;
  return whiteRegion_;
}

// The new texture is not cleared, because each picture fills the whole texture or also writes its own border.
int TextureAtlas::NewPage(int width, int height) {
  SDL_Texture* texture = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
  if (!texture) throw std::runtime_error(std::string("no texture: ") + SDL_GetError());
  SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
  SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
  auto place = std::ranges::find(pages_, nullptr, &Page::texture);
  if (place == pages_.end()) place = pages_.emplace(place);
  *place = Page{.texture = texture, .packer = nullptr};
  return static_cast<int>(place - pages_.begin());
}

int TextureAtlas::NewSinglePicturePage(int width, int height) {
  auto fits = [&](const Page& page) {
    int oldWidth = 0, oldHeight = 0;
    if (page.isTextureReusable) SDL_QueryTexture(page.texture, nullptr, nullptr, &oldWidth, &oldHeight);
    return page.isTextureReusable && oldWidth == width && oldHeight == height;
  };
  const auto old = std::ranges::find_if(pages_, fits);
  if (old == pages_.end()) return NewPage(width, height);
  old->isTextureReusable = false;
  return static_cast<int>(old - pages_.begin());
}

AtlasRegion TextureAtlas::Reserve(int width, int height, int sizeStep) {
  const int roundedWidth = (width + sizeStep - 1) / sizeStep * sizeStep;
  const int roundedHeight = (height + sizeStep - 1) / sizeStep * sizeStep;
  const bool fitsOnPage = std::max(roundedWidth, roundedHeight) + 2 * borderPixels <= pageSide_;
  if (!fitsOnPage || width * height > pageSide_ * pageSide_ / 4) {
    return {.page = NewSinglePicturePage(width, height), .u1 = 1, .v1 = 1, .width = width, .height = height};
  }
  const float pageSharePerPixel = 1.f / pageSide_;
  for (int page = 0;; ++page) {
    if (page == static_cast<int>(pages_.size())) {
      page = NewPage(pageSide_, pageSide_);  // can be the index of a deleted page
      pages_[page].packer = std::make_unique<PagePacker>(pageSide_);
    }
    if (!pages_[page].packer) continue;
    if (auto place = pages_[page].packer->Pack(roundedWidth + 2 * borderPixels, roundedHeight + 2 * borderPixels)) {
      const int left = place->x + borderPixels, top = place->y + borderPixels;
      return {.page = page,
              .u0 = left * pageSharePerPixel,
              .v0 = top * pageSharePerPixel,
              .u1 = (left + roundedWidth) * pageSharePerPixel,
              .v1 = (top + roundedHeight) * pageSharePerPixel,
              .width = roundedWidth,
              .height = roundedHeight};
    }
  }
}

AtlasRegion TextureAtlas::Write(const AtlasRegion& reserved, SDL_Surface* picture) {
  AtlasRegion filled = reserved;
  filled.width = picture->w;
  filled.height = picture->h;
  if (!IsWholeTexture(reserved)) {
    filled.u1 = reserved.u0 + picture->w / static_cast<float>(pageSide_);
    filled.v1 = reserved.v0 + picture->h / static_cast<float>(pageSide_);
  }
  WriteRows(filled, 0, picture);
  return filled;
}

void TextureAtlas::WriteRows(const AtlasRegion& reserved, int firstRow, SDL_Surface* rows) {
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> converted(nullptr, SDL_FreeSurface);
  if (rows->format->format != SDL_PIXELFORMAT_RGBA32) {
    converted.reset(SDL_ConvertSurfaceFormat(rows, SDL_PIXELFORMAT_RGBA32, 0));
    rows = converted.get();
  }
  ++writeCount_;
  SDL_Texture* texture = pages_[reserved.page].texture;
  const int width = rows->w, height = rows->h;
  if (IsWholeTexture(reserved)) {
    const SDL_Rect rect{0, firstRow, width, height};
    SDL_UpdateTexture(texture, &rect, rows->pixels, rows->pitch);
    return;
  }
  const int borderAbove = firstRow == 0 ? borderPixels : 0;
  const int borderBelow = firstRow + height == reserved.height ? borderPixels : 0;
  const int heightWithBorder = borderAbove + height + borderBelow;
  std::vector<uint32_t> pixelsWithBorder(size_t(width + 2 * borderPixels) * heightWithBorder);
  const uint32_t colourOnly = SDL_SwapLE32(0x00ffffff);
  for (int y = 0; y < heightWithBorder; ++y) {
    const int fromY = std::clamp(y - borderAbove, 0, height - 1);
    const auto* pixels = reinterpret_cast<uint32_t*>(static_cast<char*>(rows->pixels) + fromY * rows->pitch);
    const std::span row(&pixelsWithBorder[size_t(y) * (width + 2 * borderPixels)], width + 2 * borderPixels);
    std::copy_n(pixels, width, row.begin() + borderPixels);
    row.front() = pixels[0] & colourOnly;
    row.back() = pixels[width - 1] & colourOnly;
    const bool isBorderRow = y < borderAbove || y >= borderAbove + height;
    if (!isBorderRow) continue;
    for (uint32_t& pixel : row) pixel &= colourOnly;
  }
  const SDL_Rect rect{static_cast<int>(std::lround(reserved.u0 * pageSide_)) - borderPixels,
                      static_cast<int>(std::lround(reserved.v0 * pageSide_)) + firstRow - borderAbove,
                      width + 2 * borderPixels, heightWithBorder};
  SDL_UpdateTexture(texture, &rect, pixelsWithBorder.data(), rect.w * 4);
}

AtlasRegion TextureAtlas::Add(SDL_Surface* picture) { return Write(Reserve(picture->w, picture->h), picture); }

bool TextureAtlas::TryDeleteTexture(const AtlasRegion& reserved) {
  if (!IsWholeTexture(reserved)) return false;
  Page& page = pages_[reserved.page];
  SDL_DestroyTexture(page.texture);
  page.texture = nullptr;
  return true;
}

}  // namespace engine
