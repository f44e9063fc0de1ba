// Sends and receives the messages of the dice game's popup. It lives as long as the popup, and ignores messages about
// the other version of the game.
#pragma once
#include "games/taixiu/popup.h"
#include "session/network.h"
#include "session/reconnect_manager.h"

namespace plazio {

class TaiXiuNetworkReceiver : public Singleton<TaiXiuNetworkReceiver> {
 public:
  void ReqGameHistoryToS();
  void ReqMyCurrentBetToS();
  void ReqWinStreak();
  void ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney);
  void ReqMyHistoryBetToS();
  void ReqTopRank();
  void ReqCurrentBetList();

  void AwakeEx() override;
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  template <class M> void AddPopupHandler(void (PopupTaiXiu::*show)(const M&));
  void RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history);
  void OnReconnect(ConnectResult result);
  void RcvTaiXiuResult(const Overunder::OverUnderResult& result);
  Ref<PopupTaiXiu> taiXiuPopup_;
  FIELDS(TaiXiuNetworkReceiver, Component)
};

}  // namespace plazio
