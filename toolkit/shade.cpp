#include "toolkit/shade.h"

namespace plazio {

COMPONENT(Shade)
COMPONENT(FullScreenScaler)
COMPONENT(LongScreenOffset)
COMPONENT(SceneFade)

void Shade::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Vec2 half = Extent() * 0.5f;
  painter.AddQuad(at, -half.x, -half.y, half.x, half.y, painter.atlas.WhiteRegion(), tint);
}

void SceneFade::OnActive() { ListenUntilInactive(Stage::current->onSceneLoaded, &SceneFade::FadeIn); }

void SceneFade::FadeIn(const std::string&) {
  dark_->object.SetActive(true);
  dark_->StopObjectTweens();
  dark_->alpha = 1;
  dark_->FadeTo(0, 160ms).With(OutQuad).Then([this] { dark_->object.SetActive(false); });
}

void FullScreenScaler::OnFrame() {
  const Vec2 screen = Screen::current->VisibleSize();
  const Vec2 picture = object.Get<Widget>()->Extent();
  const float scale = std::max(screen.x / picture.x, screen.y / picture.y);
  object.scale = {scale, scale, 1};
}

void LongScreenOffset::OnFrame() {
  constexpr float longScreenExtraWidth = 280;  // how much wider a screen of 19.5:9 is than the design, in design pixels
  const float extraWidth = Screen::current->VisibleSize().x - Screen::minVisibleSize.x;
  const Vec2 offset = offset_ * std::clamp(extraWidth / longScreenExtraWidth, 0.f, 1.f);
  object.position = object.position + (offset - appliedOffset_);
  appliedOffset_ = offset;
}

}  // namespace plazio
