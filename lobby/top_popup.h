// Advertising popups, which the portal shows when the player enters the lobby, a channel or the shop. Each is a picture
// that opens a web page or the shop.
#pragma once
#include <deque>

#include "session/web_api.h"
#include "toolkit/popup_base.h"
#include "toolkit/web_images.h"

namespace plazio {

enum class EWindowTarget { Home, Channel, Shop };
BOOST_DESCRIBE_ENUM(EWindowTarget, Home, Channel, Shop)

class TopPopupManager : public MonoSingleton<TopPopupManager> {
 public:
  void GetTopPopup(EWindowTarget windowTarget);  // loads and shows the popups for this place
  void RecieveTopPopupData(const TopPopupData* data);

  static void OpenDestination(const std::string& destination);  // the shop or a web page
  static void HideUntilTomorrow(const ToppopupItemData& item);

 private:
  bool CheckAvailability(const ToppopupItemData& item);
  void ShowPopupFromLobby(std::vector<ToppopupItemData> items);
  void ShowBannerOrShop(const ToppopupItemData& item);
  void Open(const ToppopupItemData& item);
  Routine ShowWaitingPopups();
  void ResetQueue();
  std::string Key(const char* name) const;  // the preference's name for the present window target

  EWindowTarget currentWindowTarget_ = EWindowTarget::Home;
  std::deque<ToppopupItemData> waitingPopups_;  // until no other popup is open
  FIELDS(TopPopupManager, Component)
};

class PopupTopPopup : public PopupBase {
 public:
  void SetInfo(const ToppopupItemData& item);
  void OnClickPopup();
  void OnClickCheckBox();  // hides the popup until tomorrow

 private:
  static void ReceiveCountClickPopup(const TopPopupJson* reply);
  Routine CloseAfterShortDelay();
  ToppopupItemData item_;
  WebImage webImage_;
  Ref<Photo> imagePopup_;
  Ref<Object> checkbox_, loadingSign_;
  FIELDS(PopupTopPopup, PopupBase, imagePopup_, checkbox_, loadingSign_, OnClickPopup, OnClickCheckBox)
};

}  // namespace plazio
