// Advertising popups, which appear when the player enters the lobby, a channel or the shop. Each is a picture that
// opens a web page or the shop.
#pragma once
#include <deque>

#include "session/web_api.h"
#include "toolkit/popup_base.h"
#include "toolkit/web_images.h"

namespace plazio {

// Where an advertising popup appears: in the lobby, in a channel's list of rooms, or in the shop. The all-in-one app
// has no such list and shows Channel popups in the lobby.
enum class EWindowTarget { Home, Channel, Shop };
BOOST_DESCRIBE_ENUM(EWindowTarget, Home, Channel, Shop)

class TopPopupManager : public MonoSingleton<TopPopupManager> {
 public:
  void GetTopPopup(EWindowTarget windowTarget);        // loads the popups for this screen and shows those that are due
  void RecieveTopPopupData(const TopPopupData* data);  // `data` is null if the request failed

  // Opens a URL, or the shop for "INCASHSHOP" and "IAPSHOP".
  static void OpenShopOrWebPage(const std::string& destination);
  // Keeps the popup from appearing again today in the current game, or in all games if it is meant for all. If the
  // popup is open, it stays open.
  static void HideUntilTomorrow(const ToppopupItemData& item);

 private:
  void ShowPopupFromLobby(std::vector<ToppopupItemData> items);  // shows only the first one that was not shown yet
  // Shows the popup when no other one is open, or immediately in the shop. If the item has no picture, opens its
  // destination instead.
  void ShowBannerOrShop(const ToppopupItemData& item);
  void Open(const ToppopupItemData& item);
  Routine ShowWaitingPopups();  // one after another, only in the lobby
  // Forgets which popups were shown, and begins the time without popups (TopPopupData::restTime).
  void ResetQueue();
  std::string Key(const char* name) const;  // adds the current window target to a preference's name

  EWindowTarget currentWindowTarget_ = EWindowTarget::Home;  // the screen whose popups were loaded last
  std::deque<ToppopupItemData> waitingPopups_;               // shown when no other popup is open
  FIELDS(TopPopupManager, Component)
};

class PopupTopPopup : public PopupBase {  // an advertising picture
 public:
  void SetInfo(const ToppopupItemData& item);  // also starts to load the picture
  void OnClickPopup();     // reports the tap and opens the advertised page or the shop; the popup stays open
  void OnClickCheckBox();  // closes the popup and hides it until tomorrow

 private:
  static void ReceiveCountClickPopup(const TopPopupJson* reply);  // only logs the reply to a reported tap
  Routine CloseAfterShortDelay();
  ToppopupItemData item_;
  WebImage webImage_;
  Ref<Photo> imagePopup_;
  Ref<Object> checkbox_;  // hidden if the player may not hide this popup until tomorrow
  Ref<Object> loadingSign_;
  FIELDS(PopupTopPopup, PopupBase, imagePopup_, checkbox_, loadingSign_, OnClickPopup, OnClickCheckBox)
};

}  // namespace plazio
