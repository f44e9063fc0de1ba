#include "table/text_list.h"

namespace plazio {

COMPONENT(TextList)

bool TextList::IsAtNewest() const {
  constexpr float near = 20;  // design pixels from the end
  Scroll& scroll = *object.Get<Scroll>();
  return scroll.ExpectedStopPosition() > scroll.MeasureMaxPosition() - near;
}

void TextList::RemoveExcessLine() {
  Object& content = Content().object;
  if (static_cast<int>(content.Children().size()) > maxLines) content.Children().front()->DestroyNow();
}

void TextList::ScrollToNewest() {
  Scroll& scroll = *object.Get<Scroll>();
  scroll.SetPosition(scroll.MeasureMaxPosition());
}

void TextList::Clear() {
  Content().object.DestroyChildrenNow();
  object.Get<Scroll>()->SetPosition(0);
}

}  // namespace plazio
