#include "games/taixiu/network_receiver.h"

#include "core/my_info.h"
#include "core/packet_log.h"
#include "session/tracking.h"

namespace plazio {

COMPONENT(TaiXiuNetworkReceiver)

// ---- requests -------------------------------------------------------------------------------------
namespace {
template <class M> M ForThisVersion() {
  M message;
  message.set_service_id(versionTaiXiu);
  return message;
}
void Request(const Message& message) {  // the next one waits for its reply
  ShowMessageLog(message);
  BrovikNetworkSender::Request(message);
}
void Send(const Message& message) {
  ShowMessageLog(message);
  BrovikNetworkSender::Send(message);
}
}  // namespace

void TaiXiuNetworkReceiver::ReqGameHistoryToS() {
  auto request = ForThisVersion<Overunder::GameHistoryToS>();
  request.set_plazio_id(MyInfo::Instance().PlazioID());
  Request(request);
}
void TaiXiuNetworkReceiver::ReqMyCurrentBetToS() { Request(ForThisVersion<Overunder::MyCurrentBetToS>()); }
void TaiXiuNetworkReceiver::ReqMyHistoryBetToS() { Request(ForThisVersion<Overunder::MyHistoryBetToS>()); }
void TaiXiuNetworkReceiver::ReqWinStreak() { Send(ForThisVersion<Overunder::WinStreakToS>()); }
void TaiXiuNetworkReceiver::ReqTopRank() { Send(ForThisVersion<Overunder::TopRankToS>()); }
void TaiXiuNetworkReceiver::ReqCurrentBetList() { Send(ForThisVersion<Overunder::CurrentBetListDetailToS>()); }

void TaiXiuNetworkReceiver::ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney) {
  auto bet = ForThisVersion<Overunder::MyBettingToS>();
  bet.set_choose(type);
  bet.set_bet_money(bettingMoney);
  Request(bet);
  FacebookTrackingManager::LogPlazioEvent("Betting TaiXiu", MemberName(type), bettingMoney);
}

// ---- what comes -----------------------------------------------------------------------------------
template <class M> void TaiXiuNetworkReceiver::Hear(void (PopupTaiXiu::*show)(const M&)) {
  UserAgent* user = Util::GetUser();
  if (!user) return;
  Listen({user->AddListener<M>([self = Ref(*this), show](UserAgent&, const M& message) {
    if (!self) return;
    ShowMessageLog(message);
    if (message.service_id() == versionTaiXiu) (*self->taiXiuPopup_.*show)(message);
  })});
}

void TaiXiuNetworkReceiver::AwakeEx() {
  taiXiuPopup_ = object.Get<PopupTaiXiu>();
  ReqGameHistoryToS();
}

void TaiXiuNetworkReceiver::OnActive() {
  Hear(&PopupTaiXiu::SetGameInfo);
  Hear(&PopupTaiXiu::SetTaiXiuInfo);
  Hear(&PopupTaiXiu::UpdateCurrentBettingInfo);
  Hear(&PopupTaiXiu::ShowMyCurrentBetInfo);
  Hear(&PopupTaiXiu::ShowChannelUserBettingInfo);
  Hear(&PopupTaiXiu::ShowTableGameHistory);
  Hear(&PopupTaiXiu::ShowTabBetListDetail);
  Hear(&PopupTaiXiu::ShowTableRanking);
  Listen(ClientNetwork::AddHandler(this, &TaiXiuNetworkReceiver::RcvTaiXiuMyHistoryBet));
  Listen(ClientNetwork::AddHandler(this, &TaiXiuNetworkReceiver::RcvTaiXiuResult));
  if (auto reconnect = ReconnectManager::Instance()) {
    Listen(reconnect->onConnectResult, &TaiXiuNetworkReceiver::OnReconnect);
  }
}

void TaiXiuNetworkReceiver::OnReconnect(ConnectResult result) {  // rounds may have gone by
  if (result != ConnectResult::OK) return;
  Send(ForThisVersion<Overunder::GameInfoToS>());
  ReqMyCurrentBetToS();
  ReqGameHistoryToS();
}

void TaiXiuNetworkReceiver::OnFirstFrame() {  // the version is known by now
  ReqMyCurrentBetToS();
  ReqGameHistoryToS();
  ReqWinStreak();
}

void TaiXiuNetworkReceiver::RcvTaiXiuResult(const Overunder::OverUnderResult& result) {
  ShowMessageLog(result);
  if (result.service_id() != versionTaiXiu) return;
  taiXiuPopup_->ShowResult(result, 10s);
  FacebookTrackingManager::LogPlazioEvent("ChangeMoney_TaiXiu", result.plazio_id(), result.total_win_lose_money());
}

// Rewards for wins in a row stand above the round that brought them.
void TaiXiuNetworkReceiver::RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history) {
  ShowMessageLog(history);
  if (history.service_id() != versionTaiXiu) return;
  std::vector<Overunder::MyHistoryBetDetail> rows(history.historylist().begin(), history.historylist().end());
  for (auto& streak : history.winstreaklist()) {
    auto round = std::ranges::find(rows, streak.game_no(), &Overunder::MyHistoryBetDetail::game_no);
    if (round != rows.end()) rows.insert(round, WinStreakRow(streak.win_streak(), streak.reward(), streak.log_date()));
  }
  taiXiuPopup_->ShowTableMyHistoryWinStreak(rows);
}

}  // namespace plazio
