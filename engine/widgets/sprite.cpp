#include "engine/widgets/sprite.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Sprite)

const Picture& Sprite::FindShownPicture() {
  Screen& screen = *Screen::current;
  uint32_t atlasClearId = screen.painter.atlas.LastClearId();
  bool isPressed = LooksPressedNow();
  if (!foundPicture_ || lastSeenAtlasClearId_ != atlasClearId || foundForName_ != picture ||
      foundWhilePressed_ != isPressed) {
    std::string pressedPicture = isPressed ? picture + "-pressed" : "";
    showsPressedPicture_ = isPressed && screen.pictures.Has(pressedPicture);
    foundPicture_ = &screen.pictures.Get(showsPressedPicture_ ? pressedPicture : picture);
    foundForName_ = picture;
    foundWhilePressed_ = isPressed;
    lastSeenAtlasClearId_ = screen.painter.atlas.LastClearId();  // Get may have cleared the atlas
  }
  return *foundPicture_;
}

Vec2 Sprite::Extent() {
  if (size.x && size.y) return size;
  return picture.empty() ? size : FindShownPicture().size;
}

float Sprite::ContentPressOffset() {
  constexpr float pressOffset = 5;  // as in the pictures of pressed buttons
  if (picture.empty()) return 0;
  FindShownPicture();
  return showsPressedPicture_ ? pressOffset : 0;
}

Tween Sprite::FillTo(float newAmount, Seconds time) { return StartTween(*this, {&amount, 1}, {&newAmount, 1}, time); }

namespace {

// One axis of a nine-slice picture: the borders of its pieces in the widget and in the texture. If there are three
// pieces, only the middle one is stretched.
struct NineSliceAxis {
  int pieceCount;
  float borders[4], textureBorders[4];

  // `firstLength` and `lastLength` are the lengths of the outer pieces in the picture, in design pixels.
  NineSliceAxis(float low, float length, float naturalLength, float firstLength, float lastLength, float textureLow,
                float textureHigh)
      : pieceCount(1), borders{low, low + length}, textureBorders{textureLow, textureHigh} {
    if (firstLength + lastLength <= 0 || length == naturalLength) return;
    pieceCount = 3;
    // Outer pieces that do not fit shrink by the same factor.
    const float shrinkFactor = std::min(1.f, length / (firstLength + lastLength));
    const float newBorders[] = {low, low + firstLength * shrinkFactor, low + length - lastLength * shrinkFactor,
                                low + length};
    const float textureScale = (textureHigh - textureLow) / naturalLength;
    const float newTextureBorders[] = {textureLow, textureLow + firstLength * textureScale,
                                       textureHigh - lastLength * textureScale, textureHigh};
    std::ranges::copy(newBorders, borders);
    std::ranges::copy(newTextureBorders, textureBorders);
  }
  void CutOffBeyond(float limit, float texelSize) {  // `texelSize` is in texture coordinates
    while (pieceCount > 1 && borders[pieceCount - 1] >= limit) --pieceCount;
    const int end = pieceCount, start = end - 1;  // the borders of the last piece
    float remaining =
        (textureBorders[end] - textureBorders[start]) * (limit - borders[start]) / (borders[end] - borders[start]);
    // Software renderers fill a quad with its plain colour if it shows less than a pixel of the texture.
    textureBorders[end] = textureBorders[start] + std::copysign(std::max(std::abs(remaining), texelSize), remaining);
    borders[end] = limit;
  }
};

}  // namespace

void Sprite::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  if (picture.empty()) return;
  const Picture& shownPicture = FindShownPicture();
  const AtlasRegion& region = shownPicture.region;
  Vec2 extent = Extent(), lowerLeft{-extent.x * pivot.x, -extent.y * pivot.y};
  float shownPart = std::min(amount, 1.f);  // eases may overshoot
  if (fill != Fill::None && shownPart <= 0) return;
  if (fill == Fill::Round && shownPart < 1)
    return DrawRadialFill(painter, transform, tint, shownPicture, lowerLeft, extent);

  float left = shownPicture.unstretchedLeft, right = shownPicture.unstretchedRight, top = shownPicture.unstretchedTop,
        bottom = shownPicture.unstretchedBottom;
  float u0 = region.u0, u1 = region.u1, v0 = region.v0, v1 = region.v1;
  if (mirror) {
    std::swap(u0, u1);
    std::swap(left, right);
  }
  if (upsideDown) {
    std::swap(v0, v1);
    std::swap(top, bottom);
  }
  NineSliceAxis columns(lowerLeft.x, extent.x, shownPicture.size.x, left, right, u0, u1);
  // The rows go upwards, but v grows downwards.
  NineSliceAxis rows(lowerLeft.y, extent.y, shownPicture.size.y, bottom, top, v1, v0);
  if (fill == Fill::Right)
    columns.CutOffBeyond(lowerLeft.x + extent.x * shownPart, (region.u1 - region.u0) / region.width);
  if (fill == Fill::Up) rows.CutOffBeyond(lowerLeft.y + extent.y * shownPart, (region.v1 - region.v0) / region.height);
  SDL_Vertex* out = painter.AllocateAtlasQuads(region.page, columns.pieceCount * rows.pieceCount);
  for (int row = 0; row < rows.pieceCount; ++row) {
    for (int column = 0; column < columns.pieceCount; ++column, out += 4) {
      Painter::WriteQuad(out, transform, columns.borders[column], rows.borders[row], columns.borders[column + 1],
                         rows.borders[row + 1], columns.textureBorders[column], rows.textureBorders[row + 1],
                         columns.textureBorders[column + 1], rows.textureBorders[row], tint, tint);
    }
  }
}

// Draws up to four quads: from the centre of the rectangle to its edge, around a corner, and back. No quad has two
// equal vertices, since software renderers would draw it as a rectangle.
void Sprite::DrawRadialFill(Painter& painter, const Matrix& transform, Colour tint, const Picture& shownPicture,
                            Vec2 lowerLeft, Vec2 extent) {
  const AtlasRegion& region = shownPicture.region;
  // Returns a point on the edge of the unit square. `turnPart` is from 0 to 1, clockwise from the top.
  auto edgePoint = [](float turnPart) {
    float angle = turnPart * 360 * radiansPerDegree, x = std::sin(angle), y = std::cos(angle);
    float distanceFromCentre = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{0.5f + x * distanceFromCentre, 0.5f + y * distanceFromCentre};
  };
  SDL_Color colour{tint.r, tint.g, tint.b, tint.a};
  auto vertex = [&](Vec2 p) {
    Vec2 position = transform * Vec2{lowerLeft.x + extent.x * p.x, lowerLeft.y + extent.y * p.y};
    float fromLeft = mirror ? 1 - p.x : p.x, fromTop = upsideDown ? p.y : 1 - p.y;
    return SDL_Vertex{{position.x, position.y},
                      colour,
                      {region.u0 + (region.u1 - region.u0) * fromLeft, region.v0 + (region.v1 - region.v0) * fromTop}};
  };
  constexpr float quarterTurn = 0.25f;
  for (float from = 0; from < amount; from += quarterTurn) {
    const float to = std::min(amount, from + quarterTurn);
    const float corner = from + quarterTurn / 2;
    SDL_Vertex* out = painter.AllocateAtlasQuads(region.page, 1);
    out[0] = vertex({0.5f, 0.5f});
    out[1] = vertex(edgePoint(from));
    out[2] = vertex(edgePoint(to > corner ? corner : (from + to) / 2));
    out[3] = vertex(edgePoint(to));
  }
}

}  // namespace engine
