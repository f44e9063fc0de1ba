#include "core/popup_button.h"

namespace plazio {

COMPONENT(PopupButton)

void PopupButton::SetState(State state) {
  StateButton::SetState(state);
  enabled = state != State::Disable;
  if (state == State::Normal) {
    ApplyLook({});
    return ClearStoredColours();  // so that later changes by other code count as the normal look
  }
  const bool isSelected = state == State::Select;
  const Colour& contentColour = isSelected ? selectColour : disableColour;
  if (IsSet(contentColour)) StoreColoursOnce();  // ApplyLook changes only the colours that are stored
  ApplyLook({isSelected ? selectPicture : disablePicture, contentColour});
}

void PopupButton::ChangeButtonText(const std::string& text) {
  object.ForEachInChildren<Label>([&](Label& label) { label.text = text; });
}

}  // namespace plazio
