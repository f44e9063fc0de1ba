// A popup for players who have run out of gold. It leads to every way to get gold for free, and to the shop.
#pragma once
#include "core/popup_button.h"
#include "toolkit/popup_base.h"

namespace plazio {

// Offers every way to get gold. Each of its buttons also closes the popup.
class PopupGetFreeGold : public PopupBase {
 public:
  void BtnGetFreeGold();      // closes the popup, and claims the free gold that players get a few times a day
  void BtnWatchVideo();       // closes the popup, and opens the one with the reward videos
  void BtnCheckoutMission();  // closes the popup, and opens the missions
  void BtnGiftBox();          // closes the popup, and shows the gift box in the lobby
  void BtnGotoShop();         // closes the popup, and opens the shop with its advertising popups
  void OnActive() override;   // shows what is available today

 private:
  Ref<Label> freeGoldText_, watchVideoText_;  // how often the player can still get gold this way today
  // Each is disabled while there is nothing to get.
  Ref<PopupButton> freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_, giftBoxBtn_;
  FIELDS(PopupGetFreeGold, PopupBase, freeGoldText_, watchVideoText_, freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_,
         giftBoxBtn_, BtnGetFreeGold, BtnWatchVideo, BtnCheckoutMission, BtnGiftBox, BtnGotoShop)
};

}  // namespace plazio
