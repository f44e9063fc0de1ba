#include "core/state_button.h"

namespace plazio {

void StateButton::StoreColoursOnce() {
  if (storedColours_.empty())
    object.ForEachInTree<Widget>([&](Widget& widget) { storedColours_.push_back({widget, widget.colour}); });
}

void StateButton::ApplyLook(const Look& look) {
  Sprite* background = object.Get<Sprite>();
  if (background && !look.picture.empty()) {
    if (pictureToRestore_.empty()) pictureToRestore_ = background->picture;
    background->picture = look.picture;
  } else if (background && !pictureToRestore_.empty()) {
    background->picture = std::exchange(pictureToRestore_, {});
  }
  for (StoredColour& stored : storedColours_) {
    if (!stored.widget) continue;  // the widget was destroyed
    const bool usesContentColour = stored.widget != background && IsSet(look.contentColour);
    stored.widget->colour = usesContentColour ? look.contentColour : stored.colour * look.colourFactor;
  }
}

}  // namespace plazio
