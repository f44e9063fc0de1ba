#include "core/popup_button.h"

namespace plazio {

COMPONENT(PopupButton)

void PopupButton::SetState(State state) {
  StateButton::SetState(state);
  enabled = state != State::Disable;
  if (state == State::Normal) {
    Draw({});
    return Forget();  // whatever its owner changes from now on is its normal look
  }
  const bool isSelected = state == State::Select;
  const Colour& words = isSelected ? selectColour : disableColour;
  if (!words.ofStyle) Remember();
  Draw({isSelected ? selectPicture : disablePicture, words});
}

void PopupButton::ChangeButtonText(const std::string& text) {
  object.EachBelow<Label>([&](Label& label) { label.text = text; });
}

}  // namespace plazio
