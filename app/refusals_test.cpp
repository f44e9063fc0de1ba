// The server refuses each request with each error code of its reply. Every time, the player is told why without
// technical terms, pays nothing and can try again immediately.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
#include "lobby/missions.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "shop/popup_shop.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_player_info.h"
#include "social/safe.h"
#include "social/safe_password.h"
#include "social/safe_pin.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

// Replies with which the server can refuse the same request. The tests send the request once for each of them.
using Refusals = std::vector<std::shared_ptr<const Message>>;
using google::protobuf::FieldDescriptor;

const FieldDescriptor& ResultCodeField(const Message& reply) {
  for (const char* name : {"ret_code", "result", "res", "status"}) {
    if (auto* field = reply.GetDescriptor()->FindFieldByName(name)) return *field;
  }
  throw std::logic_error(WireName(reply) + " has no result code");
}

// Returns copies of the reply, one with each result code that means a failure.
Refusals MakeRefusals(const Message& reply) {
  // CREATE_PASSWORD is no failure: the player has no password for the safe yet, and is asked to create one.
  static const std::set<std::string> successNames{"SUCCESS", "RET_OK", "OK", "CREATE_PASSWORD"};
  const FieldDescriptor& codeField = ResultCodeField(reply);
  std::vector<int> codes;
  if (auto* type = codeField.enum_type()) {
    for (int i = 0; i < type->value_count(); ++i) {
      if (!successNames.contains(type->value(i)->name())) codes.push_back(type->value(i)->number());
    }
  } else {  // The code is a plain number. 0 means success, and 6 is the highest that the app knows.
    for (int code = 1; code <= 6; ++code) codes.push_back(code);
  }
  Refusals refusals;
  for (int code : codes) {
    std::shared_ptr<Message> refusal(reply.New());
    refusal->CopyFrom(reply);
    const auto& reflection = *refusal->GetReflection();
    if (codeField.is_repeated()) {
      reflection.AddEnumValue(refusal.get(), &codeField, code);
    } else if (codeField.enum_type()) {
      reflection.SetEnumValue(refusal.get(), &codeField, code);
    } else {
      reflection.SetInt32(refusal.get(), &codeField, code);
    }
    refusals.push_back(refusal);
  }
  return refusals;
}

// Like MakeRefusals, for a reply that has its result in the payload. Returns a copy of `roomReply` for each failure
// code of `result`.
template <class M> Refusals MakeRoomRefusals(const Message& result, M roomReply = {}) {
  Refusals refusals;
  for (auto& refusal : MakeRefusals(result)) {
    auto wrapper = std::make_shared<M>(roomReply);
    wrapper->set_result_code(Base::FALSE);
    *wrapper->add_payload() = ToPayloadEntry(Packet(*refusal));
    refusals.push_back(wrapper);
  }
  return refusals;
}

// Returns the refusal of a request about mails. Its reply has no result code, only a list of the handled mails. The
// list is empty if the server refuses the request.
template <class M> Refusals MakeMailRefusal() { return {std::make_shared<M>()}; }

struct RefusalTest : testing::Test, AppTestEnvironment {
  // The player gets gold, a friend (Lan) and the level that the tested requests need.
  void CreateAndSignInPlayer(const std::string& game = "Tienlen") {
    app = StartApp(game);
    app->CreateGuestAccount("Minh Anh");
    ownAccount = PlayerSession().account;
    PrepareForGifts(portal, ownAccount, 10'000'000);
    Relationships(portal.server).AddOneWay(ownAccount, Relationships::Friend, lanAccount);
    app->WaitForLobby();
  }

  static std::string ShownMessages() {  // the texts of all alerts and notices, one per line
    std::string texts;
    Stage::current->ForEach<PopupMessage>(
        [&](PopupMessage& popup) { texts += popup.object.FindDescendant("message")->Get<Label>()->text + '\n'; });
    Stage::current->ForEach<NoticeZelto>([&](NoticeZelto& notice) {
      if (auto* label = notice.object.GetInTree<Label>()) texts += label->text + '\n';
    });
    return texts;
  }

