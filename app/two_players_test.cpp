// Runs the whole client, in which Minh Anh is signed in, and a second player, Lan, who only exchanges messages with the
// portal. Each sees immediately what the other does.
#include <gtest/gtest.h>

#include <filesystem>

#include "app/portal_testing.h"
#include "lobby/channel_users.h"
#include "lobby/popup_invite_game.h"
#include "lobby/user_list_popups.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"
#include "social/friend_popups.h"

namespace plazio {
namespace {

using Common::MailInfo;
using Common::SendMailReply;

struct TwoPlayersTest : PortalTest {
  TwoPlayersTest() {
    PrepareForGifts(portal, lanAccount, initialGold);
    lanClient.ConnectAndLogin(lanAccount);
    app.CreateGuestAccount("Minh Anh");
    ownAccount = Relationships(portal.server).FindByNickname("Minh Anh")->id;
    PrepareForGifts(portal, ownAccount, initialGold);  // before the lobby requests the player's record
    app.WaitForLobby();
  }
  ~TwoPlayersTest() override { std::filesystem::remove_all(folder); }

  void RunPortalAndOtherClient() {  // called before each frame of Minh Anh's client
    AdvanceClock(1s / 60.);
    PollSocketsBriefly([this] { PortalTest::RunFrame(); });
  }
  std::string PlazioId(int64_t account) { return portal.server.accounts.Find(account)->plazioId; }

  template <class Row> int CountShownRows() {
    int count = 0;
    Stage::current->ForEach<Row>([&](Row& row) { count += row.itemDataIndex != InfiniteItemBehavior::noRow; });
    return count;
  }
  void LoseReplyAndReconnect(const char* reply, const std::function<void()>& sendRequest) {
    DropConnectionBeforeReply(app, portal, ownAccount, reply, sendRequest);
    app.RunUntil("the reconnect", [&] { return portal.server.FindSession(ownAccount)->connectionId != 0; });
    app.AllowTimeForLateEffects();
  }

  static constexpr int64_t initialGold = 10'000'000;
  const std::string folder = testing::TempDir() + "plazio-two-players-" + std::to_string(getpid());
  int64_t lanAccount = portal.MakeAccount("Lan");
  int64_t ownAccount = 0;
  TestClient lanClient{*this, "lan"};
  AppDriver app{AppOptions{.configUrl = portal.ConfigUrl(), .dataFolder = folder},
                [this] { RunPortalAndOtherClient(); }};
};

// ---- friends ---------------------------------------------------------------------------------------
struct FriendsTest : TwoPlayersTest {
  void BefriendLanAndOpenList() {  // makes Lan the only friend, then opens the friends popup
    friends.AddOneWay(ownAccount, Relationships::Friend, lanAccount);
    friends.AddOneWay(lanAccount, Relationships::Friend, ownAccount);
    app.Tap("friends");
    app.RunUntil("Lan in the list of friends", [&] { return CountShownRows<PopupFriend_FriendListItem>() == 1; });
  }
  void BefriendLanAndOpenProfile() {
    BefriendLanAndOpenList();
    app.TapButtonThatCalls("OnBtnPhoto");
    app.AllowTimeForAnimations();
  }
  std::string SendMailFromProfile(const std::string& text) {  // from Lan's profile; returns the alert's text
    app.TapButtonThatCalls("OnBtnMessage");
    app.Type(text);
    app.TapButtonThatCalls("OnBtnSend");
    return app.CloseAlert();
  }
  SendMailReply::eRetCode SendMailAsLan(MailInfo::eMailCategory category, const std::string& text = "") {
    Common::SendMailRequest request;
    request.set_receiver_id(PlazioId(ownAccount));
    request.set_mail_category(category);
    request.set_mail_message(text);
    return lanClient.Ask<SendMailReply>(request).ret_code();
  }
  Common::MailBoxReply OpenLansBox(Mailboxes::Box box) {
    return Mailboxes(portal.server).ListMailsAndMarkMessagesRead(lanAccount, box);
  }

