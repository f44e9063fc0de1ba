// The connection is lost between a request and its reply. After the reconnect, the player has to see what the portal
// has booked.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_friends.h"
#include "lobby/missions.h"
#include "platform/simulated/tavenrix.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "shop/popup_shop.h"
#include "shop/purchase.h"
#include "shop/video_reward.h"
#include "social/popup_friend.h"
#include "social/popup_invite_facebook.h"
#include "social/safe.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

struct GoldOnlineTest : testing::Test, AppWithPortal {
  GoldOnlineTest() {
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
    minh = portal.server.sessions.begin()->first;
    app->finger.Tap(*AppDriver::Find("tienlen").FindDescendant("play"));
    app->RunFor(1);
  }
  int64_t Gold() { return portal.server.accounts.Find(minh)->gold; }

  void Cut(const std::string& answer, const std::function<void()>& ask) {
    const int64_t before = Gold();
    portal.Fail({.kind = "drop", .name = answer, .variant = "before"});
    ask();
    app->Wait(answer.c_str(), [&] { return !portal.server.SessionOf(minh)->connectionId; });
    EXPECT_NE(Gold(), before) << answer;
    app->Wait("the gold that is booked", [&] { return MyInfo::Instance().GameMoney() == Gold(); });
    app->Wait("the line", [] { return !AppDriver::IsBusy(); });
  }
  void OpenTab(PopupFriend& popup, size_t tab) {
    app->RunFor(1);
    app->finger.Tap(*popup.object.FindDescendant("tabs")->Children()[tab]);
  }
  void Buy() {  // the first pack in the shop
    app->Tap("shop");
    app->Tap("priceButton");
    app->Tap("btnOK");
  }

  std::unique_ptr<AppDriver> app = StartApp();
  int64_t minh = 0;
};

