#include "widgets/more_below.h"

namespace plazio {

COMPONENT(MoreBelow)

void MoreBelow::OnActive() { AtFrameEnd(*this, &MoreBelow::Show); }

void MoreBelow::Show() {
  Scroll& list = *object.GetAbove<Scroll>();
  Sprite& shade = *object.Get<Sprite>();
  const float height = shade.size.x;  // it lies on its side
  object.position.y = (height - list.object.Get<Panel>()->size.y) / 2;
  shade.alpha = std::clamp((list.End() - list.Position()) / height, 0.f, 1.f);
}

}  // namespace plazio
