// Buttons with a state that other code sets.
#pragma once
#include "core/state_button.h"

namespace plazio {

// A button that looks faded while it is disabled:
//   <Sprite.GameButton name="next" picture="btn-icon"> … </Sprite.GameButton>
class GameButton : public StateButton {
 public:
  // In the states Disable and Hide, the colours of the button and its widgets are multiplied by these.
  Colour DisableColor{128, 128, 128, 150}, HideColor{0, 0, 0, 0};
  std::string disablePicture;           // picture for the disabled state; used instead of DisableColor
  bool useColor = true;                 // if false, a disabled button looks normal and can still be pressed
  std::string ClickSoundKey = "click";  // played when the button is pressed; may be empty

  GameButton() { clickSound.clear(); }  // ClickSoundKey is played instead
  // Select means that a finger presses the button. Disable and Hide prevent presses, unless useColor is false.
  void SetState(State state) override;
  void SetVisible(bool isVisible) { object.SetActive(isVisible); }  // does not change the state

  void OnCreated() override { StoreColoursOnce(); }
  void OnPress(const Finger& finger) override;
  void OnPressEnded(const Finger& finger, bool isClick) override;
  FIELDS(GameButton, StateButton, DisableColor, HideColor, disablePicture, useColor, ClickSoundKey)
};

// A button that is clicked as soon as a finger touches it. Subclasses decide how it looks.
class CustomButton : public StateButton {
 public:
  CustomButton() { sinks = false; }     // ActionTouch changes the look instead
  void SetState(State state) override;  // any state except Disable enables the button and shows its normal look
  bool KeyPressAble() const { return GetState() == State::Normal; }  // also true while the object is inactive
  void OnTouch();   // shows the touched look and raises `clicked`, unless the state is Disable
  void OnNormal();  // enables the button and shows its normal look, unless its state is Disable

  void OnPress(const Finger& finger) override;
  void OnPressEnded(const Finger& finger, bool isClick) override;
  void OnInactive() override { DisableKeepingState(); }  // other code sets the state when the button is shown again

 protected:
  virtual void ActionNormal() {}   // shows the normal look
  virtual void ActionTouch() {}    // shows the look while a finger touches the button
  virtual void ActionDisable() {}  // shows the disabled look; also called when the object is deactivated

 private:
  void DisableKeepingState();  // disables the button without changing GetState()
  FIELDS(CustomButton, StateButton)
};

}  // namespace plazio
