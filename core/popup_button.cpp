#include "core/popup_button.h"

namespace plazio {

COMPONENT(PopupButton)

void PopupButton::SetState(State state) {
  state_ = state;
  enabled = state != State::Disable;

  Sprite& face = *object.Get<Sprite>();
  if (normalPicture_.empty()) normalPicture_ = face.picture;
  face.picture = state == State::Select ? selectPicture : state == State::Disable ? disablePicture : normalPicture_;
  if (face.picture.empty()) face.picture = normalPicture_;

  for (auto& part : std::exchange(parts_, {})) {
    if (part.widget) part.widget->colour = part.colour;
  }
  if (state == State::Normal) return;
  const Colour& colour = state == State::Select ? selectColour : disableColour;
  if (colour.ofStyle) return;
  object.EachBelow<Widget>([&](Widget& widget) {
    if (&widget == &face) return;
    parts_.push_back({widget, widget.colour});
    widget.colour = colour;
  });
}

void PopupButton::ChangeButtonText(const std::string& text) {
  object.EachBelow<Label>([&](Label& label) { label.text = text; });
}

}  // namespace plazio