  static constexpr int64_t smallestGift = 1'000'000;  // the first amount in the popup for gifts
  Relationships friends{portal.server};
};

TEST_F(FriendsTest, AFriendRequestCanBeAccepted) {
  EXPECT_EQ(SendMailAsLan(MailInfo::FRIEND_REQUEST), SendMailReply::RET_OK);
  app.RunUntil("the badge at the friends' button", [&] { return app.IsObjectActive("friendsBadge"); });
  app.Tap("friends");
  app.SelectFriendsTab(MessagesTab);
  app.TapButtonThatCalls("OnBtnAccept");
  EXPECT_EQ(app.CloseAlert(), Translate("@PopupFriend_AcceptFriend"));
  EXPECT_TRUE(friends.Has(lanAccount, Relationships::Friend, ownAccount));
  EXPECT_TRUE(friends.Has(ownAccount, Relationships::Friend, lanAccount));
  app.SelectFriendsTab(FriendListTab);
  app.RunUntil("Lan in the list of friends", [&] { return CountShownRows<PopupFriend_FriendListItem>() == 1; });
}

TEST_F(FriendsTest, LikesMailsAndGiftsReachTheFriend) {
  BefriendLanAndOpenProfile();
  app.TapButtonThatCalls("OnBtnUpdateUserLike");
  app.RunUntil("the like", [&] { return friends.CountReceivedLikes(lanAccount) == 1; });

  EXPECT_EQ(SendMailFromProfile("[b]Chào Lan"), Format(Translate("@PopupSendMessage_SuccessSend"), PlayerText("Lan")));
  EXPECT_EQ(OpenLansBox(Mailboxes::Messages).mail_infos(0).mail_title(), "[b]Chào Lan");

  app.SendSmallestGiftFromProfile();
  EXPECT_EQ(app.CloseAlert(), Format(Translate("@Popup_SuccessSendGold"), "1,000K", PlayerText("Lan")));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), initialGold - smallestGift);
  EXPECT_EQ(OpenLansBox(Mailboxes::Gifts).mail_infos_size(), 1);
}

TEST_F(FriendsTest, AFriendCanBeBlockedAndUnblocked) {
  BefriendLanAndOpenList();
  app.TapButtonThatCalls("OnBtnBlock");
  app.TapButtonThatCalls("OnBtnOK");
  EXPECT_EQ(app.CloseAlert(), Format(Translate("@PopupFriend_NotifyBlock"), PlayerText("Lan")));
  app.RunUntil("an empty list of friends", [&] { return CountShownRows<PopupFriend_FriendListItem>() == 0; });
  EXPECT_EQ(SendMailAsLan(MailInfo::SEND_MESSAGE, "Minh?"), SendMailReply::RET_BLOCK);
  app.SelectFriendsTab(BlockedPlayersTab);
  app.TapButtonThatCalls("OnBtnUnblock");
  EXPECT_EQ(app.CloseAlert(), Translate("@PopupFriend_NotifyUnblock"));
  EXPECT_FALSE(friends.HasBlockBetween(lanAccount, ownAccount));
}

TEST_F(FriendsTest, AMailToAPlayerWhoBlocksTheSenderIsRefused) {
  BefriendLanAndOpenProfile();
  Common::UpdateFriendBlockStateRequest block;
  block.set_friend_plazio_id(PlazioId(ownAccount));
  block.set_isblock(true);
  EXPECT_EQ(lanClient.Ask<Common::UpdateFriendBlockStateReply>(block).ret_code(),
            Common::UpdateFriendBlockStateReply::RET_OK);
  EXPECT_EQ(SendMailFromProfile("Lan ơi?"), Translate("@PopupSendMessage_BlockMe"));
}

TEST_F(FriendsTest, AGiftAppearsImmediately) {
  Common::SendGoldGiftRequest gift;
  gift.set_gift_type(2);  // an amount that the sender chooses
  gift.set_receiver_id(PlazioId(ownAccount));
  gift.set_gift_gold(smallestGift);
  EXPECT_EQ(lanClient.Ask<Common::SendGoldGiftReply>(gift).ret_code(), Common::SendGoldGiftReply::RET_OK);
  EXPECT_TRUE(app.TryRunUntil([] { return MyInfo::Instance().newGiftBoxCount == 1; }, 1s));
}

// ---- lost replies
TEST_F(FriendsTest, AFriendRequestWithoutReplyMayHaveArrived) {
  app.Tap("friends");
  app.TapButtonThatCalls("OnBtnFind");  // opens the search
  app.Type("Lan");
  app.TapButtonThatCalls("OnBtnFind");  // opens her profile
  LoseReplyAndReconnect("SendMailReply", [&] { app.TapButtonThatCalls("OnBtnAddFriend"); });
  EXPECT_EQ(app.CloseAlert(), Translate("@PopupSendMessage_MayBeLost"));
  app.TapButtonThatCalls("OnBtnAddFriend");
  EXPECT_EQ(app.CloseAlert(), Translate("@PopupSendMessage_AlreadyFriendRequest"))
      << "the first request did not arrive";
}

