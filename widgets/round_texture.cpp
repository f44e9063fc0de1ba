#include "widgets/round_texture.h"

namespace plazio {

COMPONENT(UIRoundTexture)

void UIRoundTexture::AppendQuadVertices(std::vector<Vertex>& vertices, Colour colour) {
  if (round <= 0) return Photo::AppendQuadVertices(vertices, colour);
  const Vec2 low = LowerLeft(), high = low + Extent();
  // In texture coordinates. The photo is shown as a square, so the radius is the same on both axes.
  const float textureRadius = round * (to.x - from.x) / (high.x - low.x);
  // Strips that draw a corner. On average they are 2 design pixels wide, or wider if the radius is above 40.
  const int steps = std::min(20, static_cast<int>(std::ceil(round * 0.5f)));

  // An inset is the distance of a point on a round corner from the photo's edges, as a multiple of the radius.
  auto insetAt = [&](int i) {
    const float angle = static_cast<float>(i) * 90 / static_cast<float>(steps) * radiansPerDegree;
    return Vec2{1 - std::cos(angle), 1 - std::sin(angle)};
  };
  auto add = [&](bool isLeft, bool isTop, Vec2 inset) {
    const Vec2 distance = inset * round;
    const Vec2 textureDistance = inset * textureRadius;
    const Vec2 position{isLeft ? low.x + distance.x : high.x - distance.x,
                        isTop ? high.y - distance.y : low.y + distance.y};
    const Vec2 texturePosition{isLeft ? from.x + textureDistance.x : to.x - textureDistance.x,
                               isTop ? to.y - textureDistance.y : from.y + textureDistance.y};
    vertices.push_back({position, texturePosition, colour});
  };
  constexpr bool left = true, right = false, top = true, bottom = false;
  auto addSide = [&](bool isLeft) {  // vertical strips; together they are as wide as a round corner
    for (int i = 0; i < steps; ++i) {
      add(isLeft, bottom, insetAt(i));
      add(isLeft, top, insetAt(i));
      add(isLeft, top, insetAt(i + 1));
      add(isLeft, bottom, insetAt(i + 1));
    }
  };
  addSide(left);
  constexpr Vec2 endOfCorner{1, 0};
  add(left, bottom, endOfCorner);  // the part between the two sides
  add(left, top, endOfCorner);
  add(right, top, endOfCorner);
  add(right, bottom, endOfCorner);
  addSide(right);
}

}  // namespace plazio