TEST_F(GoldOnlineTest, RewardsShowAfterALostReply) {
  Cut("FreeGoldToC", [&] { app->Tap("gameButton"); });
  app->Wait("the time until the next one", [&] { return app->IsShown("remainTimeText"); });

  Mailboxes(portal.server).SendMail(minh, {.gold = 5'000, .reason = "VIDEO"});
  LobbyGoldTabs::Instance()->OnBtnGiftBoxTab();
  Cut("ReceiveMailItemReply", [&] { app->Tap("receive"); });
  app->Wait("an empty box", [&] { return !app->IsShown("receive"); });

  AddMissionProgress(portal.server, minh, MissionGoal::WinAnyGame, 5);
  app->Tap("mission");
  Cut("ClaimMultiPlazioMissionBonusResponse", [&] { app->Tap("GoClaimAll"); });
  app->Wait("missions without gold", [] { return !AppDriver::Find("GoClaimAll").Get<Button>()->enabled; });
  EXPECT_FALSE(AppDriver::TopMessage()) << "a message shows although nothing has failed";
  PopupUtil::FindPopup<PopupMission>()->Hide();

  app->Tap("advertisement");
  portal.Fail({.kind = "drop", .name = "ConsumeGachaReply", .variant = "before"});
  app->Tap("btnWatchButton");
  app->Wait("the video to count", [] { return MyInfo::Instance().rewardAdsCount == 11; });
  PopupUtil::FindPopup<PopupAdvertisementReward>()->Hide();

  PopupInviteFacebookFriends::Open();
  app->Wait("the invitations", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int three : {1, 2}) {
    app->TapButtonOf("OnBtnInvite");
    app->RunFor(three);
  }
  Cut("RecvFacebookFriendInvitationRewardReply", [&] { app->TapButtonOf("OnBtnGetReward"); });
  EXPECT_FALSE(PopupUtil::FindPopup<PopupInviteFacebookFriends>()) << "the popup still shows steps that have changed";
}

TEST_F(GoldOnlineTest, InvitationsCountEvenIfTheConnectionIsLostMeanwhile) {
  PopupInviteFacebookFriends::Open();
  app->Wait("the invitations", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  Stage::current->SetPaused(true);
  portal.Disconnect(minh);
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->OnBtnInvite();
  Stage::current->SetPaused(false);
  app->Wait("them to count", [&] {
    return portal.server.database.Number("SELECT invited FROM invitations WHERE account = ?", minh) == 3;
  });
}

TEST_F(GoldOnlineTest, AnOutdatedRecordDoesNotReduceTheBalance) {
  portal.SetGold(minh, 0);
  portal.Fail({.kind = "late", .name = "UserInfoReply", .seconds = 9});
  app.reset();
  app = StartApp();
  app->Wait("the lobby", [&] { return app->IsInLobby(); });
  app->RunFor(1);
  app->finger.Tap(*AppDriver::Find("tienlen").FindDescendant("play"));
  app->Tap("gameButton");
  app->ReadAndCloseMessage();
  EXPECT_FALSE(MyInfo::Instance().isInitialized);
  app->Wait("the record", [] { return MyInfo::Instance().isInitialized; });
  app->RunFor(1);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 10'000);
}

TEST_F(GoldOnlineTest, ARewardShowsAfterThePlayerStopsWaiting) {
  PopupInviteFacebookFriends::Open();
  app->Wait("the invitations", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  for (int three : {1, 2}) {
    app->TapButtonOf("OnBtnInvite");
    app->RunFor(three);
  }
  const int64_t before = Gold();
  portal.Fail({.kind = "late", .name = "RecvFacebookFriendInvitationRewardReply", .seconds = 15});
  app->TapButtonOf("OnBtnGetReward");
  app->Tap("giveUp");
  EXPECT_GT(Gold(), before);
  app->RunFor(10);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), Gold());
}

TEST_F(GoldOnlineTest, MailsAndGiftsShowAfterAReconnect) {
  Mailboxes(portal.server).SendMail(minh, {.gold = 5'000, .reason = "VIDEO"});
  Mailboxes(portal.server).SendMail(minh, {.category = Common::MailInfo::NOTICE, .text = "Chào bạn!"});
  const Fault lost{.kind = "drop", .name = "MailBoxReply", .variant = "before"};
  portal.Fail(lost);
  LobbyGoldTabs::Instance()->OnBtnGiftBoxTab();
  app->Wait("the gift", [&] { return app->IsShown("receive"); });

  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  portal.Fail(lost);
  OpenTab(popup, 1);
  app->Wait("the letter", [&] { return popup.messageUI->object.GetInChildren<PopupFriend_MessageItem>(false); });

  portal.Fail({.kind = "late", .name = "MailBoxReply", .seconds = 30});
  for (size_t tab : {0, 1}) OpenTab(popup, tab);
  app->Tap("giveUp");
  app->RunFor(1);
  EXPECT_FALSE(AppDriver::IsBusy()) << "the overlay stays although the player has stopped waiting";
  EXPECT_TRUE(popup.messageUI->object.FindDescendant("missingItem")->IsActive());
}

TEST_F(GoldOnlineTest, AMissingListSaysSoUntilItIsRequestedAgain) {
  bool isDown = true;
  portal.server.OnHttp("GET", "/api/v3.0/user/friends", [&](const HttpRequest&) {
    if (isDown) return HttpResponse{500, ""};
    return HttpResponse{200, R"({"status":"success","data":{"totalFriendCount":1,
                                "friendList":[{"plazioId":"lan","nickName":"Lan"}]}})"};
  });
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  Object& list = popup.friendListUI->object;
  auto isMissing = [&] { return list.FindDescendant("missingItem")->IsActive(); };
  auto isThere = [&] { return list.GetInChildren<PopupFriend_FriendListItem>(false); };
  auto openAgain = [&] {
    for (size_t tab : {2, 0}) OpenTab(popup, tab);
  };
  app->Wait("word that it did not come", isMissing);
  EXPECT_FALSE(list.FindDescendant("emptyItem")->IsActive()) << "the list says that the player has no friends";
  isDown = false;
  app->RunFor(10);
  EXPECT_TRUE(isMissing()) << "the list changed although it was not requested again";
  openAgain();
  app->Wait("the friend", isThere);
  EXPECT_FALSE(isMissing());
  isDown = true;
  openAgain();
  app->Wait("word that it did not come", isMissing);
  isDown = false;
  portal.Disconnect(minh);
  app->Wait("the friend", isThere);
  popup.Hide();
  app->Wait("the friend in the ranking", [] {
    return std::ranges::count(LobbyFriends::Instance()->listFriendRank, "lan", &GameFriendInfo::plazioId);
  });
}

TEST_F(GoldOnlineTest, ACancelledGiftStillShowsItsResult) {
  UserDetailInfo lan;
  lan.plazioId = portal.server.accounts.Find(portal.MakeAccount("Lan"))->plazioId;
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  auto give = [&](const Fault& fault) {
    app->RunFor(1);
    portal.Fail(fault);
    popup.object.Get<FriendNetworkReceiver>()->ReqSendGoldGift(lan, 1'000'000);
  };
  give({.kind = "late", .name = "SendGoldGiftReply", .seconds = 15});
  app->Tap("giveUp");
  app->RunFor(10);
  EXPECT_EQ(app->ReadAndCloseMessage(), Format(Translate("@Popup_SendGoldLevelLimit"), 5))
      << "the result of the gift does not show";

  give({.kind = "late", .name = "SendGoldGiftReply", .seconds = 60});
  app->Tap("giveUp");
  portal.Disconnect(minh);
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@Popup_LookAtWallet"))
      << "the player is not told that the reply was lost";
}

TEST_F(GoldOnlineTest, SendingAMailDoesNotBlockTheTable) {
  UserDetailInfo lan;
  lan.nickName = PlayerText("Lan");
  lan.plazioId = portal.server.accounts.Find(portal.MakeAccount("Lan"))->plazioId;
  app->CreateRoom();
  portal.Fail({.kind = "late", .name = "SendMailReply", .seconds = 5});
  MailAndGiftRequests::ReqSendMail(lan, Common::MailInfo::SEND_MESSAGE, "Chào Lan!");
  app->RunFor(1);
  EXPECT_FALSE(AppDriver::IsBusy());
  EXPECT_EQ(app->ReadAndCloseMessage(), Format(Translate("@PopupSendMessage_SuccessSend"), lan.nickName));
}

TEST_F(GoldOnlineTest, PaidPurchasesAreCreditedAtTheNextStart) {
  ASSERT_TRUE(
      portal.server.accounts.Move("card", {{minh, 10, BalanceKind::Zirbel}, {houseAccount, -10, BalanceKind::Zirbel}}));
  dynamic_cast<SimulatedTavenrix&>(*Tavenrix::current).purchaseOutcome =
      SimulatedTavenrix::PurchaseOutcome::PaysAndIsCutOff;
  Buy();
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupBuyGold_BuyFail"));
  PurchaseNetwork::Purchase(PurchaseNetwork::Of(ToProductInfo(*FindProduct(1101))));
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupBuyGold_BuyFail"));
  auto credits = [&] {
    auto count = portal.server.database.Query("SELECT count(*) FROM ledger WHERE reason = 'shop'");
    count.executeStep();
    return count.getColumn(0).getInt();
  };
  for (int start : {1, 2}) {
    app.reset();
    app = StartApp();
    EXPECT_TRUE(app->ReturnToLobby(160)) << "start " << start;
    app->Wait("both credits", [&] { return credits() > 1 && MyInfo::Instance().GameMoney() == Gold(); });
    app->RunFor(3);
    EXPECT_EQ(credits(), 2) << "start " << start;
    EXPECT_EQ(MyInfo::Instance().Zirbel(), 0);
  }
}

TEST_F(GoldOnlineTest, APurchaseByTextMessageIncreasesTheBalance) {
  const int64_t before = Gold();
  PurchaseNetwork::Purchase(PurchaseNetwork::Of(ToProductInfo(*FindProduct(1201))));
  app->Wait("what it has bought", [&] { return MyInfo::Instance().GameMoney() == before + 400'000; });
}

TEST_F(GoldOnlineTest, BalancesShowAfterALostReply) {
  Cut("ConsumeReply", [&] { Buy(); });
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupBuyGold_BuySuccess"));
  portal.MakeTopUpCard("ZIRBEL", "42", "secret", 50);
  portal.Fail({.kind = "drop", .name = "ChargeZirbelReply", .variant = "before", .count = 2});
  PopupUtil::FindPopup<PopupShop>()->SetZirbelOpen();
  AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "42";
  AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
  PopupUtil::FindPopup<PopupShop>()->OnBtnBuy();
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupBuyZirbel_BuySuccess"));
  EXPECT_EQ(MyInfo::Instance().Zirbel(), 50);

  portal.MakeTopUpCard("ZIRBEL", "43", "secret", 50);
  portal.Fail({.kind = "drop", .name = "ChargeZirbelReply", .variant = "before", .count = 3});
  AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "43";
  AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
  PopupUtil::FindPopup<PopupShop>()->OnBtnBuy();
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@Popup_LookAtWallet")) << "the reply is requested forever";
  EXPECT_EQ(MyInfo::Instance().Zirbel(), 100);
  PopupUtil::FindPopup<PopupShop>()->Hide();

  portal.Fail({.kind = "drop", .name = "CreateSafeMoneyServicePasswordReply", .variant = "before"});
  for (int keys : {12, 6}) {  // creates the password, then finds that it already exists
    app->Wait("the line", [] { return !AppDriver::IsBusy(); });
    app->Tap("safe");
    app->Wait("its password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
    auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
    for (int key = 0; key < keys; ++key) password.object.Get<PinPad>()->Press(key % 6 + 1);
    password.OnBtnOK();
    app->Wait("an answer, or the end of waiting", [] { return !PopupUtil::FindPopup<PopupSafePassword>(); });
    if (keys == 12) EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupSafe_PasswordMayBeNew"));
  }
  auto store = [&] {
    app->Wait("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
    app->RunFor(1);
    PopupUtil::FindPopup<PopupSafe>()->SetTransferAmount(50'000);
    app->Tap("btnMoney");
    app->Wait("a question", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
    app->RunFor(1);
    PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
  };
  Cut("UpdateSafeMoneyReply", store);
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@Popup_LookAtWallet"));
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSafe>()) << "the safe still shows its old balances";
}

TEST_F(GoldOnlineTest, AFriendIsAddedEvenIfTheReplyIsLost) {
  const int64_t lan = portal.MakeAccount("Lan"), tu = portal.MakeAccount("Tú");
  for (int64_t sender : {lan, tu}) {
    Mailboxes(portal.server).SendMail(minh, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = sender});
  }
  app->Tap("friends");
  app->RunFor(1);
  auto& popup = *PopupUtil::FindPopup<PopupFriend>();
  OpenTab(popup, 1);
  auto rows = [&] {
    int count = 0;
    popup.object.ForEachInChildren<PopupFriend_MessageItem>([&](auto&) { ++count; }, false);
    return count;
  };
  app->Wait("both requests", [&] { return rows() == 2; });
  for (const auto& [answer, press] :
       {std::pair("AddGameFriendReply", "OnBtnAccept"), {"DeleteMailReply", "OnBtnRefuse"}}) {
    const int before = rows();
    portal.Fail({.kind = "drop", .name = answer, .variant = "before"});
    app->TapButtonOf(press);
    app->Wait("a request less", [&] { return rows() < before; });
    app->Wait("the line", [] { return !AppDriver::IsBusy(); });
  }
  EXPECT_EQ(Relationships(portal.server).Of(minh, Relationships::Friend, 1, 20).total, 1);
}

TEST_F(GoldOnlineTest, MailsAndTimesAreUpToDateAfterAPause) {
  const int64_t lan = portal.MakeAccount("Lan");
  auto& me = MyInfo::Instance();
  app->Tap("gameButton");
  app->ReadAndCloseMessage();
  app->Wait("thirty minutes", [&] { return AppDriver::Find("remainTimeText").Get<Label>()->text.starts_with("29:"); });
  for (bool isLineLost : {false, true}) {
    Stage::current->SetPaused(true);
    if (isLineLost) portal.Disconnect(minh);
    if (isLineLost)
      Mailboxes(portal.server)
          .SendMail(minh, {.category = Common::MailInfo::SEND_MESSAGE, .text = "Chào!", .sender = lan});
    now += std::chrono::minutes(10);
    Stage::current->SetPaused(false);
    app->RunFor(3);
    app->ReturnToLobby(10);
    const std::string left = AppDriver::Find("remainTimeText").Get<Label>()->text;
    EXPECT_TRUE(left.starts_with(isLineLost ? "09:" : "19:")) << left;
    EXPECT_EQ(me.newMailBoxCount, int(isLineLost));
  }
}

}  // namespace
}  // namespace plazio
