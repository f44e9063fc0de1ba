// Who is in the channel: bubbles that come and go, what they say, whom they invite.
#include "lobby/channel_users.h"
#include "core/popup_util.h"
#include "lobby/popup_invite_game.h"
#include "lobby/testing.h"
#include "lobby/user_list_popups.h"

namespace plazio {
namespace {

Common::ChannelUserInfo User(int number) {
  Common::ChannelUserInfo user;
  user.set_plazio_id(number ? "P" + std::to_string(number) : "a&b");  // 0: the player himself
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
  Stage::current->Each<LobbyUserBubble>(
      [&](auto& bubble) { count += bubble.GetState() != LobbyUserBubble::State::None; });
  return count;
}

TEST_SCENE(ChannelUsers) {
  LobbyOnline lobby(*this);
  lobby.ComeBack({{126, 4, 5000, 3}});
  auto& panel = *stage.Scene().GetBelow<LobbyChannelUserListUI>();
  panel.OnBtnOpen();
  Common::EnterChannelToC channel = MakeChannel({{126, 4, 5000, 3}});
  for (int i = 0; i < 5; ++i) *channel.add_user_infos() = User(i);
  panel.SetInfo(channel);
  stage.Advance(1.8s);
  EXPECT_EQ(CountBubbles(), 4) << "he does not see himself";
  for (int i = 5; i < 8; ++i) *channel.add_user_infos() = User(i);
  panel.SetInfo(channel);
  stage.Advance(1.5s);
  EXPECT_EQ(CountBubbles(), 6);
  panel.OnBtnClose();
  lobby.Push(Common::ChannelUserListToC());
  EXPECT_EQ(CountBubbles(), 0) << "they have left, though nobody sees it";
  Common::ChannelUserListToC others;
  for (int i = 10; i < 15; ++i) *others.add_user_infos() = User(i);
  lobby.Push(others);
  panel.OnBtnOpen();
  stage.Advance(1.5s);
  EXPECT_EQ(CountBubbles(), 5);
  const Object* touched = input.Find(TestFinger::MiddleOf(stage.Find("ground")) + Vec2{0, -90});
  EXPECT_EQ(touched, &stage.Find("ground")) << "a tap beside the bubbles reaches nothing below";
  lobby.Push([] {
    Common::ChannelChatMessageToC said;
    said.set_nickname("[b]Lan");
    said.set_message("Có ai vào phòng 10,000 không?");
    return said;
  }());
  panel.OnBtnOpen();
  stage.Advance(0.4s);
}

TEST_SCENE(ChannelEverybody) {
  LobbyOnline lobby(*this);
  lobby.ComeBack({{126, 4, 5000, 3}});
  Common::ChannelUserListToC users;
  for (int i = 0; i < 12; ++i) *users.add_user_infos() = User(i);
  PopupUtil::ShowPopup<PopupUserList>()->SetPopupInfo(users);
  stage.Advance(0.4s);
}

TEST_SCENE(Invitation) {
  LobbyOnline lobby(*this);
  lobby.ComeBack({{126, 4, 5000, 3}});
  Common::PlayerInviteToC invitation;
  invitation.set_reqeust_nickname("Nguyễn Phượng");
  invitation.set_room_id("TIENLEN:FREE-1#128");
  invitation.set_room_type(2);
  invitation.set_seed_money(10'000);
  invitation.set_password("sen");
  lobby.Push(invitation);
  lobby.Push(invitation);
  int count = 0;
  stage.Each<PopupInviteGame>([&](auto&) { ++count; });
  EXPECT_EQ(count, 1) << "the next one takes its place";
  stage.Advance(0.4s);
}

}  // namespace
}  // namespace plazio
