#include "widgets/round_texture.h"

namespace plazio {

COMPONENT(UIRoundTexture)

void UIRoundTexture::AddVertices(std::vector<Vertex>& corners, Colour colour) {
  if (round <= 0) return Photo::AddVertices(corners, colour);
  const Vec2 low = LowerLeft(), high = low + Extent();
  const float textureRadius = round * (to.x - from.x) / (high.x - low.x);  // in texture coordinates, for both axes
  const int steps = std::min(20, static_cast<int>(std::ceil(round * 0.5f)));

  struct Point {
    float across, down;  // in units of the radius: distance from the side, and from the upper or lower edge
  };
  auto point = [&](int i) -> Point {
    const float angle = static_cast<float>(i) * 90 / static_cast<float>(steps) * radiansPerDegree;
    return {1 - std::cos(angle), 1 - std::sin(angle)};
  };
  auto add = [&](bool left, bool top, Point point) {
    const Vec2 inset = Vec2{point.across, point.down} * round;
    const Vec2 textureInset = Vec2{point.across, point.down} * textureRadius;
    const Vec2 position{left ? low.x + inset.x : high.x - inset.x, top ? high.y - inset.y : low.y + inset.y};
    const Vec2 texturePosition{left ? from.x + textureInset.x : to.x - textureInset.x,
                               top ? to.y - textureInset.y : from.y + textureInset.y};
    corners.push_back({position, texturePosition, colour});
  };
  auto addSide = [&](bool left) {  // vertical strips, from the edge to where the corners end
    for (int i = 0; i < steps; ++i) {
      add(left, false, point(i));
      add(left, true, point(i));
      add(left, true, point(i + 1));
      add(left, false, point(i + 1));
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
