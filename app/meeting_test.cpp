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

struct MeetingTest : PortalTest {
  MeetingTest() {
    Grow(lan);
    lanApp.SignIn(lan);
    app.SignInAsGuest("Minh Anh");
    minh = Relationships(portal.server).FindByNickname("Minh Anh")->id;
    Grow(minh);  // before the lobby requests the player's record
    app.ReachLobby("lobby");
  }
  ~MeetingTest() override { std::filesystem::remove_all(folder); }

  void Grow(int64_t id) {
    Account account = portal.server.accounts.Find(id).value();
    account.level = 12;
    portal.server.accounts.Save(account);
    portal.SetGold(id, 10'000'000);
  }
  void Pace() {
    Advance(1 / 60.);
    const auto arrived = std::chrono::steady_clock::now() + std::chrono::microseconds(300);
    while (std::chrono::steady_clock::now() < arrived) RunFrame();
  }
  std::string Id(int64_t account) { return portal.server.accounts.Find(account)->plazioId; }

  void Type(const std::string& text) {
    app.Wait("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->Type(text);
    app.RunFor(0.2);
  }
  void OpenTab(int tab) {
    app.RunFor(0.6);
    app.finger.Tap(*PopupUtil::FindPopup<PopupFriend>()->object.FindDescendant("tabs")->Children()[tab]);
  }
  template <class Row> int CountRows() {
    int count = 0;
    Stage::current->ForEach<Row>([&](Row& row) { count += row.itemDataIndex != InfiniteItemBehavior::none; });
    return count;
  }
  void EnterChannelOfFriends() {  // a channel in which the server assigns no seats
    app.Wait("the two ways to play", [&] { return app.IsShown("tienlen"); });
    app.finger.Tap(app.Find("tienlen").GetInChildren<Button>()->object);
    Ref<LobbyChannelItem> channel;
    app.Wait("the channels", [&] {
      Stage::current->ForEach<LobbyChannelItem>([&](auto& one) {
        if (ParseChannelType(one.Channel().channelType) == ChannelType::Friend) channel = one;
      });
      return !!channel;
    });
    app.RunFor(1);
    app.finger.Tap(channel->object);
    app.Wait("the form for a room", [] { return PopupUtil::FindPopup<PopupCreateRoom>(); });
    app.RunFor(0.6);
    PopupUtil::FindPopup<PopupCreateRoom>()->Hide();
    Common::EnterChannelToS enter;
    enter.set_channel_id(portal.server.SessionOf(minh)->location.channelId);
    EXPECT_EQ(lanApp.Ask<Common::EnterChannelToC>(enter).ret_code(), Common::EnterChannelToC::RET_OK);
  }
  void MakeRoom() {  // Lan's room
    Common::JoinRoomInfo wish;
    wish.set_seed_money(100);
    wish.set_max_user(4);
    wish.set_password("sen");
    lanApp.user->CreateRoom(Payload().Add(wish));
    EXPECT_TRUE(WaitUntil([&] { return bool(portal.server.rooms->Of(lan)); }));
    lanApp.user->Send(Aiocommon::AIOReadyGameToS());  // otherwise Lan would lose her seat after a while
    EXPECT_TRUE(WaitUntil([&] { return (*portal.server.rooms->Of(lan)).isReady; }));
  }
  int Invite() {  // Lan invites Minh Anh, after the time that has to pass between two invitations
    Advance(61);
    Common::PlayerInviteToS request;
    request.set_other_plazio_id(Id(minh));
    return lanApp.Ask<Common::PlayerInviteResultToC>(request).ret_code();
  }
  void LoseAnswer(const char* name, const std::function<void()>& ask) {  // the connection is lost before the reply
    portal.Fail({.kind = "drop", .name = name, .variant = "before"});
    auto hasLine = [&] { return portal.server.SessionOf(minh)->connectionId != 0; };
    ask();
    app.Wait("the drop", [&] { return !hasLine(); });
    app.Wait("the line", hasLine);
    app.RunFor(2);
  }
  int Write(MailInfo::eMailCategory category, const std::string& text = "") {  // Lan writes to Minh Anh
    Common::SendMailRequest request;
    request.set_receiver_id(Id(minh));
    request.set_mail_category(category);
    request.set_mail_message(text);
    return lanApp.Ask<Common::SendMailReply>(request).ret_code();
  }

  const std::string folder = testing::TempDir() + "plazio-meeting-" + std::to_string(getpid());
  int64_t lan = portal.MakeAccount("Lan"), minh = 0;
  TestClient lanApp{*this, "lan"};
  AppDriver app{AppOptions{.configUrl = portal.ConfigUrl(), .dataFolder = folder}, [this] { Pace(); }};
};

TEST_F(MeetingTest, AFriendCanGetMailsAndGoldAndBeBlocked) {
  Relationships friends(portal.server);
  EXPECT_EQ(Write(MailInfo::FRIEND_REQUEST), 0);
  app.Wait("the mark at the friends", [&] { return app.IsShown("friendsMark"); });
  app.Tap("friends");
  OpenTab(1);
  app.TapButtonOf("OnBtnAccept");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupFriend_AcceptFriend"));
  EXPECT_TRUE(friends.Has(lan, Relationships::Friend, minh) && friends.Has(minh, Relationships::Friend, lan));

  OpenTab(0);
  app.Wait("his friend", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
  app.TapButtonOf("OnBtnPhoto");
  app.TapButtonOf("OnBtnUpdateUserLike");
  app.Wait("the like", [&] { return friends.CountLikes(lan) == 1; });

  app.TapButtonOf("OnBtnMessage");
  Type("[b]Chào Lan");
  app.TapButtonOf("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@PopupSendMessage_SuccessSend"), PlayerText("Lan")));
  EXPECT_EQ(Mailboxes(portal.server).Open(lan, Mailboxes::Messages).mail_infos(0).mail_title(), "[b]Chào Lan");

