// The upper and the lower bar of the lobby: buttons, and what they tell of what is behind them. A button comes into the
// scene together with the popup that it opens; the bars do without those that are not there.
#pragma once
#include <boost/describe/class.hpp>

#include "core/my_info.h"
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct LobbyEventIconInfo {  // an event of this month, in the words of the configuration
  std::string eventName, isEnableEvent, imageEventUrl, eventTime, eventUrl;
  std::string eventNameEn, eventTimeEn;  // empty: the same in English
};
BOOST_DESCRIBE_STRUCT(LobbyEventIconInfo, (),
                      (eventName, isEnableEvent, imageEventUrl, eventTime, eventUrl, eventNameEn, eventTimeEn))

class LobbyEventUI : public Component {  // shows one of them
 public:
  virtual void SetInfo(const LobbyEventIconInfo& event) = 0;
};

class LobbyPlaces : public Layout {  // side by side, as far apart as its width allows
 private:
  Options GetOptions() const override;
  void OnActive() override;
  void ExtendTouchAreas();
  FIELDS(LobbyPlaces, Layout)
};

enum class FacebookLoginState { AlreadyLogin, Success, Fail };

class LobbyTopBottomUI : public Component {
 public:
  // ---- filled by those who know more; they may be absent
  static inline Hook<bool()> isVideoLoaded;  // one that earns gold
  static inline Event<> videoLoaded;         // just now
  static inline Hook<void(std::function<void(FacebookLoginState)>)> connectFacebook;
  static inline Hook<void(int level, int64_t gold, std::function<void()> onClose)> showVipLevelUp;

  // ---- what a button `calls`
  void OnBtnShop();
  void OnBtnNews();
  void OnBtnLeaderboard();
  void OnBtnMonthlyEvent();
  void OnBtnEventAndGiftCode();
  void OnBtnFriends();
  void OnBtnSetting();
  void OnBtnLinkFacebook();
  void OnBtnVIPInfo();
  void OnBtnSevenBonus();
  void OnBtnMissionInfo();
  void OnBtnAdvertisement();
  void OnBtnSafe();

  // ---- news of the player's VIP level
  static void ShowPopupVipLevelUp(int level, int64_t gold);
  static void ShowPopupVipReward(int level, int64_t gold);
  static void ShowVipDailyReward(int64_t gold, int level);

  static void FillEventIcons(Component& icons);  // of this month and game, in those that are below it

  // ---- what the buttons tell
  void CheckSafeEffect();  // as MyInfo says now
  void SetFriendMessageCount(int count);
  void UpdateMailBadges();
  void SetInfoMissionIcon();                                                // whose gold waits to be collected
  void UpdateAdsRemainTime(int waitTime, bool canViewVideo, bool maxView);  // seconds until the next video

  void OnActive() override;
  void OnDestroyed() override { StopCountdown(); }

 private:
  void RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info);
  void RcvSevenBonus(const Common::EventLoginBonusNoti& bonus);
  void StopCountdown();
  void ShowAdvertisementNotify(bool isReady, bool isWaiting);

  OptionalRef<Object> safeEffect_, sevenBonus_, friendsMark_, giftsMark_, missionMark_, advertisement_, adsReady_;
  OptionalRef<Sprite> safeTitle_;
  OptionalRef<Label> adsRemainTime_;
  bool isAdsReady_ = false, mustWaitForNextAd_ = false;  // he may watch one now; he has to wait for the next
  int countdown_ = -1;
  FIELDS(LobbyTopBottomUI, Component, OnBtnShop, OnBtnNews, OnBtnLeaderboard, OnBtnMonthlyEvent, OnBtnEventAndGiftCode,
         OnBtnFriends, OnBtnSetting, OnBtnLinkFacebook, OnBtnVIPInfo, OnBtnSevenBonus, OnBtnMissionInfo,
         OnBtnAdvertisement, OnBtnSafe, safeEffect_, sevenBonus_, friendsMark_, giftsMark_, missionMark_,
         advertisement_, adsReady_, safeTitle_, adsRemainTime_)
};

}  // namespace plazio
