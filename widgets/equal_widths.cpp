#include "widgets/equal_widths.h"

namespace plazio {

COMPONENT(EqualWidths)

void EqualWidths::ShareWidth() {
  Rows& row = *object.Get<Rows>();
  auto shows = [](auto& child) { return child->IsAlive() && child->IsActiveSelf(); };
  const float width = row.size.x + row.spacing, count = float(std::ranges::count_if(object.Children(), shows));
  for (auto& child : object.Children()) {
    if (shows(child)) MainWidgetOf(*child)->size.x = width / count - row.spacing;
  }
  row.Arrange();
}

}  // namespace plazio
