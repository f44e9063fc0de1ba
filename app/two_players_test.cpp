// A complete client, and a second player at the same portal: each sees at once what the other does.
#include <gmock/gmock.h>

#include <filesystem>

#include "app/testing.h"
#include "lobby/channel_users.h"
#include "lobby/popup_invite_game.h"
#include "lobby/user_list_popups.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"
#include "social/friend_popups.h"
#include "social/popup_player_info.h"
#include "social/popup_send.h"

namespace plazio {
namespace {

using Common::MailInfo;

struct TwoPlayersTest : PortalTest {
  TwoPlayersTest() {
    GiveLevelAndGold(lanId);
    lanApp.SignIn(lanId);
    app.SignInAsGuest("Minh Anh");
    playerId = Relationships(portal.server).FindByNickname("Minh Anh")->id;
    GiveLevelAndGold(playerId);  // before the lobby requests the player's record
    app.WaitForLobby("lobby");
  }
  ~TwoPlayersTest() override { std::filesystem::remove_all(folder); }

  void GiveLevelAndGold(int64_t id) {
    Account account = portal.server.accounts.Find(id).value();
    account.level = 12;
    portal.server.accounts.SaveExceptBalances(account);
    portal.SetGold(id, 10'000'000);
  }
  void RunPortal() {
    Advance(1 / 60.);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) RunFrame();
  }
  std::string PlazioId(int64_t account) { return portal.server.accounts.Find(account)->plazioId; }

  void Type(const std::string& text) {
    app.RunUntil("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->InsertTypedText(text);
    app.RunFor(0.2);
  }
  void OpenFriendsTab(int tab) {
    app.RunFor(0.6);
    app.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
  }
  template <class Row> int CountRows() {
    int count = 0;
    Stage::current->ForEach<Row>([&](Row& row) { count += row.itemDataIndex != InfiniteItemBehavior::noRow; });
    return count;
  }
  void EnterChannelOfFriends() {  // a channel in which the server assigns no seats
    app.RunUntil("the two ways to play", [&] { return app.IsShown("tienlen"); });
    app.finger.Tap(app.Find("tienlen").GetInChildren<Button>()->object);
    Ref<LobbyChannelItem> channel;
    app.RunUntil("the channels", [&] {
      Stage::current->ForEach<LobbyChannelItem>([&](auto& one) {
        if (ParseChannelType(one.Channel().channelType) == ChannelType::Friend) channel = one;
      });
      return !!channel;
    });
    app.RunFor(1);
    app.finger.Tap(channel->object);
    app.RunUntil("the form for a room", [] { return PopupUtil::FindPopup<PopupCreateRoom>(); });
    app.RunFor(0.6);
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
    Common::EnterChannelToS enter;
    enter.set_channel_id(portal.server.SessionOf(playerId)->location.channelId);
    EXPECT_EQ(lanApp.Ask<Common::EnterChannelToC>(enter).ret_code(), Common::EnterChannelToC::RET_OK);
  }
  void CreateRoomAsLan() {  // Lan's room
    Common::JoinRoomInfo wish;
    wish.set_seed_money(100);
    wish.set_max_user(4);
    wish.set_password("sen");
    lanApp.user->CreateRoom(Payload().Add(wish));
    EXPECT_TRUE(WaitUntil([&] { return bool(portal.server.rooms->FindSeat(lanId)); }));
    lanApp.user->Send(Aiocommon::AIOReadyGameToS());  // otherwise Lan would lose her seat after a while
    EXPECT_TRUE(WaitUntil([&] { return (*portal.server.rooms->FindSeat(lanId)).isReady; }));
  }
  int InviteAsLan() {  // Lan invites Minh Anh, after the time that has to pass between two invitations
    Advance(61);
    Common::PlayerInviteToS request;
    request.set_other_plazio_id(PlazioId(playerId));
    return lanApp.Ask<Common::PlayerInviteResultToC>(request).ret_code();
  }
  void LoseReply(const char* name, const std::function<void()>& ask) {  // the connection is lost before the reply
    portal.InjectFault({.kind = "drop", .name = name, .variant = "before"});
    auto hasLine = [&] { return portal.server.SessionOf(playerId)->connectionId != 0; };
    ask();
    app.RunUntil("the drop", [&] { return !hasLine(); });
    app.RunUntil("the line", hasLine);
    app.RunFor(2);
  }
  int SendMailAsLan(MailInfo::eMailCategory category, const std::string& text = "") {  // Lan writes to Minh Anh
    Common::SendMailRequest request;
    request.set_receiver_id(PlazioId(playerId));
    request.set_mail_category(category);
    request.set_mail_message(text);
    return lanApp.Ask<Common::SendMailReply>(request).ret_code();
  }

  const std::string folder = testing::TempDir() + "plazio-meeting-" + std::to_string(getpid());
  int64_t lanId = portal.MakeAccount("Lan"), playerId = 0;
  TestClient lanApp{*this, "lan"};
  AppDriver app{AppOptions{.configUrl = portal.ConfigUrl(), .dataFolder = folder}, [this] { RunPortal(); }};
};

TEST_F(TwoPlayersTest, AFriendCanGetMailsAndGoldAndBeBlocked) {
  Relationships friends(portal.server);
  EXPECT_EQ(SendMailAsLan(MailInfo::FRIEND_REQUEST), 0);
  app.RunUntil("the mark at the friends", [&] { return app.IsShown("friendsBadge"); });
  app.Tap("friends");
  OpenFriendsTab(1);
  app.TapButtonCalling("OnBtnAccept");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupFriend_AcceptFriend"));
  EXPECT_TRUE(friends.Has(lanId, Relationships::Friend, playerId) &&
              friends.Has(playerId, Relationships::Friend, lanId));

  OpenFriendsTab(0);
  app.RunUntil("his friend", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
  app.TapButtonCalling("OnBtnPhoto");
  app.TapButtonCalling("OnBtnUpdateUserLike");
  app.RunUntil("the like", [&] { return friends.CountLikes(lanId) == 1; });

  app.TapButtonCalling("OnBtnMessage");
  Type("[b]Chào Lan");
  app.TapButtonCalling("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@PopupSendMessage_SuccessSend"), PlayerText("Lan")));
  EXPECT_EQ(Mailboxes(portal.server).OpenBox(lanId, Mailboxes::Messages).mail_infos(0).mail_title(), "[b]Chào Lan");

