// The lobby's upper and lower bars: buttons with badges. The scene contains only buttons whose popups this app has. The
// fields of all other buttons are empty.
#pragma once
#include <boost/describe/class.hpp>

#include "core/my_info.h"
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct LobbyEventIconInfo {  // an event of this month; the members are named as in the configuration
  std::string eventName;
  std::string isEnableEvent;  // the games with this event, such as "xito,tuvo"
  std::string imageEventUrl;
  std::string eventTime;                 // such as "every week"
  std::string eventUrl;                  // for OpenPageWithPlayerId(); if empty, a default page opens
  std::string eventNameEn, eventTimeEn;  // English texts; if they are empty, the texts above are used
};
BOOST_DESCRIBE_STRUCT(LobbyEventIconInfo, (),
                      (eventName, isEnableEvent, imageEventUrl, eventTime, eventUrl, eventNameEn, eventTimeEn))

class LobbyEventUI : public Component {  // base class of icons that show one event
 public:
  virtual void SetInfo(const LobbyEventIconInfo& event) = 0;
};

class SpreadRow : public Layout {  // a row whose objects are spread evenly over its width
 private:
  LineOptions GetLineOptions() const override;
  void OnActive() override;
  void ExtendTouchAreas();  // makes a tap between two buttons count for the nearer one; called in each frame
  FIELDS(SpreadRow, Layout)
};

// The result of signing in to Facebook. AlreadyLogin means that the player was signed in before.
enum class FacebookLoginState { AlreadyLogin, Success, Fail };

class LobbyTopBottomUI : public Component {
 public:
  // ---- set by other source files, which this app may not have
  static inline Hook<bool()> isVideoLoaded;  // whether a video that earns gold is ready to play
  static inline Event<> videoLoaded;         // such a video is ready now
  // Signs the player in to Facebook and passes the result to the callback. Links no account.
  static inline Hook<void(std::function<void(FacebookLoginState)>)> connectFacebook;
  // Opens the popup that announces the player's new VIP level.
  static inline Hook<void(int level, std::function<void()> onClose)> showVipLevelUp;

  // ---- the buttons. Each opens a popup or a web page. Some only send a request, and another component opens the popup
  // when the reply arrives.
  void OnBtnShop();
  void OnBtnNews();
  void OnBtnLeaderboard();
  void OnBtnMonthlyEvent();
  void OnBtnEventAndGiftCode();
  void OnBtnFriends();
  void OnBtnSetting();
  void OnBtnLinkFacebook();  // signs in to Facebook, but links no account
  void OnBtnVIPInfo();
  void OnBtnSevenBonus();
  void OnBtnMissionInfo();
  void OnBtnSafe();
  void OnBtnAdvertisement();  // requests the popup with the videos that earn gold

  // ---- popups about the player's VIP level. `gold` is the reward.
  static void ShowPopupVipLevelUp(int level, int64_t gold);  // a second popup shows the reward
  static void ShowPopupVipReward(int level, int64_t gold);   // without gold, says that the level fell
  static void ShowVipDailyReward(int64_t gold, int level);   // here, `gold` comes first

  // Shows this month's events in the LobbyEventUIs that are descendants of `root`.
  static void FillEventIcons(Component& root);

  // ---- badges
  void CheckSafeEffect();                 // shows the safe's tier, and whether the safe contains gold
  void SetFriendMessageCount(int count);  // shows the number at the button "friends"; 0 hides the badge
  void UpdateMailBadges();                // shows the numbers of unread messages and friend requests, and of new gifts
  void SetInfoMissionIcon();              // shows whether the gold of a mission can be claimed
  // Shows the button for videos that earn gold, with a countdown if the player has to wait. `waitTime` is in seconds.
  // `canViewVideo` says whether the player may watch a video after that time. `maxView` is true if the player watched
  // all of today's videos.
  void UpdateAdsRemainTime(int waitTime, bool canViewVideo, bool maxView);

  void OnActive() override;
  void OnDestroyed() override { StopVideoCountdown(); }  // otherwise, CountdownTimer would still call this object

 private:
  void RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info);           // passes `info` to LobbyFreeGoldComponent
  void UpdateSevenDaysButton(const Common::EventLoginBonusNoti& bonus);  // hides the button if there is no login bonus
  void StopVideoCountdown();                                             // does not change the label
  // Shows the video button's badge if the player may watch a video and one is loaded. Otherwise, shows the countdown if
  // there is one. Stores both values for the next call, after a video has loaded.
  void ShowAdvertisementNotify(bool isVideoAllowed, bool hasCountdown);

  OptionalRef<Object> safeEffect_;       // visible if the safe contains gold
  OptionalRef<Object> sevenDaysButton_;  // opens the login bonus of seven days
  OptionalRef<Object> friendsBadge_;     // the number of unread messages and friend requests
  OptionalRef<Object> giftsBadge_, missionBadge_, adsButton_, adsReadyBadge_;
  OptionalRef<Sprite> safeTitle_;     // the safe's tier, silver or premium; hidden for a free safe
  OptionalRef<Label> adsRemainTime_;  // the time until the next video
  bool isVideoAllowedNow_ = false;    // true even if no video is loaded yet
  bool hasCountdown_ = false;         // stays true after the countdown has ended
  int countdownId_ = -1;              // the countdown to the next video, in CountdownTimer; -1 if none is running
  FIELDS(LobbyTopBottomUI, Component, OnBtnShop, OnBtnNews, OnBtnLeaderboard, OnBtnMonthlyEvent, OnBtnEventAndGiftCode,
         OnBtnFriends, OnBtnSetting, OnBtnLinkFacebook, OnBtnVIPInfo, OnBtnSevenBonus, OnBtnMissionInfo,
         OnBtnAdvertisement, OnBtnSafe, safeEffect_, sevenDaysButton_, friendsBadge_, giftsBadge_, missionBadge_,
         adsButton_, adsReadyBadge_, safeTitle_, adsRemainTime_)
};

}  // namespace plazio
