#include "toolkit/shade.h"

namespace plazio {

COMPONENT(Shade)

void Shade::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Vec2 half = Extent() * 0.5f;
  painter.Quad(at, -half.x, -half.y, half.x, half.y, painter.pages.White(), tint);
}

}  // namespace plazio
