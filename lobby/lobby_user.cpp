// What the server tells the lobby about the player himself.
#include "core/game_mode.h"
#include "core/money.h"
#include "core/packet_log.h"
#include "core/popup_util.h"
#include "lobby/lobby_scene.h"
#include "session/account_popups.h"
#include "session/analytics.h"
#include "session/network.h"
#include "toolkit/preferences.h"

namespace plazio {

void LobbySceneManager::ListenToUserRecord() {
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvUserCurrencyInfo));
  Listen(ClientNetwork::AddHandler(this, &LobbySceneManager::RcvSettingInfo));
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

namespace {

int DayOfYear(std::chrono::year_month_day day) {
  return static_cast<int>((std::chrono::sys_days(day) - std::chrono::sys_days(day.year() / 1 / 1)).count());
}

// Once a run, for an account that nobody could get back; not for who was here today already. Only the days of the year
// are compared, so the first login of a new year may go without.
bool IsReminderDue(const Common::UserInfo& info) {
  static bool isShown = false;
  if (isShown || info.email_verified() != "N" || info.phone_verified() != "N") return false;
  int year = 0, month = 0, day = 0;
  if (std::sscanf(info.last_date().c_str(), "%d-%d-%d", &year, &month, &day) != 3) return false;
  const std::chrono::year_month_day last{std::chrono::year(year), std::chrono::month(unsigned(month)),
                                         std::chrono::day(unsigned(day))};
  const auto today = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now());
  isShown = last.ok() && DayOfYear(last) < DayOfYear(today);
  return isShown;
}

}  // namespace

// ---- record and balances ---------------------------------------------------------------------------
void LobbySceneManager::RcvUserInfo(const Common::UserInfoReply& reply) {
  ShowMessageLog(reply);
  if (!reply.has_user_info()) return;
  if (IsReminderDue(reply.user_info())) PopupUtil::ShowPopup<PopupUnverifiedAccount>();
  MyInfo& me = MyInfo::Instance();
  me.SetUserInfo(reply.user_info());
  userInfoUI_->SetUserInfo(reply.user_info());
  PlayerPrefs::Set("LastLoginID", me.PlazioID());
  if (auto service = LogFilter::Instance()) {
    service->SetUserID(me.PlazioID());
    service->Active();
  }
  if (!std::exchange(me.isInitialized, true) && channelListUI_->IsActive()) channelListUI_->SetInfo();
  userInfoCame(reply.user_info());
}

void LobbySceneManager::RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply) {
  ShowMessageLog(reply);
  if (reply.has_user_currency_info()) UpdateUserCurrencyInfo(reply.user_currency_info());
}

void LobbySceneManager::UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency) {
  MyInfo::Instance().UpdateUserCurrencyInfo(currency);
  userInfoUI_->UpdateUserCurrencyInfo();
}

void LobbySceneManager::RcvSettingInfo(const Common::SettingInfoReply& reply) {
  ShowMessageLog(reply);
  if (reply.has_setting_info()) MyInfo::Instance().settingInfo = reply.setting_info();
}

void LobbySceneManager::RcvGoldBoxInfo(const Common::GoldBoxInfoReply& reply) {
  ShowMessageLog(reply);
  MyInfo::Instance().goldBoxInfo = reply;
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
  const char* key = change > 0 ? "@Popup_DisconnectMessageWin" : "@Popup_DisconnectMessageLose";
  ShowNotice(Format(Translate(key), ToMoneyString(std::abs(change))));
}

// ---- VIP -------------------------------------------------------------------------------------------
namespace {

void ShowVipMessage(const char* key, int64_t gold, int level) {
  if (level < 1) {
    PopupUtil::ShowMessagePopup(Translate("@Vip_Notification"), Translate("@Vip_NotifiVIp0"), Translate("@Popup_Close"),
                                nullptr);
    return;
  }
  PopupUtil::ShowMessagePopup(Translate("@PopupMessage_VipRewardTitle"),
                              Format(Translate(key), ToMoneyString(gold), level), Translate("@Popup_Close"), nullptr);
}

}  // namespace

void LobbySceneManager::RcvUpgradeVip(const Common::UpGradeVipReply& reply) {
  ShowMessageLog(reply);
  friendsWanted();
  ShowVipMessage("@PopupMessage_VipLevelUpReward", reply.bonusgold(), reply.new_vip_level());
  BrovikNetworkSender::Request(Common::VipTypeInfoRequest());
}

void LobbySceneManager::RcvDowngradeVip(const Common::DownGradeVipReply& reply) {
  ShowMessageLog(reply);
  friendsWanted();
  ShowVipMessage("@PopupMessage_VipLevelUpReward", reply.bonusgold(), reply.new_vip_level());
  BrovikNetworkSender::Request(Common::VipTypeInfoRequest());
}

void LobbySceneManager::RcvDailyVipBonus(const Common::DailyVipBonusReply& reply) {
  ShowMessageLog(reply);
  if (reply.bonusgold()) ShowVipMessage("@PopupMessage_VipDailyReward", reply.bonusgold(), reply.current_level());
}

void LobbySceneManager::RcvVipType(const Common::VipTypeInfoReply& reply) {
  ShowMessageLog(reply);
  if (auto* me = MyInfo::Instance().GetUserInfo()) me->set_curent_vip_level(reply.vip_type());
  userInfoUI_->OnUpdateVip(reply.vip_type());
}

}  // namespace plazio
