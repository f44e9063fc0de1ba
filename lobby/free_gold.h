// Shows how often the player can still claim free gold today, and when. A button claims the gold.
#pragma once
#include "core/localizing.h"
#include "lobby/lobby_scene.h"
#include "widgets/game_button.h"

namespace plazio {

class LobbyFreeGoldComponent : public Component, public ILocalizeLanguageReceiver {
 public:
  static void SetInfo(int claimsLeftToday, double millisecondsToNextClaim);
  // Claims free gold and shows the result. Only the lobby starts this routine, so that the claim continues if this
  // component is hidden.
  static Routine Claim();
  void ReqFreeGold() { LobbySceneManager::Instance()->ReqFreeGold(); }
  void LocalizeText() override;
  void OnActive() override;  // shows what SetInfo() received last; sends no request

 private:
  void Show();  // also starts the countdown
  void SetButton(bool isEnabled);
  Routine UpdateRemainTime();  // if claims are left today, shows the time until the next one, then enables the button

  static inline PerRun<double> nextClaimAt_;  // when the next claim is possible, in seconds of RealTime()
  RunningRoutine countdownRoutine_;
  Ref<Label> remainCountText_;  // how many claims are left today
  Ref<Label> descText_;         // invites the player to claim gold or, if no claim is left, to wait until tomorrow
  Ref<Label> remainTimeText_;   // the time until the next claim
  OptionalRef<GameButton> gameButton_;  // claims the gold
  FIELDS(LobbyFreeGoldComponent, Component, remainCountText_, descText_, remainTimeText_, gameButton_, ReqFreeGold)
};

}  // namespace plazio