  app.TapButtonCalling("OnBtnGift");
  app.RunFor(0.6);
  app.finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
  app.TapButtonCalling("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@Popup_SuccessSendGold"), "1,000K", PlayerText("Lan")));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 9'000'000);
  EXPECT_EQ(Mailboxes(portal.server).OpenBox(lanId, Mailboxes::Gifts).mail_infos_size(), 1);
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();

  app.TapButtonCalling("OnBtnBlock");
  app.TapButtonCalling("OnBtnOK");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@PopupFriend_NotifyBlock"), PlayerText("Lan")));
  app.RunUntil("nobody left", [&] { return CountRows<PopupFriend_FriendListItem>() == 0; });
  EXPECT_EQ(SendMailAsLan(MailInfo::SEND_MESSAGE, "Minh?"), Common::SendMailReply::RET_BLOCK);
  OpenFriendsTab(2);
  app.TapButtonCalling("OnBtnUnblock");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupFriend_NotifyUnblock"));
  EXPECT_FALSE(friends.HasBlockBetween(lanId, playerId));
}

TEST_F(TwoPlayersTest, AnotherPlayersActionsShowAtOnce) {
  Common::SendGoldGiftRequest gift;
  gift.set_gift_type(2);
  gift.set_receiver_id(PlazioId(playerId));
  gift.set_gift_gold(1'000'000);
  EXPECT_EQ(lanApp.Ask<Common::SendGoldGiftReply>(gift).ret_code(), Common::SendGoldGiftReply::RET_OK);
  app.RunUntil("the mark at the gifts", [] { return MyInfo::Instance().newGiftBoxCount == 1; });

  app.Tap("friends");
  app.TapButtonCalling("OnBtnFind");
  Type("Lan");
  app.TapButtonCalling("OnBtnFind");
  LoseReply("SendMailReply", [&] { app.TapButtonCalling("OnBtnAddFriend"); });
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_MayBeLost"));
  app.TapButtonCalling("OnBtnAddFriend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_AlreadyFriendRequest"))
      << "the first request did not arrive";
  Common::AddGameFriendRequest accept;
  accept.set_mail_sid(Mailboxes(portal.server).OpenBox(lanId, Mailboxes::Messages).mail_infos(0).mail_sid());
  EXPECT_EQ(lanApp.Ask<Common::AddGameFriendReply>(accept).ret_code(), Common::AddGameFriendReply::RET_OK);

  LoseReply("SendGoldGiftReply", [&] {
    app.TapButtonCalling("OnBtnGift");
    app.RunFor(0.6);
    app.finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
    app.TapButtonCalling("OnBtnSend");
  });
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@Popup_LookAtWallet"));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 9'000'000) << "the new balance does not show";

  Common::UpdateFriendBlockStateRequest block;
  block.set_friend_plazio_id(PlazioId(playerId));
  block.set_isblock(true);
  EXPECT_EQ(lanApp.Ask<Common::UpdateFriendBlockStateReply>(block).ret_code(),
            Common::UpdateFriendBlockStateReply::RET_OK);
  app.TapButtonCalling("OnBtnMessage");
  Type("Lan ơi?");
  app.TapButtonCalling("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_BlockMe"));
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  OpenFriendsTab(1);
  OpenFriendsTab(0);
  app.RunUntil("his friend", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
  app.TapButtonCalling("OnBtnBlock");
  LoseReply("UpdateFriendBlockStateReply", [&] { app.TapButtonCalling("OnBtnOK"); });
  OpenFriendsTab(2);
  app.RunUntil("whom he has blocked", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
}

TEST_F(TwoPlayersTest, PlayersInAChannelCanChatAndReportEachOther) {
  EnterChannelOfFriends();
  app.TapButtonCalling("OnBtnOpen");
  app.RunUntil("her bubble", [] {
    bool isThere = false;
    Stage::current->ForEach<LobbyUserBubble>([&](auto& bubble) { isThere |= bubble.IsMe("Lan"); });
    return isThere;
  });
  Common::ChannelChatMessageToS line;
  line.set_message("[ff0000]Chào cả nhà");
  lanApp.user->Send(line);
  app.RunUntil("her words", [&] {
    return app.Find("chatMessage").Get<Label>()->text.ends_with(PlayerText("[ff0000]Chào cả nhà").Escaped() + "[-]");
  });
  std::string heard;
  auto listening = lanApp.user->AddListener<Common::ChannelChatMessageToC>(
      [&](auto&, auto said) { heard = said.nickname() + ": " + said.message(); });
  app.TapButtonCalling("OnBtnChatting");
  app.RunFor(0.6);
  app.finger.Tap(PopupUtil::FindPopup<PopupChatting>()->object.GetInChildren<TextInput>()->object);
  Type("Chào Lan");
  app.TapButtonCalling("OnBtnSend");
  app.RunUntil("his words", [&] { return heard == "Minh Anh: Chào Lan"; });
  PopupUtil::FindPopup<PopupChatting>()->Hide();

  app.TapButtonCalling("OnBtnAllUsers");
  app.RunUntil("everybody", [&] { return CountRows<PopupUserItem>() == 2; });
  app.RunFor(0.6);
  Ref<PopupUserItem> row;
  Stage::current->ForEach<PopupUserItem>([&](auto& one) {
    if (one.object.FindDescendant("nicknameText")->template Get<Label>()->text == PlayerText("Lan").Escaped())
      row = one;
  });
  app.finger.Tap(row->object);
  app.TapButtonCalling("OnBtnReportPlayer");
  app.Tap("FarmGold");
  app.RunUntil("the report", [&] {
    return portal.server.database.Query("SELECT 1 FROM reports WHERE target = ? AND reason = 1", lanId).executeStep();
  });
}

TEST_F(TwoPlayersTest, InvitationsLeadToATable) {
  EnterChannelOfFriends();
  CreateRoomAsLan();
  EXPECT_EQ(InviteAsLan(), 0);
  app.TapButtonCalling("OnBtnCancle");
  EXPECT_EQ(InviteAsLan(), 0);
  app.RunUntil("another one", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
  PopupManager::Instance()->HideHighestOne();  // the back key
  EXPECT_FALSE(portal.server.rooms->FindSeat(playerId));
  app.TapButtonCalling("OnBtnOpen");
  for (bool takes : {false, true}) {
    app.TapButtonCalling("OnBtnInvite");
    app.RunUntil("his wish", [&] { return portal.server.accounts.Find(playerId)->allowsInvitations == takes; });
    EXPECT_EQ(InviteAsLan(), takes ? 0 : 1);
  }
  portal.InjectFault({.kind = "drop", .name = "JoinRoomRes", .variant = "before"});
  app.TapButtonCalling("OnBtnOK");
  app.RunUntil("her table", [&] { return app.IsAtTable(); });
  EXPECT_EQ(portal.server.rooms->FindSeat(playerId).room, portal.server.rooms->FindSeat(lanId).room);

  lanApp.user->Send(Common::ExitRoomToS());
  app.RunUntil("her empty seat", [&] { return !portal.server.rooms->FindSeat(lanId); });
  std::string room;
  auto listening = lanApp.user->AddListener<Common::PlayerInviteToC>([&](auto&, auto invitation) {
    lanApp.user->JoinRoom(invitation.room_id(), Payload().Add([&] {
      Common::JoinRoomInfo info;
      info.set_password(invitation.password());
      return info;
    }()));
  });
  app.Tap("inviteButton");
  app.TapButtonCalling("OnBtnItem");
  app.TapButtonCalling("OnBtnInvite");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@popup_Message_InviteSuccess"), PlayerText("Lan")));
  app.RunUntil("Lan", [&] { return bool(portal.server.rooms->FindSeat(lanId)); });
}

}  // namespace
}  // namespace plazio
