// The messages between the dice game's popup and the server.
#pragma once
#include "games/taixiu/popup.h"
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

// Sends the popup's requests, and passes the server's messages on to the popup. Lives as long as the popup, and ignores
// messages about the other version of the game.
class TaiXiuNetworkReceiver : public Singleton<TaiXiuNetworkReceiver> {
 public:
  void ReqGameHistoryToS();   // results of past rounds
  void ReqMyCurrentBetToS();  // the player's bet in this round
  void ReqWinStreak();        // how many rounds the player has won in a row
  // Places a bet.
  void ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney);
  void ReqMyHistoryBetToS();  // rounds in which the player has bet
  void ReqTopRank();          // the ranking of the winners
  void ReqCurrentBetList();   // bets of all players in this round

  void AwakeEx() override;       // finds the popup, and requests the results of past rounds
  void OnActive() override;      // subscribes to the server's messages
  void OnFirstFrame() override;  // requests the player's bet, the past rounds again, and the win streak

 private:
  // Passes each message M about the opened version to a method of the popup.
  template <class M> void AddPopupHandler(void (PopupTaiXiu::*show)(const M&));
  void RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history);  // the player's rounds and rewards
  // Requests the state of the round, the player's bet and the past rounds again, unless the player is at a table.
  void OnReconnect(ConnectResult result);
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);  // what the player has won or lost in the round
  Ref<PopupTaiXiu> taiXiuPopup_;                                   // on the same object
  FIELDS(TaiXiuNetworkReceiver, Component)
};

}  // namespace plazio
