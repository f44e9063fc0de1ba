#include "widgets/equal_widths.h"

namespace plazio {

COMPONENT(EqualWidths)

void EqualWidths::FillRow() {
  Rows& row = *object.Get<Rows>();
  auto isVisible = [](auto& child) { return child->IsAlive() && child->IsActiveSelf(); };
  const float count = float(std::ranges::count_if(object.Children(), isVisible));
  const float width = (row.size.x + row.spacing) / count - row.spacing;
  for (auto& child : object.Children()) {
    if (isVisible(child)) MainWidgetInTree(*child)->size.x = width;
  }
  row.ArrangeChildren();
}

}  // namespace plazio
