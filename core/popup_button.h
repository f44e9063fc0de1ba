// The button of popups.
//   <ButtonSecondary name="send" at="150 -118" caption.text="@Ui_Send"/>
#pragma once
#include "core/state_button.h"

namespace plazio {

class PopupButton : public StateButton {
 public:
  // How the button looks while it is selected or disabled. Without a picture, it keeps its normal one. The colours are
  // for the widgets on the button. By default they are not set and have no effect.
  std::string selectPicture, disablePicture;
  Colour selectColour{.multipliesStyleColour = true}, disableColour{.multipliesStyleColour = true};

  void SetState(State state) override;             // a disabled button ignores taps
  void ChangeButtonText(const std::string& text);  // changes all labels on the button

  void OnCreated() override { SetState(GetState()); }
  FIELDS(PopupButton, StateButton, selectPicture, disablePicture, selectColour, disableColour)
};

}  // namespace plazio
