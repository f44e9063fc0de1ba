#include "table/text_list.h"

namespace plazio {

COMPONENT(TextList)

bool TextList::FollowsNewest() const {
  constexpr float near = 20;  // design pixels from the end
  Scroll& scroll = *object.Get<Scroll>();
  return scroll.Destination() > scroll.End() - near;
}

void TextList::Keep(bool follows) {
  Object& content = Content().object;
  if (static_cast<int>(content.Children().size()) > most) content.Children().front()->DestroyNow();
  Scroll& scroll = *object.Get<Scroll>();
  if (follows) scroll.SetPosition(scroll.End());
}

void TextList::Clear() {
  Content().object.DestroyChildren();
  object.Get<Scroll>()->SetPosition(0);
}

}  // namespace plazio
