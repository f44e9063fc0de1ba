#include "table/user_add_ui.h"

#include "core/localizing.h"
#include "core/sound_manager.h"

namespace plazio {

COMPONENT(UserAddUI)

void UserAddUI::ShowLevelGauge(float levelValue) {
  if (levelGauge_) levelGauge_->ShowLevelGauge(levelValue);
}

void UserAddUI::ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation) {
  if (levelGauge_) levelGauge_->ShowLevelGauge(levelValue, newLevelValue, isShowAnimation);
}

void UserAddUI::PlayResultSound(bool isWin, bool isAllin) {
  const char* lossSound = isAllin ? "e_AllIn" : "e_Lose";
  SoundManager::QueueSimultaneousSounds({isWin ? "e_win" : lossSound});
}

void UserAddUI::ShowAsAllowed(PopupButton& button, bool isAllowed) {
  button.Enable(isAllowed);
  button.enabled = true;  // a tap shows the reason
}

bool UserAddUI::CheckAllowed(const PopupButton& button, const char* reasonKey) const {
  if (button.GetState() == PopupButton::State::Normal) return true;
  const Vec2 half = button.object.Get<Sprite>()->size * 0.5f;
  why_->object.position = button.object.position.Flat() + half;
  why_->Show(Translate(reasonKey));
  return false;
}

}  // namespace plazio
