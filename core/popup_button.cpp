#include "core/popup_button.h"

namespace plazio {

COMPONENT(PopupButton)

void PopupButton::SetState(State state) {
  StateButton::SetState(state);
  enabled = state != State::Disable;
  if (state == State::Normal) {
    ApplyLook({});
    // Other code may change the colours while the button is in the normal state. So the next state that changes the
    // colours must store them again.
    return ClearStoredColours();
  }
  const bool isSelected = state == State::Select;
  const Colour& contentColour = isSelected ? selectColour : disableColour;
  if (IsSet(contentColour)) StoreColoursOnce();  // ApplyLook changes only the colours that are stored
  ApplyLook({isSelected ? selectPicture : disablePicture, contentColour});
}

void PopupButton::ChangeButtonText(const std::string& text) {
  object.ForEachInTree<Label>([&](Label& label) { label.text = text; });
}

}  // namespace plazio
