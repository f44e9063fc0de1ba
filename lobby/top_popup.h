// Pictures that the portal shows to whoever comes to the lobby, a channel or the shop: which of them are due, and what
// a tap on one opens.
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
  void GetTopPopup(EWindowTarget windowTarget);  // somebody comes there
  void RecieveTopPopupData(const TopPopupData* data);

  static void OpenDestination(const std::string& destination);  // the shop, or a page
  static void HideUntilTomorrow(const ToppopupItemData& item);  // until tomorrow

 private:
  bool CheckAvailability(const ToppopupItemData& item);
  void ShowPopupFromLobby(std::vector<ToppopupItemData> items);
  void ShowBannerOrShop(const ToppopupItemData& item);
  void Open(const ToppopupItemData& item);
  Routine ShowWaitingPopups();
  void ResetQueue();
  std::string Key(const char* name) const;  // of what is remembered for this window

  EWindowTarget currentWindowTarget_ = EWindowTarget::Home;
  std::deque<ToppopupItemData> waitingPopups_;  // until nothing else is open
  FIELDS(TopPopupManager, Component)
};

class PopupTopPopup : public PopupBase {
 public:
  void SetInfo(const ToppopupItemData& item);
  void OnClickPopup();
  void OnClickCheckBox();  // not again today

 private:
  static void ReceiveCountClickPopup(const TopPopupJson* reply);
  Routine CloseAfterTick();
  ToppopupItemData item_;
  WebImage webImage_;
  Ref<Photo> imagePopup_;
  Ref<Object> checkbox_, busy_;
  FIELDS(PopupTopPopup, PopupBase, imagePopup_, checkbox_, busy_, OnClickPopup, OnClickCheckBox)
};

}  // namespace plazio
