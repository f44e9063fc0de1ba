#include "table/table_ui_manager.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ATapShowsTheRoomsPassword) {
  Show("<LocalizingStringManager/>");
  auto& top = *Show("<TableUIManager> <TableTop/> </TableUIManager>").Get<TableUIManager>();
  const std::string& shown = stage.Find("roomName").Get<Label>()->text;
  top.SetRoomInfo(ChannelType::Free, 128, "", 500);
  const std::string name = shown;
  finger.Tap(stage.Find("roomNameCollider"));
  EXPECT_EQ(shown, name);
  top.SetRoomInfo(ChannelType::Free, 128, "a[é]", 500);
  finger.Tap(stage.Find("roomNameCollider"));
  stage.Advance(0.12s);
  EXPECT_EQ(shown, PlayerText("a[").EscapedForMarkup());
  stage.Advance(0.2s);
  EXPECT_EQ(shown, PlayerText("a[é]").EscapedForMarkup());
  stage.Advance(3s);
  EXPECT_EQ(shown, name);
  finger.Tap(stage.Find("roomNameCollider"));
  finger.Tap(stage.Find("roomNameCollider"));
  stage.Advance(0.2s);
  EXPECT_EQ(shown, name) << "a second tap did not hide the password";
}

}  // namespace
}  // namespace plazio
