// Every way to gold that the lobby has: opened, and used once.
#include "core/game_mode.h"
#include "core/guide.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "lobby/vip.h"
#include "shop/popup_shop.h"
#include "shop/video_reward.h"

namespace plazio {
namespace {

template <class T> void Open(Guide& guide, const char* button) {
  guide.Tap(button);
  guide.Wait(button, [] { return PopupUtil::FindPopup<T>(); });
  guide.Rest(1);
  guide.Save(std::string(NameOf(T::Class())));
}
template <class T> void Close(Guide& guide) {
  PopupUtil::FindPopup<T>()->Hide();
  guide.Rest(1);
}

const Act missions("missions", [](Guide& guide) {
  Open<PopupMission>(guide, "mission");
  if (LobbyMission::Instance()->CountComplete(PopupMission::Daily)) {
    guide.Tap("GoClaimAll");
    Agree(guide, "mission-paid");
  }
  Close<PopupMission>(guide);
});

const Act vip("vip", [](Guide& guide) {
  Open<PopupVipInfo>(guide, "vip");
  Close<PopupVipInfo>(guide);
});

void GoHome(Guide& guide) {  // there may be ways to play to choose from first
  const char* way = GameModeManager::GetCurrentGameMode() == GameType::TienlenVS ? "tienlen1vs1" : "tienlen";
  if (!guide.IsShown(way)) return;
  guide.finger.Tap(*guide.Find(way).FindBelow("play"));
  guide.Rest(1);
}

const Act freeGold("free-gold", [](Guide& guide) {
  GoHome(guide);
  guide.Save("home");
  guide.Tap("gameButton");
  Agree(guide, "free-gold-paid");
});

const Act purchase("shop", [](Guide& guide) {
  Open<PopupShop>(guide, "shop");
  guide.Tap("priceButton");
  Agree(guide, "shop-question");
  auto isTold = [] { return PopupUtil::FindPopup<PopupMessage>() || PopupUtil::FindPopup<PopupVipLevelUp>(); };
  guide.Wait("his gold, and a new level", isTold);
  for (guide.Rest(3); isTold(); guide.Rest(1)) {
    guide.Save("shop-paid");
    PopupManager::Instance()->HideHighestOne();
  }
  Close<PopupShop>(guide);
});

const Act video("video", [](Guide& guide) {  // until a step is full; its gold comes into the gift box
  Open<PopupAdvertisementReward>(guide, "advertisement");
  while (!guide.IsShown("btnClaimButton")) {
    guide.Tap("btnWatchButton");
    guide.Wait("the video", [&] { return !guide.IsShown("btnWatchButton"); });
  }
  guide.Save("video-watched");
  guide.Tap("btnClaimButton");
  guide.Wait("its gold", [] { return PopupUtil::FindPopup<PopupClaimVideoReward>(); });
  guide.Rest(1);
  guide.Save("video-paid");
  PopupUtil::FindPopup<PopupClaimVideoReward>()->OnBtnHome();
  GoHome(guide);
  LobbyGoldTabs::Instance()->OnBtnGiftBoxTab();
  guide.Tap("receive");
  Agree(guide, "gift");
  guide.Save("gift-taken");
});

}  // namespace
}  // namespace plazio
