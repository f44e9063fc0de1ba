#include "lobby/channel_users.h"
#include "core/popup_util.h"
#include "lobby/popup_invite_game.h"
#include "lobby/testing.h"
#include "lobby/user_list_popups.h"

namespace plazio {
namespace {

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

// Returns the server's list of these users: from number `begin` to `end` - 1.
Common::ChannelUserListToC MakeUserList(int begin, int end) {
  Common::ChannelUserListToC users;
  for (int i = begin; i < end; ++i) *users.add_user_infos() = MakeUser(i);
  return users;
}

constexpr auto bubbleAnimationTime = 1.8s;  // by then, new bubbles are floating and old ones have disappeared

LobbyChannelUserListUI& UserPanel() { return *Stage::current->SceneRoot().GetInTree<LobbyChannelUserListUI>(); }

int CountBubbles() {
  int count = 0;
  Stage::current->ForEach<LobbyUserBubble>(
      [&](auto& bubble) { count += bubble.GetState() != LobbyUserBubble::State::None; });
  return count;
}

TEST_SCENE(BubblesShowTheOtherUsersOfTheChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnOpen();
  const auto bubblesWithUsers = [&](int userCount) {  // the first user is the local player
    Common::EnterChannelToC channel = MakeEnterChannelReply();
    *channel.mutable_user_infos() = MakeUserList(0, userCount).user_infos();
    UserPanel().SetInfo(channel);
    stage.RunFor(bubbleAnimationTime);
    return CountBubbles();
  };
  EXPECT_EQ(bubblesWithUsers(5), 4) << "the local player has a bubble";
  constexpr int maxBubbles = 6;
  EXPECT_EQ(bubblesWithUsers(8), maxBubbles);
}

TEST_SCENE(UsersWhoLeaveWhileThePanelIsClosedLoseTheirBubbles) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnOpen();
  lobby.Push(MakeUserList(1, 4));
  stage.RunFor(bubbleAnimationTime);
  EXPECT_EQ(CountBubbles(), 3);
  UserPanel().OnBtnClose();
  lobby.Push(Common::ChannelUserListToC());  // all users leave
  lobby.Push(MakeUserList(10, 15));          // five others come
  UserPanel().OnBtnOpen();
  stage.RunFor(bubbleAnimationTime);
  EXPECT_EQ(CountBubbles(), 5) << "not exactly the five new users have bubbles";
}

TEST_SCENE(ATapBesideTheBubblesHitsNothingBehindThePanel) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnOpen();
  lobby.Push(MakeUserList(1, 7));
  stage.RunFor(1.5s);  // all bubbles are visible, and none has floated down to the point below them yet
  const Object& panelBackground = stage.Find("ground");
  const Vec2 pointBelowBubbles = TestFinger::CentreOf(panelBackground) + Vec2{0, -90};
  EXPECT_EQ(input.FindTopmostTouchable(pointBelowBubbles), &panelBackground);
}

TEST_SCENE(TheChatIsClearedInAnotherChannel) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Common::EnterChannelToC channel = MakeEnterChannelReply();
  Common::ChannelChatMessageToC chat;
  chat.set_nickname("Lan");
  chat.set_message("Có ai vào phòng 10,000 không?");
  lobby.Push(chat);
  const std::string& chatPreview = stage.Find("chatPreview").Get<Label>()->text;
  UserPanel().SetInfo(channel);
  EXPECT_NE(chatPreview, Translate("@Ui_Chat")) << "the chat was lost when the player entered the same channel again";
  channel.set_channel_no(channel.channel_no() + 1);
  UserPanel().SetInfo(channel);
  EXPECT_EQ(chatPreview, Translate("@Ui_Chat")) << "another channel shows the old chat";
}

