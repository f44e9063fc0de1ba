// Demos of missions, VIP levels, free gold, the shop and reward videos. Each gets gold there once.
#include "core/game_mode.h"
#include "core/ui_driver.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "lobby/vip.h"
#include "shop/popup_shop.h"
#include "shop/video_reward.h"

namespace plazio {
namespace {

template <class T> void OpenPopup(UIDriver& demo, const char* button) {
  demo.Tap(button);
  demo.RunUntil(button, [] { return PopupUtil::FindPopup<T>(); });
  demo.RunFor(1);
  demo.SaveScreenshot(std::string(NameOf(T::Class())));
}
template <class T> void ClosePopup(UIDriver& demo) {
  PopupUtil::FindPopup<T>()->Hide();
  demo.RunFor(1);
}

const Demo missions("missions", [](UIDriver& demo) {
  OpenPopup<PopupMission>(demo, "mission");
  if (LobbyMission::Instance()->CountClaimable(PopupMission::Daily)) {
    demo.Tap("GoClaimAll");
    CloseMessage(demo, "mission-paid");
  }
  ClosePopup<PopupMission>(demo);
});

const Demo vip("vip", [](UIDriver& demo) {
  OpenPopup<PopupVipInfo>(demo, "vip");
  ClosePopup<PopupVipInfo>(demo);
});

void ChooseGameVariant(UIDriver& demo) {  // some lobbies ask for the variant first
  const char* variant = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS ? "tienlen1vs1" : "tienlen";
  if (!demo.IsShown(variant)) return;
  demo.finger.Tap(*demo.Find(variant).FindDescendant("play"));
  demo.RunFor(1);
}

const Demo freeGold("free-gold", [](UIDriver& demo) {
  ChooseGameVariant(demo);
  demo.SaveScreenshot("home");
  demo.Tap("gameButton");
  CloseMessage(demo, "free-gold-paid");
});

const Demo purchase("shop", [](UIDriver& demo) {
  OpenPopup<PopupShop>(demo, "shop");
  demo.Tap("priceButton");
  CloseMessage(demo, "shop-confirmation");
  auto isResultShown = [] { return PopupUtil::FindPopup<PopupMessage>() || PopupUtil::FindPopup<PopupVipLevelUp>(); };
  demo.RunUntil("the result of the purchase", isResultShown);
  for (demo.RunFor(3); isResultShown(); demo.RunFor(1)) {
    demo.SaveScreenshot("shop-paid");
    PopupManager::Instance()->HideHighestOne();
  }
  ClosePopup<PopupShop>(demo);
});

const Demo video("video", [](UIDriver& demo) {  // watches videos until a step is complete
  OpenPopup<PopupAdvertisementReward>(demo, "adsButton");
  while (!demo.IsShown("btnClaimButton")) {
    demo.Tap("btnWatchButton");
    demo.RunUntil("the end of the video", [&] { return !demo.IsShown("btnWatchButton"); });
  }
  demo.SaveScreenshot("video-watched");
  demo.Tap("btnClaimButton");
  demo.RunUntil("the reward", [] { return PopupUtil::FindPopup<PopupClaimVideoReward>(); });
  demo.RunFor(1);
  demo.SaveScreenshot("video-paid");
  PopupUtil::FindPopup<PopupClaimVideoReward>()->OnBtnHome();
  ChooseGameVariant(demo);
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  demo.Tap("receive");
  CloseMessage(demo, "gift");
  demo.SaveScreenshot("gift-collected");
});

}  // namespace
}  // namespace plazio
