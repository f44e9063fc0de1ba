#include "table/effect_manager.h"

namespace plazio {

COMPONENT(EffectManager)

void EffectManager::Initialize() {
  StopRoutines();
  HideLevelUpEffect();
}

void EffectManager::ShowLevelUpEffect(PlayerCanvasUI& player) {
  levelUpEffectPool_.GetFreeObject<LevelUpEffect>(player.object).Show();
}

}  // namespace plazio
