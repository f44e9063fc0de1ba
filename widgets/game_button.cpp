#include "widgets/game_button.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(GameButton)
COMPONENT(CustomButton)

void GameButton::SetState(State state) {
  constexpr Colour disabledTextColour{0x8c, 0x72, 0x64};
  StoreColoursOnce();
  StateButton::SetState(state);
  if (!useColor) return;  // the button stays enabled and looks normal
  enabled = state == State::Normal || state == State::Select;
  if (enabled) return ApplyLook({});
  if (state == State::Disable && !disablePicture.empty()) return ApplyLook({disablePicture, disabledTextColour});
  ApplyLook({.colourFactor = state == State::Hide ? HideColor : DisableColor});
}

void GameButton::OnPress(const Finger& finger) {
  SetState(State::Select);
  if (!ClickSoundKey.empty()) SoundManager::PlaySound(ClickSoundKey);
  Button::OnPress(finger);
}

void GameButton::OnPressEnded(const Finger& finger, bool isClick) {
  // Keeps a state that other code has set while the button was pressed.
  if (GetState() == State::Select) SetState(State::Normal);
  Button::OnPressEnded(finger, isClick);
}

void CustomButton::SetState(State state) {
  StateButton::SetState(state);
  if (state == State::Disable) {
    DisableKeepingState();
  } else {
    OnNormal();
  }
}

void CustomButton::OnNormal() {
  if (GetState() == State::Disable) return;
  enabled = true;
  ActionNormal();
}

void CustomButton::OnTouch() {
  if (GetState() == State::Disable) return;
  ActionTouch();
  clicked();
}

void CustomButton::DisableKeepingState() {
  enabled = false;
  ActionDisable();
}

void CustomButton::OnPress(const Finger& finger) {
  Button::OnPress(finger);
  OnTouch();
}

void CustomButton::OnPressEnded(const Finger& finger, bool) {
  Button::OnPressEnded(finger, /*isClick=*/false);  // OnTouch has already raised `clicked`
  OnNormal();
}

}  // namespace plazio
