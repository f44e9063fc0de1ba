#include "toolkit/shade.h"

namespace plazio {

COMPONENT(Shade)
COMPONENT(CoverScreen)

void Shade::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Vec2 half = Extent() * 0.5f;
  painter.Quad(at, -half.x, -half.y, half.x, half.y, painter.pages.White(), tint);
}


void CoverScreen::OnFrame() {
  const Vec2 screen = Screen::current->Visible(), picture = object.Get<Widget>()->Extent();
  const float scale = std::max(screen.x / picture.x, screen.y / picture.y);
  object.scale = {scale, scale, 1};
}

}  // namespace plazio