TEST_F(FriendsTest, AGiftWithoutReplyReducesTheBalance) {
  BefriendLanAndOpenProfile();
  LoseReplyAndReconnect("SendGoldGiftReply", [&] { app.SendSmallestGiftFromProfile(); });
  EXPECT_EQ(app.CloseAlert(), Translate("@Popup_LookAtWallet"));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), initialGold - smallestGift) << "the app still shows the old balance";
}

TEST_F(FriendsTest, ABlockWithoutReplyIsShown) {
  BefriendLanAndOpenList();
  app.TapButtonThatCalls("OnBtnBlock");
  LoseReplyAndReconnect("UpdateFriendBlockStateReply", [&] { app.TapButtonThatCalls("OnBtnOK"); });
  app.SelectFriendsTab(BlockedPlayersTab);
  app.RunUntil("Lan in the list of blocked players", [&] { return CountShownRows<PopupFriend_FriendListItem>() == 1; });
}

// ---- a channel for friends -------------------------------------------------------------------------
struct ChannelTest : TwoPlayersTest {
  ChannelTest() {  // Both players enter the channel, in which the server assigns no seats.
    app.Tap(fourPlayerTile);
    Ref<LobbyChannelItem> channel;
    app.RunUntil("the channels", [&] {
      Stage::current->ForEach<LobbyChannelItem>([&](auto& item) {
        if (ParseChannelType(item.Channel().channelType) == ChannelType::Friend) channel = item;
      });
      return !!channel;
    });
    app.AllowTimeForAnimations();
    app.finger.Tap(channel->object);
    app.RunUntil("the form for a new room", [] { return PopupUtil::FindPopup<PopupCreateRoom>(); });
    app.AllowTimeForAnimations();
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
    Common::EnterChannelToS enter;
    enter.set_channel_id(portal.server.FindSession(ownAccount)->location.channelId);
    EXPECT_EQ(lanClient.Ask<Common::EnterChannelToC>(enter).ret_code(), Common::EnterChannelToC::RET_OK);
  }
  void OpenPlayersAndChat() {
    app.TapButtonThatCalls("OnBtnOpen");
    app.RunUntil("Lan among the players of the channel", [] {
      bool isShown = false;  // IsMe asks whether the bubble shows this player
      Stage::current->ForEach<LobbyUserBubble>([&](auto& bubble) { isShown |= bubble.IsMe("Lan"); });
      return isShown;
    });
  }
};

TEST_F(ChannelTest, PlayersInAChannelCanChat) {
  OpenPlayersAndChat();
  Common::ChannelChatMessageToS chatMessage;
  chatMessage.set_message("[ff0000]Chào cả nhà");
  lanClient.user->Send(chatMessage);
  const std::string colourEnd = "[-]";  // the app shows the message in a colour
  const std::string shownMessage = PlayerText("[ff0000]Chào cả nhà").EscapedForMarkup() + colourEnd;
  app.RunUntil("Lan's chat message",
               [&] { return app.Find("chatMessage").Get<Label>()->text.ends_with(shownMessage); });
  std::string received;
  const ScopedSubscription subscription = lanClient.user->AddListener<Common::ChannelChatMessageToC>(
      [&](auto&, auto message) { received = message.nickname() + ": " + message.message(); });
  app.TapButtonThatCalls("OnBtnChatting");
  app.AllowTimeForAnimations();
  app.finger.Tap(PopupUtil::FindPopup<PopupChatting>()->object.GetInTree<TextInput>()->object);
  app.Type("Chào Lan");
  app.TapButtonThatCalls("OnBtnSend");
  app.RunUntil("Minh Anh's chat message", [&] { return received == "Minh Anh: Chào Lan"; });
}

TEST_F(ChannelTest, APlayerInTheChannelCanBeReported) {
  OpenPlayersAndChat();
  app.TapButtonThatCalls("OnBtnAllUsers");
  app.RunUntil("the list of both players", [&] { return CountShownRows<PopupUserItem>() == 2; });
  app.AllowTimeForAnimations();
  Ref<PopupUserItem> lanRow;
  Stage::current->ForEach<PopupUserItem>([&](auto& row) {
    if (row.object.FindDescendant("nicknameText")->template Get<Label>()->text == PlayerText("Lan").EscapedForMarkup())
      lanRow = row;
  });
  app.finger.Tap(lanRow->object);
  app.TapButtonThatCalls("OnBtnReportPlayer");
  app.Tap("FarmGold");
  app.RunUntil("the report in the database", [&] {
    constexpr int reason = Common::ReportUserRequest::FARM_GOLD;
    return portal.server.database.Query("SELECT 1 FROM reports WHERE target = ? AND reason = ?", lanAccount, reason)
        .executeStep();
  });
}

