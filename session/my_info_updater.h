// Keeps MyInfo up to date with the server's messages about the player, in every scene. Created in the loading scene.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class MyInfoUpdater : public SingletonDontDestroy<MyInfoUpdater> {
 public:
  void OnFirstFrame() override;

 private:
  void RcvUserInfo(const Common::UserInfoReply& reply);  // also starts LogFilter with the player's id
  // the player's balances, except for the gold in the safe
  void RcvUserCurrencyInfo(const Common::UserCurrencyInfoReply& reply);
  // whether others may send the player friend requests, messages and invitations
  void RcvSettingInfo(const Common::SettingInfoReply& reply);
  void RcvGoldBoxInfo(const Common::GoldBoxInfoReply& reply);  // lost gold that the player can buy back
  void RcvVipType(const Common::VipTypeInfoReply& reply);
  void RcvUnclaimedMissionCount(const Common::GetCompletePlazioMissionCountResponse& reply);
  // how many gifts the player sent today, and how many are allowed; the daily 1,000 gold for a friend does not count
  void RcvEventInfo(const Common::EventInfoReply& reply);
  FIELDS(MyInfoUpdater, Component)
};

}  // namespace plazio
