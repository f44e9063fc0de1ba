#include "widgets/game_button.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(GameButton)
COMPONENT(CustomButton)

void GameButton::Initialize() {
  if (!parts_.empty()) return;
  object.EachBelow<Widget>([this](Widget& widget) { parts_.push_back({widget, widget.colour}); });
}

void GameButton::SetState(State state) {
  constexpr Colour quiet{0x8c, 0x72, 0x64};  // of words on a disabled button
  Initialize();
  state_ = state;
  if (!useColor) return;
  enabled = state == State::Normal || state == State::Select;
  Sprite* face = disablePicture.empty() ? nullptr : object.Get<Sprite>();
  bool isDrawnOff = face && state == State::Disable;
  if (isDrawnOff && face->picture != disablePicture) normalPicture_ = std::exchange(face->picture, disablePicture);
  if (!isDrawnOff && face && face->picture == disablePicture) face->picture = normalPicture_;
  for (Part& part : parts_) {
    Widget* widget = part.widget.Get();
    if (!widget) continue;
    widget->colour = part.colour;
    if (isDrawnOff && widget != face) widget->colour = quiet;
    if (!isDrawnOff && !enabled) widget->colour = part.colour * (state == State::Hide ? HideColor : DisableColor);
  }
}

void GameButton::OnPress(const Finger& finger) {
  SetState(State::Select);
  if (!ClickSoundKey.empty()) SoundManager::PlaySound(ClickSoundKey);
  Button::OnPress(finger);
}

void GameButton::OnRelease(const Finger& finger, bool click) {
  if (state_ == State::Select) SetState(State::Normal);  // else its owner has set another one meanwhile
  Button::OnRelease(finger, click);
}

void CustomButton::SetState(State state) {
  state_ = state;
  if (state == State::Disable) {
    TurnOff();
  } else {
    OnNormal();
  }
}

void CustomButton::OnNormal() {
  if (state_ == State::Disable) return;
  enabled = true;
  ActionNormal();
}

void CustomButton::OnTouch() {
  if (state_ == State::Disable) return;
  ActionTouch();
  clicked();
}

void CustomButton::TurnOff() {
  enabled = false;
  ActionDisable();
}

void CustomButton::OnPress(const Finger& finger) {
  Button::OnPress(finger);
  OnTouch();
}

void CustomButton::OnRelease(const Finger& finger, bool) {
  Button::OnRelease(finger, false);
  OnNormal();
}

}  // namespace plazio
