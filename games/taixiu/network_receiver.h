// The line between the open popup of the dice game and the game server. It lives as long as the popup, and only lets
// through what belongs to the version that is open.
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