  app.TapButtonOf("OnBtnGift");
  app.RunFor(0.6);
  app.finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
  app.TapButtonOf("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@Popup_SuccessSendGold"), "1,000K", PlayerText("Lan")));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 9'000'000);
  EXPECT_EQ(Mailboxes(portal.server).Open(lan, Mailboxes::Gifts).mail_infos_size(), 1);
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();

  app.TapButtonOf("OnBtnBlock");
  app.TapButtonOf("OnBtnOK");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@PopupFriend_NotifyBlock"), PlayerText("Lan")));
  app.Wait("nobody left", [&] { return CountRows<PopupFriend_FriendListItem>() == 0; });
  EXPECT_EQ(Write(MailInfo::SEND_MESSAGE, "Minh?"), Common::SendMailReply::RET_BLOCK);
  OpenTab(2);
  app.TapButtonOf("OnBtnUnblock");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupFriend_NotifyUnblock"));
  EXPECT_FALSE(friends.IsBlocked(lan, minh));
}

TEST_F(MeetingTest, AnotherPlayersActionsShowAtOnce) {
  Common::SendGoldGiftRequest gift;
  gift.set_gift_type(2);
  gift.set_receiver_id(Id(minh));
  gift.set_gift_gold(1'000'000);
  EXPECT_EQ(lanApp.Ask<Common::SendGoldGiftReply>(gift).ret_code(), Common::SendGoldGiftReply::RET_OK);
  app.Wait("the mark at the gifts", [] { return MyInfo::Instance().newGiftBoxCount == 1; });

  app.Tap("friends");
  app.TapButtonOf("OnBtnFind");
  Type("Lan");
  app.TapButtonOf("OnBtnFind");
  LoseAnswer("SendMailReply", [&] { app.TapButtonOf("OnBtnAddFriend"); });
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_MayBeLost"));
  app.TapButtonOf("OnBtnAddFriend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_AlreadyFriendRequest"))
      << "the first request did not arrive";
  Common::AddGameFriendRequest accept;
  accept.set_mail_sid(Mailboxes(portal.server).Open(lan, Mailboxes::Messages).mail_infos(0).mail_sid());
  EXPECT_EQ(lanApp.Ask<Common::AddGameFriendReply>(accept).ret_code(), Common::AddGameFriendReply::RET_OK);

  LoseAnswer("SendGoldGiftReply", [&] {
    app.TapButtonOf("OnBtnGift");
    app.RunFor(0.6);
    app.finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
    app.TapButtonOf("OnBtnSend");
  });
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@Popup_LookAtWallet"));
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 9'000'000) << "the new balance does not show";

  Common::UpdateFriendBlockStateRequest block;
  block.set_friend_plazio_id(Id(minh));
  block.set_isblock(true);
  EXPECT_EQ(lanApp.Ask<Common::UpdateFriendBlockStateReply>(block).ret_code(),
            Common::UpdateFriendBlockStateReply::RET_OK);
  app.TapButtonOf("OnBtnMessage");
  Type("Lan ơi?");
  app.TapButtonOf("OnBtnSend");
  EXPECT_EQ(app.ReadAndCloseMessage(), Translate("@PopupSendMessage_BlockMe"));
  PopupUtil::FindPopup<PopupPlayerInfo>()->Hide();
  PopupUtil::FindPopup<PopupFindFriend>()->Hide();

  OpenTab(1);
  OpenTab(0);
  app.Wait("his friend", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
  app.TapButtonOf("OnBtnBlock");
  LoseAnswer("UpdateFriendBlockStateReply", [&] { app.TapButtonOf("OnBtnOK"); });
  OpenTab(2);
  app.Wait("whom he has blocked", [&] { return CountRows<PopupFriend_FriendListItem>() == 1; });
}

