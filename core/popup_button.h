// The button of popups.
//   <ButtonSecondary name="send" at="150 -118" caption.text="@Ui_Send"/>
#pragma once
#include "core/state_button.h"

namespace plazio {

class PopupButton : public StateButton {
 public:
  // Without a picture a state looks like the normal one. What stands on the button takes the colour, once it is given.
  std::string selectPicture, disablePicture;
  Colour selectColour{.isStyleFactor = true}, disableColour{.isStyleFactor = true};

  void SetState(State state) override;
  void ChangeButtonText(const std::string& text);  // of all labels on it

  void OnCreated() override { SetState(GetState()); }
  FIELDS(PopupButton, StateButton, selectPicture, disablePicture, selectColour, disableColour)
};

}  // namespace plazio
