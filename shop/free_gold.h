#pragma once
#include "core/popup_button.h"
#include "toolkit/popup_base.h"

namespace plazio {

// A popup for players with little gold. It leads to every way to get gold for free, and to the shop. Each button also
// closes the popup.
class PopupGetFreeGold : public PopupBase {
 public:
  void BtnGetFreeGold();      // claims the free gold that players get a few times a day
  void BtnWatchVideo();       // opens the popup with the reward videos
  void BtnCheckoutMission();  // opens the missions
  void BtnGiftBox();          // shows the gift box in the lobby
  void BtnGotoShop();         // opens the shop with its advertising popups
  void OnActive() override;

 private:
  Ref<Label> freeGoldText_, watchVideoText_;  // how often the player can still get gold this way today
  // Disabled while there is nothing to get.
  Ref<PopupButton> freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_, giftBoxBtn_;
  FIELDS(PopupGetFreeGold, PopupBase, freeGoldText_, watchVideoText_, freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_,
         giftBoxBtn_, BtnGetFreeGold, BtnWatchVideo, BtnCheckoutMission, BtnGiftBox, BtnGotoShop)
};

}  // namespace plazio
