#include "widgets/round_texture.h"

namespace plazio {

COMPONENT(UIRoundTexture)

void UIRoundTexture::AddVertices(std::vector<Vertex>& corners, Colour colour) {
  if (round <= 0) return Photo::AddVertices(corners, colour);
  const Vec2 low = LowerLeft(), high = low + Extent();
  // The radius in texture coordinates, for both axes.
  const float inPicture = round * (to.x - from.x) / (high.x - low.x);
  const int steps = std::min(20, static_cast<int>(std::ceil(round * 0.5f)));

  struct Point {
    float across, down;  // in units of the radius: distance from the side, and from the upper or lower edge
  };
  auto point = [&](int i) -> Point {
    const float angle = static_cast<float>(i) * 90 / static_cast<float>(steps) * radiansPerDegree;
    return {1 - std::cos(angle), 1 - std::sin(angle)};
  };
  auto add = [&](bool left, bool top, Point at) {
    const Vec2 in = Vec2{at.across, at.down} * round, part = Vec2{at.across, at.down} * inPicture;
    corners.push_back({{left ? low.x + in.x : high.x - in.x, top ? high.y - in.y : low.y + in.y},
                       {left ? from.x + part.x : to.x - part.x, top ? to.y - part.y : from.y + part.y},
                       colour});
  };
  auto end = [&](bool left) {  // vertical strips, from the side to the centre
    for (int i = 0; i < steps; ++i) {
      add(left, false, point(i));
      add(left, true, point(i));
      add(left, true, point(i + 1));
      add(left, false, point(i + 1));
    }
  };
  end(true);
  add(true, false, {1, 0});
  add(true, true, {1, 0});
  add(false, true, {1, 0});
  add(false, false, {1, 0});
  end(false);
}

}  // namespace plazio
