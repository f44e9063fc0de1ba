#include "table/table_ui_manager.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ATapShowsTheRoomsPassword) {
  Show("<LocalizingStringManager/>");
  auto& top = *Show("<TableUIManager> <TableTop/> </TableUIManager>").Get<TableUIManager>();
  const std::string& shown = stage.Find("roomName").Get<Label>()->text;
  constexpr int roomNumber = 128, stake = 500;
  top.SetRoomInfo(ChannelType::Free, roomNumber, /*password=*/"", stake);
  const std::string roomName = shown;
  finger.Tap(stage.Find("roomNameCollider"));
  EXPECT_EQ(shown, roomName) << "a tap changed the name of a room without a password";
  top.SetRoomInfo(ChannelType::Free, roomNumber, /*password=*/"a[é]", stake);
  finger.Tap(stage.Find("roomNameCollider"));
  stage.RunFor(0.12s);  // the characters appear one after the other
  EXPECT_EQ(shown, PlayerText("a[").EscapedForMarkup());
  stage.RunFor(0.2s);
  EXPECT_EQ(shown, PlayerText("a[é]").EscapedForMarkup());
  stage.RunFor(3s);
  EXPECT_EQ(shown, roomName);
  finger.Tap(stage.Find("roomNameCollider"));
  finger.Tap(stage.Find("roomNameCollider"));
  stage.RunFor(0.2s);
  EXPECT_EQ(shown, roomName) << "a second tap did not hide the password";
}

}  // namespace
}  // namespace plazio
