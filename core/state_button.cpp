#include "core/state_button.h"

namespace plazio {

void StateButton::Remember() {
  if (parts_.empty()) object.EachBelow<Widget>([&](Widget& widget) { parts_.push_back({widget, widget.colour}); });
}

void StateButton::Draw(const Look& look) {
  Sprite* face = object.Get<Sprite>();
  if (face && !look.picture.empty()) {
    std::string before = std::exchange(face->picture, look.picture);
    if (ownPicture_.empty()) ownPicture_ = std::move(before);
  } else if (face && !ownPicture_.empty()) {
    face->picture = std::exchange(ownPicture_, {});
  }
  for (Part& part : parts_) {
    if (!part.widget) continue;
    const bool isWord = part.widget != face && !look.words.ofStyle;
    part.widget->colour = isWord ? look.words : part.colour * look.factor;
  }
}

}  // namespace plazio
