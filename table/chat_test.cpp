// Tests of the chat popup of a channel, the chat at a table, and the popup that invites players.
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/testing.h"
#include "table/chat_log.h"
#include "table/input_manager.h"
#include "table/popup_chatting.h"
#include "table/popup_room_invite.h"

namespace plazio {
namespace {

// After this time, popups have opened and buttons have changed. Tests also wait this long at their end, because
// the preview shows their last frame.
constexpr Seconds animationTime = 0.3s;

void SetUpScene(SceneTest& test) {
  test.Show(R"(<Sprite picture="painting"> <EscapeSignalSender/> <LocalizingStringManager/> </Sprite>)");
  Common::UserInfo me;
  me.set_nickname("Minh Châu");
  MyInfo::Instance().SetUserInfo(me);
}

PopupChatting& OpenChannelChat(SceneTest& test) {
  SetUpScene(test);
  auto& popup = *PopupUtil::ShowPopup<PopupChatting>();
  popup.SetPopupInfo(
      {{"Thu Hà", "Có ai vào phòng 10,000 không?"},
       {"Nguyễn Phượng", "[ff0000]Phòng 127 còn hai chỗ, vào nhanh nhé!"},
       {"Minh Châu", "Mình vào ngay đây."},
       {"Hoàng Nam",
        "Ván vừa rồi có ai thấy tứ quý không? Ba đôi thông cũng phải chịu thua, mà lại còn bị chặt nữa chứ!"},
       {"RESULT#1204", "Tài 4 5 6"}},  // a result of the dice game, not a player's message
      "Kênh Nghiệp dư");
  test.stage.RunFor(animationTime);
  return popup;
}

TEST_SCENE(TheChannelChatNamesTheRequiredLevel) {
  const Object& popup = OpenChannelChat(*this).object;
  EXPECT_EQ(popup.FindDescendant("hint")->Get<Label>()->text, "Trên cấp 10 mới nhắn được ở đây");
}

TEST_SCENE(OnlyATypedTextCanBeSent) {
  const Object& popup = OpenChannelChat(*this).object;
  auto* send = popup.FindDescendant("sendButton")->Get<GameButton>();
  EXPECT_EQ(send->GetState(), GameButton::State::Disable);
  Step("type", [&] {
    popup.GetInTree<TextInput>()->Focus();
    TextInput::FocusedField()->InsertTypedText("Để mình giữ chỗ cho");
  });
  EXPECT_EQ(send->GetState(), GameButton::State::Normal);
  stage.RunFor(animationTime);
}

TEST_SCENE(TheChannelChatFollowsTheNewestLine) {
  PopupChatting& popup = OpenChannelChat(*this);
  auto& scroll = *popup.object.GetInTree<Scroll>();
  constexpr int moreLinesThanFit = 12;
  // AddResultTaiXiu also adds players' messages.
  for (int i = 0; i < moreLinesThanFit; ++i) popup.AddResultTaiXiu("Gia Huy", "Chào cả nhà!");
  EXPECT_GT(scroll.MeasureMaxPosition(), 0);
  EXPECT_EQ(scroll.Position(), scroll.MeasureMaxPosition()) << "the newest line is not visible";
  scroll.SetPosition(0);
  popup.AddResultTaiXiu("Gia Huy", "Có ai không?");
  EXPECT_EQ(scroll.Position(), 0) << "the list scrolled while the player read older lines";
  stage.RunFor(animationTime);
}

TEST_SCENE(TheTableChatOpensAtTheNewestLine) {
  SetUpScene(*this);
  Object& talk =
      Show(R"(<InputManager gameStartBtn="start"> <TalkButtons/> <ButtonPrimary name="start"/> </InputManager>)");
  auto& input = *talk.Get<InputManager>();
  constexpr int moreLinesThanFit = 12;
  for (int i = 0; i < moreLinesThanFit; ++i) {
    input.ShowChatMessage("[Thu Hà] [ff0000]Ván này hay quá!", /*isOwnMessage=*/false);
  }
  input.ShowChatMessage("[Minh Châu] Chơi tiếp nhé, mình và Hoàng Nam còn ở đây đến tối. Ai thắng thì mời trà!",
                        /*isOwnMessage=*/true);
  Step("the messages and the input", [&] { finger.Tap(*talk.FindDescendant("chat")); });
  auto& scroll = *talk.GetInTree<Scroll>();
  EXPECT_GT(scroll.MeasureMaxPosition(), 0);
  EXPECT_EQ(scroll.Position(), scroll.MeasureMaxPosition()) << "the newest line is not visible";
  stage.RunFor(animationTime);
}

PopupRoomInvite& OpenInviteList(SceneTest& test) {
  SetUpScene(test);
  std::vector<Common::ChannelUserInfo> users;
  for (int64_t gold : {5'000, 90'000, 20'000, 3'120'000, 412'500, 96'000}) {
    auto& user = users.emplace_back();
    user.set_nickname("Nguyễn Phượng");
    user.set_sex(gold < 50'000 ? 1 : 2);  // some men and some women
    user.set_game_money(gold);
  }
  auto& popup = *PopupUtil::ShowPopup<PopupRoomInvite>();
  popup.SetData(users);
  test.stage.RunFor(animationTime);
  return popup;
}

TEST_SCENE(TheInviteListStartsWithTheRichestPlayer) {
  auto* list = OpenInviteList(*this).object.GetInTree<InfiniteListPopulator>();
  EXPECT_EQ(list->GetData<Common::ChannelUserInfo>(0).game_money(), 3'120'000);
}

TEST_SCENE(OnlyASelectedPlayerCanBeInvited) {
  PopupRoomInvite& popup = OpenInviteList(*this);
  auto* invite = popup.object.FindDescendant("btnInvite")->Get<PopupButton>();
  Object* secondRow = nullptr;
  popup.object.ForEachInTree<PopupRoomInvite_Player>([&](auto& item) {
    if (item.itemDataIndex == 1) secondRow = &item.object;
  });
  EXPECT_EQ(invite->GetState(), PopupButton::State::Disable);
  finger.Tap(*secondRow);
  finger.TapImmediately(*secondRow);
  EXPECT_EQ(invite->GetState(), PopupButton::State::Normal) << "a double tap did not select the player";
  stage.RunFor(0.4s);  // the next tap no longer belongs to the double tap, so it deselects the player
  finger.Tap(*secondRow);
  EXPECT_EQ(invite->GetState(), PopupButton::State::Disable);
  popup.OnBtnItem(/*row=*/1);  // selects a player, for the preview
  stage.RunFor(animationTime);
}

TEST_SCENE(TheEmptyInviteListNamesTheRequiredLevel) {
  SetUpScene(*this);
  Show(R"(<GameModeManager currentGameType="Xito"/>)");
  auto& popup = *PopupUtil::ShowPopup<PopupRoomInvite>();
  Common::ChannelUserInfo newcomer;
  newcomer.set_level(2.9f);  // just below the required level 3
  popup.SetData({newcomer});
  stage.RunFor(animationTime);
  Label& hint = *popup.object.FindDescendant("hint")->Get<Label>();
  EXPECT_NE(hint.text.find("cấp 3"), std::string::npos) << hint.text;
  EXPECT_TRUE(TextFits(hint));
}

}  // namespace
}  // namespace plazio
