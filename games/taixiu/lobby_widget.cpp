#include "games/taixiu/lobby_widget.h"

#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "games/taixiu/popup.h"
#include "lobby/lobby_scene.h"
#include "protocol/numbers.h"
#include "session/network.h"

namespace plazio {

COMPONENT(TaiXiuObject)
COMPONENT(LobbyTaiXiuUI)
COMPONENT(LobbyTaiXiuResults)

// Time from the server's result message until the gold changes. By then, the dice show the result.
static constexpr Seconds goldChangeDelay = 5s;

void TaiXiuObject::OnCreated() {
  eventWinStreak_->SetActive(QuenvarConfigData::Instance().GetClientFlag("eventWinStreak"));
}

void TaiXiuObject::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvLobbyTaiXiuInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvTaiXiuResult));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvGameInfoReply));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvTaiXiuOtherUserBetting));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvShowTaiXiuWinLose));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuObject::RcvTaiXiuConfig));
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &TaiXiuObject::OnReconnect);
  ReqTaiXiuInfo();  // the round continued while the button was hidden
}

void TaiXiuObject::OnReconnect(ConnectResult result) {
  const bool isTableOpening = result == ConnectResult::ReconnectRoom;
  if (IsReconnected(result) && !isTableOpening) ReqTaiXiuInfo();
}

void TaiXiuObject::ReqTaiXiuInfo() {
  Overunder::GameInfoToS request;
  request.set_service_id(Overunder::MiniGameType(taixiuVersion_));
  BrovikNetworkSender::Send(request);
}

void TaiXiuObject::OnBtnTaixiuPopup() {
  openedTaiXiuVersion = Overunder::MiniGameType(taixiuVersion_);  // the popup's requests name this version
  PopupUtil::ShowPopup<PopupTaiXiu>(taixiuVersion_ == Overunder::OVER_UNDER_V2 ? "PopupTaiXiuVersion02"
                                                                               : "PopupTaiXiu");
  ReqTaiXiuInfo();
}

// ---- the round ------------------------------------------------------------------------------------
void TaiXiuObject::RcvLobbyTaiXiuInfo(const Overunder::GameInfoToC& info) {
  if (info.service_id() == taixiuVersion_) ShowTaiXiuInLobby(info);
}

void TaiXiuObject::RcvGameInfoReply(const Overunder::GameInfoReply& reply) {
  if (reply.service_id() != taixiuVersion_) return;
  ShowTaiXiuInLobby(ToGameInfoWithoutBets(reply));
  ShowPots(SaturatingAdd(reply.total_over_money(), reply.total_under_money()));
}

void TaiXiuObject::RcvTaiXiuOtherUserBetting(const Overunder::OtherUserBettingToC& bet) {
  if (bet.service_id() == taixiuVersion_) ShowPots(SaturatingAdd(bet.total_over_money(), bet.total_under_money()));
}

void TaiXiuObject::ShowPots(int64_t money) { lbPots_->text = ToMoneyString(money); }

void TaiXiuObject::ShowTaiXiuInLobby(const Overunder::GameInfoToC& info) {
  countDown_.Stop();
  if (info.current_state() == PopupTaiXiu::Result) {
    const bool areDiceNew = info.game_no() != gameNoOfResult_;  // false if the message repeats the result of this round
    if (areDiceNew) {
      // Necessary if the message about the betting phase was lost with the connection.
      ResetForNewRound();
      result_ = DiceOf(info);
      gameNoOfResult_ = info.game_no();
    }
    clock_->SetActive(false);
    countDown_ = Start(CountDown(info.time_count(), info.current_state()));
    // If the phase has just begun, CountDown has made the dice visible. They roll until CountDown shows the result.
    for (auto& die : dices_) {
      if (areDiceNew && die->IsActive()) die->RandomDices();
    }
  } else if (info.current_state() == PopupTaiXiu::Betting) {
    ResetForNewRound();
    ShowPots(SaturatingAdd(info.total_over_money(), info.total_under_money()));
    countDown_ = Start(CountDown(info.time_count(), info.current_state()));
  } else {
    Logger::Warning("GameInfoToC is wrong-->" + ToLogText(info));
  }
}

Routine TaiXiuObject::CountDown(int time, int state) {
  constexpr int rollAtSecondsLeft = 10, stopAtSecondsLeft = 7, showSumAtSecondsLeft = 4;
  if (state == PopupTaiXiu::Betting) {
    clock_->SetActive(time >= 0);
    for (int secondsLeft = time; secondsLeft >= 0; --secondsLeft) {
      countDownTaiXiuLabel_->text = std::to_string(secondsLeft);
      co_await 1s;
    }
  } else if (state == PopupTaiXiu::Result) {
    for (int secondsLeft = time; secondsLeft > 0; --secondsLeft) {
      if (secondsLeft == rollAtSecondsLeft) ShowDiceOrEmblem(/*areDiceShown=*/true);
      if (secondsLeft == stopAtSecondsLeft) ShowResultDices();
      if (secondsLeft == showSumAtSecondsLeft) {
        ShowDiceOrEmblem(/*areDiceShown=*/false);
        ShowResultOrEmblem(/*isResultShown=*/true);
      }
      co_await 1s;
    }
  }
}

