#include "core/state_button.h"

namespace plazio {

void StateButton::StoreColours() {
  if (storedColours_.empty())
    object.ForEachInChildren<Widget>([&](Widget& widget) { storedColours_.push_back({widget, widget.colour}); });
}

void StateButton::ApplyLook(const Look& look) {
  Sprite* face = object.Get<Sprite>();
  if (face && !look.picture.empty()) {
    std::string before = std::exchange(face->picture, look.picture);
    if (normalPicture_.empty()) normalPicture_ = std::move(before);
  } else if (face && !normalPicture_.empty()) {
    face->picture = std::exchange(normalPicture_, {});
  }
  for (StoredColour& part : storedColours_) {
    if (!part.widget) continue;
    const bool isWord = part.widget != face && !look.contentColour.isStyleFactor;
    part.widget->colour = isWord ? look.contentColour : part.colour * look.colourFactor;
  }
}

}  // namespace plazio
