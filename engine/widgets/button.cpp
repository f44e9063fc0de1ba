#include "engine/widgets/button.h"

#include "engine/content/fields.h"

namespace engine {

COMPONENT(Button)

void Button::OnRelease(const Finger&, bool click) {
  released();
  if (click) clicked();
}

}  // namespace engine
