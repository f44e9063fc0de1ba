#include "games/taixiu/network_receiver.h"

#include "core/my_info.h"
#include "session/tracking.h"

namespace plazio {

COMPONENT(TaiXiuNetworkReceiver)

// ---- requests -------------------------------------------------------------------------------------
namespace {
template <class M> M MakeRequestForOpenedVersion() {
  M message;
  message.set_service_id(openedTaiXiuVersion);
  return message;
}
using Sender = BrovikNetworkSender;
}  // namespace

void TaiXiuNetworkReceiver::ReqGameHistoryToS() {
  auto request = MakeRequestForOpenedVersion<Overunder::GameHistoryToS>();
  request.set_plazio_id(MyInfo::Instance().PlazioID());
  Sender::Send(request);
}
void TaiXiuNetworkReceiver::ReqMyCurrentBetToS() {
  Sender::Send(MakeRequestForOpenedVersion<Overunder::MyCurrentBetToS>());
}
void TaiXiuNetworkReceiver::ReqMyHistoryBetToS() {
  Sender::Send(MakeRequestForOpenedVersion<Overunder::MyHistoryBetToS>());
}
void TaiXiuNetworkReceiver::ReqWinStreak() { Sender::Send(MakeRequestForOpenedVersion<Overunder::WinStreakToS>()); }
void TaiXiuNetworkReceiver::ReqTopRank() { Sender::Send(MakeRequestForOpenedVersion<Overunder::TopRankToS>()); }
void TaiXiuNetworkReceiver::ReqCurrentBetList() {
  Sender::Send(MakeRequestForOpenedVersion<Overunder::CurrentBetListDetailToS>());
}

void TaiXiuNetworkReceiver::ReqMyBettingToS(Overunder::BettingType type, int64_t bettingMoney) {
  auto bet = MakeRequestForOpenedVersion<Overunder::MyBettingToS>();
  bet.set_choose(type);
  bet.set_bet_money(bettingMoney);
  Sender::Send(bet);
  FacebookTrackingManager::LogPlazioEvent("Betting TaiXiu", PascalCaseEnumName(type), bettingMoney);
}

// ---- messages from the server -------------------------------------------------------------------
template <class M> void TaiXiuNetworkReceiver::AddPopupHandler(void (PopupTaiXiu::*show)(const M&)) {
  ListenUntilInactive(ClientNetwork::AddHandler<M>(*this, [this, show](const M& message) {
    if (message.service_id() != openedTaiXiuVersion) return;
    PopupTaiXiu& popup = *taiXiuPopup_;
    (popup.*show)(message);
  }));
}

void TaiXiuNetworkReceiver::AwakeEx() {
  taiXiuPopup_ = object.Get<PopupTaiXiu>();
  ReqGameHistoryToS();
}

void TaiXiuNetworkReceiver::OnActive() {
  AddPopupHandler(&PopupTaiXiu::SetGameInfo);
  AddPopupHandler(&PopupTaiXiu::SetTaiXiuInfo);
  AddPopupHandler(&PopupTaiXiu::UpdateCurrentBettingInfo);
  AddPopupHandler(&PopupTaiXiu::ShowMyCurrentBetInfo);
  AddPopupHandler(&PopupTaiXiu::ShowChannelUserBettingInfo);
  AddPopupHandler(&PopupTaiXiu::ShowTableGameHistory);
  AddPopupHandler(&PopupTaiXiu::ShowTabBetListDetail);
  AddPopupHandler(&PopupTaiXiu::ShowTableRanking);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuNetworkReceiver::RcvTaiXiuMyHistoryBet));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuNetworkReceiver::RcvTaiXiuResult));
  if (auto reconnect = ReconnectManager::Instance()) {
    ListenUntilInactive(reconnect->reconnectEnded, &TaiXiuNetworkReceiver::OnReconnect);
  }
}

void TaiXiuNetworkReceiver::OnReconnect(ConnectResult result) {
  // After ReconnectRoom, the table's scene opens, and this popup closes.
  if (!IsReconnected(result) || result == ConnectResult::ReconnectRoom) return;
  // Messages about the round and the bets may be lost with the connection.
  Sender::Send(MakeRequestForOpenedVersion<Overunder::GameInfoToS>());
  ReqMyCurrentBetToS();
  ReqGameHistoryToS();
  ReqMyHistoryBetToS();  // the list of the local player's rounds may be open
}

void TaiXiuNetworkReceiver::OnFirstFrame() {
  ReqMyCurrentBetToS();
  ReqGameHistoryToS();  // the second time; AwakeEx has already sent this request
  ReqWinStreak();
}

void TaiXiuNetworkReceiver::RcvTaiXiuResult(const Overunder::OverUnderResult& result) {
  if (result.service_id() != openedTaiXiuVersion) return;
  constexpr Seconds resultPhaseDuration = 10s;  // the server sends the result when this phase begins
  taiXiuPopup_->ShowResult(result, resultPhaseDuration);
  FacebookTrackingManager::LogPlazioEvent("ChangeMoney_TaiXiu", result.plazio_id(), result.total_win_lose_money());
}

// Inserts a row for each win streak's reward, above the round that completed the streak.
void TaiXiuNetworkReceiver::RcvTaiXiuMyHistoryBet(const Overunder::MyHistoryBetToC& history) {
  if (history.service_id() != openedTaiXiuVersion) return;
  std::vector<MyBetListItemInfo> rows(history.historylist().begin(), history.historylist().end());
  for (auto& streak : history.winstreaklist()) {
    auto round = std::ranges::find(rows, streak.game_no(), &MyBetListItemInfo::game_no);
    Logger::Info(Format("RcvTaiXiuWinStreak--->CHECK{0}--{1}", ToLogText(streak),
                        round == rows.end() ? -1 : static_cast<int>(round - rows.begin())));
    if (round != rows.end()) rows.insert(round, WinStreakRow(streak.win_streak(), streak.reward(), streak.log_date()));
  }
  taiXiuPopup_->ShowTableMyHistoryWinStreak(rows);
}

}  // namespace plazio
