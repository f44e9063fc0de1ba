// For a player who has run out of gold: all the ways to more that cost nothing, and the shop.
#pragma once
#include "core/popup_button.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupGetFreeGold : public PopupBase {
 public:
  void BtnGetFreeGold();
  void BtnWatchVideo();
  void BtnCheckoutMission();
  void BtnGiftBox();
  void BtnGotoShop();
  void OnActive() override;

 private:
  Ref<Label> freeGoldText_, watchVideoText_;
  Ref<PopupButton> freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_, giftBoxBtn_;
  FIELDS(PopupGetFreeGold, PopupBase, freeGoldText_, watchVideoText_, freeGoldBtn_, rewardAdsBtn_, checkoutMissionBtn_,
         giftBoxBtn_, BtnGetFreeGold, BtnWatchVideo, BtnCheckoutMission, BtnGiftBox, BtnGotoShop)
};

}  // namespace plazio
