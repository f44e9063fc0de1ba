#include "lobby/channel_users.h"
#include "core/popup_util.h"
#include "lobby/popup_invite_game.h"
#include "lobby/testing.h"
#include "lobby/user_list_popups.h"

namespace plazio {
namespace {

const TestRoom someRoom{.number = 126, .type = 4, .stake = 5000, .players = 3};

// Returns a player of the channel. Number 0 is the local player.
Common::ChannelUserInfo MakeUser(int number) {
  Common::ChannelUserInfo user;
  user.set_plazio_id(number ? "P" + std::to_string(number) : ScriptedLobbyServer::TestPlayer().plazio_id());
  user.set_nickname(number ? "Nguyễn Phượ" + std::to_string(number) : "Minh Châu");
  user.set_sex(number % 2 + 1);
  user.set_level(static_cast<float>(number * 9));
  user.set_vip_type(number % 4);
  user.set_game_money(number * 842'500);
  user.set_class_type(1);
  user.mutable_location_info()->set_state(Common::LocationInfo::LOCATION_CHANNEL);
  return user;
}

int CountBubbles() {
  int count = 0;
  Stage::current->ForEach<LobbyUserBubble>(
      [&](auto& bubble) { count += bubble.GetState() != LobbyUserBubble::State::None; });
  return count;
}

TEST_SCENE(BubblesShowTheOtherUsersOfTheChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({someRoom});
  auto& panel = *stage.SceneRoot().GetInTree<LobbyChannelUserListUI>();
  panel.OnBtnOpen();
  Common::EnterChannelToC channel = MakeEnterChannelReply({someRoom});
  for (int i = 0; i < 5; ++i) *channel.add_user_infos() = MakeUser(i);  // the local player and four others
  panel.SetInfo(channel);
  stage.Advance(1.8s);
  EXPECT_EQ(CountBubbles(), 4) << "the local player has a bubble";
  for (int i = 5; i < 8; ++i) *channel.add_user_infos() = MakeUser(i);  // three more
  panel.SetInfo(channel);
  stage.Advance(1.5s);
  EXPECT_EQ(CountBubbles(), 6);
  panel.OnBtnClose();
  lobby.Push(Common::ChannelUserListToC());
  EXPECT_EQ(CountBubbles(), 0) << "users who left while the panel was closed still have bubbles";
  Common::ChannelUserListToC newUsers;
  for (int i = 10; i < 15; ++i) *newUsers.add_user_infos() = MakeUser(i);
  lobby.Push(newUsers);
  panel.OnBtnOpen();
  stage.Advance(1.5s);
  EXPECT_EQ(CountBubbles(), 5);
  const Object* touched = input.FindTopmostTouchable(TestFinger::CentreOf(stage.Find("ground")) + Vec2{0, -90});
  EXPECT_EQ(touched, &stage.Find("ground")) << "a tap beside the bubbles goes through the panel";
}

TEST_SCENE(TheChatIsClearedInAnotherChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({someRoom});
  auto& panel = *stage.SceneRoot().GetInTree<LobbyChannelUserListUI>();
  Common::EnterChannelToC channel = MakeEnterChannelReply({someRoom});
  Common::ChannelChatMessageToC chat;
  chat.set_nickname("[b]Lan");
  chat.set_message("Có ai vào phòng 10,000 không?");
  lobby.Push(chat);
  const std::string& chatPreview = stage.Find("chatPreview").Get<Label>()->text;
  panel.SetInfo(channel);
  EXPECT_NE(chatPreview, Translate("@Ui_Chat")) << "the chat was lost when the player entered the same channel again";
  channel.set_channel_no(channel.channel_no() + 1);
  panel.SetInfo(channel);
  EXPECT_EQ(chatPreview, Translate("@Ui_Chat")) << "another channel shows the old chat";
}

TEST_SCENE(BubblesOfUsersWhoLeaveAreReused) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  stage.SceneRoot().GetInTree<LobbyChannelUserListUI>()->OnBtnOpen();
  // The server lists the users from `begin` to `end` - 1. Returns the number of bubbles after the time.
  auto bubblesAfterList = [&](int begin, int end, Seconds time = 1.8s) {
    Common::ChannelUserListToC users;
    for (int i = begin; i < end; ++i) *users.add_user_infos() = MakeUser(i);
    lobby.Push(users);
    stage.Advance(time);
    return CountBubbles();
  };
  EXPECT_EQ(bubblesAfterList(1, 7), 6);
  bubblesAfterList(5, 11);  // four users leave, and four others arrive while the old bubbles are still shrinking
  EXPECT_EQ(bubblesAfterList(5, 11), 6);
  constexpr int user = 20;
  for (int attempt = 0; attempt < 5; ++attempt) {  // bubbles are chosen at random
    bubblesAfterList(user, user + 1, 0.05s);
    bubblesAfterList(user, user, 0.05s);      // the user leaves
    bubblesAfterList(user, user + 1, 0.05s);  // and returns while the bubble is shrinking
    EXPECT_EQ(bubblesAfterList(user, user), 0) << "a user who left still has a bubble";
  }
}

TEST_SCENE(TheListOfAllUsersOpensUnlessThePlayerCancels) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  auto& panel = *stage.SceneRoot().GetInTree<LobbyChannelUserListUI>();
  auto sendUserList = [&] {
    Common::ChannelUserListToC users;
    *users.add_user_infos() = MakeUser(1);
    lobby.Push(users);
  };
  stage.Advance(2.2s);  // the client requests the players for the bubbles every two seconds
  lobby.ExpectMessage<Common::ChannelUserListToS>();
  panel.OnBtnAllUsers();  // while the first request is still running
  sendUserList();
  lobby.ExpectMessage<Common::ChannelAllUserListToS>();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupUserList>());
  sendUserList();
  ASSERT_TRUE(PopupUtil::FindPopup<PopupUserList>());
  EXPECT_FALSE(IsBusy());
  PopupUtil::FindPopup<PopupUserList>()->Hide();

