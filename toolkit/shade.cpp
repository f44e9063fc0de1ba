#include "toolkit/shade.h"

namespace plazio {

COMPONENT(Shade)
COMPONENT(CoverScreen)
COMPONENT(SceneFade)

void Shade::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Vec2 half = Extent() * 0.5f;
  painter.Quad(at, -half.x, -half.y, half.x, half.y, painter.pages.White(), tint);
}

void SceneFade::OnActive() { Listen(Stage::current->onSceneLoaded, &SceneFade::Begin); }

void SceneFade::Begin(const std::string&) {
  dark_->object.SetActive(true);
  dark_->StopMotions();
  dark_->alpha = 1;
  dark_->FadeTo(0, 160ms).With(OutQuad).Then([this] { dark_->object.SetActive(false); });
}

void CoverScreen::OnFrame() {
  const Vec2 screen = Screen::current->Visible(), picture = object.Get<Widget>()->Extent();
  const float scale = std::max(screen.x / picture.x, screen.y / picture.y);
  object.scale = {scale, scale, 1};
}

}  // namespace plazio
