// Demos of missions, VIP levels, free gold, the shop and reward videos. They also collect the gold that is offered
// there, and buy a pack.
#include "core/game_mode.h"
#include "core/ui_driver.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "lobby/vip.h"
#include "shop/popup_shop.h"
#include "shop/video_reward.h"

namespace plazio {
namespace {

// Opens the popup by tapping `button`, and saves a screenshot after the opening animation. The popup stays open.
template <class T> void CapturePopup(UIDriver& driver, const char* button) {
  driver.Tap(button);
  driver.RunUntil(button, [] { return PopupUtil::FindPopup<T>(); });
  driver.RunFor(1s);
  driver.SaveScreenshotIfRequested(std::string(NameOf(T::Class())));
}
template <class T> void ClosePopup(UIDriver& driver) {
  PopupUtil::FindPopup<T>()->Hide();
  driver.RunFor(1s);
}

const Demo claimMissions("missions", [](UIDriver& driver) {
  CapturePopup<PopupMission>(driver, "mission");
  if (LobbyMission::Instance()->CountClaimable(PopupMission::Daily)) {
    driver.Tap("GoClaimAll");
    CloseNextAlert(driver, "mission-paid");
  }
  ClosePopup<PopupMission>(driver);
});

const Demo vip("vip", [](UIDriver& driver) {
  CapturePopup<PopupVipInfo>(driver, "vip");
  ClosePopup<PopupVipInfo>(driver);
});

void ChooseTienlenVariant(UIDriver& driver) {  // if the lobby asks for it
  const char* variant = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS ? "tienlen1vs1" : "tienlen";
  if (!driver.IsObjectActive(variant)) return;
  driver.finger.Tap(*driver.Find(variant).FindDescendant("play"));
  driver.RunFor(1s);
}

const Demo collectFreeGold("free-gold", [](UIDriver& driver) {
  ChooseTienlenVariant(driver);
  driver.SaveScreenshotIfRequested("home");
  driver.Tap("gameButton");  // claims the free gold
  CloseNextAlert(driver, "free-gold-paid");
});

const Demo buyFirstPack("shop", [](UIDriver& driver) {
  CapturePopup<PopupShop>(driver, "shop");
  driver.Tap("priceButton");
  CloseNextAlert(driver, "shop-confirmation");
  auto isResultShown = [] { return PopupUtil::FindPopup<PopupMessage>() || PopupUtil::FindPopup<PopupVipLevelUp>(); };
  driver.RunUntil("the result of the purchase", isResultShown);
  driver.RunFor(3s);  // a second popup may follow
  while (isResultShown()) {
    driver.SaveScreenshotIfRequested("shop-paid");
    PopupManager::Instance()->HideHighestOne();
    driver.RunFor(1s);
  }
  ClosePopup<PopupShop>(driver);
});

const Demo collectVideoReward("video", [](UIDriver& driver) {
  CapturePopup<PopupAdvertisementReward>(driver, "adsButton");
  while (!driver.IsObjectActive("btnClaimButton")) {
    driver.Tap("btnWatchButton");  // waits until the button is shown
    // After a video, the player must wait for the next one or gets a reward. In both cases, the button disappears.
    driver.RunUntil("the end of the video", [&] { return !driver.IsObjectActive("btnWatchButton"); });
  }
  driver.SaveScreenshotIfRequested("video-watched");
  driver.Tap("btnClaimButton");
  driver.RunUntil("the reward", [] { return PopupUtil::FindPopup<PopupClaimVideoReward>(); });
  driver.RunFor(1s);
  driver.SaveScreenshotIfRequested("video-paid");
  PopupUtil::FindPopup<PopupClaimVideoReward>()->OnBtnHome();
  ChooseTienlenVariant(driver);
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();  // the server sent the reward as a gift
  driver.Tap("receive");
  CloseNextAlert(driver, "gift");
  driver.SaveScreenshotIfRequested("gift-collected");
});

}  // namespace
}  // namespace plazio
