// Effects that every table has; each game adds its own.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

class EffectManager : public Component {
 public:
  virtual void Initialize();  // hides all effects
  // ---- phases of a hand, see ProcedureManager::SetGameStart
  virtual void SetGameStart() {}
  virtual void SetGameResult() {}
  // Hides the level-up effect. Overrides have to call this function, too.
  virtual void SetGameResultEnd() { HideLevelUpEffect(); }
  void ShowLevelUpEffect(PlayerCanvasUI& player);
  void HideLevelUpEffect() { levelUpEffectPool_.AllEndUse(); }
  void OnActive() override { Initialize(); }

 private:
  RecycleMono::Manager levelUpEffectPool_;
  FIELDS(EffectManager, Component, levelUpEffectPool_)
};

}  // namespace plazio
