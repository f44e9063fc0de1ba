// The lobby's requests and messages about the player's own data.
#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "lobby/free_gold.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_bars.h"
#include "lobby/lobby_scene.h"
#include "lobby/vip.h"
#include "protocol/numbers.h"
#include "session/network.h"
#include "toolkit/logger.h"

namespace plazio {

// The player's gold in the last message with their balances. Empty if a user record arrived after that message.
static PerRun<std::optional<int64_t>> goldInLastBalances;

void LobbySceneManager::ListenToPlayerData() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserCurrencyInfo));
  // A user record also contains the gold, but may be older than the last message with the balances. If the gold
  // differs, the client requests the balances again.
  ListenUntilInactive(ClientNetwork::AddHandler<Common::UserInfoReply>(*this, [this](const auto&) {
    const std::optional<int64_t> gold = std::exchange(*goldInLastBalances, {});
    const int64_t goldInRecord = MyInfo::Instance().GameMoney();
    if (gold && *gold != goldInRecord) RefreshBalances();
  }));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDisconnectInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUpgradeVip));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDowngradeVip));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDailyVipBonus));
}

void LobbySceneManager::ReqUserInfo() { BrovikNetworkSender::Send(Common::UserInfoRequest()); }

void LobbySceneManager::ReqUserInfoRefresh(Common::UserInfoRefreshRequest::eRefreshCode type,
                                           const std::string& gameID) {
  Common::UserInfoRefreshRequest request;
  request.set_request_type(type);
  request.set_game_id(gameID);
  Logger::Info(Format("ReqUserInfoRefresh: {0}", plazio::ToLogText(request)));
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::RefreshBalances() {
  auto reconnect = ReconnectManager::Instance();
  if (reconnect && !reconnect->IsRestoreComplete()) return;
  ReqUserInfoRefresh(Common::UserInfoRefreshRequest::CURRENCY,
                     GetChannelIDPrefix(GameModeManager::GetCurrentGameMode()));
}

void RefreshBalancesInLobby() {
  if (auto lobby = LobbySceneManager::Instance()) lobby->RefreshBalances();
}

void LobbySceneManager::ReqSettingUpdate(const Common::SettingInfo& settings) {
  MyInfo::Instance().settingInfo = settings;
  MyInfo::Instance().changed();
  Common::SettingUpdateToS request;
  *request.mutable_setting_info() = settings;
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::ReqFreeGold() { Start(LobbyFreeGoldComponent::Claim()); }

void LobbySceneManager::OnBtnGiftBoxTab() {
  if (auto tabs = RankingGiftTabs::Instance()) tabs->OnBtnGiftBoxTab();
}

void LobbySceneManager::ReqCommentUpdate(const std::string& comment) {
  MyInfo::Instance().SetCommentLocally(comment);
  Common::CommentUpdateToS request;
  request.set_comment(comment);
  BrovikNetworkSender::Send(request);
}

// ---- messages from the server ----------------------------------------------------------------------
// Only the all-in-one app has a button for linking an account.
void LobbySceneManager::CheckGuestNoti() { Logger::Info("CheckGuestNoti" + ToString(MyInfo::Instance().isGuestLogin)); }

void LobbySceneManager::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  Logger::Info("UpdateUserCurrencyInfo " +
               (AppBuild::IsAllInOne() ? plazio::ToLogText(currency) : std::to_string(currency.game_money())));
  goldInLastBalances = currency.game_money();
  MyInfo::Instance().UpdateUserCurrencyInfo(currency);
}

void LobbySceneManager::RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply) {
  if (reply.has_user_currency_info()) UpdateUserCurrencyInfo(reply.user_currency_info());
}

void UpdateCurrency(const Common::UserCurrencyInfo& currency) {
  if (auto lobby = LobbySceneManager::Instance()) {
    lobby->UpdateUserCurrencyInfo(currency);
  } else {
    MyInfo::Instance().UpdateUserCurrencyInfo(currency);
  }
}

std::function<void()> DeferredCurrencyUpdate(const Common::UserCurrencyInfo& currency) {
  return [currency, oldGold = MyInfo::Instance().GameMoney()] {
    auto lobby = LobbySceneManager::Instance();
    const bool hasGoldChanged = MyInfo::Instance().GameMoney() != oldGold;
    if (lobby && hasGoldChanged) return lobby->RefreshBalances();
    UpdateCurrency(currency);
  };
}

void LobbySceneManager::RcvDisconnectInfo(const Common::DisconnectInfoReply& reply) {
  const int64_t change = reply.change_money();
  if (change == 0) return;
  isSkipRankChangePopup = true;
  const char* key = change > 0 ? "@Popup_DisconnectMessageWin" : "@Popup_DisconnectMessageLose";
  const int64_t amount = change > 0 ? change : SaturatingMultiply(change, -1);  // -change could overflow
  PopupUtil::ShowAlert(Format(Translate(key), ToMoneyString(amount)));
}

// ---- VIP -------------------------------------------------------------------------------------------
void LobbySceneManager::ReqCurrentVIP() {
  Logger::Warning("=======> ReqCurrentVIP");
  VipRequests::SendGetCurrentVIP();
}

void LobbySceneManager::RcvUpgradeVip(const Common::UpGradeVipReply& reply) {
  friendRankingReloadRequested();
  LobbyTopBottomUI::ShowPopupVipLevelUp(reply.new_vip_level(), reply.bonusgold());
  ReqCurrentVIP();
}

void LobbySceneManager::RcvDowngradeVip(const Common::DownGradeVipReply& reply) {
  friendRankingReloadRequested();
  Logger::Info(Format("RcvDowngradeVip {0} {1}", reply.new_vip_level(), reply.bonusgold()));
  // The server sends no bonus for a lower level. Without a bonus, this alert says that the level fell.
  LobbyTopBottomUI::ShowPopupVipReward(reply.new_vip_level(), reply.bonusgold());
  ReqCurrentVIP();
}

void LobbySceneManager::RcvDailyVipBonus(const Common::DailyVipBonusReply& reply) {
  Logger::Info(Format("RcvDailyVipBonus {0} {1}", reply.current_level(), reply.bonusgold()));
  if (reply.bonusgold()) LobbyTopBottomUI::ShowVipDailyReward(reply.bonusgold(), reply.current_level());
}

}  // namespace plazio
