// The lobby's upper and lower bars: buttons with badges. A button is part of the scene only if the app has the popup
// that it opens, so the fields of missing buttons are empty.
#pragma once
#include <boost/describe/class.hpp>

#include "core/my_info.h"
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct LobbyEventIconInfo {  // an event of this month; the members are named as in the configuration
  std::string eventName, isEnableEvent, imageEventUrl, eventTime, eventUrl;
  std::string eventNameEn, eventTimeEn;  // empty: the other text is used in English, too
};
BOOST_DESCRIBE_STRUCT(LobbyEventIconInfo, (),
                      (eventName, isEnableEvent, imageEventUrl, eventTime, eventUrl, eventNameEn, eventTimeEn))

class LobbyEventUI : public Component {  // shows one event
 public:
  virtual void SetInfo(const LobbyEventIconInfo& event) = 0;
};

class SpreadRow : public Layout {  // spreads its objects evenly over its width
 private:
  LineOptions GetLineOptions() const override;
  void OnActive() override;
  void ExtendTouchAreas();
  FIELDS(SpreadRow, Layout)
};

enum class FacebookLoginState { AlreadyLogin, Success, Fail };

class LobbyTopBottomUI : public Component {
 public:
  // ---- filled by higher layers, if the app has them
  static inline Hook<bool()> isVideoLoaded;  // whether a video that earns gold can be played
  static inline Event<> videoLoaded;
  static inline Hook<void(std::function<void(FacebookLoginState)>)> connectFacebook;
  static inline Hook<void(int level, int64_t gold, std::function<void()> onClose)> showVipLevelUp;

  // ---- methods that the templates' buttons call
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

  // ---- popups about the player's VIP level
  static void ShowPopupVipLevelUp(int level, int64_t gold);
  static void ShowPopupVipReward(int level, int64_t gold);
  static void ShowVipDailyReward(int64_t gold, int level);

  static void FillEventIcons(Component& icons);  // shows this month's events in the icons that are its descendants

  // ---- badges
  void CheckSafeEffect();  // shows from MyInfo whether the safe holds gold, and its tier
  void SetFriendMessageCount(int count);
  void UpdateMailBadges();
  void SetInfoMissionIcon();                                                // whether a mission's gold can be claimed
  void UpdateAdsRemainTime(int waitTime, bool canViewVideo, bool maxView);  // waitTime: seconds until the next video

  void OnActive() override;
  void OnDestroyed() override { StopCountdown(); }

 private:
  void RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info);
  void RcvSevenBonus(const Common::EventLoginBonusNoti& bonus);
  void StopCountdown();
  void ShowAdvertisementNotify(bool isReady, bool isWaiting);

  OptionalRef<Object> safeEffect_, sevenDaysButton_, friendsBadge_, giftsBadge_, missionBadge_, adsButton_,
      adsReadyBadge_;
  OptionalRef<Sprite> safeTitle_;
  OptionalRef<Label> adsRemainTime_;
  bool isAdsReady_ = false, mustWaitForNextAd_ = false;  // a video can be watched now; the player has to wait
  int countdownId_ = -1;
  FIELDS(LobbyTopBottomUI, Component, OnBtnShop, OnBtnNews, OnBtnLeaderboard, OnBtnMonthlyEvent, OnBtnEventAndGiftCode,
         OnBtnFriends, OnBtnSetting, OnBtnLinkFacebook, OnBtnVIPInfo, OnBtnSevenBonus, OnBtnMissionInfo,
         OnBtnAdvertisement, OnBtnSafe, safeEffect_, sevenDaysButton_, friendsBadge_, giftsBadge_, missionBadge_,
         adsButton_, adsReadyBadge_, safeTitle_, adsRemainTime_)
};

}  // namespace plazio
