// The local player's data from the servers. session/my_info_updater.h keeps it up to date in all scenes.
#pragma once
#include <algorithm>
#include <optional>

#include "engine/stage/event.h"
#include "engine/widgets/markup.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct ProfilePhotoInfo {  // a player's photo, or a built-in picture for players without one
  int avatarID = 0;        // number of the built-in picture: the player's sex
  std::string photoURL;    // empty if the player has no photo
  // Whether this is the local player. The other fields cannot tell, because players without a photo share the built-in
  // pictures.
  bool isSignedInPlayer = false;
  bool operator==(const ProfilePhotoInfo& other) const {  // compares only what is visible
    return avatarID == other.avatarID && photoURL == other.photoURL;
  }
};

// Lives as long as the app. The next sign-in overwrites the data. Until the first scene sets a record, the getters
// return examples, such as random amounts of gold. So a single screen can be tried without a server.
class MyInfo {
 public:
  static MyInfo& Instance();
  // The functions that change the user record call this event. Code that changes a public member, or the record through
  // GetUserInfo, must call the event itself.
  engine::Event<> changed;

  // Replaces the user record. If the new record is for the same player and has no balances, the last balances stay.
  void SetUserInfo(const Common::UserInfo& info);
  // Returns null until the first scene sets a record.
  Common::UserInfo* GetUserInfo() { return userInfo_ ? &*userInfo_ : nullptr; }
  // Identifies the player at the tables.
  std::string UserID() const { return userInfo_ ? userInfo_->user_id() : "Player"; }
  // The id that players see. Friends, mail and invitations use it.
  std::string PlazioID() const { return userInfo_ ? userInfo_->plazio_id() : "PlazioId"; }
  engine::PlayerText NIckname() const { return userInfo_ ? userInfo_->nickname() : "hahaha"; }
  // The text in the player's profile.
  engine::PlayerText Comment() const { return userInfo_ ? userInfo_->comment() : ""; }
  void SetCommentLocally(const std::string& comment);  // sends nothing to the server
  // Whether the app must not show the premium currency.
  bool IsHideZirbel() const { return userInfo_ && userInfo_->is_hide_zirbel(); }
  int GetCurrentVIP() const { return userInfo_ ? userInfo_->curent_vip_level() : 0; }
  float Level() const;  // the fraction is the progress to the next level
  // Number of the player's class, which depends on their gold. 0 for no class.
  int ClassType() const { return userInfo_ ? userInfo_->currency_info().class_type() : 0; }
  ProfilePhotoInfo GetProfileInfo() const;          // only the player's photo or built-in picture
  void SetPhotoUrlLocally(const std::string& url);  // does not upload anything
  // Whether to download players' photos, including the local player's. With mobile data, an option decides.
  bool IsDownloadPhoto() const;

  int64_t GameMoney() const;  // gold, without that in the safe
  int64_t Zirbel() const;     // the premium currency
  int64_t SafeMoney() const;
  void SetSafeMoneyLocally(int64_t money);  // ignored until the server sends the player's balances
  void UpdateUserCurrencyInfo(const Common::UserCurrencyInfo& currency);  // does not change the gold in the safe

  // The gold box collects the gold that the player loses at tables. Once it is full, the player can buy this gold.
  std::optional<Common::GoldBoxInfoReply> goldBoxInfo;                         // the last reply
  int64_t SavedGold() const { return goldBoxInfo ? goldBoxInfo->gold() : 0; }  // in the gold box, not in the safe
  // Returns an assumed size until the server replies.
  int64_t GetGoldBoxMaxGold() const { return goldBoxInfo ? goldBoxInfo->max_gold() : 200'000'000; }
  // Returns the product that buys the gold in the box, or null if there is none. `payType` is a ShopEnum::ePayType.
  const Common::ShopProductInfo* GetSavedGoldBoxProductInfo(int payType) const;

  Common::SettingInfo settingInfo;  // whether others may send friend requests, messages and invitations
  int SendGiftCount() const { return sendGiftCount_; }  // sent today; the daily 1,000 gold for a friend does not count
  int MaxSendGiftCount() const { return maxSendGiftCount_; }  // per day
  void SetGiftsSentToday(int count) { sendGiftCount_ = std::max(count, 0); }
  void SetMaxGiftsPerDay(int count) { maxSendGiftCount_ = std::max(count, 0); }
  int newGiftBoxCount = 0;     // unclaimed gifts
  int newMailBoxCount = 0;     // unread messages and friend requests
  int freeGoldCount = 0;       // how often the player can still get free gold today
  int rewardAdsCount = 0;      // rewarded videos that the player can still watch today
  int checkMissionCount = 0;   // missions with a reward to claim
  bool isInitialized = false;  // whether a user record was received since the sign-in
  bool isGuestLogin = false;

 private:
  std::optional<Common::UserInfo> userInfo_;
  int sendGiftCount_ = 0;
  int maxSendGiftCount_ = 0;
};

}  // namespace plazio
