#include "widgets/aspect_ratio_switch.h"

namespace plazio {

COMPONENT(AspectRatioSwitch)

void AspectRatioSwitch::OnActive() {
  ShowFittingChild();
  CallEachFrameEndUntilInactive(*this, &AspectRatioSwitch::ShowFittingChild);
}

void AspectRatioSwitch::ShowFittingChild() {
  const Vec2 screen = Screen::current->VisibleSize();
  const bool isNearlySquare = screen.x < 1.5f * screen.y;
  object.Children()[0]->SetActive(!isNearlySquare);
  object.Children()[1]->SetActive(isNearlySquare);
}

}  // namespace plazio
