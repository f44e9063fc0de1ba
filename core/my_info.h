// The signed-in player, as the servers tell of him: session/player_record.h keeps it true wherever he is. It lives as
// long as the app; the next sign-in overwrites it.
#pragma once
#include <algorithm>
#include <optional>

#include "engine/stage/event.h"
#include "engine/widgets/markup.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct ProfilePhotoInfo {
  int avatarID = 0;  // of the built-in picture: the player's sex
  std::string photoURL;
  bool isOwn = false;                                     // the signed-in player's; without a photo many look like him
  bool operator==(const ProfilePhotoInfo& other) const {  // what is to be seen
    return avatarID == other.avatarID && photoURL == other.photoURL;
  }
};

class MyInfo {
 public:
  static MyInfo& Instance();
  engine::Event<> changed;  // anything of it; whoever shows some of it looks again

  // Without a record, which is only before the first scene, numbers are made up, so that a screen can be tried alone.
  void SetUserInfo(const Common::UserInfo& info);
  Common::UserInfo* GetUserInfo() { return userInfo_ ? &*userInfo_ : nullptr; }
  std::string UserID() const { return userInfo_ ? userInfo_->user_id() : "Player"; }
  std::string PlazioID() const { return userInfo_ ? userInfo_->plazio_id() : "PlazioId"; }
  engine::PlayerText NIckname() const { return userInfo_ ? userInfo_->nickname() : "hahaha"; }
  engine::PlayerText Comment() const { return userInfo_ ? userInfo_->comment() : ""; }
  void SetComment(const std::string& comment);
  bool IsHideZirbel() const { return userInfo_ && userInfo_->is_hide_zirbel(); }
  int GetCurrentVIP() const { return userInfo_ ? userInfo_->curent_vip_level() : 0; }
  float Level() const;
  int ClassType() const { return userInfo_ ? userInfo_->currency_info().class_type() : 0; }
  ProfilePhotoInfo GetProfileInfo() const;
  void SetPhoto(const std::string& url);
  bool IsDownloadPhoto() const;  // other players' photos too: the player's wish, but always where it costs him nothing

  int64_t GameMoney() const;
  int64_t Zirbel() const;
  int64_t SafeMoney() const;
  void SetSafeMoney(int64_t money);
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);  // all but the safe

  std::optional<Common::GoldBoxInfoReply> goldBoxInfo;  // the last one that came
  int64_t SavedGold() const { return goldBoxInfo ? goldBoxInfo->gold() : 0; }
  int64_t GetGoldBoxMaxGold() const { return goldBoxInfo ? goldBoxInfo->max_gold() : 200'000'000; }
  const Common::ShopProductInfo* GetSavedGoldBoxProductInfo(int payType) const;

  Common::SettingInfo settingInfo;
  int SendGiftCount() const { return sendGiftCount_; }  // gifts of gold today; never below 0
  int MaxSendGiftCount() const { return maxSendGiftCount_; }
  void SetSendGiftCount(int count) { sendGiftCount_ = std::max(count, 0); }
  void SetMaxSendGiftCount(int count) { maxSendGiftCount_ = std::max(count, 0); }
  int newGiftBoxCount = 0, newMailBoxCount = 0, freeGoldCount = 0, rewardAdsCount = 0, checkMissionCount = 0;
  bool isInitialized = false;  // the first user record of this sign-in is there
  bool isGuestLogin = false;

 private:
  std::optional<Common::UserInfo> userInfo_;
  int sendGiftCount_ = 0, maxSendGiftCount_ = 0;
};

}  // namespace plazio