  // Calls `sendRequest` once for each refusal, which the client receives as the reply. Each time, expects that the
  // player is told why, keeps all gold and can use the screen again. Closes the alerts.
  void ExpectRefusalsExplained(const std::string& request, const Refusals& refusals,
                               const std::function<void()>& sendRequest) {
    for (auto& refusal : refusals) {
      SCOPED_TRACE(request + ": " + WireName(*refusal) + ' ' + ToLogText(*refusal));
      const int64_t gold = portal.GoldOf(ownAccount);
      const int requestsBefore = CountRequests(request);
      portal.ReplyToNextWithoutHandling(request, refusal);
      sendRequest();
      ASSERT_TRUE(app->TryRunUntil([&] { return CountRequests(request) > requestsBefore; }))
          << "the request was not sent";
      EXPECT_TRUE(app->TryRunUntil([] { return !ShownMessages().empty(); }, 4s)) << "no reason was shown";
      app->AllowTimeForAnimations();
      Stage::current->ForEach<Label>([](Label& label) { EXPECT_TRUE(IsReadableText(label.text)) << label.text; });
      while (AppDriver::TopAlert()) {
        app->TapAlertOK();
        app->AllowTimeForAnimations();
      }
      EXPECT_TRUE(app->TryRunUntil([] { return !AppDriver::IsBusy(); })) << "the overlay still blocks the screen";
      EXPECT_TRUE(app->TryRunUntil([&] { return MyInfo::Instance().GameMoney() == gold; }))
          << MyInfo::Instance().GameMoney();
    }
  }

  template <class Popup> Popup& WaitForPopup() {  // until the popup is loaded and reacts to taps
    app->RunUntil("a popup", [] { return PopupUtil::FindPopup<Popup>(); });
    app->AllowTimeForAnimations();
    app->RunUntil("the popup's content", [] { return !AppDriver::IsBusy(); });
    return *PopupUtil::FindPopup<Popup>();
  }
  template <class Popup> Popup& OpenPopup(const std::function<void()>& open) {
    if (!PopupUtil::FindPopup<Popup>()) open();
    return WaitForPopup<Popup>();
  }
  PopupFriend& OpenFriends() {
    return OpenPopup<PopupFriend>([&] { app->Tap("friends"); });
  }
  void CloseAllPopups() {
    while (PopupUtil::FindPopup<PopupBase>()) {
      PopupManager::Instance()->HideHighestOne();
      app->AllowTimeForAnimations();
    }
  }

  int64_t lanAccount = portal.MakeAccount("Lan"), tuAccount = portal.MakeAccount("Tú");
  int64_t ownAccount = 0;
  std::unique_ptr<AppDriver> app;
};

