// The draw list of a frame: textured quads, joined into batches. If it equals the last frame's, nothing is drawn.
#pragma once
#include "engine/screen/texture_atlas.h"

namespace engine {

struct Batch {           // quads that follow one another and share their texture and clipping
  SDL_Texture* texture;  // areas of one colour use the atlas's white region
  SDL_Rect clip;         // real pixels; no width: nothing is clipped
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
  void SetClip(const SDL_Rect& clip) { clip_ = clip; }  // real pixels; no width: nothing is clipped
  // Both return the vertices of the new quads, four for each. The caller has to fill them in.
  SDL_Vertex* AddAtlasQuads(int page, int count) { return AddQuads(atlas.Texture(page), count); }
  SDL_Vertex* AddQuads(SDL_Texture* texture, int count);
  // Adds a picture that fills a rectangle. `transform` converts its coordinates to real pixels.
  void AddQuad(const Matrix& transform, float left, float bottom, float right, float top, const Region& region,
               Colour colour);
  static void WriteQuad(SDL_Vertex* out, const Matrix& transform, float left, float bottom, float right, float top,
                        float u0, float v0, float u1, float v1, const Colour& upper, const Colour& lower);
  void BlurAddedQuads();  // all that were added until now
  bool End();             // draws the list if there is a window; false if it equals the last one
  void RasteriseLastFrame(SDL_Surface& into) const;  // draws the list of the last End into memory
  void ForceRedraw() { isRedrawForced_ = true; }     // the next list is drawn in any case
  void HandleLostTextures();  // call when the phone has deleted all textures: they are created again when needed

  size_t QuadCount() const { return vertexCount_ / 4; }
  std::vector<Batch> batches;
  SDL_Renderer* renderer;
  TextureAtlas atlas;
  float pixelScale = 1;  // real pixels per design pixel

 private:
  void DrawToWindow(bool blurredIsSame);
  void Render(size_t firstBatch, size_t endBatch);
  void RenderBlurred();
  void DestroyBlurTextures();

  std::vector<SDL_Vertex> vertices_, lastVertices_;
  std::vector<Batch> lastBatches_;
  std::vector<int> indices_;
  size_t vertexCount_ = 0;
  bool isRedrawForced_ = true;
  uint64_t lastAtlasWriteCount_ = 0;
  size_t blurredBatchCount_ = 0, lastBlurredBatchCount_ = 0;  // the first batches are blurred, the others are not
  SDL_Texture* blurTextures_[3]{};  // the screen at 1/2, 1/4 and 1/8 of its size; the first one gets the result
  SDL_Rect clip_{};
};

}  // namespace engine
