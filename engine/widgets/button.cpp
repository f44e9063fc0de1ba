#include "engine/widgets/button.h"

#include <limits>

#include "engine/content/fields.h"
#include "engine/screen/input.h"
#include "engine/services/sound.h"
#include "engine/stage/stage.h"

namespace engine {

COMPONENT(Button)

void Button::OnPress(const Finger&) {
  if (!clickSound.empty() && Sound::current) Sound::Play(clickSound);
  sinkingWidget_ = sinks ? MainWidgetInTree(object) : nullptr;
  if (sinkingWidget_) sinkingWidget_->looksPressedUntil = std::numeric_limits<double>::infinity();
  pressBegan();
}

void Button::OnPressEnded(const Finger&, bool isClick) {
  constexpr double minPressedSeconds = 0.1;  // otherwise the player would not see a quick tap
  if (sinkingWidget_) sinkingWidget_->looksPressedUntil = RealTime() + minPressedSeconds;
  const Ref<Button> self(*this);  // a handler may destroy this button
  pressEnded();
  if (!self || !isClick) return;
  clicked();
  if (self) CallNearestMethod(object, calls);
}

}  // namespace engine
