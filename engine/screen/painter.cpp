#include "engine/screen/painter.h"

#include <cstring>

#include "engine/screen/raster.h"

namespace engine {

void Painter::Begin() {
  vertexCount_ = 0;
  batches.clear();
  blurredBatchCount_ = 0;
  clip_ = {};
}

SDL_Vertex* Painter::AddQuads(SDL_Texture* texture, int count) {
  size_t needed = vertexCount_ + size_t(count) * 4;
  if (needed > vertices_.size()) vertices_.resize(std::max(vertices_.size() * 2, needed + 4096));
  bool fitsLastBatch = batches.size() > blurredBatchCount_ && batches.back().texture == texture &&
                       SDL_RectEquals(&batches.back().clip, &clip_);
  if (!fitsLastBatch) batches.push_back({texture, clip_, static_cast<int>(vertexCount_ / 4), 0});
  batches.back().count += count;
  SDL_Vertex* first = &vertices_[vertexCount_];
  vertexCount_ = needed;
  return first;
}

void Painter::AddQuad(const Matrix& transform, float left, float bottom, float right, float top, const Region& region,
                      Colour colour) {
  WriteQuad(AddAtlasQuads(region.page, 1), transform, left, bottom, right, top, region.u0, region.v0, region.u1,
            region.v1, colour, colour);
}

void Painter::WriteQuad(SDL_Vertex* out, const Matrix& transform, float left, float bottom, float right, float top,
                        float u0, float v0, float u1, float v1, const Colour& upper, const Colour& lower) {
  float width = right - left, height = bottom - top;
  Vec2 a = transform * Vec2{left, top}, b, c, d;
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

bool Painter::End() {
  // Whether the first batches equal those of the last list. Quads are stored in the order of their batches.
  auto areFirstBatchesSame = [&](size_t count) {
    if (lastBatches_.size() < count || !std::equal(batches.begin(), batches.begin() + count, lastBatches_.begin()))
      return false;
    size_t quads = count ? batches[count - 1].firstQuad + batches[count - 1].count : 0;
    return !quads || !std::memcmp(lastVertices_.data(), vertices_.data(), quads * 4 * sizeof(SDL_Vertex));
  };
  const bool mustRedraw = isRedrawForced_ || lastAtlasWriteCount_ != atlas.WriteCount();
  isRedrawForced_ = false;
  lastAtlasWriteCount_ = atlas.WriteCount();
  const bool canReuseLast = !mustRedraw && lastBlurredBatchCount_ == blurredBatchCount_;
  if (canReuseLast && lastBatches_.size() == batches.size() && areFirstBatchesSame(batches.size())) return false;
  if (SDL_RenderGetWindow(renderer)) DrawToWindow(canReuseLast && areFirstBatchesSame(blurredBatchCount_));
  lastVertices_.assign(vertices_.begin(), vertices_.begin() + vertexCount_);
  lastBatches_ = batches;
  lastBlurredBatchCount_ = blurredBatchCount_;
  return true;
}

void Painter::DrawToWindow(bool blurredIsSame) {
  int maxQuads = 0;
  for (auto& batch : batches) maxQuads = std::max(maxQuads, batch.count);
  for (int quad = static_cast<int>(indices_.size() / 6); quad < maxQuads; ++quad) {
    for (int corner : {0, 1, 2, 0, 2, 3}) indices_.push_back(quad * 4 + corner);
  }
  if (blurredBatchCount_ && !blurredIsSame) RenderBlurred();
  if (!blurredBatchCount_) DestroyBlurTextures();
  SDL_RenderClear(renderer);
  if (blurredBatchCount_) SDL_RenderCopy(renderer, blurTextures_[0], nullptr, nullptr);
  Render(blurredBatchCount_, batches.size());
}

void Painter::Render(size_t firstBatch, size_t endBatch) {
  for (size_t i = firstBatch; i < endBatch; ++i) {
    const Batch& batch = batches[i];
    SDL_RenderSetClipRect(renderer, batch.clip.w ? &batch.clip : nullptr);
    SDL_SetTextureBlendMode(batch.texture, SDL_BLENDMODE_BLEND);
    SDL_RenderGeometry(renderer, batch.texture, &vertices_[batch.firstQuad * 4], batch.count * 4, indices_.data(),
                       batch.count * 6);
  }
  SDL_RenderSetClipRect(renderer, nullptr);  // SDL keeps a clipping area for each render target
}

// Draws at half the size, halves the picture twice more, and enlarges it in the same steps: softer than in one step.
void Painter::RenderBlurred() {
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer, &width, &height);
  for (SDL_Texture*& half : blurTextures_) {
    width = (width + 1) / 2;
    height = (height + 1) / 2;
    int oldWidth = 0, oldHeight = 0;
    if (half) SDL_QueryTexture(half, nullptr, nullptr, &oldWidth, &oldHeight);
    if (oldWidth == width && oldHeight == height) continue;
    if (half) SDL_DestroyTexture(half);
    half = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
    SDL_SetTextureScaleMode(half, SDL_ScaleModeLinear);
    SDL_SetTextureBlendMode(half, SDL_BLENDMODE_NONE);
  }
  SDL_SetRenderTarget(renderer, blurTextures_[0]);
  SDL_RenderSetScale(renderer, 0.5f, 0.5f);
  SDL_RenderClear(renderer);
  Render(0, blurredBatchCount_);
  SDL_RenderSetScale(renderer, 1, 1);
  for (auto [from, to] : {std::pair(0, 1), {1, 2}, {2, 1}, {1, 0}}) {
    SDL_SetRenderTarget(renderer, blurTextures_[to]);
    SDL_RenderCopy(renderer, blurTextures_[from], nullptr, nullptr);
  }
  SDL_SetRenderTarget(renderer, nullptr);
}

void Painter::DestroyBlurTextures() {
  for (SDL_Texture*& half : blurTextures_) {
    if (half) SDL_DestroyTexture(half);
    half = nullptr;
  }
}

void Painter::HandleLostTextures() {
  atlas.HandleLostTextures();
  DestroyBlurTextures();
  ForceRedraw();
}

void Painter::RasteriseLastFrame(SDL_Surface& into) const {
  std::span all = lastBatches_;
  engine::Rasterise(renderer, lastVertices_, all.first(lastBlurredBatchCount_), into);
  if (lastBlurredBatchCount_) Blur(into);
  engine::Rasterise(renderer, lastVertices_, all.subspan(lastBlurredBatchCount_), into);
}

}  // namespace engine
