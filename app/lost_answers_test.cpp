// The line is cut between a request and its answer: what the portal has booked, the player sees when he is back.
#include <gtest/gtest.h>

#include "app/online_testing.h"
#include "lobby/gold_ranking.h"
#include "lobby/missions.h"
#include "platform/simulated/tavenrix.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "shop/popup_shop.h"
#include "shop/video_reward.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

struct GoldOnlineTest : testing::Test, AppOnline {
  GoldOnlineTest() {
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
    minh = portal.hall.sessions.begin()->first;
    app->finger.Tap(*AppDriver::Find("tienlen").FindBelow("play"));
    app->Rest(1);
  }
  int64_t Gold() { return portal.hall.accounts.Find(minh)->gold; }

  std::string Cut(const std::string& answer, const std::function<void()>& ask) {  // tells what he has read since then
    const int64_t before = Gold();
    auto hasLine = [&] { return portal.hall.SessionOf(minh)->line != 0; };
    portal.Fail({.what = "drop", .name = answer, .how = "before"});
    ask();
    app->Wait("the drop", [&] { return !hasLine(); });
    app->Wait("the line", hasLine);
    app->Rest(3);
    EXPECT_NE(Gold(), before) << answer;
    EXPECT_EQ(MyInfo::Instance().GameMoney(), Gold()) << answer;
    return Read();
  }
  std::string Read() {
    PopupMessage* notice = AppDriver::Topmost();
    if (!notice) return "";
    const std::string text = notice->object.FindBelow("message")->Get<Label>()->text;
    app->finger.Tap(*notice->object.FindBelow("btnOK"));
    app->Rest(1);
    return text;
  }
  void Buy() {  // the pack that the shop puts first
    app->Tap("shop");
    app->Tap("priceButton");
    app->Tap("btnOK");
  }
  static bool CanTap(const char* button) {
    return AppDriver::IsShown(button) && AppDriver::Find(button).Get<Button>()->enabled;
  }

  std::unique_ptr<AppDriver> app = StartApp();
  int64_t minh = 0;
};

TEST_F(GoldOnlineTest, RewardsAreShownAsTheyWereBooked) {
  EXPECT_EQ(Cut("FreeGoldToC", [&] { app->Tap("gameButton"); }), "");
  EXPECT_TRUE(app->IsShown("remainTimeText")) << "the next one has to wait";

  Mail(portal.hall).Post(minh, {.gold = 5'000, .reason = "VIDEO"});
  LobbyGoldTabs::Instance()->OnBtnGiftBoxTab();
  EXPECT_EQ(Cut("ReceiveMailItemReply", [&] { app->Tap("receive"); }), "");
  EXPECT_FALSE(app->IsShown("receive")) << "the box is empty";

  Count(portal.hall, minh, Deed::WinAnyGame, 5);
  app->Tap("mission");
  EXPECT_EQ(Cut("ClaimMultiPlazioMissionBonusResponse", [&] { app->Tap("GoClaimAll"); }), "");
  EXPECT_FALSE(CanTap("GoClaimAll"));
  PopupUtil::FindPopup<PopupMission>()->Hide();

  app->Tap("advertisement");
  portal.Fail({.what = "drop", .name = "ConsumeGachaReply", .how = "before"});
  app->Tap("btnWatchButton");
  app->Wait("the video to count", [] { return MyInfo::Instance().rewardAdsCount == 11; });
}

TEST_F(GoldOnlineTest, WhatWasPaidIsCreditedAtTheNextStart) {
  dynamic_cast<SimulatedTavenrix&>(*Tavenrix::current).counter = SimulatedTavenrix::Counter::PaysAndIsCutOff;
  Buy();
  app->Wait("the store's answer", [] { return AppDriver::Topmost(); });
  EXPECT_EQ(Read(), Translate("@PopupBuyGold_BuyFail"));
  for (int start : {1, 2}) {
    app.reset();
    app = StartApp();
    app->ReachLobby("lobby");
    auto credits = portal.hall.database.Ask("SELECT count(*) FROM ledger WHERE reason = 'shop'");
    credits.executeStep();
    EXPECT_EQ(credits.getColumn(0).getInt(), 1) << "start " << start;
    EXPECT_EQ(MyInfo::Instance().GameMoney(), Gold());
  }
}

TEST_F(GoldOnlineTest, WhatHeOwnsIsShownAsItWasBooked) {
  EXPECT_EQ(Cut("ConsumeReply", [&] { Buy(); }), Translate("@PopupBuyGold_BuySuccess"));
  portal.MakeCard("ZIRBEL", "42", "secret", 50);
  portal.Fail({.what = "drop", .name = "ChargeZirbelReply", .how = "before"});
  PopupUtil::FindPopup<PopupShop>()->SetZirbelOpen();
  AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "42";
  AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
  PopupUtil::FindPopup<PopupShop>()->OnBtnBuy();
  app->Wait("an answer", [] { return AppDriver::Topmost(); });
  EXPECT_EQ(Read(), Translate("@PopupBuyZirbel_BuySuccess"));
  EXPECT_EQ(MyInfo::Instance().Zirbel(), 50);
  PopupUtil::FindPopup<PopupShop>()->Hide();

  portal.Fail({.what = "drop", .name = "CreateSafeMoneyServicePasswordReply", .how = "before"});
  for (int keys : {12, 6}) {  // he makes it, and finds that it is made
    app->Tap("safe");
    app->Wait("its password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
    auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
    for (int key = 0; key < keys; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);
    password.OnBtnOK();
    app->Wait("an answer, or the end of waiting", [] { return !PopupUtil::FindPopup<PopupSafePassword>(); });
  }
  auto store = [&] {
    app->Wait("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
    app->Rest(1);
    PopupUtil::FindPopup<PopupSafe>()->SetCurrentMoney(50'000);
    app->Tap("btnMoney");
    app->Wait("a question", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
    app->Rest(1);
    PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
  };
  EXPECT_EQ(Cut("UpdateSafeMoneyReply", store), "");
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSafe>()) << "its old balances are not shown any more";
}

}  // namespace
}  // namespace plazio
