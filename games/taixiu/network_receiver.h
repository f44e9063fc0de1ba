// Sends and receives the messages of the dice game's popup. It lives as long as the popup, and ignores messages about
// the other version of the game.
#pragma once
#include "games/taixiu/popup.h"
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

class TaiXiuNetworkReceiver : public Singleton<TaiXiuNetworkReceiver> {
 public:
  void ReqGameHistoryToS();   // results of past rounds
  void ReqMyCurrentBetToS();  // the player's bet in this round
  void ReqWinStreak();
  // Places a bet.
  void ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney);
  void ReqMyHistoryBetToS();  // rounds in which the player has bet
  void ReqTopRank();          // the ranking of the winners
  void ReqCurrentBetList();   // bets of all players in this round

  void AwakeEx() override;  // finds the popup, and requests the results of past rounds
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  template <class M> void AddPopupHandler(void (PopupTaiXiu::*show)(const M&));
  void RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history);  // the player's rounds and rewards
  void OnReconnect(ConnectResult result);  // requests everything again, unless the player is at a table
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);  // what the player has won or lost in the round
  Ref<PopupTaiXiu> taiXiuPopup_;
  FIELDS(TaiXiuNetworkReceiver, Component)
};

}  // namespace plazio
