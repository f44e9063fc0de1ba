// What the server tells the lobby about the player himself.
#include "core/game_mode.h"
#include "core/money.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "lobby/lobby_scene.h"
#include "lobby/top_bottom.h"
#include "session/account_popups.h"
#include "session/analytics.h"
#include "session/network.h"
#include "toolkit/preferences.h"

namespace plazio {

void LobbySceneManager::ListenToUserRecord() {
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserCurrencyInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvSettingInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvSettingUpdate));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvCommentUpdate));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvGoldBoxInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvEventInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDisconnectInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUpgradeVip));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDowngradeVip));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvDailyVipBonus));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvVipType));
}

void LobbySceneManager::ReqUserInfo() { BrovikNetworkSender::Request(Common::UserInfoRequest()); }

void LobbySceneManager::ReqUserInfoRefresh() {
  auto ask = [] {
    Common::UserInfoRefreshRequest request;
    request.set_request_type(Common::UserInfoRefreshRequest::CURRENCY);
    request.set_game_id(GetChannelIDPrefix(GameModeManager::GetCurrentGameMode()));
    BrovikNetworkSender::Send(request);
  };
  auto reconnect = ReconnectManager::Instance();
  if (!reconnect || reconnect->IsRestoreComplete()) return ask();
  SetReserveReconnectAction(ask);
}

void LobbySceneManager::ReqSettingUpdate(const Common::SettingInfo& settings) {
  MyInfo::Instance().settingInfo = settings;
  Common::SettingUpdateToS request;
  *request.mutable_setting_info() = settings;
  BrovikNetworkSender::Send(request);
}

void LobbySceneManager::ReqCommentUpdate(const std::string& comment) {
  MyInfo::Instance().SetComment(comment);
  Common::CommentUpdateToS request;
  request.set_comment(comment);
  BrovikNetworkSender::Send(request);
}

// ---- record and balances ---------------------------------------------------------------------------
void LobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  ShowMessageLog(reply);
  if (!reply.has_user_info()) return;
  const auto today = std::chrono::floor<std::chrono::days>(VietnamNow());
  if (!isShowVerifiedToday_ && PopupUnverifiedAccount::IsDue(reply.user_info(), today)) {
    isShowVerifiedToday_ = true;
    PopupUtil::ShowPopup<PopupUnverifiedAccount>();
  }
  MyInfo& me = MyInfo::Instance();
  me.SetUserInfo(reply.user_info());
  userInfoUI_->SetUserInfo(reply.user_info());
  PlayerPrefs::Set("LastLoginID", me.PlazioID());
  if (auto service = LogFilter::Instance()) {
    service->SetUserID(me.PlazioID());
    service->Active();
  }
  if (!std::exchange(me.isInitialized, true) && channelListUI_->IsActive()) LoadChannels();
  userInfoCame(reply.user_info());
}

void LobbySceneManager::RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply) {
  ShowMessageLog(reply);
  if (reply.has_user_currency_info()) UpdateUserCurrencyInfo(reply.user_currency_info());
}

void LobbySceneManager::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  MyInfo::Instance().UpdateUserCurrencyInfo(currency);
  userInfoUI_->UpdateUserCurrencyInfo();
  currencyChanged();
}

void LobbySceneManager::RcvSettingInfo(const Common::SettingInfoReply& reply) {
  ShowMessageLog(reply);
  if (reply.has_setting_info()) MyInfo::Instance().settingInfo = reply.setting_info();
}

// What was refused stays as the player has set it, until the server tells its own record.
void LobbySceneManager::RcvSettingUpdate(const Common::SettingUpdateToC& reply) { ShowMessageLog(reply); }
void LobbySceneManager::RcvCommentUpdate(const Common::CommentUpdateToC& reply) { ShowMessageLog(reply); }

void LobbySceneManager::RcvGoldBoxInfo(const Common::GoldBoxInfoReply& reply) {
  ShowMessageLog(reply);
  MyInfo::Instance().goldBoxInfo = reply;
  channelListUI_->SetGoldBoxInfoText();
}

void LobbySceneManager::RcvEventInfo(const Common::EventInfoReply& reply) {
  ShowMessageLog(reply);
  if (reply.event_info().event_id() != "EVENT_GOLD_GIFT") return;
  MyInfo::Instance().SetSendGiftCount(static_cast<int>(reply.event_info().ival1()));
  MyInfo::Instance().SetMaxSendGiftCount(static_cast<int>(reply.event_info().ival2()));
}

void LobbySceneManager::RcvDisconnectInfo(const Common::DisconnectInfoReply& reply) {  // his hand went on without him
  ShowMessageLog(reply);
  const int64_t change = reply.change_money();
  if (change == 0) return;
  isSkipRankChangePopup = true;
  const char* key = change > 0 ? "@Popup_DisconnectMessageWin" : "@Popup_DisconnectMessageLose";
  ShowNotice(Format(Translate(key), ToMoneyString(std::abs(change))));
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

void LobbySceneManager::RcvVipType(const Common::VipTypeInfoReply& reply) {
  ShowMessageLog(reply);
  if (auto* me = MyInfo::Instance().GetUserInfo()) me->set_curent_vip_level(reply.vip_type());
  userInfoUI_->OnUpdateVip(reply.vip_type());
}

}  // namespace plazio
