#include "widgets/list_fade.h"

namespace plazio {

COMPONENT(ListFade)

void ListFade::UpdateEdges() {
  Scroll& list = *object.GetInSelfOrAncestors<Scroll>();
  const float height = below_->size.x;  // the sprites are rotated by 90 degrees
  const float distanceToCentre = (list.object.Get<Panel>()->size.y - height) / 2;
  above_->object.position.y = distanceToCentre;
  below_->object.position.y = -distanceToCentre;
  above_->alpha = std::clamp(list.Position() / height, 0.f, 1.f);
  below_->alpha = std::clamp((list.MeasureMaxPosition() - list.Position()) / height, 0.f, 1.f);
}

}  // namespace plazio
