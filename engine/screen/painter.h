// The draw list: quads out of the pages, joined into batches. A list that equals the last one is not drawn.
#pragma once
#include "engine/screen/texture_atlas.h"

namespace engine {

struct Batch {  // begins anew only with another texture or clipping
  SDL_Texture* texture;
  SDL_Rect clip;
  int firstQuad, count;
  bool operator==(const Batch& other) const {
    return texture == other.texture && SDL_RectEquals(&clip, &other.clip) && firstQuad == other.firstQuad &&
           count == other.count;
  }
};

class Painter {
 public:
  ~Painter() { DestroyBlurTextures(); }
  explicit Painter(SDL_Renderer* renderer, int pageSide = TextureAtlas::defaultPageSide)
      : renderer(renderer), atlas(renderer, pageSide) {}

  void Begin();
  void SetClip(const SDL_Rect& clip) { clip_ = clip; }  // real pixels; no width: everything
  SDL_Vertex* Quads(int page, int count) { return AddQuads(atlas.Texture(page), count); }
  SDL_Vertex* AddQuads(SDL_Texture* texture, int count);
  // One picture in a rectangle of the widget's own space; `at` puts it on the screen.
  void AddQuad(const Matrix& at, float left, float bottom, float right, float top, const Region& region, Colour colour);
  static void WriteQuad(SDL_Vertex* out, const Matrix& at, float left, float bottom, float right, float top, float u0,
                        float v0, float u1, float v1, const Colour& upper, const Colour& lower);
  void BlurSoFar();  // all quads until now are shown out of focus
  bool End();        // draws the list, if there is a window; false when it equals the last one, and nothing was drawn
  void Rasterise(SDL_Surface& into) const;        // the last list, into memory
  void ForceRedraw() { isRedrawForced_ = true; }  // draw the next list in any case
  void HandleLostTextures();                      // the phone has taken them: everything is made anew

  size_t QuadCount() const { return vertexCount_ / 4; }
  std::vector<Batch> batches;
  SDL_Renderer* renderer;
  TextureAtlas atlas;
  float pixelScale = 1;  // real pixels for a design pixel

 private:
  void Show(bool blurredIsSame);
  void Render(size_t firstBatch, size_t endBatch);
  void RenderBlurred();
  void DestroyBlurTextures();

  std::vector<SDL_Vertex> vertices_, lastVertices_;
  std::vector<Batch> lastBatches_;
  std::vector<int> indices_;
  size_t vertexCount_ = 0;
  bool isRedrawForced_ = true;
  uint64_t lastWriteCount_ = 0;                         // of the pages
  size_t blurredBatches_ = 0, lastBlurredBatches_ = 0;  // batches that are out of focus
  SDL_Texture* blurTextures_[3]{};                      // of the screen; the first one ends up blurred
  SDL_Rect clip_{};
};

}  // namespace engine