TEST_F(MeetingTest, PlayersInAChannelCanChatAndReportEachOther) {
  EnterChannelOfFriends();
  app.TapButtonOf("OnBtnOpen");
  app.Wait("her bubble", [] {
    bool isThere = false;
    Stage::current->ForEach<LobbyUserBubble>([&](auto& bubble) { isThere |= bubble.IsMe("Lan"); });
    return isThere;
  });
  Common::ChannelChatMessageToS line;
  line.set_message("[ff0000]Chào cả nhà");
  lanApp.user->Send(line);
  app.Wait("her words", [&] {
    return app.Find("chatMessage").Get<Label>()->text.ends_with(PlayerText("[ff0000]Chào cả nhà").Escaped() + "[-]");
  });
  std::string heard;
  auto listening = lanApp.user->AddListener<Common::ChannelChatMessageToC>(
      [&](auto&, auto said) { heard = said.nickname() + ": " + said.message(); });
  app.TapButtonOf("OnBtnChatting");
  app.RunFor(0.6);
  app.finger.Tap(PopupUtil::FindPopup<PopupChatting>()->object.GetInChildren<TextInput>()->object);
  Type("Chào Lan");
  app.TapButtonOf("OnBtnSend");
  app.Wait("his words", [&] { return heard == "Minh Anh: Chào Lan"; });
  PopupUtil::FindPopup<PopupChatting>()->Hide();

  app.TapButtonOf("OnBtnAllUsers");
  app.Wait("everybody", [&] { return CountRows<PopupUserItem>() == 2; });
  app.RunFor(0.6);
  Ref<PopupUserItem> row;
  Stage::current->ForEach<PopupUserItem>([&](auto& one) {
    if (one.object.FindDescendant("nicknameText")->template Get<Label>()->text == PlayerText("Lan").Escaped())
      row = one;
  });
  app.finger.Tap(row->object);
  app.TapButtonOf("OnBtnReportPlayer");
  app.Tap("FarmGold");
  app.Wait("the report", [&] {
    return portal.server.database.Query("SELECT 1 FROM reports WHERE target = ? AND reason = 1", lan).executeStep();
  });
}

TEST_F(MeetingTest, InvitationsLeadToATable) {
  EnterChannelOfFriends();
  MakeRoom();
  EXPECT_EQ(Invite(), 0);
  app.TapButtonOf("OnBtnCancle");
  EXPECT_EQ(Invite(), 0);
  app.Wait("another one", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
  PopupManager::Instance()->HideHighestOne();  // the back key
  EXPECT_FALSE(portal.server.rooms->Of(minh));
  app.TapButtonOf("OnBtnOpen");
  for (bool takes : {false, true}) {
    app.TapButtonOf("OnBtnInvite");
    app.Wait("his wish", [&] { return portal.server.accounts.Find(minh)->allowsInvitations == takes; });
    EXPECT_EQ(Invite(), takes ? 0 : 1);
  }
  portal.Fail({.kind = "drop", .name = "JoinRoomRes", .variant = "before"});
  app.TapButtonOf("OnBtnOK");
  app.Wait("her table", [&] { return app.IsAtTable(); });
  EXPECT_EQ(portal.server.rooms->Of(minh).room, portal.server.rooms->Of(lan).room);

  lanApp.user->Send(Common::ExitRoomToS());
  app.Wait("her empty seat", [&] { return !portal.server.rooms->Of(lan); });
  std::string room;
  auto listening = lanApp.user->AddListener<Common::PlayerInviteToC>([&](auto&, auto invitation) {
    lanApp.user->JoinRoom(invitation.room_id(), Payload().Add([&] {
      Common::JoinRoomInfo info;
      info.set_password(invitation.password());
      return info;
    }()));
  });
  app.Tap("inviteButton");
  app.TapButtonOf("OnBtnItem");
  app.TapButtonOf("OnBtnInvite");
  EXPECT_EQ(app.ReadAndCloseMessage(), Format(Translate("@popup_Message_InviteSuccess"), PlayerText("Lan")));
  app.Wait("Lan", [&] { return bool(portal.server.rooms->Of(lan)); });
}

}  // namespace
}  // namespace plazio
