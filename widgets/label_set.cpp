#include "widgets/label_set.h"

namespace plazio {

COMPONENT(WidgetLabelSet)

void WidgetLabelSet::PlaceWidget() {
  auto* label = object.Get<Label>();
  if (label && moveWidget) SortPosition(*label);
}

void WidgetLabelSet::SortPosition(Widget& moveWidget, Widget& label, float padding, Direction direction) {
  // In the order of Direction. For Side::Middle, PlaceBeside does nothing.
  constexpr Side sides[] = {Side::Middle, Side::Left, Side::Right};
  PlaceBeside(moveWidget.object, label, sides[static_cast<int>(direction)], padding);
}

}  // namespace plazio