TEST_SCENE(BubblesOfUsersWhoLeaveAreReused) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnOpen();
  auto bubblesAfterList = [&](int begin, int end) {
    lobby.Push(MakeUserList(begin, end));
    stage.RunFor(bubbleAnimationTime);
    return CountBubbles();
  };
  EXPECT_EQ(bubblesAfterList(1, 7), 6);
  // Four users leave. Four others get bubbles only with the next list, because the old bubbles are still shrinking.
  bubblesAfterList(5, 11);
  EXPECT_EQ(bubblesAfterList(5, 11), 6);
}

TEST_SCENE(AUserWhoReturnsForAMomentKeepsNoBubble) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnOpen();
  const Common::ChannelUserListToC oneUser = MakeUserList(1, 2), nobody;
  for (int attempt = 0; attempt < 5; ++attempt) {    // bubbles are chosen at random
    for (auto& list : {oneUser, nobody, oneUser}) {  // the user returns while the old bubble is shrinking
      lobby.Push(list);
      stage.RunFor(0.05s);
    }
    lobby.Push(nobody);
    stage.RunFor(bubbleAnimationTime);
    EXPECT_EQ(CountBubbles(), 0) << "a user who left still has a bubble";
  }
}

constexpr auto timeUntilListRequest = 2.2s;  // the client requests the users for the bubbles every two seconds

TEST_SCENE(TheListOfAllUsersIsRequestedAfterARunningRequest) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  stage.RunFor(timeUntilListRequest);
  lobby.ExpectNextMessage<Common::ChannelUserListToS>();
  UserPanel().OnBtnAllUsers();
  lobby.Push(MakeUserList(1, 2));
  lobby.ExpectNextMessage<Common::ChannelAllUserListToS>();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupUserList>()) << "the popup shows only the users for the bubbles";
  lobby.Push(MakeUserList(1, 2));
  EXPECT_TRUE(PopupUtil::FindPopup<PopupUserList>());
  EXPECT_FALSE(IsBusy());
}

TEST_SCENE(AReconnectEndsTheWaitForTheListOfAllUsers) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnAllUsers();
  lobby.ExpectNextMessage<Common::ChannelAllUserListToS>();
  EXPECT_TRUE(IsBusy());
  UserPanel().SetInfo(MakeEnterChannelReply());  // the reply was lost, and the player is back in the channel
  EXPECT_FALSE(IsBusy());
}

TEST_SCENE(TheListOfAllUsersStaysClosedAfterACancelledWait) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  UserPanel().OnBtnAllUsers();
  lobby.ExpectNextMessage<Common::ChannelAllUserListToS>();
  CancelBusyOverlay(*this);
  lobby.Push(MakeUserList(1, 2));
  EXPECT_FALSE(PopupUtil::FindPopup<PopupUserList>());
  stage.RunFor(timeUntilListRequest);
  lobby.ExpectNextMessage<Common::ChannelUserListToS>();
}

TEST_SCENE(TheListOfAllUsersShowsTheirLocations) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  PopupUtil::ShowPopup<PopupUserList>()->SetPopupInfo(MakeUserList(0, 12));
  stage.RunFor(popupTime);
  EXPECT_NE(stage.Find("locationText").Get<Label>()->text, "");
}

TEST_SCENE(ANewInvitationReplacesThePreviousOne) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  Common::PlayerInviteToC invitation;
  invitation.set_reqeust_nickname("Nguyễn Phượng");
  invitation.set_room_id("TIENLEN:FREE-1#128");
  invitation.set_room_type(winnerRoom);
  invitation.set_seed_money(10'000);
  invitation.set_password("sen");
  lobby.Push(invitation);
  invitation.set_seed_money(20'000);
  lobby.Push(invitation);
  int count = 0;
  stage.ForEach<PopupInviteGame>([&](auto&) { ++count; });
  EXPECT_EQ(count, 1) << "both invitations are open";
  const Object& popup = PopupUtil::FindPopup<PopupInviteGame>()->object;
  EXPECT_EQ(popup.FindDescendant("seedMoney")->Get<Label>()->text, "20,000") << "the first invitation stayed";
  stage.RunFor(0.4s);  // the popup opens; this fails if its template or its text has an error
}

}  // namespace
}  // namespace plazio
