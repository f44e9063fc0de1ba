// The server's advertising in the lobby: sliding banners, events of the month, and the publisher's other apps.
#pragma once
#include "core/localizing.h"
#include "lobby/lobby_bars.h"
#include "session/web_api.h"
#include "toolkit/web_images.h"
#include "widgets/game_button.h"

namespace plazio {

// One of the sliding banners. Needs a Photo and a WebImageComponent on the same object.
class LobbyBannerItem : public Component {
 public:
  void SetBannerInfo(const BannerInfoJson& info);
  void OnBtnBannerClick();  // opens the banner's page if the picture is loaded

 private:
  BannerInfoJson bannerInfo_;
  bool isInitialized_ = false;  // the picture is loaded
  FIELDS(LobbyBannerItem, Component, OnBtnBannerClick)
};

// Shows the banners one after the other. The player can also swipe them.
class LobbyBannerUI : public TouchArea {
 public:
  static constexpr float BANNER_WIDTH = 406;       // design pixels
  static constexpr Seconds AUTO_MOVE_TIME = 3.5s;  // how long a banner stays before the next one follows
  static constexpr Seconds MOVE_TIME = 300ms;      // how long the banners slide

  void SetBanners(std::vector<BannerInfoJson> banners);  // also sorts them by their ids
  void MoveNext() { Move(1); }
  void MovePrevious() { Move(-1); }

  bool HandlesPresses() const override { return true; }                             // so that OnPressEnded() is called
  void OnPressEnded(const Finger& finger, bool isClick) override;                   // a click opens the central banner
  float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }  // only sideways
  void OnDragEnded(const Finger& finger, bool isLifted) override;  // a swipe shows the next or the previous banner
  void OnActive() override;                                        // loads the banners, or shows the first one again
  void OnInactive() override { isMove_ = false; }                  // an interrupted slide does not block the next one

 private:
  // Returns a valid index for a list that starts again after its last item. `index` may be negative.
  static size_t Wrap(int index, size_t count) {
    return static_cast<size_t>((index % int(count) + int(count)) % int(count));
  }
  void ShowFirstBanner();    // if there are no banners, shows only the default picture
  void Move(int direction);  // 1: to the next banner; -1: to the previous one
  void UpdateDots();         // highlights the dot of the central banner

  std::vector<BannerInfoJson> bannerInfoList_;
  bool isInitialized_ = false;                        // there are banners
  bool isMove_ = false;                               // the banners are sliding
  int currentItemIndex_ = 0;                          // the central banner's index in bannerItemList_
  int currentInfoIndex_ = 0;                          // the central banner's index in bannerInfoList_
  std::vector<Ref<LobbyBannerItem>> bannerItemList_;  // five objects that are reused in turn
  std::vector<Ref<Sprite>> dots_;
  Ref<Widget> bannerRoot_;  // holds the banners and slides with them
  FIELDS(LobbyBannerUI, TouchArea, bannerItemList_, dots_, bannerRoot_)
};

// An event's icon and name, and when it takes place. A tap opens the event's page.
class LobbyMonthlyEvent : public LobbyEventUI, public ILocalize {
 public:
  void SetInfo(const LobbyEventIconInfo& event) override;
  void Localize() override;
  void OnBtnEventIconClick();
  void OnActive() override { Start(RotateLight()); }

 private:
  // Rotates the light for ten seconds when the icon appears, and again after any touch of the screen.
  Routine RotateLight();
  LobbyEventIconInfo event_;
  WebImage webImage_;
  Ref<Photo> iconImage_;
  Ref<Sprite> effectEventMonthly_;  // the rotating light behind the icon
  Ref<Label> eventTimeLabel_, eventNameLabel_;
  FIELDS(LobbyMonthlyEvent, Component, iconImage_, effectEventMonthly_, eventTimeLabel_, eventNameLabel_,
         OnBtnEventIconClick)
};

// Another app of the publisher. The members are named as in the configuration.
struct LobbyAppIconInfo {
  std::string bundleID_Android, iconUrl;
  // ---- not used by the app
  std::string imageName, bundleID_IOS, marketUrl_IOS, schemes;
};
BOOST_DESCRIBE_STRUCT(LobbyAppIconInfo, (),
                      (imageName, bundleID_Android, bundleID_IOS, marketUrl_IOS, schemes, iconUrl))

// The icon of another app. Needs a Photo and a WebImageComponent on the same object.
class LobbyAppIconItem : public Component {
 public:
  void SetInfo(const LobbyAppIconInfo& info);
  void OnBtnAppIconClick();  // opens the app, or its page in the store

 private:
  LobbyAppIconInfo appIconInfo_;
  FIELDS(LobbyAppIconItem, Component, OnBtnAppIconClick)
};

// The row with the icons of the publisher's other apps. Three are visible at a time.
class LobbyAppIconUI : public Component {
 public:
  static constexpr float ICON_GAP = 88;  // distance between the centres of neighbouring icons
  static constexpr Seconds MOVE_TIME = 200ms;
  static std::vector<LobbyAppIconInfo> OtherApps();  // returns the configured apps except this one
  void OnBtnLeft() { Move(-1); }
  void OnBtnRight() { Move(1); }
  void OnFirstFrame() override;

 private:
  void Move(int direction);                         // 1: shows the next app; -1: the previous one
  int curIndex_ = 0;                                // the leftmost visible icon
  std::vector<Ref<LobbyAppIconItem>> appIconList_;  // one for each of OtherApps()
  Ref<Widget> iconParent_;                          // holds the icons and slides with them
  FIELDS(LobbyAppIconUI, Component, iconParent_, OnBtnLeft, OnBtnRight)
};

// The icons of this month's events, and the button for the other apps.
class EventPanel : public Component {
 public:
  void OnBtnOtherApps();
  void OnActive() override;  // fills in the events and fits the icons into the panel

 private:
  Ref<Object> otherApps_;  // the button; hidden if there are no other apps
  FIELDS(EventPanel, Component, otherApps_, OnBtnOtherApps)
};

}  // namespace plazio
