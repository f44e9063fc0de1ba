// For tests: a player, a seat with all its parts, and a table's scene without a server.
#pragma once
#include "core/my_info.h"
#include "core/testing.h"
#include "table/player_ui.h"
#include "table/procedure_manager.h"
#include "table/table_exit.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"

namespace plazio {

// Returns a player who waits for the next hand.
inline PlayerUI::Data MakeTestPlayer(int seat) {
  PlayerUI::Data player;
  player.seatIndex = seat;
  player.nickname = "Thu Hà";
  player.state = PlayerState::WAITER;
  return player;
}

inline void AddTestSeatTemplate(Templates& templates) {
  templates.Add("TestSeat", R"(
    <PlayerUI>
      <cardSpaceList/>
      <Object name="group">
        <UIRoundTexture.ProfilePhotoComponent.RoomAvatar.Button name="avatar" size="88 88"/>
        <Sprite name="timerGauge" picture="turn-arc" fill="Round"/>
        <Sprite name="bossMark" picture="badge-first"/> <Sprite name="hostMark" picture="badge-host"/>
        <Sprite name="exitReserve" picture="i-clock"/> <Sprite name="waiting" picture="badge-pass"/>
        <Sprite name="disconnect" picture="i-clock"/>
        <Label name="nickname" at="0 -60"/> <Label name="gold" at="0 -80"/>
      </Object>
    </PlayerUI>)");
}

// Fills in the player info of any game's messages. The user id is the seat index. Even seats are men, odd seats are
// women.
template <class Player> void FillPlayerInfo(Player& player, int seat, const std::string& nickname, int64_t gold) {
  player.set_seat_index(seat);
  player.set_user_id(std::to_string(seat));
  player.set_nickname(nickname);
  player.set_player_type(1);  // PlayerState::PLAYER
  player.set_game_money(gold);
  player.set_sex(1 + seat % 2);
  player.set_level(12.4f);  // level 12, and 40% of the progress to the next one
}

// Turns the pages of the open help and checks that each text fits.
inline void CheckHelpPages(SceneTest& test, Object& help) {
  test.stage.RunFor(0.4s);  // otherwise, the next tap could count as a double tap
  help.ForEachInTree<Label>([](Label& label) { EXPECT_TRUE(TextFits(label)) << label.text; });
  const size_t count = help.FindDescendant("content")->Children().size();
  for (size_t page = 1; page <= count; ++page) {
    EXPECT_EQ(help.FindDescendant("number")->Get<Label>()->text, std::to_string(page) + "/" + std::to_string(count));
    test.SaveScreenshotIfRequested("help-" + std::to_string(page) +
                                   (LocalizingStringManager::IsEnglish() ? "-en" : "-vi"));
    test.finger.Tap(*help.FindDescendant("moveNext"));
    test.stage.RunFor(1s);  // the next page moves in
  }
}

// A table scene without a server. Tests pass messages directly to the procedures. The local player has the user id
// 2, so FillPlayerInfo puts them on seat 2.
template <class TableOfGame> struct TableSceneTest : SceneTest {
  explicit TableSceneTest(const char* scene) {
    Common::UserInfo me;
    me.set_user_id("2");
    MyInfo::Instance().SetUserInfo(me);
    Show("<LocalizingStringManager/>");
    stage.LoadScene(scene);
    stage.RunFor(0.1s);
    Indicator::Instance()->RemoveAllWaits();  // otherwise the busy overlay would wait for the server's room info
  }

  TableOfGame& Table() { return *ProcedureManager::Instance<TableOfGame>(); }
  auto& Seat(int serverIndex) { return *Table().Players().GetPlayerUI(serverIndex); }
  bool IsVisible(const char* object) { return stage.SceneRoot().FindDescendant(object)->IsActive(); }
  void QueueAndAdvance(Routine procedure, Seconds time) {
    Table().AddProc(std::move(procedure));
    stage.RunFor(time);
  }
  // Shows this room without the local player and expects that the client leaves the table. `room` must have players on
  // the seats 0 to 2.
  template <class RoomInfo> void ExpectLeaveIfNotSeated(RoomInfo room) {
    room.mutable_room_player_infos(2)->set_user_id("77");  // somebody else has the local player's seat
    int leaveCount = 0;
    TableExitHooks::openSceneAfterTable = [&](ExitDestination) { ++leaveCount; };
    QueueAndAdvance(Table().Proc_SetRoomInfo(room), 0.1s);
    EXPECT_EQ(leaveCount, 1) << "the client stayed at a table without a seat";
  }
  // Returns the names of the messages that the client tried to send since the last call. Without a server, they are
  // only logged.
  std::string TakeSentMessageNames() { return std::exchange(sentMessageNames_, ""); }
  // Returns whether the client reported the local player AFK since the last call.
  bool TakeAfkReport() { return std::exchange(hasNewAfkReport_, false); }

 private:
  std::string sentMessageNames_;
  bool hasNewAfkReport_ = false;
  ScopedSubscription logSubscription_ = Logger::OnLog().Add([this](const LogMessage& line) {
    // RoomNetworkManager logs these texts.
    constexpr std::string_view afkText = "CheckInputTime";
    constexpr std::string_view beforeMessageName = "===Not Receive RoomInfo! Ignore Message : ";
    hasNewAfkReport_ |= line.text == afkText;
    if (line.text.starts_with(beforeMessageName))
      sentMessageNames_ += (sentMessageNames_.empty() ? "" : " ") + line.text.substr(beforeMessageName.size());
  });
};

}  // namespace plazio
