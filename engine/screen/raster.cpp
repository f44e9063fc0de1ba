#include "engine/screen/raster.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <memory>
#include <vector>

namespace engine {

namespace {

struct TexturePixels {        // the part of a texture that is drawn
  int width = 0, height = 0;  // size of the whole texture
  SDL_Rect copiedRect{};      // the part that `bytes` contains
  std::unique_ptr<uint8_t[]> bytes;
  const uint8_t* At(int x, int y) const {
    x = std::clamp(x - copiedRect.x, 0, copiedRect.w - 1);
    y = std::clamp(y - copiedRect.y, 0, copiedRect.h - 1);
    return &bytes[(size_t(y) * copiedRect.w + x) * 4];
  }
};

SDL_Rect FindUsedRect(const TexturePixels& pixels, std::span<const SDL_Vertex> vertices) {
  float left = 1, top = 1, right = 0, bottom = 0;
  for (const SDL_Vertex& vertex : vertices) {
    left = std::min(left, vertex.tex_coord.x);
    top = std::min(top, vertex.tex_coord.y);
    right = std::max(right, vertex.tex_coord.x);
    bottom = std::max(bottom, vertex.tex_coord.y);
  }
  // One pixel more on each side, because BlendPixel also reads the neighbours.
  int x = static_cast<int>(left * pixels.width) - 1, y = static_cast<int>(top * pixels.height) - 1;
  SDL_Rect part{x, y, static_cast<int>(right * pixels.width) + 2 - x, static_cast<int>(bottom * pixels.height) + 2 - y};
  SDL_Rect all{0, 0, pixels.width, pixels.height};
  SDL_IntersectRect(&part, &all, &part);
  return part;
}

TexturePixels ReadUsedPixels(SDL_Renderer* renderer, SDL_Texture* texture, std::span<const SDL_Vertex> vertices) {
  TexturePixels pixels;
  SDL_QueryTexture(texture, nullptr, nullptr, &pixels.width, &pixels.height);
  const SDL_Rect part = FindUsedRect(pixels, vertices);
  pixels.copiedRect = part;
  pixels.bytes = std::make_unique<uint8_t[]>(size_t(part.w) * part.h * 4);
  // SDL can read only render targets, so the texture is drawn into one.
  SDL_Texture* copy = SDL_CreateTexture(renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, part.w, part.h);
  SDL_BlendMode blend;
  SDL_GetTextureBlendMode(texture, &blend);
  SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_NONE);
  SDL_SetRenderTarget(renderer, copy);
  SDL_RenderCopy(renderer, texture, &part, nullptr);
  SDL_RenderReadPixels(renderer, nullptr, SDL_PIXELFORMAT_RGBA32, pixels.bytes.get(), part.w * 4);
  SDL_SetRenderTarget(renderer, nullptr);
  SDL_SetTextureBlendMode(texture, blend);
  SDL_DestroyTexture(copy);
  return pixels;
}

// Corners of triangles are rounded to 1/256 pixel.
constexpr int subpixelBits = 8, subpixelsPerPixel = 1 << subpixelBits;

struct LinearFunction {  // a number that changes linearly over a triangle
  float valueAtOrigin;
  float stepX, stepY;  // its change per pixel to the right, and down
  LinearFunction(const SDL_Vertex& a, const SDL_Vertex& b, const SDL_Vertex& c, float atA, float atB, float atC) {
    float bx = b.position.x - a.position.x, by = b.position.y - a.position.y;
    float cx = c.position.x - a.position.x, cy = c.position.y - a.position.y, area = bx * cy - by * cx;
    stepX = ((atB - atA) * cy - (atC - atA) * by) / area;
    stepY = ((atC - atA) * bx - (atB - atA) * cx) / area;
    valueAtOrigin = atA - stepX * a.position.x - stepY * a.position.y;
  }
  float At(float x, float y) const { return valueAtOrigin + stepX * x + stepY * y; }
};

// Says on which side of a triangle's edge a pixel is. Calculates in whole subpixels, so that a pixel on the common edge
// of two triangles is drawn by exactly one of them.
struct EdgeFunction {
  int64_t stepX, stepY;     // the change of the value per pixel to the right, and down
  int64_t valueAtRowStart;  // negative outside the triangle
  EdgeFunction(SDL_Point from, SDL_Point to, SDL_Point firstPixel) : stepX(from.y - to.y), stepY(to.x - from.x) {
    valueAtRowStart = stepX * (firstPixel.x - from.x) + stepY * (firstPixel.y - from.y);
    // Pixels on an edge belong to the triangle right of or below it.
    if (stepX < 0 || (stepX == 0 && stepY < 0)) --valueAtRowStart;
    stepX *= subpixelsPerPixel;
    stepY *= subpixelsPerPixel;
  }
};

class TriangleShader {
 public:
  TriangleShader(const TexturePixels& pixels, const SDL_Vertex& a, const SDL_Vertex& b, const SDL_Vertex& c)
      : pixels_(pixels),
        u_(a, b, c, a.tex_coord.x, b.tex_coord.x, c.tex_coord.x),
        v_(a, b, c, a.tex_coord.y, b.tex_coord.y, c.tex_coord.y),
        colour_{{a, b, c, float(a.color.r), float(b.color.r), float(c.color.r)},
                {a, b, c, float(a.color.g), float(b.color.g), float(c.color.g)},
                {a, b, c, float(a.color.b), float(b.color.b), float(c.color.b)},
                {a, b, c, float(a.color.a), float(b.color.a), float(c.color.a)}} {}

