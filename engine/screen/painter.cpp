#include "engine/screen/painter.h"

#include <cstring>

#include "engine/screen/raster.h"

namespace engine {

void Painter::BeginFrame() {
  frameVertexCount_ = 0;
  batches.clear();
  blurredBatchCount_ = 0;
  clip_ = {};
}

SDL_Vertex* Painter::AllocateQuads(SDL_Texture* texture, int quadCount) {
  size_t needed = frameVertexCount_ + size_t(quadCount) * 4;
  constexpr size_t spareVertices = 4096;
  if (needed > vertices_.size()) vertices_.resize(std::max(vertices_.size() * 2, needed + spareVertices));
  const bool hasSharpBatch = batches.size() > blurredBatchCount_;  // blurred batches get no more quads
  bool fitsLastBatch =
      hasSharpBatch && batches.back().texture == texture && SDL_RectEquals(&batches.back().clip, &clip_);
  if (!fitsLastBatch) batches.push_back({texture, clip_, static_cast<int>(frameVertexCount_ / 4), 0});
  batches.back().quadCount += quadCount;
  SDL_Vertex* first = &vertices_[frameVertexCount_];
  frameVertexCount_ = needed;
  return first;
}

void Painter::AddQuad(const Matrix& transform, float left, float bottom, float right, float top,
                      const AtlasRegion& region, Colour colour) {
  WriteQuad(AllocateAtlasQuads(region.page, /*quadCount=*/1), transform, left, bottom, right, top, region.u0, region.v0,
            region.u1, region.v1, colour, colour);
}

void Painter::WriteQuad(SDL_Vertex* out, const Matrix& transform, float left, float bottom, float right, float top,
                        float u0, float v0, float u1, float v1, const Colour& upper, const Colour& lower) {
  float width = right - left, height = bottom - top;     // height is negative, since y goes up
  Vec2 a = transform * Vec2{left, top}, b, c, d;         // the corners, clockwise from the upper left
  if (transform.xAxisY == 0 && transform.yAxisX == 0) {  // not rotated, like most widgets
    c = {a.x + transform.xAxisX * width, a.y + transform.yAxisY * height};
    b = {c.x, a.y};
    d = {a.x, c.y};
  } else {
    Vec2 across{transform.xAxisX * width, transform.xAxisY * width};
    Vec2 down{transform.yAxisX * height, transform.yAxisY * height};
    b = a + across;
    c = b + down;
    d = a + down;
  }
  SDL_Color upperColour{upper.r, upper.g, upper.b, upper.a}, lowerColour{lower.r, lower.g, lower.b, lower.a};
  out[0] = {{a.x, a.y}, upperColour, {u0, v0}};
  out[1] = {{b.x, b.y}, upperColour, {u1, v0}};
  out[2] = {{c.x, c.y}, lowerColour, {u1, v1}};
  out[3] = {{d.x, d.y}, lowerColour, {u0, v1}};
}

void Painter::BlurAddedQuads() { blurredBatchCount_ = batches.size(); }

bool Painter::DrawIfChanged() {
  // Whether the first batches equal those of the last list. Quads are stored in the order of their batches.
  auto areFirstBatchesSame = [&](size_t count) {
    if (lastBatches_.size() < count || !std::equal(batches.begin(), batches.begin() + count, lastBatches_.begin()))
      return false;
    size_t quads = count ? batches[count - 1].firstQuad + batches[count - 1].quadCount : 0;
    return !quads || !std::memcmp(lastVertices_.data(), vertices_.data(), quads * 4 * sizeof(SDL_Vertex));
  };
  const bool mustRedraw = isRedrawForced_ || lastAtlasWriteCount_ != atlas.WriteCount();
  isRedrawForced_ = false;
  lastAtlasWriteCount_ = atlas.WriteCount();
  const bool canReuseLast = !mustRedraw && lastBlurredBatchCount_ == blurredBatchCount_;
  if (canReuseLast && lastBatches_.size() == batches.size() && areFirstBatchesSame(batches.size())) return false;
  if (SDL_RenderGetWindow(renderer)) DrawToWindow(canReuseLast && areFirstBatchesSame(blurredBatchCount_));
  lastVertices_.assign(vertices_.begin(), vertices_.begin() + frameVertexCount_);
  lastBatches_ = batches;
  lastBlurredBatchCount_ = blurredBatchCount_;
  return true;
}

void Painter::DrawToWindow(bool canReuseBlurred) {
  int maxQuads = 0;
  for (auto& batch : batches) maxQuads = std::max(maxQuads, batch.quadCount);
  for (int quad = static_cast<int>(indices_.size() / 6); quad < maxQuads; ++quad) {
    for (int corner : {0, 1, 2, 0, 2, 3}) indices_.push_back(quad * 4 + corner);
  }
  if (blurredBatchCount_ && !canReuseBlurred) RenderToBlurTexture();
  if (!blurredBatchCount_) DestroyBlurTextures();
  SDL_RenderClear(renderer);
  if (blurredBatchCount_) SDL_RenderCopy(renderer, blurTextures_[0], nullptr, nullptr);
  RenderBatches(blurredBatchCount_, batches.size());
}

void Painter::RenderBatches(size_t firstBatch, size_t endBatch) {
  for (size_t i = firstBatch; i < endBatch; ++i) {
    const QuadBatch& batch = batches[i];
    SDL_RenderSetClipRect(renderer, batch.clip.w ? &batch.clip : nullptr);
    SDL_SetTextureBlendMode(batch.texture, SDL_BLENDMODE_BLEND);
    SDL_RenderGeometry(renderer, batch.texture, &vertices_[batch.firstQuad * 4], batch.quadCount * 4, indices_.data(),
                       batch.quadCount * 6);
  }
  SDL_RenderSetClipRect(renderer, nullptr);  // otherwise later copies to this render target would be clipped
}

// Draws the batches at half the size, halves the picture twice more, and enlarges it again in the same steps. This
// looks softer than a single step.
void Painter::RenderToBlurTexture() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer, &width, &height);
  for (SDL_Texture*& blurTexture : blurTextures_) {
    width = (width + 1) / 2;
    height = (height + 1) / 2;
    int oldWidth = 0, oldHeight = 0;
    if (blurTexture) SDL_QueryTexture(blurTexture, nullptr, nullptr, &oldWidth, &oldHeight);
    if (oldWidth == width && oldHeight == height) continue;
    if (blurTexture) SDL_DestroyTexture(blurTexture);
    blurTexture = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
    SDL_SetTextureScaleMode(blurTexture, SDL_ScaleModeLinear);
    SDL_SetTextureBlendMode(blurTexture, SDL_BLENDMODE_NONE);
  }
  SDL_SetRenderTarget(renderer, blurTextures_[0]);
  SDL_RenderSetScale(renderer, 0.5f, 0.5f);
  SDL_RenderClear(renderer);
  RenderBatches(0, blurredBatchCount_);
  SDL_RenderSetScale(renderer, 1, 1);
  for (auto [from, to] : {std::pair(0, 1), {1, 2}, {2, 1}, {1, 0}}) {
    SDL_SetRenderTarget(renderer, blurTextures_[to]);
    SDL_RenderCopy(renderer, blurTextures_[from], nullptr, nullptr);
  }
  SDL_SetRenderTarget(renderer, nullptr);
}

void Painter::DestroyBlurTextures() {
  for (SDL_Texture*& blurTexture : blurTextures_) {
    if (blurTexture) SDL_DestroyTexture(blurTexture);
    blurTexture = nullptr;
  }
}

void Painter::DiscardLostTextures() {
  atlas.DiscardLostTextures();
  DestroyBlurTextures();
  ForceRedraw();
}

void Painter::RasteriseLastFrame(SDL_Surface& into) const {
  std::span all = lastBatches_;
  Rasterise(renderer, lastVertices_, all.first(lastBlurredBatchCount_), into);
  if (lastBlurredBatchCount_) Blur(into);
  Rasterise(renderer, lastVertices_, all.subspan(lastBlurredBatchCount_), into);
}

}  // namespace engine
