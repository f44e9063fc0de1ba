// What the server tells the lobby about the player himself.
#include "core/all_in_one.h"
#include "core/game_mode.h"
#include "core/money.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "lobby/free_gold.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
#include "lobby/top_bottom.h"
#include "session/account_popups.h"
#include "session/network.h"

namespace plazio {

void LobbySceneManager::ListenToUserRecord() {
  Listen(MyInfo::Instance().changed, &LobbySceneManager::ShowUserRecord);
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDisconnectInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUpgradeVip));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDowngradeVip));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDailyVipBonus));
}

void LobbySceneManager::ReqUserInfo() { BrovikNetworkSender::Request(Common::UserInfoRequest()); }

void LobbySceneManager::AskForCurrency() {
  Common::UserInfoRefreshRequest request;
  request.set_request_type(Common::UserInfoRefreshRequest::CURRENCY);
  request.set_game_id(GetChannelIDPrefix(GameModeManager::GetCurrentGameMode()));
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::ReqUserInfoRefresh() {
  auto reconnect = ReconnectManager::Instance();
  if (!reconnect || reconnect->IsRestoreComplete()) return AskForCurrency();
  SetReserveReconnectAction(AskForCurrency);
}

void LobbySceneManager::ReqSettingUpdate(const Common::SettingInfo& settings) {
  MyInfo::Instance().settingInfo = settings;
  Common::SettingUpdateToS request;
  *request.mutable_setting_info() = settings;
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::ReqFreeGold() { Start(LobbyFreeGoldComponent::Claim()); }

void LobbySceneManager::OnBtnGiftBoxTab() {
  if (auto tabs = LobbyGoldTabs::Instance()) tabs->OnBtnGiftBoxTab();
}

void LobbySceneManager::ReqCommentUpdate(const std::string& comment) {
  MyInfo::Instance().SetComment(comment);
  Common::CommentUpdateToS request;
  request.set_comment(comment);
  BrovikNetworkSender::Send(request);
}

// ---- what the server tells -------------------------------------------------------------------------
void LobbySceneManager::ShowUserRecord() {
  if (MyInfo::Instance().isInitialized && !hasChannels_ && channelListUI_->IsActive()) LoadChannels();
}

void LobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!reply.has_user_info()) return;
  hasRecord_ = true;
  const auto today = std::chrono::floor<std::chrono::days>(VietnamNow());
  auto reminder = CheckUnverifiedAcoount::Instance();
  if (AllinOneAssetBundleManager::UseAssetBundle || reminder->isShowVerifiedToday ||
      !PopupUnverifiedAccount::IsDue(reply.user_info(), today))
    return;
  reminder->isShowVerifiedToday = true;
  PopupUtil::ShowPopup<PopupUnverifiedAccount>();
}

void LobbySceneManager::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  MyInfo::Instance().UpdateUserCurrencyInfo(currency);
}

void LobbySceneManager::ShowCoinEffect() {
  coinEffect_->object.SetActive(true);
  coinEffect_->Play();
  CancelCalls(&LobbySceneManager::HideCoinEffect);
  CallLater(2s, &LobbySceneManager::HideCoinEffect);
}

void LobbySceneManager::RcvDisconnectInfo(const Common::DisconnectInfoReply& reply) {  // his hand went on without him
  ShowMessageLog(reply);
  const int64_t change = reply.change_money();
  if (change == 0) return;
  isSkipRankChangePopup = true;
  const char* key = change > 0 ? "@Popup_DisconnectMessageWin" : "@Popup_DisconnectMessageLose";
  PopupUtil::Tell(Format(Translate(key), ToMoneyString(std::abs(change))));
}

// ---- VIP -------------------------------------------------------------------------------------------
void LobbySceneManager::RcvUpgradeVip(const Common::UpGradeVipReply& reply) {
  ShowMessageLog(reply);
  friendsWanted();
  LobbyTopBottomUI::ShowPopupVipLevelUp(reply.new_vip_level(), reply.bonusgold());
  BrovikNetworkSender::Request(Common::VipTypeInfoRequest());
}

void LobbySceneManager::RcvDowngradeVip(const Common::DownGradeVipReply& reply) {
  ShowMessageLog(reply);
  friendsWanted();
  LobbyTopBottomUI::ShowPopupVipReward(reply.new_vip_level(), reply.bonusgold());
  BrovikNetworkSender::Request(Common::VipTypeInfoRequest());
}

void LobbySceneManager::RcvDailyVipBonus(const Common::DailyVipBonusReply& reply) {
  ShowMessageLog(reply);
  if (reply.bonusgold()) LobbyTopBottomUI::ShowVipDailyReward(reply.bonusgold(), reply.current_level());
}

}  // namespace plazio
