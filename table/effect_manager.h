// Effects at the tables of Tien len and Xi to. Each game adds its own effects.
#pragma once
#include "table/player_canvas_ui.h"

namespace plazio {

class EffectManager : public Component {
 public:
  virtual void Initialize();       // hides all effects
  virtual void SetGameStart() {}   // a hand starts
  virtual void SetGameResult() {}  // the hand is over, and its result follows
  // The result was shown. Hides the level-up effect, so overrides have to call this function.
  virtual void SetGameResultEnd() { HideLevelUpEffect(); }
  void ShowLevelUpEffect(PlayerCanvasUI& player);
  void HideLevelUpEffect() { levelUpEffectPool_.AllEndUse(); }
  void OnActive() override { Initialize(); }

 private:
  RecycleMono::Manager levelUpEffectPool_;
  FIELDS(EffectManager, Component, levelUpEffectPool_)
};

}  // namespace plazio
