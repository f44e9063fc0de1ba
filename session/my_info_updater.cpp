#include "session/my_info_updater.h"

#include "core/my_info.h"
#include "session/analytics.h"
#include "session/network.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(MyInfoUpdater)

static int ToCount(int64_t number) {  // limits a number from the server to the range of MyInfo's counts
  return static_cast<int>(std::clamp<int64_t>(number, 0, std::numeric_limits<int>::max()));
}

void MyInfoUpdater::OnFirstFrame() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvUserInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvUserCurrencyInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvSettingInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvGoldBoxInfo));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvVipType));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvUnclaimedMissionCount));
  ListenUntilInactive(ClientNetwork::AddHandler(this, &MyInfoUpdater::RcvEventInfo));
}

void MyInfoUpdater::RcvUserInfo(const Common::UserInfoReply& reply) {
  if (!reply.has_user_info()) return;
  MyInfo& me = MyInfo::Instance();
  me.isInitialized = true;
  me.SetUserInfo(reply.user_info());
  PlayerPrefs::Set("LastLoginID", me.PlazioID());  // stored even if there is no LogFilter yet
  if (auto service = LogFilter::Instance()) {
    service->NOOP();  // writes a line to the log
    service->SetUserID(me.PlazioID());
    service->Active();
  }
}

void MyInfoUpdater::RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply) {
  if (reply.has_user_currency_info()) MyInfo::Instance().UpdateUserCurrencyInfo(reply.user_currency_info());
}

void MyInfoUpdater::RcvSettingInfo(const Common::SettingInfoReply& reply) {
  if (!reply.has_setting_info()) return;
  MyInfo::Instance().settingInfo = reply.setting_info();
  MyInfo::Instance().changed();
}

void MyInfoUpdater::RcvGoldBoxInfo(const Common::GoldBoxInfoReply& reply) {
  Logger::Info("SetGoldBoxInfo--->" + plazio::ToLogText(reply));
  MyInfo::Instance().goldBoxInfo = reply;
  MyInfo::Instance().changed();
}

void MyInfoUpdater::RcvVipType(const Common::VipTypeInfoReply& reply) {
  Common::UserInfo* me = MyInfo::Instance().GetUserInfo();
  if (!me) return;
  me->set_curent_vip_level(reply.vip_type());
  MyInfo::Instance().changed();
}

void MyInfoUpdater::RcvUnclaimedMissionCount(const Common::GetCompletePlazioMissionCountResponse& reply) {
  MyInfo::Instance().checkMissionCount =
      ToCount(int64_t{reply.completed_daily_missions()} + reply.completed_legacy_missions());
  MyInfo::Instance().changed();
}

void MyInfoUpdater::RcvEventInfo(const Common::EventInfoReply& reply) {
  if (reply.event_info().event_id() != "EVENT_GOLD_GIFT") return;
  MyInfo::Instance().SetGiftsSentToday(ToCount(reply.event_info().ival1()));
  MyInfo::Instance().SetMaxGiftsPerDay(ToCount(reply.event_info().ival2()));
}

}  // namespace plazio
