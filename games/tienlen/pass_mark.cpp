#include "games/tienlen/pass_mark.h"

namespace plazio {

COMPONENT(TienlenPassmark)

Seconds TienlenPassmark::Show(bool isAnimation) {
  Hide();
  object.SetActive(true);
  if (!isAnimation) return 0s;
  PunchScale({0.5f, 0.5f}, 0.2s);
  return 0.2s;
}

void TienlenPassmark::Hide() {
  StopObjectTweens();
  object.Get<Widget>()->alpha = 1;
  object.scale = {1, 1, 1};
  object.SetActive(false);
}

void TienlenPassmark::Hide(bool isAnimation) {
  if (!isAnimation || !object.IsActive()) return Hide();
  ScaleTo({2, 1, 1}, 0.3s);
  object.Get<Widget>()->FadeTo(0, 0.3s).Then([this] { Hide(); });
}

}  // namespace plazio
