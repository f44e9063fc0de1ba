#include "devtools/kit/effects.h"

#include "core/money.h"
#include "toolkit/generic_extension.h"

namespace plazio {

COMPONENT(NodeLedAnim)
COMPONENT(ImageNumber)
COMPONENT(BonusTagEffectComponent)
COMPONENT(CountDownAnimation)
COMPONENT(UIWidgetColor)

void NodeLedAnim::OnActive() { Start(Blink()); }

Routine NodeLedAnim::Blink() {
  bool isOn = nodeIndex == LEDNODE::TWO;
  while (true) {
    ledOn->SetActive(isOn);
    co_await Seconds(ledSpeed);
    isOn = !isOn;
  }
}

void ImageNumber::SetNumber(int num) {
  _spNumber->picture = Format(_spriteNameFormat, num);
  _spNumber->size = {};  // as large as the picture
}

void BonusTagEffectComponent::Restart() {
  object.Get<Animator>()->Stop();
  object.ForEachInTree<Sprite>([](Sprite& sprite) { sprite.object.SetActive(false); });
  run_.Stop();
  run_ = Start(Repeat());
}

Routine BonusTagEffectComponent::Repeat() {
  co_await Seconds(startDelay);
  for (;;) {
    object.Get<Animator>()->Play("BonusTag_Effect01");
    co_await Seconds(nextPlayDelay);
  }
}

void CountDownAnimation::StartCountDown(int milliseconds) {
  object.SetActive(true);
  StopRoutines();
  Start(Count(static_cast<float>(milliseconds) / 1000));
}

Routine CountDownAnimation::Count(float seconds) {
  const double end = GameTime() + seconds;
  while (GameTime() < end) {
    countText_->text = ToCommaString(std::lround(end - GameTime()));
    co_await NextFrame();
  }
  Dismiss();
}

void UIWidgetColor::OnActive() {
  if (auto manager = UILableStyleManager::Instance()) ChangeGameType(manager->gameType);
}
void UIWidgetColor::ChangeGameType(GameType type) {
  const auto found = std::ranges::find(colorList, type, &ColorData::type);
  object.Get<Widget>()->colour = found == colorList.end() ? Colour{} : found->color;
}

}  // namespace plazio
