#include "shop/free_gold.h"

#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/free_gold.h"
#include "lobby/gift_box.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "lobby/open_shop.h"
#include "shop/video_reward.h"

namespace plazio {

COMPONENT(PopupGetFreeGold)

void PopupGetFreeGold::OnActive() {
  const MyInfo& me = MyInfo::Instance();
  auto timesADayText = [](int count) {
    return Format(Translate(count < 2 ? "@PopupGetFreeGold_OnceADay" : "@PopupGetFreeGold_TimesADay"), count);
  };
  freeGoldText_->text = timesADayText(me.freeGoldCount);
  watchVideoText_->text = timesADayText(me.rewardAdsCount);
  freeGoldBtn_->Enable(me.freeGoldCount);
  rewardAdsBtn_->Enable(me.rewardAdsCount);
  checkoutMissionBtn_->Enable(me.checkMissionCount);
  giftBoxBtn_->Enable(me.newGiftBoxCount);
}

void PopupGetFreeGold::BtnGetFreeGold() {
  Hide();
  if (auto lobby = LobbySceneManager::Instance()) lobby->ReqFreeGold();
}
void PopupGetFreeGold::BtnWatchVideo() {
  Hide();
  if (auto videos = LobbyRewardVideos::Instance()) videos->ReqAdvertisementVideoReward();
}
void PopupGetFreeGold::BtnCheckoutMission() {
  Hide();
  if (auto missions = LobbyMission::Instance()) missions->LoadMissionRequest();
}
void PopupGetFreeGold::BtnGiftBox() {
  Hide();
  if (auto lobby = LobbySceneManager::Instance()) lobby->OnBtnGiftBoxTab();
}
void PopupGetFreeGold::BtnGotoShop() {
  Hide();
  OpenShopPopupWithAdverts();
}

}  // namespace plazio
