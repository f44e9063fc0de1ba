// The free gold of the lobby: how often he can still take some today, and when the next time is.
#pragma once
#include "core/localizing.h"
#include "lobby/lobby_scene.h"
#include "widgets/game_button.h"

namespace plazio {

class LobbyFreeGoldComponent : public Component, public ILocalizeLanguageReceiver {
 public:
  static void SetInfo(int count, double remainTime);  // claims left today; ms until the next one
  static Routine Claim();                             // also while it does not show; the lobby runs it
  void ReqFreeGold() { LobbySceneManager::Instance()->ReqFreeGold(); }
  void LocalizeText() override;
  void OnActive() override;

 private:
  void Show();
  void SetButton(bool isEnabled);
  Routine UpdateRemainTime();

  static inline PerRun<double> nextClaimAt_;  // real time from which he can take it again
  RunningRoutine countdown_;
  Ref<Label> remainCountText_, descText_, remainTimeText_;
  OptionalRef<GameButton> gameButton_;
  FIELDS(LobbyFreeGoldComponent, Component, remainCountText_, descText_, remainTimeText_, gameButton_, ReqFreeGold)
};

}  // namespace plazio
