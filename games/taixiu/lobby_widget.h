// The dice game in the lobby: its buttons, and the player's results while the popup is closed.
#pragma once
#include "games/taixiu/sides.h"
#include "session/reconnect_manager.h"
#include "widgets/dice.h"

namespace plazio {

// The button for one version of the dice game. It shows the running round, and opens the popup.
class TaiXiuObject : public Component {
 public:
  void OnCreated() override;  // shows or hides `eventWinStreak_`
  void OnActive() override;   // subscribes to the server's messages, and requests the state of the round

 private:
  void ReqTaiXiuInfo();                    // requests the state of the round
  void OnReconnect(ConnectResult result);  // requests the state of the round, unless the player is at a table
  void OnBtnTaixiuPopup();                 // opens the popup for this version, and requests the state of the round
  void ShowTaiXiuInLobby(const Overunder::GameInfoToC& info);  // shows a new phase, and starts its countdown
  void ShowPots(int64_t money);                                // the bets of all players
  // Shows the seconds for bets or, in the result phase, the dice and then the sum. `time`: seconds until the phase
  // `state` ends.
  Routine CountDown(int time, int state);
  void ShowDicesOrEmblem(bool areDicesShown);
  void ShowResultDices();                       // the rolling dice stop at the result
  void ShowResultOrEmblem(bool isResultShown);  // the result: the winning side, and the sum of the dice
  void HidePreviousRound();                     // hides its dice, its result, and the player's gold change
  // Waits until the dice have fallen. Then shows `won` if `net` is above 0, and otherwise `net`, the lost gold as a
  // negative number.
  Routine ShowTaiXiuGoldChange(int64_t won, int64_t net);

  void RcvLobbyTaiXiuInfo(const Overunder::GameInfoToC& info);     // a phase has begun
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);  // shows the player's gold change, not the dice
  void RcvGameInfoReply(const Overunder::GameInfoReply& reply);    // the reply to ReqTaiXiuInfo
  void RcvTaiXiuOtherUserBetting(const Overunder::OtherUserBettingToC& bet);  // updates `lbPots_`
  // Shows how much the player has won or lost in rounds that ended while they were disconnected or at a table.
  void RcvShowTaiXiuWinLose(const Overunder::WinloseToC& notice);
  void RcvTaiXiuConfig(const Overunder::GameRule& rule);  // stores the largest total bet in a round

  int taixiuVersion_ = Overunder::OVER_UNDER;  // an Overunder::MiniGameType
  std::array<int, 3> result_{};                // the three dice of the last result
  int64_t diceGameNo_ = 0;                     // the round that `result_` belongs to
  std::vector<Ref<Dices>> dices_;              // shown only in the result phase
  // `countDownTaiXiuLabel_`: seconds left for bets. `lbChangeMoney_`: the gold that the player has won or lost.
  // `lbPots_`: the bets of all players.
  Ref<Label> countDownTaiXiuLabel_, lbChangeMoney_, lbPots_, lbResultSum_, lbResultSide_;
  // `emblem_`: shown while there are no dice and no result. `changeMoneyEffect_`: the box around `lbChangeMoney_`.
  // `eventWinStreak_`: says that win streaks are rewarded.
  Ref<Object> clock_, emblem_, changeMoneyEffect_, eventWinStreak_;
  Ref<Sprite> iconTaiXiuResult_;  // picture of the winning side
  FIELDS(TaiXiuObject, Component, OnBtnTaixiuPopup, taixiuVersion_, dices_, countDownTaiXiuLabel_, lbChangeMoney_,
         lbPots_, lbResultSum_, lbResultSide_, clock_, emblem_, changeMoneyEffect_, eventWinStreak_, iconTaiXiuResult_)
};

// Confirms every result to the server, and requests the player's gold after each bet and when the dice have come to
// rest. Has no UI, and works also while the game's buttons are hidden.
class LobbyTaiXiuResults : public Component {
 public:
  void OnActive() override;  // subscribes to results, and to the replies to bets

 private:
  // Confirms the result to the server, and requests the player's gold when the dice have come to rest.
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);
  void RequestGold();
  FIELDS(LobbyTaiXiuResults, Component)
};

// Shows a button for each version of the dice game that the settings enable for this app.
class LobbyTaiXiuUI : public Component {
 public:
  void OnCreated() override;  // shows or hides each button

 private:
  Ref<Object> btnTaiXiuVer01_, btnTaiXiuVer02_;
  FIELDS(LobbyTaiXiuUI, Component, btnTaiXiuVer01_, btnTaiXiuVer02_)
};

}  // namespace plazio
