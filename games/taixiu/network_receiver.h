#pragma once
#include "games/taixiu/popup.h"
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

// Sends the requests of the dice game's popup and passes the server's messages on to it. Lives as long as the popup.
// Ignores messages about the version of the game that is not open.
class TaiXiuNetworkReceiver : public Singleton<TaiXiuNetworkReceiver> {
 public:
  void ReqGameHistoryToS();   // results of past rounds
  void ReqMyCurrentBetToS();  // the local player's bet in this round
  void ReqWinStreak();        // how many rounds the local player won in a row
  void ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney);
  void ReqMyHistoryBetToS();  // rounds in which the local player bet
  void ReqTopRank();          // today's winners
  void ReqCurrentBetList();   // bets of all players in this round

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  // Passes each message M to a method of the popup.
  template <class M> void AddPopupHandler(void (PopupTaiXiu::*show)(const M&));
  void RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history);  // the local player's rounds and rewards
  void OnReconnect(ConnectResult result);
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);  // the gold won or lost in the round
  Ref<PopupTaiXiu> taiXiuPopup_;                                   // on the same object
  FIELDS(TaiXiuNetworkReceiver, Component)
};

}  // namespace plazio
