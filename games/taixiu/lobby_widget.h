// The dice game in the lobby: its buttons, and the local player's results while the popup is closed.
#pragma once
#include "games/taixiu/sides.h"
#include "session/reconnect_manager.h"
#include "widgets/dice.h"

namespace plazio {

// The button for one version of the dice game. It shows the current round and opens the popup.
class TaiXiuObject : public Component {
 public:
  void OnCreated() override;
  void OnActive() override;

 private:
  void ReqTaiXiuInfo();  // requests the state of the round
  void OnReconnect(ConnectResult result);
  void OnBtnTaixiuPopup();
  void ShowTaiXiuInLobby(const Overunder::GameInfoToC& info);  // shows the phase and restarts its countdown
  void ShowPots(int64_t money);                                // `money` is the sum of all players' bets
  // Shows the seconds left for bets or, in the result phase, the dice and then their sum. The phase `state` ends in
  // `time` seconds.
  Routine CountDown(int time, int state);
  void ShowDiceOrEmblem(bool areDiceShown);
  void ShowResultDices();                       // stops the rolling dice at the result
  void ShowResultOrEmblem(bool isResultShown);  // the result is the winning side and the sum of the dice
  void ResetForNewRound();
  // Waits until the dice show the result. Then shows the gold won (`won`, without the bet) or lost (`net`, below 0).
  Routine ShowTaiXiuGoldChange(int64_t won, int64_t net);

  void RcvLobbyTaiXiuInfo(const Overunder::GameInfoToC& info);     // when a phase begins
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);  // shows the gold change, not the dice
  void RcvGameInfoReply(const Overunder::GameInfoReply& reply);    // the reply to ReqTaiXiuInfo
  void RcvTaiXiuOtherUserBetting(const Overunder::OtherUserBettingToC& bet);
  // Shows the gold won or lost in rounds that ended while the local player was disconnected or at a table.
  void RcvShowTaiXiuWinLose(const Overunder::WinloseToC& notice);
  void RcvTaiXiuConfig(const Overunder::GameRule& rule);  // stores the bet limit

  int taixiuVersion_ = Overunder::OVER_UNDER;  // an Overunder::MiniGameType
  std::array<int, 3> result_{};                // the three dice of the last result
  int64_t gameNoOfResult_ = 0;                 // the round that `result_` belongs to
  RunningRoutine countDown_;
  std::vector<Ref<Dices>> dices_;
  Ref<Label> countDownTaiXiuLabel_;
  Ref<Label> lbChangeMoney_;  // the gold that the local player won or lost
  Ref<Label> lbPots_, lbResultSum_, lbResultSide_;
  Ref<Object> clock_;
  Ref<Object> emblem_;  // visible while there are no dice and no result
  Ref<Object> changeMoneyEffect_;
  Ref<Object> eventWinStreak_;  // says that win streaks are rewarded
  Ref<Sprite> iconTaiXiuResult_;
  FIELDS(TaiXiuObject, Component, OnBtnTaixiuPopup, taixiuVersion_, dices_, countDownTaiXiuLabel_, lbChangeMoney_,
         lbPots_, lbResultSum_, lbResultSide_, clock_, emblem_, changeMoneyEffect_, eventWinStreak_, iconTaiXiuResult_)
};

// Confirms every result to the server. Requests the local player's gold after each bet, and when the dice show the
// result. Has no UI and also works while the game's buttons are hidden.
class LobbyTaiXiuResults : public Component {
 public:
  void OnActive() override;

 private:
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);
  void RequestBalance();
  FIELDS(LobbyTaiXiuResults, Component)
};

// Shows a button for each version of the dice game that the settings enable for this app.
class LobbyTaiXiuUI : public Component {
 public:
  void OnCreated() override;

 private:
  Ref<Object> btnTaiXiuVer01_, btnTaiXiuVer02_;
  FIELDS(LobbyTaiXiuUI, Component, btnTaiXiuVer01_, btnTaiXiuVer02_)
};

}  // namespace plazio
