#include "engine/widgets/photo.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Photo)

Vec2 Photo::PictureSize() const {
  if (image) return Vec2(image.Width(), image.Height());
  return picture.empty() ? Vec2() : Screen::current->pictures.Get(picture).size;
}

Vec2 Photo::Extent() {
  Vec2 natural = PictureSize();
  if (fit == PhotoFit::None || !natural.x || !natural.y) return size.x && size.y ? size : natural;
  if (fit == PhotoFit::WidthControlsHeight) return {size.x, size.x * natural.y / natural.x};
  if (fit == PhotoFit::HeightControlsWidth) return {size.y * natural.x / natural.y, size.y};
  Vec2 available;
  for (Object* ancestor = object.Parent(); ancestor && !(available.x && available.y); ancestor = ancestor->Parent()) {
    if (auto* frame = ancestor->Get<Widget>()) available = frame->Extent();
  }
  if (!available.x || !available.y) available = Screen::current->VisibleSize();
  float scaleX = available.x / natural.x, scaleY = available.y / natural.y;
  return natural * (fit == PhotoFit::FitInParent ? std::min(scaleX, scaleY) : std::max(scaleX, scaleY));
}

void Photo::AppendQuadVertices(std::vector<Vertex>& vertices, Colour tint) {
  Vec2 lowerLeft = LowerLeft(), upperRight = lowerLeft + Extent();
  vertices.push_back({{lowerLeft.x, upperRight.y}, {from.x, to.y}, tint});
  vertices.push_back({upperRight, to, tint});
  vertices.push_back({{upperRight.x, lowerLeft.y}, {to.x, from.y}, tint});
  vertices.push_back({lowerLeft, from, tint});
}

void Photo::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  AtlasRegion region;
  if (image) {
    const Vec2 realPixels = Extent() * painter.pixelScale;
    const Vec2 shownPart = to - from;
    const float imagePixelsPerRealPixelX = image.Width() * shownPart.x / realPixels.x;
    const float imagePixelsPerRealPixelY = image.Height() * shownPart.y / realPixels.y;
    int halvings = 0;  // how often the image can be halved and still has one pixel for each real pixel
    float ratio = std::min(imagePixelsPerRealPixelX, imagePixelsPerRealPixelY);
    constexpr int maxHalvings = 12;  // for a photo without width or height, whose ratio is infinite
    while (ratio >= 2 && halvings < maxHalvings) {
      ratio /= 2;
      ++halvings;
    }
    region = Screen::current->photoCache.GetForThisFrame(image, halvings);
  } else if (!picture.empty()) {
    region = Screen::current->pictures.Get(picture).region;
  }
  if (region.page < 0) return;

  static std::vector<Vertex> vertices;  // used again for each photo, so that drawing allocates no memory
  vertices.clear();
  AppendQuadVertices(vertices, tint);
  if (editVertices) editVertices(*this, vertices);
  const size_t quadCount = vertices.size() / 4;
  SDL_Vertex* out = painter.AllocateAtlasQuads(region.page, static_cast<int>(quadCount));
  for (size_t i = 0; i < quadCount * 4; ++i) {
    auto& [position, positionInPicture, colour] = vertices[i];
    const Vec2 realPoint = transform * position;
    const float u = region.u0 + (region.u1 - region.u0) * positionInPicture.x;
    const float v = region.v1 + (region.v0 - region.v1) * positionInPicture.y;
    out[i] = {{realPoint.x, realPoint.y}, {colour.r, colour.g, colour.b, colour.a}, {u, v}};
  }
}

}  // namespace engine
