#include "widgets/round_texture.h"

namespace plazio {

COMPONENT(UIRoundTexture)

void UIRoundTexture::AddVertices(std::vector<Vertex>& corners, Colour colour) {
  if (round <= 0) return Photo::AddVertices(corners, colour);
  const Vec2 low = LowerLeft(), high = low + Extent();
  const float textureRadius = round * (to.x - from.x) / (high.x - low.x);  // in texture coordinates, for both axes
  const int steps = std::min(20, static_cast<int>(std::ceil(round * 0.5f)));

  struct Inset {  // a point on a round corner: its distances from the photo's edges, in radii
    float fromSide, fromTopOrBottom;
  };
  auto insetAt = [&](int i) -> Inset {
    const float angle = static_cast<float>(i) * 90 / static_cast<float>(steps) * radiansPerDegree;
    return {1 - std::cos(angle), 1 - std::sin(angle)};
  };
  auto add = [&](bool left, bool top, Inset inset) {
    const Vec2 distance = Vec2{inset.fromSide, inset.fromTopOrBottom} * round;
    const Vec2 textureDistance = Vec2{inset.fromSide, inset.fromTopOrBottom} * textureRadius;
    const Vec2 position{left ? low.x + distance.x : high.x - distance.x,
                        top ? high.y - distance.y : low.y + distance.y};
    const Vec2 texturePosition{left ? from.x + textureDistance.x : to.x - textureDistance.x,
                               top ? to.y - textureDistance.y : from.y + textureDistance.y};
    corners.push_back({position, texturePosition, colour});
  };
  auto addSide = [&](bool left) {  // vertical strips, as wide as the round corners
    for (int i = 0; i < steps; ++i) {
      add(left, false, insetAt(i));
      add(left, true, insetAt(i));
      add(left, true, insetAt(i + 1));
      add(left, false, insetAt(i + 1));
    }
  };
  addSide(true);
  add(true, false, {1, 0});  // the part between the two sides
  add(true, true, {1, 0});
  add(false, true, {1, 0});
  add(false, false, {1, 0});
  addSide(false);
}

}  // namespace plazio
