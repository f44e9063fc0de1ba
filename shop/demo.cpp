// Demonstration of every way to get gold in the lobby. Each is opened and used once.
#include "core/game_mode.h"
#include "core/ui_driver.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "lobby/vip.h"
#include "shop/popup_shop.h"
#include "shop/video_reward.h"

namespace plazio {
namespace {

template <class T> void OpenPopup(UIDriver& guide, const char* button) {
  guide.Tap(button);
  guide.RunUntil(button, [] { return PopupUtil::FindPopup<T>(); });
  guide.RunFor(1);
  guide.SaveScreenshot(std::string(NameOf(T::Class())));
}
template <class T> void ClosePopup(UIDriver& guide) {
  PopupUtil::FindPopup<T>()->Hide();
  guide.RunFor(1);
}

const Demo missions("missions", [](UIDriver& guide) {
  OpenPopup<PopupMission>(guide, "mission");
  if (LobbyMission::Instance()->CountClaimable(PopupMission::Daily)) {
    guide.Tap("GoClaimAll");
    CloseMessage(guide, "mission-paid");
  }
  ClosePopup<PopupMission>(guide);
});

const Demo vip("vip", [](UIDriver& guide) {
  OpenPopup<PopupVipInfo>(guide, "vip");
  ClosePopup<PopupVipInfo>(guide);
});

void ChooseGameVariant(UIDriver& guide) {  // some lobbies ask for the variant first
  const char* way = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS ? "tienlen1vs1" : "tienlen";
  if (!guide.IsShown(way)) return;
  guide.finger.Tap(*guide.Find(way).FindDescendant("play"));
  guide.RunFor(1);
}

const Demo freeGold("free-gold", [](UIDriver& guide) {
  ChooseGameVariant(guide);
  guide.SaveScreenshot("home");
  guide.Tap("gameButton");
  CloseMessage(guide, "free-gold-paid");
});

const Demo purchase("shop", [](UIDriver& guide) {
  OpenPopup<PopupShop>(guide, "shop");
  guide.Tap("priceButton");
  CloseMessage(guide, "shop-question");
  auto isTold = [] { return PopupUtil::FindPopup<PopupMessage>() || PopupUtil::FindPopup<PopupVipLevelUp>(); };
  guide.RunUntil("his gold, and a new level", isTold);
  for (guide.RunFor(3); isTold(); guide.RunFor(1)) {
    guide.SaveScreenshot("shop-paid");
    PopupManager::Instance()->HideHighestOne();
  }
  ClosePopup<PopupShop>(guide);
});

const Demo video("video", [](UIDriver& guide) {  // until a step is complete
  OpenPopup<PopupAdvertisementReward>(guide, "adsButton");
  while (!guide.IsShown("btnClaimButton")) {
    guide.Tap("btnWatchButton");
    guide.RunUntil("the video", [&] { return !guide.IsShown("btnWatchButton"); });
  }
  guide.SaveScreenshot("video-watched");
  guide.Tap("btnClaimButton");
  guide.RunUntil("its gold", [] { return PopupUtil::FindPopup<PopupClaimVideoReward>(); });
  guide.RunFor(1);
  guide.SaveScreenshot("video-paid");
  PopupUtil::FindPopup<PopupClaimVideoReward>()->OnBtnHome();
  ChooseGameVariant(guide);
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  guide.Tap("receive");
  CloseMessage(guide, "gift");
  guide.SaveScreenshot("gift-taken");
});

}  // namespace
}  // namespace plazio