  // Draws the triangle's colour at {x, y} over the pixel `out`. The texture's colour is mixed from the four pixels
  // around that point.
  void BlendPixel(uint8_t* out, float x, float y) const {
    const float textureX = u_.At(x, y) * pixels_.width - 0.5f, textureY = v_.At(x, y) * pixels_.height - 0.5f;
    const int left = static_cast<int>(std::floor(textureX)), top = static_cast<int>(std::floor(textureY));
    const float shareOfRight = textureX - left, shareOfLower = textureY - top;
    const uint8_t *upperLeft = pixels_.At(left, top), *upperRight = pixels_.At(left + 1, top);
    const uint8_t *lowerLeft = pixels_.At(left, top + 1), *lowerRight = pixels_.At(left + 1, top + 1);
    float colour[4];
    for (int i = 0; i < 4; ++i) {
      const float upper = upperLeft[i] + (upperRight[i] - upperLeft[i]) * shareOfRight;
      const float lower = lowerLeft[i] + (lowerRight[i] - lowerLeft[i]) * shareOfRight;
      colour[i] = (upper + (lower - upper) * shareOfLower) * colour_[i].At(x, y) / 255;
    }
    float alpha = colour[3] / 255;
    for (int i = 0; i < 3; ++i) {
      out[i] = static_cast<uint8_t>(std::clamp(colour[i] * alpha + out[i] * (1 - alpha) + 0.5f, 0.f, 255.f));
    }
  }

 private:
  const TexturePixels& pixels_;
  LinearFunction u_, v_, colour_[4];
};

void DrawTriangle(const SDL_Vertex& a, const SDL_Vertex& b, const SDL_Vertex& c, const TexturePixels& pixels,
                  const SDL_Rect& clip, SDL_Surface& into) {
  auto toSubpixels = [](const SDL_Vertex& v) {
    return SDL_Point{static_cast<int>(std::lround(v.position.x * subpixelsPerPixel)),
                     static_cast<int>(std::lround(v.position.y * subpixelsPerPixel))};
  };
  SDL_Point cornerA = toSubpixels(a), cornerB = toSubpixels(b), cornerC = toSubpixels(c);
  // Twice the triangle's area. Negative if the corners are in the wrong order for EdgeFunction.
  int64_t area = int64_t(cornerB.x - cornerA.x) * (cornerC.y - cornerA.y) -
                 int64_t(cornerB.y - cornerA.y) * (cornerC.x - cornerA.x);
  if (area == 0) return;
  if (area < 0) return DrawTriangle(a, c, b, pixels, clip, into);
  int left = std::max(clip.x, std::min({cornerA.x, cornerB.x, cornerC.x}) >> subpixelBits),
      right = std::min(clip.x + clip.w, (std::max({cornerA.x, cornerB.x, cornerC.x}) >> subpixelBits) + 1);
  int top = std::max(clip.y, std::min({cornerA.y, cornerB.y, cornerC.y}) >> subpixelBits),
      bottom = std::min(clip.y + clip.h, (std::max({cornerA.y, cornerB.y, cornerC.y}) >> subpixelBits) + 1);
  constexpr int halfPixel = subpixelsPerPixel / 2;
  SDL_Point firstPixel{left * subpixelsPerPixel + halfPixel, top * subpixelsPerPixel + halfPixel};  // its centre
  EdgeFunction edges[] = {
      {cornerA, cornerB, firstPixel}, {cornerB, cornerC, firstPixel}, {cornerC, cornerA, firstPixel}};
  TriangleShader triangle(pixels, a, b, c);
  for (int y = top; y < bottom; ++y) {
    auto* row = static_cast<uint8_t*>(into.pixels) + y * into.pitch;
    int64_t e0 = edges[0].valueAtRowStart, e1 = edges[1].valueAtRowStart, e2 = edges[2].valueAtRowStart;
    for (int x = left; x < right; ++x) {
      const bool isInside = (e0 | e1 | e2) >= 0;  // none of them is negative
      if (isInside) triangle.BlendPixel(row + x * 4, x + 0.5f, y + 0.5f);
      e0 += edges[0].stepX;
      e1 += edges[1].stepX;
      e2 += edges[2].stepX;
    }
    for (EdgeFunction& edge : edges) edge.valueAtRowStart += edge.stepY;
  }
}

}  // namespace

void Rasterise(SDL_Renderer* renderer, std::span<const SDL_Vertex> vertices, std::span<const QuadBatch> batches,
               SDL_Surface& into) {
  for (const QuadBatch& batch : batches) {
    std::span corners = vertices.subspan(batch.firstQuad * 4, batch.quadCount * 4);
    TexturePixels pixels = ReadUsedPixels(renderer, batch.texture, corners);
    SDL_Rect all{0, 0, into.w, into.h}, clip = all;
    const bool isClipped = batch.clip.w != 0;
    if (isClipped) SDL_IntersectRect(&batch.clip, &all, &clip);
    for (; !corners.empty(); corners = corners.subspan(4)) {
      DrawTriangle(corners[0], corners[1], corners[2], pixels, clip, into);
      DrawTriangle(corners[0], corners[2], corners[3], pixels, clip, into);
    }
  }
}

// Halves the picture three times and enlarges it again in three steps.
void Blur(SDL_Surface& picture) {
  using Surface = std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>;
  std::vector<Surface> halves;
  SDL_Surface* from = &picture;
  for (int i = 0; i < 3; ++i) {
    int width = (from->w + 1) / 2, height = (from->h + 1) / 2;
    halves.emplace_back(SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
    SDL_SoftStretchLinear(from, nullptr, halves.back().get(), nullptr);
    from = halves.back().get();
  }
  SDL_SoftStretchLinear(halves[2].get(), nullptr, halves[1].get(), nullptr);
  SDL_SoftStretchLinear(halves[1].get(), nullptr, halves[0].get(), nullptr);
  SDL_SoftStretchLinear(halves[0].get(), nullptr, &picture, nullptr);
}

}  // namespace engine
