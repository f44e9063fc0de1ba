#include "widgets/by_shape.h"

namespace plazio {

COMPONENT(ByShape)

void ByShape::OnActive() {
  ShowFittingChild();
  CallEveryFrameEnd(*this, &ByShape::ShowFittingChild);
}

void ByShape::ShowFittingChild() {
  const Vec2 screen = Screen::current->VisibleSize();
  const bool isSquare = screen.x < 1.5f * screen.y;
  object.Children()[0]->SetActive(!isSquare);
  object.Children()[1]->SetActive(isSquare);
}

}  // namespace plazio
