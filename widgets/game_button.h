// Buttons with a state that their owner sets.
#pragma once
#include "core/state_button.h"

namespace plazio {

// A button that fades while it is of no use: <Sprite.GameButton name="next" picture="btn-icon"> … </Sprite.GameButton>
class GameButton : public StateButton {
 public:
  // In these states all that stood on it at first has its own colour times this one.
  Colour DisableColor{128, 128, 128, 150}, HideColor{0, 0, 0, 0};
  std::string disablePicture;           // in place of DisableColor: what a disabled button looks like in the kit
  bool useColor = true;                 // off: it only remembers its state
  std::string ClickSoundKey = "click";  // when a finger comes down; may be empty

  GameButton() { clickSound.clear(); }
  void SetState(State state) override;  // Select: a finger is on it
  void SetVisible(bool isVisible) { object.SetActive(isVisible); }

  void OnCreated() override { StoreColours(); }
  void OnPress(const Finger& finger) override;
  void OnRelease(const Finger& finger, bool click) override;
  FIELDS(GameButton, StateButton, DisableColor, HideColor, disablePicture, useColor, ClickSoundKey)
};

// A button that acts as soon as a finger comes down. Its subclass draws it.
class CustomButton : public StateButton {
 public:
  CustomButton() { sinks = false; }
  void SetState(State state) override;
  bool KeyPressAble() const { return GetState() == State::Normal; }
  void OnTouch();  // as when a finger comes down: `clicked` is raised here, not when it leaves
  void OnNormal();

  void OnPress(const Finger& finger) override;
  void OnRelease(const Finger& finger, bool click) override;
  void OnInactive() override { TurnOff(); }  // once it shows again, its owner sets the state anew

 protected:
  virtual void ActionNormal() {}
  virtual void ActionTouch() {}
  virtual void ActionDisable() {}

 private:
  void TurnOff();
  FIELDS(CustomButton, StateButton)
};

}  // namespace plazio