  panel.OnBtnAllUsers();
  lobby.ExpectMessage<Common::ChannelAllUserListToS>();
  // The reply was lost with the connection, and the player is back in the channel.
  panel.SetInfo(MakeEnterChannelReply({}));
  EXPECT_FALSE(IsBusy());
  stage.Advance(0.2s);

  panel.OnBtnAllUsers();
  lobby.ExpectMessage<Common::ChannelAllUserListToS>();
  CancelBusyOverlay(*this);
  sendUserList();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupUserList>()) << "the list opened although the player cancelled";
  stage.Advance(2.2s);
  lobby.ExpectMessage<Common::ChannelUserListToS>();
}

TEST_SCENE(TheListOfAllUsersShowsTheirLocations) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({someRoom});
  Common::ChannelUserListToC users;
  for (int i = 0; i < 12; ++i) *users.add_user_infos() = MakeUser(i);
  PopupUtil::ShowPopup<PopupUserList>()->SetPopupInfo(users);
  stage.Advance(0.4s);
  EXPECT_NE(stage.Find("locationText").Get<Label>()->text, "");
}

TEST_SCENE(ANewInvitationReplacesThePreviousOne) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({someRoom});
  Common::PlayerInviteToC invitation;
  invitation.set_reqeust_nickname("Nguyễn Phượng");
  invitation.set_room_id("TIENLEN:FREE-1#128");
  invitation.set_room_type(2);
  invitation.set_seed_money(10'000);
  invitation.set_password("sen");
  lobby.Push(invitation);
  lobby.Push(invitation);
  int count = 0;
  stage.ForEach<PopupInviteGame>([&](auto&) { ++count; });
  EXPECT_EQ(count, 1) << "the second invitation did not replace the first";
  stage.Advance(0.4s);  // the popup opens; this fails if its template or its text has an error
}

}  // namespace
}  // namespace plazio
