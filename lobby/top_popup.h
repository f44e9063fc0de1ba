// Advertising popups, which the portal shows when the player enters the lobby, a channel or the shop. Each is a picture
// that opens a web page or the shop.
#pragma once
#include <deque>

#include "session/web_api.h"
#include "toolkit/popup_base.h"
#include "toolkit/web_images.h"

namespace plazio {

// Where an advertising popup is shown: in the lobby, in a channel's list of rooms, or in the shop.
enum class EWindowTarget { Home, Channel, Shop };
BOOST_DESCRIBE_ENUM(EWindowTarget, Home, Channel, Shop)

// Loads the portal's advertising popups, and shows those that are due.
class TopPopupManager : public MonoSingleton<TopPopupManager> {
 public:
  void GetTopPopup(EWindowTarget windowTarget);        // loads the popups for this screen, and shows those that are due
  void RecieveTopPopupData(const TopPopupData* data);  // shows those that are due; null: the request failed

  static void OpenDestination(const std::string& destination);  // "INCASHSHOP" and "IAPSHOP": the shop; or a URL
  // Hides the popup only in the present game, unless it is meant for all games.
  static void HideUntilTomorrow(const ToppopupItemData& item);

 private:
  // Returns whether the popup may be shown now. If HideUntilTomorrow() has hidden it on an earlier day, makes it
  // available again.
  bool RefreshAndCheckAvailability(const ToppopupItemData& item);
  void ShowPopupFromLobby(std::vector<ToppopupItemData> items);  // shows only the first one that was not shown yet
  // Shows the popup as soon as no other one is open; in the shop, at once. If the item has no picture, opens its
  // destination instead.
  void ShowBannerOrShop(const ToppopupItemData& item);
  void Open(const ToppopupItemData& item);  // shows the popup at once
  Routine ShowWaitingPopups();              // one after another, only in the lobby
  void ResetQueue();                        // all popups can be shown again, after a pause that begins now
  std::string Key(const char* name) const;  // returns the key of a preference that each window target has

  EWindowTarget currentWindowTarget_ = EWindowTarget::Home;  // that of the popups loaded last
  std::deque<ToppopupItemData> waitingPopups_;               // they are shown when no other popup is open
  FIELDS(TopPopupManager, Component)
};

class PopupTopPopup : public PopupBase {  // an advertising picture
 public:
  void SetInfo(const ToppopupItemData& item);  // also starts to load the picture
  void OnClickPopup();     // opens the advertised page or the shop, and reports the tap; the popup stays open
  void OnClickCheckBox();  // closes the popup, and hides it until tomorrow

 private:
  static void ReceiveCountClickPopup(const TopPopupJson* reply);  // only logs the reply to the reported tap
  Routine CloseAfterShortDelay();
  ToppopupItemData item_;
  WebImage webImage_;
  Ref<Photo> imagePopup_;
  Ref<Object> checkbox_, loadingSign_;  // checkbox_: hides the popup until tomorrow
  FIELDS(PopupTopPopup, PopupBase, imagePopup_, checkbox_, loadingSign_, OnClickPopup, OnClickCheckBox)
};

}  // namespace plazio
