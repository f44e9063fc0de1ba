#include "widgets/label_set.h"

namespace plazio {

COMPONENT(WidgetLabelSet)

void WidgetLabelSet::PlaceWidget() {
  auto* label = object.Get<Label>();
  if (label && moveWidget) SortPosition(*label);
}

void WidgetLabelSet::SortPosition(Widget& moveWidget, Widget& label, float padding, Direction direction) {
  constexpr Side sides[] = {Side::Middle, Side::Left, Side::Right};  // in the order of Direction
  PlaceBeside(moveWidget.object, label, sides[static_cast<int>(direction)], padding);
}

}  // namespace plazio
