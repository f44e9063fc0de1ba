#include "table/user_add_ui.h"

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
  SoundManager::PlaySound(isWin ? "e_win" : isAllin ? "e_AllIn" : "e_Lose");
}

}  // namespace plazio