TEST_F(RefusalTest, EachRefusalOfGiftsAndRewardsIsExplained) {
  CreateAndSignInPlayer();
  app->Tap(fourPlayerTile);  // the next screen has the buttons for gifts and rewards
  ExpectRefusalsExplained("FreeGoldToS", MakeRefusals(Common::FreeGoldToC()), [&] { app->Tap(collectFreeGoldButton); });

  Common::SendGoldGiftReply gift;
  gift.set_gift_type(1);  // the daily gift
  ExpectRefusalsExplained("SendGoldGiftRequest", MakeRefusals(gift), [&] { app->TapButtonThatCalls("OnBtnSendGold"); });

  Mailboxes(portal.server).SendMail(ownAccount, {.gold = 5'000, .giftReasonTextKeySuffix = "VIDEO"});
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  ExpectRefusalsExplained("ReceiveMailItemRequest", MakeMailRefusal<Common::ReceiveMailItemReply>(),
                          [&] { app->Tap("receive"); });

  constexpr int winsForReward = 5;
  AddMissionProgress(portal.server, ownAccount, MissionGoal::WinAnyGame, winsForReward);
  auto openMissions = [&] { app->Tap("mission"); };
  ExpectRefusalsExplained("ClaimPlazioMissionBonusRequest", MakeRefusals(Common::ClaimPlazioMissionBonusResponse()),
                          [&] {
                            OpenPopup<PopupMission>(openMissions);
                            app->TapButtonThatCalls("BtnClaim");
                          });
  Common::ClaimMultiPlazioMissionBonusResponse claimAll;
  claimAll.add_claimed_missions();  // the mission to which the result code belongs
  ExpectRefusalsExplained("ClaimMultiPlazioMissionBonusRequest", MakeRefusals(claimAll), [&] {
    OpenPopup<PopupMission>(openMissions);
    app->Tap("GoClaimAll");
  });
}

struct GoldSafeRefusalTest : RefusalTest {
  GoldSafeRefusalTest() { CreateAndSignInPlayer(); }  // the player's safe has no password yet
  void SubmitPassword(bool isNew) {                   // opens the popup first
    auto& popup = OpenPopup<PopupSafePassword>([&] { app->Tap("safe"); });
    app->TypePin(popup, isNew);
    popup.OnBtnOK();
  }
  void CreatePassword() {  // the safe then opens
    SubmitPassword(/*isNew=*/true);
    EXPECT_EQ(app->CloseAlert(), Translate("@PopupSafe_SuccessCreatePassword"));
    WaitForPopup<PopupSafe>();
  }
};

TEST_F(GoldSafeRefusalTest, EachRefusalOfANewSafeIsExplained) {
  ExpectRefusalsExplained("EnterSafeMoneyServiceRequest", MakeRefusals(Common::EnterSafeMoneyServiceReply()),
                          [&] { app->Tap("safe"); });
  ExpectRefusalsExplained("CreateSafeMoneyServicePasswordRequest",
                          MakeRefusals(Common::CreateSafeMoneyServicePasswordReply()),
                          [&] { SubmitPassword(/*isNew=*/true); });
}

TEST_F(GoldSafeRefusalTest, EachRefusalInTheOpenSafeIsExplained) {
  CreatePassword();
  ExpectRefusalsExplained("UpdateSafeMoneyRequest", MakeRefusals(Common::UpdateSafeMoneyReply()), [&] {
    WaitForPopup<PopupSafe>().SetTransferAmount(50'000);
    app->Tap("btnMoney");
    WaitForPopup<PopupSafeConfirm>().OnBtnOK();
  });
  ExpectRefusalsExplained("UpdateSafeMoneyPasswordRequest", MakeRefusals(Common::UpdateSafeMoneyPasswordReply()), [&] {
    auto& popup = OpenPopup<PopupSafeChangePassword>([&] { app->TapButtonThatCalls("OnBtnChangePassword"); });
    popup.object.ForEachInTree<PinField>([](PinField& field) { field.value = "123456"; });
    popup.OnBtnOK();
  });
}

TEST_F(GoldSafeRefusalTest, EachRefusalAtTheLockedSafeIsExplained) {
  CreatePassword();
  CloseAllPopups();
  ExpectRefusalsExplained("CheckSafeMoneyServicePasswordRequest",
                          MakeRefusals(Common::CheckSafeMoneyServicePasswordReply()),
                          [&] { SubmitPassword(/*isNew=*/false); });
  auto requestNewPassword = [&] {
    OpenPopup<PopupSafeForgotPassword>([&] {
      OpenPopup<PopupSafePassword>([&] { app->Tap("safe"); });
      app->TapButtonThatCalls("OnBtnForgotPassword");
    });
    AppDriver::Find("inputEmail").Get<TextInput>()->value = "minh@anh.vn";
    PopupUtil::FindPopup<PopupSafeForgotPassword>()->OnBtnOK();
  };
  ExpectRefusalsExplained("FindSafeMoneyPasswordRequest", MakeRefusals(Common::FindSafeMoneyPasswordReply()),
                          requestNewPassword);
}

TEST_F(RefusalTest, EachRefusalInTheListsOfFriendsIsExplained) {
  CreateAndSignInPlayer();
  Mailboxes(portal.server).SendMail(ownAccount, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = tuAccount});
  auto openTab = [&](FriendsTab tab) {
    OpenFriends();
    app->SelectFriendsTab(tab);
    app->AllowTimeForAnimations();
  };
  ExpectRefusalsExplained("AddGameFriendRequest", MakeRefusals(Common::AddGameFriendReply()), [&] {
    openTab(MessagesTab);
    app->TapButtonThatCalls("OnBtnAccept");
  });
  ExpectRefusalsExplained("DeleteMailRequest", MakeMailRefusal<Common::DeleteMailReply>(),
                          [&] { app->TapButtonThatCalls("OnBtnRefuse"); });
  ExpectRefusalsExplained("UpdateFriendBlockStateRequest", MakeRefusals(Common::UpdateFriendBlockStateReply()), [&] {
    openTab(FriendListTab);
    app->TapButtonThatCalls("OnBtnBlock");
    app->TapButtonThatCalls("OnBtnOK");
  });
}

TEST_F(RefusalTest, EachRefusalInAPlayersProfileIsExplained) {
  CreateAndSignInPlayer();
  auto openPlayerProfile = [&] {
    OpenFriends();
    app->TapButtonThatCalls("OnBtnFind");  // opens the search popup
    app->Type("Tú");
    app->TapButtonThatCalls("OnBtnFind");  // searches, and opens the profile
  };
  ExpectRefusalsExplained("UpdateFriendLikeStateRequest", MakeRefusals(Common::UpdateFriendLikeStateReply()), [&] {
    OpenPopup<PopupPlayerInfo>(openPlayerProfile);
    app->TapButtonThatCalls("OnBtnUpdateUserLike");
  });
  ExpectRefusalsExplained("SendMailRequest", MakeRefusals(Common::SendMailReply()), [&] {
    OpenPopup<PopupPlayerInfo>(openPlayerProfile);
    app->TapButtonThatCalls("OnBtnAddFriend");
  });
  ExpectRefusalsExplained("SendMailRequest", MakeRefusals(Common::SendMailReply()), [&] {
    OpenPopup<PopupPlayerInfo>(openPlayerProfile);
    app->TapButtonThatCalls("OnBtnMessage");
    app->Type("Chào bạn");
    app->TapButtonThatCalls("OnBtnSend");
  });
  Common::SendGoldGiftReply gift;
  gift.set_gift_type(2);  // an amount that the sender chooses
  ExpectRefusalsExplained("SendGoldGiftRequest", MakeRefusals(gift), [&] {
    OpenPopup<PopupPlayerInfo>(openPlayerProfile);
    app->SendSmallestGiftFromProfile();
  });
}

TEST_F(RefusalTest, EachRefusalOfFacebookInvitationsIsExplained) {
  CreateAndSignInPlayer();
  auto openInvitations = [&] {
    OpenFriends();
    app->TapButtonThatCalls("OnBtnInviteFacebookFriend");
  };
  ExpectRefusalsExplained("EnterFacebookFriendInvitationRequest",
                          MakeRefusals(Common::EnterFacebookFriendInvitationReply()), openInvitations);
  OpenPopup<PopupInviteFacebookFriends>(openInvitations);
  // The first reward needs 5 invited friends. Each tap invites the 3 friends that the simulated Facebook has.
  for (int invited : {3, 6}) {
    app->TapButtonThatCalls("OnBtnInvite");
    app->RunUntil("the number of invited friends", [&] {
      return AppDriver::Find("inviteCountText").Get<Label>()->text == Format(Translate("@Ui_InvitedToday"), invited);
    });
  }
  ExpectRefusalsExplained("RecvFacebookFriendInvitationRewardRequest",
                          MakeRefusals(Common::RecvFacebookFriendInvitationRewardReply()),
                          [&] { app->TapButtonThatCalls("OnBtnGetReward"); });
}

TEST_F(RefusalTest, EachRefusalOfTheShopIsExplained) {
  CreateAndSignInPlayer();
  auto openShop = [&] { app->Tap("shop"); };
  ExpectRefusalsExplained("ConsumeRequest", MakeRefusals(Common::ConsumeReply()), [&] {
    OpenPopup<PopupShop>(openShop);
    app->Tap("priceButton");
    app->Tap("btnOK");
  });
  ExpectRefusalsExplained("ChargeZirbelRequest", MakeRefusals(Common::ChargeZirbelReply()), [&] {
    auto& shop = OpenPopup<PopupShop>(openShop);
    shop.SetZirbelOpen();  // the tab for top-up cards
    AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "42";
    AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
    shop.OnBtnBuy();
  });
}

TEST_F(RefusalTest, EachRefusalOnTheWayToATableIsExplained) {
  CreateAndSignInPlayer();
  app->OpenChannelList();
  auto enterChannel = [&] {
    const bool isInChannel = app->IsObjectActive("createRoom");
    if (isInChannel) app->Tap("backButton");
    app->RunUntil("the channels", AppDriver::FirstChannel);
    app->AllowTimeForAnimations();
    app->finger.Tap(AppDriver::FirstChannel()->object);
  };
  ExpectRefusalsExplained("EnterChannelToS", MakeRefusals(Common::EnterChannelToC()), enterChannel);
  ExpectRefusalsExplained("AutoJoinRoomReq", MakeRoomRefusals<Base::AutoJoinRoomRes>(Common::JoinRoomResult()),
                          enterChannel);
  ExpectRefusalsExplained("CreateRoomReq", MakeRoomRefusals<Base::CreateRoomRes>(Common::CreateRoomResult()), [&] {
    OpenPopup<PopupCreateRoom>([&] { app->Tap("createRoom"); });
    app->Tap("btnOK");
  });
  CloseAllPopups();
  const Channel& channel = *FindChannel(portal.server.FindSession(ownAccount)->location.channelId);
  constexpr int roomType = 0, seats = 4;
  const Room& room = portal.server.rooms->CreateRoom(channel, roomType, channel.stakes.front(), seats, /*password=*/"");
  ExpectRefusalsExplained("JoinRoomReq", MakeRoomRefusals<Base::JoinRoomRes>(Common::JoinRoomResult()),
                          [&] { LobbySceneManager::Instance()->ReqJoinRoom(room.Id(), /*password=*/""); });
  ExpectRefusalsExplained("ExitChannelToS", MakeRefusals(Common::ExitChannelToC()), [&] { app->Tap("backButton"); });
}

TEST_F(RefusalTest, EachRefusalInTheAllInOneAppIsExplained) {
  CreateAndSignInPlayer("AIO");
  app->ChooseGame(GameType::Tienlen);  // downloads its content
  auto enterChannel = [&] { app->TapOpenChannel(); };
  ExpectRefusalsExplained("EnterChannelToS", MakeRefusals(Common::EnterChannelToC()), enterChannel);
  Base::AutoJoinRoomRes roomReply;
  roomReply.set_resulttype(Base::JOIN);  // the server finds a room but refuses the seat
  ExpectRefusalsExplained("AutoJoinRoomReq", MakeRoomRefusals(Common::JoinRoomResult(), roomReply), enterChannel);
  // The two-player variant of Tien len has its own lobby.
  ExpectRefusalsExplained("ExitLobbyReq", MakeRefusals(Common::ExitLobbyRes()),
                          [&] { app->finger.Tap(AppDriver::FindVariantButton(TwoPlayerButton)); });
  app->Tap("backButton");
  ExpectRefusalsExplained("EnterLobbyReq", MakeRefusals(Common::EnterLobbyRes()), [&] {
    app->AllowTimeForAnimations();
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == GameType::Tienlen) app->finger.Tap(*tile.object.FindDescendant("btnJoinGame"));
    });
  });
}

}  // namespace
}  // namespace plazio
