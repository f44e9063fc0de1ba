// Shows how often the player can still take free gold today, and when the next time is.
#pragma once
#include "core/localizing.h"
#include "lobby/lobby_scene.h"
#include "widgets/game_button.h"

namespace plazio {

// Shows how often and when the player can claim free gold, and has a button for it.
class LobbyFreeGoldComponent : public Component, public ILocalizeLanguageReceiver {
 public:
  // Updates the display. count: how often the player can still claim today. remainTime: milliseconds until the next
  // claim is possible.
  static void SetInfo(int count, double remainTime);
  // Claims free gold and shows the result. The lobby runs this routine, so that it goes on if this component is hidden.
  static Routine Claim();
  void ReqFreeGold() { LobbySceneManager::Instance()->ReqFreeGold(); }
  void LocalizeText() override;
  void OnActive() override;  // also updates the display when MyInfo changes

 private:
  void Show();  // updates the texts, and starts the countdown
  void SetButton(bool isEnabled);
  Routine UpdateRemainTime();  // shows the time until the next claim, and then enables the button

  static inline PerRun<double> nextClaimAt_;  // seconds, in the time of RealTime()
  RunningRoutine countdownRoutine_;
  // remainCountText_: how many claims are left today. descText_: invites the player to claim gold or, if no claim is
  // left, to wait until tomorrow. remainTimeText_: the time until the next claim.
  Ref<Label> remainCountText_, descText_, remainTimeText_;
  OptionalRef<GameButton> gameButton_;  // claims the gold
  FIELDS(LobbyFreeGoldComponent, Component, remainCountText_, descText_, remainTimeText_, gameButton_, ReqFreeGold)
};

}  // namespace plazio
