// Every way from every table: where the player gets to, and what they read there.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "lobby/lobby_scene.h"
#include "portal/table.h"

namespace plazio {
namespace {

struct TableExitTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {
  TableExitTest() { SignInAsNewPlayer(GetParam()); }
  ~TableExitTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  void TakeSeat() {
    portal.SetGold(PlayerSession().account, 1'000'000);
    app->RunUntil("a seat", [&] {
      if (app->IsAtTable()) return PlayerSeat() && (*PlayerSeat()).hasTableOpen;
      app->RunFor(1);
      if (!app->IsInLobby() || AppDriver::IsBusy()) return false;
      if (auto* form = PopupUtil::FindPopup<PopupCreateRoom>()) {
        app->finger.Tap(*form->object.FindDescendant("btnOK"));
      } else if (LobbySceneManager::GetState() != eLobbyState::InChannel) {
        app->EnterChannel();
      } else if (app->IsShown("createRoom")) {
        app->finger.Tap(UIDriver::Find("createRoom"));
      }
      return false;
    });
    app->RunFor(1);
    PopupManager::Instance()->HideHighestOne();  // a help that opens by itself
    app->RunFor(1);
  }
  void StartHandOrPlayTurn() {
    app->autoPlayer.StartHandOrPlayTurn();
    app->RunFor(0.3);
  }
  void PlayUntil(const char* what, const std::function<bool()>& holds) {
    app->RunUntil(
        what,
        [&] {
          if (!holds()) StartHandOrPlayTurn();
          return holds();
        },
        600);
  }
  void PauseUntil(const std::function<bool()>& holds) {  // as a phone does while the player uses another app
    Stage::current->SetPaused(true);
    Stage::current->Step(0s);
    for (int seconds = 0; seconds == 0 || !holds(); ++seconds) {
      ASSERT_LT(seconds, 2000);
      portal.SkipTime(1);
      RunPortal();
    }
    Stage::current->SetPaused(false);
  }
  std::string ReadLobbyMessage() {  // what the player is told in the lobby
    app->RunUntil(
        "the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; }, 600);
    app->RunFor(3);
    const std::string text = AppDriver::TopMessageText();
    if (!text.empty()) app->Tap("btnOK");
    app->RunFor(1);
    EXPECT_EQ(AppDriver::TopMessage(), nullptr) << "the player is told twice";
    return text;
  }
};

TEST_P(TableExitTest, EachLeadsToTheLobbyAndIsExplained) {
  const struct {
    const char* name;
    bool isInHand;
    std::function<void()> happens;
    const char* told;
  } ways[] = {
      {"he leaves", false, [&] { app->Tap("leave"); }, ""},
      {"he leaves after the hand", true, [&] { app->Tap("leave"); }, ""},
      {"he is put out", true, [&] { portal.server.rooms->Kick(PlayerSeat()); }, "@PopupMessage_AIOKickOutRoom"},
      {"he is put out while his app sleeps", false,
       [&] { PauseUntil([&] { return portal.server.rooms->Kick(PlayerSeat()), true; }); },
       "@PopupMessage_AIOKickOutRoom"},
      {"he is away", true, [&] { (*PlayerSeat()).isAfk = true; }, "@PopupMessage_afk_30s"},
      {"he is away for long, and his app sleeps", false, [&] { PauseUntil([&] { return !PlayerSeat(); }); },
       "@PopupMessage_afk_30s"},
      {"the room is closed", true, [&] { portal.server.rooms->RemoveAllHumans(*PlayerSeat().room); }, ""},
      {"his seat is lost with the line", false,
       [&] {
         portal.Disconnect(PlayerSession().account);
         portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
       },
       "@PopupKickout_InGame"},
      {"his hand ends without his line, and he has neither won nor lost", true,
       [&] {
         portal.Disconnect(PlayerSession().account);
         PauseUntil([&] { return PlayerSession().goldWonWhileDisconnected = 0, !PlayerSeat(); });
       },
       "@PopupKickout_InGame"},
      {"he has no gold left", true,
       [&] { portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat, Rooms::NoMoney); },
       GetParam() == GameType::Kimbo ? "" : "@PopupMessage_OutOfGold"},  // there the channel itself says so
  };
  for (const auto& [name, isInHand, happens, told] : ways) {
    SCOPED_TRACE(name);
    TakeSeat();
    if (isInHand) PlayUntil("a hand", [&] { return IsInHand(); });
    if (!isInHand) PlayUntil("no hand", [&] { return !IsInHand(); });
    happens();
    PlayUntil("the end", [&] { return !PlayerSeat(); });
    EXPECT_EQ(ReadLobbyMessage(), *told ? Translate(told) : "");
  }
}

TEST_P(TableExitTest, ALoginOnAnotherDeviceEndsTheGame) {
  TakeSeat();
  Common::LoginResult why;
  why.set_ret_code(Common::LoginResult::RET_DUPLICATED);
  why.set_reason("Pixel");
  Base::ForceLogoutNoti notice;
  *notice.add_payload() = ToPayloadEntry(Packet(why));
  portal.Push(PlayerSession().account, notice);
  app->RunUntil("a word why", [] { return AppDriver::TopMessage(); });
  EXPECT_EQ(AppDriver::TopMessageText(), Format(Translate("@PopupDuplicate_ShowOnKickedDV"), PlayerText("Pixel")));
  app->RunFor(1);
  app->Tap("btnOK");
  app->RunUntil("the sign-in", [&] { return app->IsInScene(AppBuild::LoginScene()); });
}

TEST_P(TableExitTest, AnIdlePlayerLosesTheSeatAndReadsWhy) {
  TakeSeat();
  PlayUntil("a hand", [&] { return IsInHand(); });
  app->RunUntil(
      "the end", [&] { return !PlayerSeat(); }, 600);
  EXPECT_EQ(ReadLobbyMessage(), Translate("@PopupMessage_afk_30s"));
}

TEST_P(TableExitTest, APlayerWhoStopsWaitingStillReturnsToTheHand) {
  const char* table = GetParam() == GameType::Kimbo ? "RummyGetRoomStateRes" : "RoomInfoReply";
  TakeSeat();
  for (bool isNewStart : {false, true}) {
    SCOPED_TRACE(isNewStart);
    PlayUntil("a hand", [&] { return IsInHand(); });
    portal.InjectFault({.kind = "late", .name = table, .seconds = 30});
    isNewStart ? RestartApp(GetParam()) : LoseConnection();
    app->Tap("cancelButton");
    app->RunUntil("the table, or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsBackAtTable() || app->IsInLobby()); });
    app->RunFor(3);
    ASSERT_TRUE(IsBackAtTable());
    EXPECT_FALSE((*PlayerSeat()).leavesAfterHand);
  }
}

TEST_P(TableExitTest, UsingAnotherAppDoesNotCostTheSeat) {  // for example, to tell friends the number of the room
  TakeSeat();
  const std::string room = PlayerSeat().room->Id();
  for (bool isInHand : {false, true}) {
    SCOPED_TRACE(isInHand ? "over the end of a hand" : "between two hands");
    PlayUntil("the moment", [&] { return IsInHand() == isInHand; });
    PauseUntil([&, left = 20]() mutable { return isInHand ? !IsInHand() : !--left; });
    app->RunUntil("the table, or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsBackAtTable() || app->IsInLobby()); });
    ASSERT_TRUE(PlayerSeat());
    EXPECT_EQ(PlayerSeat().room->Id(), room);
  }
}

INSTANTIATE_TEST_SUITE_P(Of, TableExitTest, AllTableGames(), NameOfGame);

}  // namespace
}  // namespace plazio