void TaiXiuObject::ShowDiceOrEmblem(bool areDiceShown) {
  emblem_->SetActive(!areDiceShown);
  for (auto& die : dices_) die->object.SetActive(areDiceShown);
}

void TaiXiuObject::ResetForNewRound() {
  StopRoutines();  // otherwise, the last round's gold change could appear in the new round
  ShowDiceOrEmblem(/*areDiceShown=*/false);
  ShowResultOrEmblem(/*isResultShown=*/false);
  changeMoneyEffect_->SetActive(false);
}

void TaiXiuObject::ShowResultDices() {
  for (size_t i = 0; i < dices_.size(); ++i) {
    if (dices_[i]->IsActive()) dices_[i]->SetDiceUI(result_[i]);
  }
}

void TaiXiuObject::ShowResultOrEmblem(bool isResultShown) {
  emblem_->SetActive(!isResultShown);
  iconTaiXiuResult_->object.SetActive(isResultShown);
  const int sum = result_[0] + result_[1] + result_[2];
  iconTaiXiuResult_->picture = IsTai(sum) ? "icon_lobby_tai" : "icon_lobby_xiu";
  lbResultSum_->text = std::to_string(sum);
  lbResultSum_->colour = TextColourOn(IsTai(sum));
  lbResultSide_->object.SetActive(isResultShown);
  lbResultSide_->text = Translate(IsTai(sum) ? "@Ui_TaiXiu_Tai" : "@Ui_TaiXiu_Xiu");
}

// ---- gold won or lost -----------------------------------------------------------------------------
void TaiXiuObject::RcvTaiXiuResult(const Overunder::OverUnderResult& result) {
  if (result.service_id() != taixiuVersion_) return;
  if (result.total_win_lose_money()) {
    Start(ShowTaiXiuGoldChange(result.change_money(), result.total_win_lose_money()));
  }
}

Routine TaiXiuObject::ShowTaiXiuGoldChange(int64_t won, int64_t net) {
  co_await goldChangeDelay;
  changeMoneyEffect_->SetActive(true);
  lbChangeMoney_->text = net > 0 ? "+" + ToMoneyString(won) : ToMoneyString(net);
  lbChangeMoney_->colour = net > 0 ? gainColour : lossColour;
}

void TaiXiuObject::RcvShowTaiXiuWinLose(const Overunder::WinloseToC& notice) {
  const int64_t net = notice.total_win_lose_money();
  if (!net) return;
  const int64_t absoluteNet = std::max(net, SaturatingMultiply(net, -1));  // std::abs could overflow
  const std::string text = Translate(net > 0 ? "@Popup_DisconnectMessageWin" : "@Popup_DisconnectMessageLose");
  PopupUtil::ShowMessagePopup(Translate("@Ui_TaiXiu"), Format(text, ToMoneyString(absoluteNet)), /*onOK=*/nullptr);
}

void TaiXiuObject::RcvTaiXiuConfig(const Overunder::GameRule& rule) {
  if (rule.service_id() == taixiuVersion_) (*PopupTaiXiu::maxBetPerRound)[rule.service_id()] = rule.max_bet();
}

void LobbyTaiXiuResults::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbyTaiXiuResults::RcvTaiXiuResult));
  ListenUntilInactive(
      ClientNetwork::AddHandler<Overunder::MyBettingReply>(*this, [this](const auto&) { RequestBalance(); }));
}

void LobbyTaiXiuResults::RcvTaiXiuResult(const Overunder::OverUnderResult& result) {
  Overunder::ReceivedResultToS received;
  received.set_service_id(result.service_id());
  BrovikNetworkSender::Send(received);
  CancelCalls(&LobbyTaiXiuResults::RequestBalance);
  CallLater(goldChangeDelay, &LobbyTaiXiuResults::RequestBalance);
}

void LobbyTaiXiuResults::RequestBalance() { RefreshBalancesInLobby(); }

void LobbyTaiXiuUI::OnCreated() {
  const auto& settings = QuenvarConfigData::Instance();
  btnTaiXiuVer01_->SetActive(settings.IsCurrentGameIn(settings.GetClientText("taixiuEnableGame")));
  btnTaiXiuVer02_->SetActive(settings.IsCurrentGameIn(settings.GetClientText("taixiuEnableGameVer02")));
}

}  // namespace plazio
