// The button of popups. The templates ButtonPrimary and ButtonSecondary contain it:
//   <ButtonSecondary name="send" at="150 -118" caption.text="@Ui_Send"/>
#pragma once
#include "core/state_button.h"

namespace plazio {

class PopupButton : public StateButton {
 public:
  // Pictures of the selected and the disabled button. If empty, the button keeps its normal picture.
  std::string selectPicture, disablePicture;
  // Colours of the widgets on the button while it is selected or disabled. If unset, the widgets keep their own.
  Colour selectColour = unsetColour, disableColour = unsetColour;

  void SetState(State state) override;             // a disabled button ignores taps
  void ChangeButtonText(const std::string& text);  // changes all labels on the button

  void OnCreated() override { SetState(GetState()); }
  FIELDS(PopupButton, StateButton, selectPicture, disablePicture, selectColour, disableColour)
};

}  // namespace plazio
