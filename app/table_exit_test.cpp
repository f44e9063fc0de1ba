// A player can leave or lose the seat at a table for many reasons. In every game, they reach the lobby and read the
// reason there.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "lobby/lobby_scene.h"
#include "portal/table.h"

namespace plazio {
namespace {

struct TableExitTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {
  TableExitTest() { SignInAsNewPlayer(GetParam()); }
  ~TableExitTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  // From any scene after the sign-in. Also gives the player enough gold for the seat, and closes the help.
  void TakeSeat() {
    portal.SetGoldSilently(PlayerSession().account, 1'000'000);
    app->RunUntil("a seat", [&] {
      if (app->IsAtTable()) return PlayerSeat() && PlayerSeat()->hasTableOpen;
      app->RunFor(1s);
      if (!app->IsInLobby() || AppDriver::IsBusy()) return false;
      if (auto* form = PopupUtil::FindPopup<PopupCreateRoom>()) {
        app->finger.Tap(*form->object.FindDescendant("btnOK"));
      } else if (LobbySceneManager::GetState() != eLobbyState::InChannel) {
        app->EnterFirstChannel();
      } else if (app->IsShown("createRoom")) {
        app->finger.Tap(UIDriver::Find("createRoom"));
      }
      return false;
    });
    app->WaitForAnimations();
    PopupManager::Instance()->HideHighestOne();  // the help opens by itself at a player's first table
    app->WaitForAnimations();
  }
  // Plays automatically. Throws if the condition does not hold within ten minutes of game time.
  void PlayUntil(const char* event, const std::function<bool()>& condition) {
    app->RunUntil(
        event,
        [&] {
          if (!condition()) ContinueGame();
          return condition();
        },
        600s);
  }
  // Pauses the app for at least a second, as a phone does while the player uses another app. Meanwhile, calls
  // `condition` once for each second of the portal's clock.
  void PauseUntil(const std::function<bool()>& condition) {
    Stage::current->SetAppInBackground(true);
    Stage::current->Step(0s);
    int seconds = 0;
    do {
      ASSERT_LT(seconds, 2000) << "the condition never holds";
      portal.SkipTime(1s);
      RunPortalForOneFrame();
      ++seconds;
    } while (!condition());
    Stage::current->SetAppInBackground(false);
  }
  // Waits for the lobby and closes the alert there. Returns its text, or an empty string if no alert is open.
  std::string ReadExitReason() {
    app->RunUntil(
        "the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; }, 600s);
    app->WaitForLateEffects();
    const std::string text = AppDriver::TopAlertText();
    if (!text.empty()) app->Tap("btnOK");
    app->WaitForAnimations();
    EXPECT_EQ(AppDriver::TopAlert(), nullptr) << "there is a second alert";
    return text;
  }
};

TEST_P(TableExitTest, ThePlayerReachesTheLobbyAndIsToldWhy) {
  const struct {
    const char* name;
    bool isInHand;
    std::function<void()> causeExit;
    const char* reasonKey;  // key of the alert's text, or an empty string if no alert opens
  } exits[] = {
      {"the player leaves", false, [&] { app->Tap("leave"); }, ""},
      {"the player leaves after the hand", true, [&] { app->Tap("leave"); }, ""},
      {"the room's owner kicks the player", true, [&] { portal.server.rooms->Kick(PlayerSeat()); },
       "@PopupMessage_AIOKickOutRoom"},
      {"the room's owner kicks the player while the app is paused", false,
       [&] {
         PauseUntil([&] {
           portal.server.rooms->Kick(PlayerSeat());
           return true;
         });
       },
       "@PopupMessage_AIOKickOutRoom"},
      {"the player is AFK", true, [&] { PlayerSeat()->isAfk = true; }, "@PopupMessage_afk_30s"},
      {"the app is paused for too long", false, [&] { PauseUntil([&] { return !PlayerSeat(); }); },
       "@PopupMessage_afk_30s"},
      {"the server closes the room", true, [&] { portal.server.rooms->RemoveAllHumans(*PlayerSeat().room); }, ""},
      {"the player is disconnected between two hands", false,
       [&] {
         portal.Disconnect(PlayerSession().account);
         portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
       },
       "@PopupKickout_InGame"},
      {"the hand ends while the player is disconnected, and they have neither won nor lost gold", true,
       [&] {
         portal.Disconnect(PlayerSession().account);
         PauseUntil([&] {
           PlayerSession().unseenHandGoldChange = 0;  // as if the player had neither won nor lost gold
           return !PlayerSeat();
         });
       },
       "@PopupKickout_InGame"},
      {"the player has no gold left", true,
       [&] { portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat, Rooms::NoMoney); },
       // In rummy, the screen of the channel gives this reason.
       GetParam() == GameType::Kimbo ? "" : "@PopupMessage_OutOfGold"},
  };
  for (const auto& [name, isInHand, causeExit, reasonKey] : exits) {
    SCOPED_TRACE(name);
    TakeSeat();
    PlayUntil(isInHand ? "a hand" : "the end of the hand", [&, isInHand = isInHand] { return IsInHand() == isInHand; });
    causeExit();
    PlayUntil("the loss of the seat", [&] { return !PlayerSeat(); });
    EXPECT_EQ(ReadExitReason(), *reasonKey ? Translate(reasonKey) : "");
  }
}

TEST_P(TableExitTest, ASignInOnAnotherDeviceEndsTheGame) {
  TakeSeat();
  SignInOnOtherPhone();
}

TEST_P(TableExitTest, AnIdlePlayerLosesTheSeatAndIsToldWhy) {
  TakeSeat();
  PlayUntil("a hand", [&] { return IsInHand(); });
  app->RunUntil(
      "the loss of the seat", [&] { return !PlayerSeat(); }, 600s);
  EXPECT_EQ(ReadExitReason(), Translate("@PopupMessage_afk_30s"));
}

TEST_P(TableExitTest, APlayerWhoStopsWaitingStillReturnsToTheHand) {
  const char* tableStateReply = GetParam() == GameType::Kimbo ? "RummyGetRoomStateRes" : "RoomInfoReply";
  TakeSeat();
  for (Interruption interruption : {Interruption::LostConnection, Interruption::Restart}) {
    SCOPED_TRACE(interruption == Interruption::Restart ? "after a restart" : "after a lost connection");
    PlayUntil("a hand", [&] { return IsInHand(); });
    portal.DelayMessage(tableStateReply, 30s);
    Interrupt(interruption);
    app->Tap("cancelButton");
    app->RunUntil("the table or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsBackAtTable() || app->IsInLobby()); });
    app->WaitForLateEffects();
    ASSERT_TRUE(IsBackAtTable());
    EXPECT_FALSE(PlayerSeat()->leavesAfterHand);
  }
}

TEST_P(TableExitTest, UsingAnotherAppDoesNotCostTheSeat) {  // for example, to tell friends the number of the room
  TakeSeat();
  const std::string roomId = PlayerSeat().room->Id();
  for (bool isInHand : {false, true}) {
    SCOPED_TRACE(isInHand ? "until after the end of a hand" : "for 20 s between two hands");
    PlayUntil(isInHand ? "a hand" : "the end of the hand", [&] { return IsInHand() == isInHand; });
    int seconds = 0;
    PauseUntil([&] {
      ++seconds;
      return isInHand ? !IsInHand() : seconds == 20;
    });
    app->RunUntil("the table or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsBackAtTable() || app->IsInLobby()); });
    ASSERT_TRUE(PlayerSeat());
    EXPECT_EQ(PlayerSeat().room->Id(), roomId);
  }
}

INSTANTIATE_TEST_SUITE_P(Of, TableExitTest, AllTableGames(), NameOfGame);

}  // namespace
}  // namespace plazio
