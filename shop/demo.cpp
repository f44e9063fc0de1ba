// Every way to gold that the lobby has: opened, and used once.
#include "core/popup_message.h"
#include "core/popup_util.h"
#include "engine/run/guide.h"
#include "lobby/missions.h"
#include "lobby/vip.h"
#include "shop/popup_shop.h"

namespace plazio {
namespace {

PopupBase* Shown(std::string_view popup) {  // its object is named "[04] PopupShop"
  PopupBase* shown = nullptr;
  Stage::current->Each<PopupBase>([&](PopupBase& one) {
    if (one.object.name.ends_with(popup)) shown = &one;
  });
  return shown;
}
void Open(Guide& guide, const char* button, const char* popup) {
  guide.Tap(button);
  guide.Wait(popup, [&] { return Shown(popup); });
  guide.Rest(1);
  guide.Save(popup);
}
void Close(Guide& guide, const char* popup) {
  Shown(popup)->Hide();
  guide.Rest(1);
}
void Agree(Guide& guide, const char* picture) {  // to a message
  guide.Wait(picture, [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.Rest(1);
  guide.Save(picture);
  guide.finger.Tap(*PopupUtil::FindPopup<PopupMessage>()->object.FindBelow("btnOK"));
  guide.Rest(1);
}

const Act missions("missions", [](Guide& guide) {
  Open(guide, "mission", "PopupMission");
  if (LobbyMission::Instance()->CountComplete(PopupMission::Daily)) {
    guide.Tap("GoClaimAll");
    Agree(guide, "mission-paid");
  }
  Close(guide, "PopupMission");
});

const Act vip("vip", [](Guide& guide) {
  Open(guide, "vip", "PopupVipInfo");
  Close(guide, "PopupVipInfo");
});

const Act freeGold("free-gold", [](Guide& guide) {
  if (!guide.IsShown("gameButton")) return;  // there are ways to play to choose from first
  guide.Tap("gameButton");
  Agree(guide, "free-gold-paid");
});

const Act purchase("shop", [](Guide& guide) {
  Open(guide, "shop", "PopupShop");
  guide.Tap("priceButton");
  Agree(guide, "shop-question");
  auto isTold = [] { return PopupUtil::FindPopup<PopupMessage>() || PopupUtil::FindPopup<PopupVipLevelUp>(); };
  guide.Wait("his gold, and a new level", isTold);
  for (guide.Rest(3); isTold(); guide.Rest(1)) {
    guide.Save("shop-paid");
    PopupManager::Instance()->HideHighestOne();
  }
  Close(guide, "PopupShop");
});

const Act video("video", [](Guide& guide) {
  Open(guide, "advertisement", "PopupAdvertisementReward");
  guide.Tap("btnWatchButton");
  guide.Wait("the video", [&] { return guide.Find("txtToday").Get<Label>()->text.starts_with("1/"); });
  guide.Rest(1);
  guide.Save("video-watched");
  Close(guide, "PopupAdvertisementReward");
});

}  // namespace
}  // namespace plazio
