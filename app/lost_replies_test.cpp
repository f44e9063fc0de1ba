// The connection is lost between a request and its reply. After the reconnect, the client has to show the same gold,
// mail and friends as the portal has.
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

// The player is in the list of channels of Tien len.
struct LostReplyTest : testing::Test, OnePlayerWithPortal {
  LostReplyTest() {
    SignInAsNewPlayer(GameType::Tienlen);
    ownAccount = PlayerSession().account;
    app->Tap(fourPlayerTile);
    app->AllowTimeForAnimations();
  }

  // The request must change the player's gold. Returns when the client also shows the new balance.
  void LoseGoldReplyAndReconnect(const std::string& reply, const std::function<void()>& sendRequest) {
    const int64_t goldBefore = PortalGold();
    DropConnectionBeforeReply(*app, portal, ownAccount, reply, sendRequest);
    EXPECT_NE(PortalGold(), goldBefore) << reply;
    app->RunUntil("the new balance", [&] { return MyInfo::Instance().GameMoney() == PortalGold(); });
    app->RunUntil("the reconnect", [] { return !AppDriver::IsBusy(); });
  }
  // Opens the popup for invitations. Its first reward needs five invited friends.
  void InviteSixFacebookFriends() {
    PopupInviteFacebookFriends::Open();
    app->RunUntil("the invitations", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
    // Each tap invites and counts the three friends that the simulated Facebook has.
    app->TapButtonThatCalls("OnBtnInvite");
    app->AllowTimeForAnimations();
    app->TapButtonThatCalls("OnBtnInvite");
    app->RunFor(2s);  // the portal counts the invited friends
  }
  void CancelWaitingForReply() { app->Tap("cancelButton"); }  // the button appears after 10 s of waiting
  void BuyFirstPack() {
    app->Tap("shop");
    app->Tap("priceButton");
    app->Tap("btnOK");
  }

  int64_t ownAccount = 0;
};

TEST_F(LostReplyTest, RewardsAppearAfterALostReply) {
  // Free gold.
  LoseGoldReplyAndReconnect("FreeGoldToC", [&] { app->Tap(collectFreeGoldButton); });
  app->RunUntil("the time until the next free gold", [&] { return app->IsObjectActive("remainTimeText"); });

  // A gift.
  Mailboxes(portal.server).SendMail(ownAccount, {.gold = 5'000, .giftReasonTextKeySuffix = "VIDEO"});
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  LoseGoldReplyAndReconnect("ReceiveMailItemReply", [&] { app->Tap("receive"); });
  app->RunUntil("an empty gift box", [&] { return !app->IsObjectActive("receive"); });

  // Missions.
  constexpr int winsForReward = 5;
  AddMissionProgress(portal.server, ownAccount, MissionGoal::WinAnyGame, winsForReward);
  app->Tap("mission");
  LoseGoldReplyAndReconnect("ClaimMultiPlazioMissionBonusResponse", [&] { app->Tap("GoClaimAll"); });
  app->RunUntil("no reward left to claim", [] { return !AppDriver::Find("GoClaimAll").Get<Button>()->enabled; });
  EXPECT_FALSE(AppDriver::TopAlert()) << "an alert is open although nothing has failed";
  PopupUtil::FindPopup<PopupMission>()->Hide();

  // A video. The first video of a day pays no gold.
  app->Tap("adsButton");
  portal.DropConnectionBeforeSending("ConsumeGachaReply");
  app->Tap("btnWatchButton");
  constexpr int maxVideosPerDay = 12;
  app->RunUntil("one fewer video left today", [] { return MyInfo::Instance().rewardAdsCount == maxVideosPerDay - 1; });
  PopupUtil::FindPopup<PopupAdvertisementReward>()->Hide();

  // Invited friends.
  InviteSixFacebookFriends();
  LoseGoldReplyAndReconnect("RecvFacebookFriendInvitationRewardReply",
                            [&] { app->TapButtonThatCalls("OnBtnGetReward"); });
  EXPECT_FALSE(PopupUtil::FindPopup<PopupInviteFacebookFriends>()) << "the popup still offers the collected reward";
}

TEST_F(LostReplyTest, InvitationsCountEvenIfTheConnectionIsLostWhileTheFacebookAppIsOpen) {
  PopupInviteFacebookFriends::Open();
  app->RunUntil("the invitations", [] { return PopupUtil::FindPopup<PopupInviteFacebookFriends>(); });
  Stage::current->SetAppInBackground(true);
  portal.Disconnect(ownAccount);
  PopupUtil::FindPopup<PopupInviteFacebookFriends>()->OnBtnInvite();  // invites three friends
  Stage::current->SetAppInBackground(false);
  auto countInvitedFriends = [&] {
    return portal.server.database.QueryNumberOrZero("SELECT invited FROM invitations WHERE account = ?", ownAccount);
  };
  app->RunUntil("three invitations in the portal", [&] { return countInvitedFriends() == 3; });
}

TEST_F(LostReplyTest, AnOutdatedRecordDoesNotReduceTheBalance) {
  portal.SetGoldSilently(ownAccount, 0);
  // The player's record still says 0 gold. It arrives after the player collects the free gold.
  portal.DelayNextMessage("UserInfoReply", 9s);
  RestartApp(GameType::Tienlen);
  app->Tap(fourPlayerTile);
  app->Tap(collectFreeGoldButton);
  app->CloseAlert();
  EXPECT_FALSE(MyInfo::Instance().isInitialized) << "the record arrived too early for this test";
  app->RunUntil("the player's record", [] { return MyInfo::Instance().isInitialized; });
  app->RunFor(1s);  // The record could still change the balance.
  constexpr int64_t freeGold = 10'000;
  EXPECT_EQ(MyInfo::Instance().GameMoney(), freeGold);
}

TEST_F(LostReplyTest, ARewardAppearsAfterThePlayerCancelsWaiting) {
  InviteSixFacebookFriends();
  const int64_t goldBefore = PortalGold();
  portal.DelayNextMessage("RecvFacebookFriendInvitationRewardReply", 15s);
  app->TapButtonThatCalls("OnBtnGetReward");
  CancelWaitingForReply();
  EXPECT_GT(PortalGold(), goldBefore);
  app->RunFor(10s);  // The app reconnects and requests the balance.
  EXPECT_EQ(MyInfo::Instance().GameMoney(), PortalGold());
}

TEST_F(LostReplyTest, GiftsAppearAfterAReconnect) {
  Mailboxes(portal.server).SendMail(ownAccount, {.gold = 5'000, .giftReasonTextKeySuffix = "VIDEO"});
  portal.DropConnectionBeforeSending("MailBoxReply");
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  app->RunUntil("the gift", [&] { return app->IsObjectActive("receive"); });
}

TEST_F(LostReplyTest, MailsAppearAfterAReconnect) {
  Mailboxes(portal.server).SendMail(ownAccount, {.category = Common::MailInfo::NOTICE, .text = "Chào bạn!"});
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  portal.DropConnectionBeforeSending("MailBoxReply");
  app->SelectFriendsTab(MessagesTab);
  app->RunUntil("the mail",
                [&] { return popup.messageUI->object.GetInTree<PopupFriend_MessageItem>(/*includeInactive=*/false); });
}

TEST_F(LostReplyTest, AListWhoseLoadingWasCancelledSaysSo) {
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  portal.DelayNextMessage("MailBoxReply", 30s);
  app->SelectFriendsTab(MessagesTab);
  CancelWaitingForReply();
  app->RunFor(1s);  // the connection closes
  EXPECT_FALSE(AppDriver::IsBusy()) << "the busy overlay stays although the player cancelled waiting";
  EXPECT_TRUE(popup.messageUI->object.FindDescendant("loadErrorItem")->IsActive());
}

TEST_F(LostReplyTest, AListThatFailedToLoadSaysSoUntilItIsRequestedAgain) {
  bool isServiceDown = true;
  portal.server.AddHttpHandler("GET", "/api/v3.0/user/friends", [&](const HttpRequest&) {
    if (isServiceDown) return HttpResponse{500, /*body=*/""};
    return HttpResponse{200, R"({"status":"success","data":{"totalFriendCount":1,
                                "friendList":[{"plazioId":"lan","nickName":"Lan"}]}})"};
  });
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  Object& list = popup.friendListUI->object;
  auto showsLoadError = [&] { return list.FindDescendant("loadErrorItem")->IsActive(); };
  auto showsFriend = [&] { return list.GetInTree<PopupFriend_FriendListItem>(/*includeInactive=*/false); };
  auto reopenList = [&] {
    for (FriendsTab tab : {BlockedPlayersTab, FriendListTab}) app->SelectFriendsTab(tab);
  };
  app->RunUntil("the error in the list", showsLoadError);
  EXPECT_FALSE(list.FindDescendant("emptyItem")->IsActive()) << "the list says that the player has no friends";
  isServiceDown = false;
  app->RunFor(10s);
  EXPECT_TRUE(showsLoadError()) << "the list changed although it was not requested again";
  reopenList();
  app->RunUntil("the friend", showsFriend);
  EXPECT_FALSE(showsLoadError());
  isServiceDown = true;
  reopenList();
  app->RunUntil("the error in the list", showsLoadError);
  isServiceDown = false;
  portal.Disconnect(ownAccount);  // After the reconnect, the popup requests the list again.
  app->RunUntil("the friend", showsFriend);
  popup.Hide();  // also reloads the lobby's ranking of friends, because Lan was missing there
  app->RunUntil("the friend in the ranking", [] {
    return std::ranges::count(LobbyFriends::Instance()->listFriendRank, "lan", &GameFriendInfo::plazioId);
  });
}

TEST_F(LostReplyTest, TheResultOfAGiftAppearsAfterThePlayerCancelsWaiting) {
  UserDetailInfo lan;
  lan.plazioId = portal.server.accounts.Find(portal.MakeAccount("Lan"))->plazioId;
  auto& popup = *PopupUtil::ShowPopup<PopupFriend>();
  auto sendGiftAndDelayReply = [&](Seconds delay) {
    app->AllowTimeForAnimations();
    portal.DelayNextMessage("SendGoldGiftReply", delay);
    popup.object.Get<FriendNetworkReceiver>()->ReqSendGoldGift(lan, 1'000'000);
  };
  sendGiftAndDelayReply(15s);
  CancelWaitingForReply();
  app->RunFor(10s);                  // the delayed reply arrives
  constexpr int minSenderLevel = 5;  // A new player's level is lower, so the portal refuses the gift.
  EXPECT_EQ(app->CloseAlert(), Format(Translate("@Popup_SendGoldLevelLimit"), minSenderLevel))
      << "the result of the gift was not shown";

  sendGiftAndDelayReply(60s);
  CancelWaitingForReply();
  portal.Disconnect(ownAccount);
  EXPECT_EQ(app->CloseAlert(), Translate("@Popup_LookAtWallet")) << "the player was not told that the reply was lost";
}

TEST_F(LostReplyTest, SendingAMailDoesNotBlockTheTable) {
  UserDetailInfo lan;
  lan.nickName = PlayerText("Lan");
  lan.plazioId = portal.server.accounts.Find(portal.MakeAccount("Lan"))->plazioId;
  app->CreateRoom();
  portal.DelayNextMessage("SendMailReply", 5s);
  MailAndGiftRequests::ReqSendMail(lan, Common::MailInfo::SEND_MESSAGE, "Chào Lan!");
  app->RunFor(1s);  // less than the delay
  EXPECT_FALSE(AppDriver::IsBusy());
  EXPECT_EQ(app->CloseAlert(), Format(Translate("@PopupSendMessage_SuccessSend"), lan.nickName));
}

TEST_F(LostReplyTest, PaidPurchasesAreCreditedAtTheNextStart) {
  constexpr int goldPackForZirbel = 1101;  // the product's id
  constexpr int64_t priceInZirbel = 10;
  ASSERT_TRUE(portal.server.accounts.TransferFunds(
      /*reason=*/"card",
      {{ownAccount, priceInZirbel, BalanceKind::Zirbel}, {houseAccount, -priceInZirbel, BalanceKind::Zirbel}}));
  dynamic_cast<SimulatedTavenrix&>(*Tavenrix::current).purchaseOutcome =
      SimulatedTavenrix::PurchaseOutcome::PaysThenConnectionFails;
  BuyFirstPack();  // a pack for real money; the next one costs Zirbel
  EXPECT_EQ(app->CloseAlert(), Translate("@PopupBuyGold_BuyFail"));
  PurchaseNetwork::Purchase(PurchaseNetwork::OrderFor(ToProductInfo(*FindProduct(goldPackForZirbel))));
  EXPECT_EQ(app->CloseAlert(), Translate("@PopupBuyGold_BuyFail"));
  auto countCredits = [&] {
    auto count = portal.server.database.Query("SELECT count(*) FROM ledger WHERE reason = 'shop'");
    count.executeStep();
    return count.getColumn(0).getInt();
  };
  // The first start credits both purchases. The second start must not credit them again.
  for (int start : {1, 2}) {
    RestartApp(GameType::Tienlen);
    EXPECT_TRUE(app->TryReachLobby(160s)) << "start " << start;
    app->RunUntil("both credits", [&] { return countCredits() > 1 && MyInfo::Instance().GameMoney() == PortalGold(); });
    app->AllowTimeForLateEffects();
    EXPECT_EQ(countCredits(), 2) << "start " << start;
    EXPECT_EQ(MyInfo::Instance().Zirbel(), 0);
  }
}

TEST_F(LostReplyTest, APurchaseByTextMessageIncreasesTheBalance) {
  const int64_t goldBefore = PortalGold();
  constexpr int goldPackByTextMessage = 1201;  // the product's id
  const Product& pack = *FindProduct(goldPackByTextMessage);
  PurchaseNetwork::Purchase(PurchaseNetwork::OrderFor(ToProductInfo(pack)));
  app->RunUntil("the bought gold", [&] { return MyInfo::Instance().GameMoney() == goldBefore + pack.GoldWithBonus(); });
}

TEST_F(LostReplyTest, ABoughtPackIsCreditedDespiteALostReply) {
  LoseGoldReplyAndReconnect("ConsumeReply", [&] { BuyFirstPack(); });
  EXPECT_EQ(app->CloseAlert(), Translate("@PopupBuyGold_BuySuccess"));
}

TEST_F(LostReplyTest, ATopUpCardIsCreditedDespiteLostReplies) {
  app->Tap("shop");
  app->RunUntil("the shop", [] { return PopupUtil::FindPopup<PopupShop>(); });
  app->AllowTimeForAnimations();
  app->RunUntil("the products", [] { return !AppDriver::IsBusy(); });
  PopupUtil::FindPopup<PopupShop>()->SetZirbelOpen();
  constexpr int64_t cardValue = 50;
  auto useCard = [&](const char* serialNumber, int lostReplies) {  // returns the text of the alert
    portal.MakeTopUpCard("ZIRBEL", serialNumber, "secret", cardValue);
    for (int i = 0; i < lostReplies; ++i) portal.DropConnectionBeforeSending("ChargeZirbelReply");
    AppDriver::Find("serialNumberInput").Get<TextInput>()->value = serialNumber;
    AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
    PopupUtil::FindPopup<PopupShop>()->OnBtnBuy();
    return app->CloseAlert();
  };
  // The client sends the request up to three times, until it gets a reply.
  EXPECT_EQ(useCard("42", /*lostReplies=*/2), Translate("@PopupBuyZirbel_BuySuccess"));
  EXPECT_EQ(MyInfo::Instance().Zirbel(), cardValue);
  EXPECT_EQ(useCard("43", /*lostReplies=*/3), Translate("@Popup_LookAtWallet"))
      << "the client sent the request a fourth time";
  EXPECT_EQ(MyInfo::Instance().Zirbel(), 2 * cardValue);
}

TEST_F(LostReplyTest, TheSafeCanBeUsedAfterALostReply) {
  portal.DropConnectionBeforeSending("CreateSafeMoneyServicePasswordReply");
  // The first time, the player types a new password twice, and the reply is lost. The second time, the safe asks for
  // the password that was created.
  for (bool isNewPassword : {true, false}) {
    app->RunUntil("the reconnect", [] { return !AppDriver::IsBusy(); });
    app->Tap("safe");
    app->RunUntil("the safe's password", [] { return PopupUtil::FindPopup<PopupSafePassword>(); });
    auto& password = *PopupUtil::FindPopup<PopupSafePassword>();
    app->TypePin(password, isNewPassword);
    password.OnBtnOK();
    app->RunUntil("the reply or its loss", [] { return !PopupUtil::FindPopup<PopupSafePassword>(); });
    if (isNewPassword) {
      EXPECT_EQ(app->CloseAlert(), Translate("@PopupSafe_PasswordMayBeNew"));
    }
  }
  auto depositGold = [&] {
    app->RunUntil("the safe", [] { return PopupUtil::FindPopup<PopupSafe>(); });
    app->AllowTimeForAnimations();
    PopupUtil::FindPopup<PopupSafe>()->SetTransferAmount(50'000);
    app->Tap("btnMoney");
    app->RunUntil("the confirmation", [] { return PopupUtil::FindPopup<PopupSafeConfirm>(); });
    app->AllowTimeForAnimations();
    PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
  };
  LoseGoldReplyAndReconnect("UpdateSafeMoneyReply", depositGold);
  EXPECT_EQ(app->CloseAlert(), Translate("@Popup_LookAtWallet"));
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSafe>()) << "the safe still shows its old balances";
}

TEST_F(LostReplyTest, AFriendRequestIsHandledEvenIfTheReplyIsLost) {
  const int64_t lan = portal.MakeAccount("Lan"), tu = portal.MakeAccount("Tú");
  for (int64_t sender : {lan, tu}) {
    Mailboxes(portal.server).SendMail(ownAccount, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = sender});
  }
  app->Tap("friends");
  app->SelectFriendsTab(MessagesTab);
  auto countRows = [&] {
    int count = 0;
    const Object& popup = PopupUtil::FindPopup<PopupFriend>()->object;
    popup.ForEachInTree<PopupFriend_MessageItem>([&](auto&) { ++count; }, /*includeInactive=*/false);
    return count;
  };
  app->RunUntil("both requests", [&] { return countRows() == 2; });
  for (const auto& [reply, method] :
       {std::pair("AddGameFriendReply", "OnBtnAccept"), {"DeleteMailReply", "OnBtnRefuse"}}) {
    const int countBefore = countRows();
    portal.DropConnectionBeforeSending(reply);
    app->TapButtonThatCalls(method);
    app->RunUntil("one fewer request", [&] { return countRows() < countBefore; });
    app->RunUntil("the reconnect", [] { return !AppDriver::IsBusy(); });
  }
  EXPECT_EQ(Relationships(portal.server).ListPage(ownAccount, Relationships::Friend).total, 1);
}

struct PauseTest : LostReplyTest {  // loses no reply; the base class brings the player to the channels
  void PauseForTenMinutes(const std::function<void()>& whilePaused) {  // returns when the lobby is up to date again
    Stage::current->SetAppInBackground(true);
    whilePaused();
    portalTime += std::chrono::minutes(10);
    Stage::current->SetAppInBackground(false);
    app->RunFor(3s);  // the client requests the changes
    app->TryReachLobby(10s);
  }
};

TEST_F(PauseTest, TheCountdownContinues) {
  auto timeUntilFreeGold = [] { return AppDriver::Find("remainTimeText").Get<Label>()->text; };
  app->Tap(collectFreeGoldButton);
  app->CloseAlert();
  app->RunUntil("a countdown from thirty minutes", [&] { return timeUntilFreeGold().starts_with("29:"); });
  PauseForTenMinutes([] {});
  EXPECT_EQ(timeUntilFreeGold().substr(0, 3), "19:");
  PauseForTenMinutes([&] { portal.Disconnect(ownAccount); });
  EXPECT_EQ(timeUntilFreeGold().substr(0, 3), "09:");
}

TEST_F(PauseTest, ANewMailIsCounted) {
  const int64_t lan = portal.MakeAccount("Lan");
  EXPECT_EQ(MyInfo::Instance().newMailBoxCount, 0);
  PauseForTenMinutes([&] {
    portal.Disconnect(ownAccount);
    Mailboxes(portal.server)
        .SendMail(ownAccount, {.category = Common::MailInfo::SEND_MESSAGE, .text = "Chào!", .sender = lan});
  });
  EXPECT_EQ(MyInfo::Instance().newMailBoxCount, 1);
}

}  // namespace
}  // namespace plazio
