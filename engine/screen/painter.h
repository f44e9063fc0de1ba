// The draw list of a frame: textured quads, joined into batches. If it equals the last frame's, nothing is drawn.
#pragma once
#include "engine/screen/texture_atlas.h"

namespace engine {

struct QuadBatch {       // quads that follow one another and share their texture and clipping
  SDL_Texture* texture;  // areas of one colour use the atlas's white region
  SDL_Rect clip;         // real pixels; width 0 means no clipping
  int firstQuad, quadCount;
  bool operator==(const QuadBatch& other) const {
    return texture == other.texture && SDL_RectEquals(&clip, &other.clip) && firstQuad == other.firstQuad &&
           quadCount == other.quadCount;
  }
};

class Painter {
 public:
  ~Painter() { DestroyBlurTextures(); }
  explicit Painter(SDL_Renderer* renderer, int pageSide = TextureAtlas::defaultPageSide)
      : renderer(renderer), atlas(renderer, pageSide) {}

  void BeginFrame();
  // Clips the quads that are added from now on. The rectangle is in real pixels. Width 0 turns clipping off.
  void SetClip(const SDL_Rect& clip) { clip_ = clip; }
  // Adds quads and returns their vertices, four for each quad. Fill them in before adding others.
  SDL_Vertex* AllocateQuads(SDL_Texture* texture, int quadCount);
  SDL_Vertex* AllocateAtlasQuads(int page, int quadCount) { return AllocateQuads(atlas.Texture(page), quadCount); }
  // Adds a picture that fills a rectangle. `transform` converts its coordinates to real pixels.
  void AddQuad(const Matrix& transform, float left, float bottom, float right, float top, const AtlasRegion& region,
               Colour colour);
  // Fills in the four vertices of a quad. `u` and `v` are from 0 to 1 in the texture. The colour changes gradually from
  // `upper` at the top to `lower` at the bottom.
  static void WriteQuad(SDL_Vertex* out, const Matrix& transform, float left, float bottom, float right, float top,
                        float u0, float v0, float u1, float v1, const Colour& upper, const Colour& lower);
  void BlurAddedQuads();  // blurs all quads that were added so far
  // Draws the list if there is a window. Returns false if the list equals the last frame's.
  bool DrawIfChanged();
  void RasteriseLastFrame(SDL_Surface& into) const;  // draws the list of the last DrawIfChanged over `into`
  void ForceRedraw() { isRedrawForced_ = true; }     // the next list is drawn in any case
  void DiscardLostTextures();  // call when the phone deleted all textures; they are created again when needed

  size_t QuadCount() const { return frameVertexCount_ / 4; }
  std::vector<QuadBatch> batches;
  SDL_Renderer* renderer;  // never null; in most tests, it has no window
  TextureAtlas atlas;
  float pixelScale = 1;  // real pixels per design pixel

 private:
  void DrawToWindow(bool canReuseBlurred);
  void RenderBatches(size_t firstBatch, size_t endBatch);
  void RenderToBlurTexture();  // fills blurTextures_[0]; does not draw to the window
  void DestroyBlurTextures();

  std::vector<SDL_Vertex> vertices_, lastVertices_;
  std::vector<QuadBatch> lastBatches_;
  std::vector<int> indices_;  // the corners of each quad's two triangles
  size_t frameVertexCount_ = 0;
  bool isRedrawForced_ = true;
  uint64_t lastAtlasWriteCount_ = 0;
  size_t blurredBatchCount_ = 0, lastBlurredBatchCount_ = 0;  // the first batches are blurred, the others are not
  SDL_Texture* blurTextures_[3]{};  // the screen at 1/2, 1/4 and 1/8 of its size; the first one gets the result
  SDL_Rect clip_{};
};

}  // namespace engine
