#include "widgets/by_shape.h"

namespace plazio {

COMPONENT(ByShape)

void ByShape::OnActive() {
  Choose();
  AtFrameEnd(*this, &ByShape::Choose);
}

void ByShape::Choose() {
  const Vec2 screen = Screen::current->Visible();
  const bool isSquare = screen.x < 1.5f * screen.y;
  object.Children()[0]->SetActive(!isSquare);
  object.Children()[1]->SetActive(isSquare);
}

}  // namespace plazio