struct InvitationTest : ChannelTest {
  InvitationTest() {  // Lan creates a room.
    Common::JoinRoomInfo roomOptions;
    roomOptions.set_seed_money(100);  // the stake
    roomOptions.set_max_user(4);
    roomOptions.set_password("sen");
    lanClient.user->CreateRoom(Payload().Add(roomOptions));
    EXPECT_TRUE(WaitUntil([&] { return bool(portal.server.rooms->FindSeat(lanAccount)); }));
    lanClient.user->Send(Aiocommon::AIOReadyGameToS());  // otherwise Lan would lose her seat after a while
    EXPECT_TRUE(WaitUntil([&] { return portal.server.rooms->FindSeat(lanAccount)->isReady; }));
  }
  enum InvitationResult { Delivered = 0, Failed = 1 };  // values of PlayerInviteResultToC::ret_code
  InvitationResult InviteAsLan() {
    AdvanceClock(61s);  // The same player can be invited again after 60 s.
    Common::PlayerInviteToS request;
    request.set_other_plazio_id(PlazioId(ownAccount));
    return static_cast<InvitationResult>(lanClient.Ask<Common::PlayerInviteResultToC>(request).ret_code());
  }
  void AcceptInvitation() {  // returns when Lan's table is open
    app.RunUntil("the invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
    app.AllowTimeForAnimations();
    app.TapButtonThatCalls("OnBtnOK");
    app.RunUntil("Lan's table", [&] { return app.IsAtTable(); });
  }
};

TEST_F(InvitationTest, ThePlayerCanDecline) {
  EXPECT_EQ(InviteAsLan(), Delivered);
  app.TapButtonThatCalls("OnBtnCancle");
  EXPECT_EQ(InviteAsLan(), Delivered);
  app.RunUntil("the second invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
  PopupManager::Instance()->HideHighestOne();  // as the back key does
  app.AllowTimeForLateEffects();
  EXPECT_FALSE(portal.server.rooms->FindSeat(ownAccount));
}

TEST_F(InvitationTest, ThePlayerCanSwitchInvitationsOff) {
  app.TapButtonThatCalls("OnBtnOpen");  // opens the panel with the channel's players and chat
  for (bool allowsInvitations : {false, true}) {
    app.TapButtonThatCalls("OnBtnInvite");  // this button switches invitations off or on
    app.RunUntil("the saved setting",
                 [&] { return portal.server.accounts.Find(ownAccount)->allowsInvitations == allowsInvitations; });
    EXPECT_EQ(InviteAsLan(), allowsInvitations ? Delivered : Failed);
  }
}

TEST_F(InvitationTest, TheTableOpensDespiteALostReply) {
  EXPECT_EQ(InviteAsLan(), Delivered);
  portal.DropConnectionBeforeSending("JoinRoomRes");
  AcceptInvitation();
  EXPECT_EQ(portal.server.rooms->FindSeat(ownAccount).room, portal.server.rooms->FindSeat(lanAccount).room);
}

TEST_F(InvitationTest, ThePlayerCanInviteOthers) {
  EXPECT_EQ(InviteAsLan(), Delivered);
  AcceptInvitation();
  lanClient.user->Send(Common::ExitRoomToS());
  app.RunUntil("Lan's exit", [&] { return !portal.server.rooms->FindSeat(lanAccount); });
  // Now the player invites Lan, who accepts immediately.
  lanClient.user->AddListener<Common::PlayerInviteToC>([&](auto&, auto invitation) {
    Common::JoinRoomInfo joinInfo;
    joinInfo.set_password(invitation.password());
    lanClient.user->JoinRoom(invitation.room_id(), Payload().Add(joinInfo));
  });
  app.Tap("inviteButton");
  app.TapButtonThatCalls("OnBtnItem");  // selects Lan
  app.TapButtonThatCalls("OnBtnInvite");
  EXPECT_EQ(app.CloseAlert(), Format(Translate("@popup_Message_InviteSuccess"), PlayerText("Lan")));
  app.RunUntil("Lan at the table", [&] { return bool(portal.server.rooms->FindSeat(lanAccount)); });
}

}  // namespace
}  // namespace plazio
