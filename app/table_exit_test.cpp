// A player can leave or lose the seat at a table for many reasons. In every game, they reach the lobby and read the
// reason there.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "portal/table.h"

namespace plazio {
namespace {

// Begins in the lobby.
struct TableExitTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {
  TableExitTest() { SignInAsNewPlayer(GetParam()); }
  ~TableExitTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  // Leads the player to a table from any scene after the sign-in. Also gives the player enough gold for the seat, and
  // closes the help.
  void ReachTable() {
    GiveGoldForSeat();
    auto continueToTable = [&] {
      if (app->IsAtTable()) return;  // the table is still opening
      app->RunFor(1s);               // the last step takes effect
      if (app->IsInLobby() && !AppDriver::IsBusy()) StepTowardsTable();
    };
    app->RepeatUntil(
        "the table", [&] { return IsConnectedAtTable(); }, continueToTable);
    app->AllowTimeForAnimations();
    PopupManager::Instance()->HideHighestOne();  // the help opens by itself at a player's first table
    app->AllowTimeForAnimations();
  }
  // Expects that the player reaches the lobby, where a single alert shows the text with this key. If the key is empty,
  // expects no alert. Closes the alert.
  void ExpectExitReason(const std::string& textKey) {
    app->RunUntil(
        "the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; }, 600s);
    app->AllowTimeForLateEffects();
    EXPECT_EQ(AppDriver::TopAlertText(), textKey.empty() ? "" : Translate(textKey));
    if (AppDriver::TopAlert()) app->Tap("btnOK");
    app->AllowTimeForAnimations();
    EXPECT_EQ(AppDriver::TopAlert(), nullptr) << "there is a second alert";
  }
};

TEST_P(TableExitTest, EachExitLeadsToTheLobbyWithItsAlert) {
  enum Phase { BetweenHands, InHand };
  const struct {
    const char* name;
    Phase phase;
    std::function<void()> causeExit;
    const char* reasonKey;  // key of the alert's text, or an empty string if no alert opens
  } exits[] = {
      {"the player leaves", BetweenHands, [&] { app->Tap("leave"); }, ""},
      {"the player leaves after the hand", InHand, [&] { app->Tap("leave"); }, ""},
      {"the room's owner kicks the player", InHand, [&] { portal.server.rooms->Kick(PlayerSeat()); },
       "@PopupMessage_AIOKickOutRoom"},
      {"the room's owner kicks the player while the app is paused", BetweenHands,
       [&] {  // If the next hand has begun in the meantime, the player keeps the seat until that hand ends.
         PauseAppUntil([&] { return !PlayerSeat() || PlayerSeat()->isKicked; },
                       [&] { portal.server.rooms->Kick(PlayerSeat()); });
       },
       "@PopupMessage_AIOKickOutRoom"},
      {"the player is AFK", InHand, [&] { PlayerSeat()->isAfk = true; }, "@PopupMessage_afk_30s"},
      {"the app is paused for too long", BetweenHands, [&] { PauseAppUntil([&] { return !PlayerSeat(); }); },
       "@PopupMessage_afk_30s"},
      {"the server closes the room", InHand, [&] { portal.server.rooms->RemoveAllHumans(*PlayerSeat().room); }, ""},
      {"the player loses the seat while disconnected between two hands", BetweenHands,
       [&] {
         portal.Disconnect(PlayerSession().account);
         portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
       },
       "@PopupKickout_InGame"},
      {"the hand ends while the player is disconnected, and they have neither won nor lost gold", InHand,
       [&] {
         portal.Disconnect(PlayerSession().account);
         // The portal sets this value when the hand ends, so PauseAppUntil resets it every second.
         auto setGoldChangeToZero = [&] { PlayerSession().unseenHandGoldChange = 0; };
         PauseAppUntil([&] { return !PlayerSeat(); }, setGoldChangeToZero);
       },
       "@PopupKickout_InGame"},
      {"the player has no gold left", InHand,
       [&] { portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat, Rooms::NoMoney); },
       // Rummy players return to the channel, which shows an alert only if they really have too little gold.
       GetParam() == GameType::Kimbo ? "" : "@PopupMessage_OutOfGold"},
  };
  for (const auto& [name, phase, causeExit, reasonKey] : exits) {
    SCOPED_TRACE(name);
    ReachTable();
    const bool isInHand = phase == InHand;
    PlayUntil(isInHand ? "a hand" : "the end of the hand", [&] { return IsPlayerInHand() == isInHand; });
    causeExit();
    PlayUntil("the loss of the seat", [&] { return !PlayerSeat(); });
    ExpectExitReason(reasonKey);
  }
}

TEST_P(TableExitTest, ASignInOnAnotherDeviceEndsTheGame) {
  ReachTable();
  ForceLogoutAndExpectLoginScene();
}

TEST_P(TableExitTest, AnIdlePlayerLosesTheSeatAndIsToldWhy) {
  ReachTable();
  PlayUntil("a hand", [&] { return IsPlayerInHand(); });
  app->RunUntil(
      "the loss of the seat", [&] { return !PlayerSeat(); }, 600s);
  ExpectExitReason("@PopupMessage_afk_30s");
}

TEST_P(TableExitTest, APlayerWhoStopsWaitingStillReturnsToTheHand) {
  const char* tableStateReply = GetParam() == GameType::Kimbo ? "RummyGetRoomStateRes" : "RoomInfoReply";
  ReachTable();
  for (Interruption interruption : {Interruption::LostConnection, Interruption::Restart}) {
    SCOPED_TRACE(interruption == Interruption::Restart ? "after a restart" : "after a lost connection");
    PlayUntil("a hand", [&] { return IsPlayerInHand(); });
    portal.DelayNextMessage(tableStateReply, 30s);
    Interrupt(interruption);
    app->Tap("cancelButton");
    app->RunUntil("the table or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsConnectedAtTable() || app->IsInLobby()); });
    app->AllowTimeForLateEffects();
    ASSERT_TRUE(IsConnectedAtTable());
    EXPECT_FALSE(PlayerSeat()->leavesAfterHand) << "cancelling the wait made the player leave after the hand";
  }
}

// Players use other apps during a game, for example to tell friends the number of the room.
TEST_P(TableExitTest, UsingAnotherAppDoesNotCostTheSeat) {
  ReachTable();
  const std::string roomId = PlayerSeat().room->Id();
  for (bool isInHand : {false, true}) {
    SCOPED_TRACE(isInHand ? "until after the end of a hand" : "for 20 s between two hands");
    PlayUntil(isInHand ? "a hand" : "the end of the hand", [&] { return IsPlayerInHand() == isInHand; });
    int pausedSeconds = 0;
    auto isPauseOver = [&] { return isInHand ? !IsPlayerInHand() : pausedSeconds == 20; };
    PauseAppUntil(isPauseOver, [&] { ++pausedSeconds; });
    app->RunUntil("the table or the lobby",
                  [&] { return !AppDriver::IsBusy() && (IsConnectedAtTable() || app->IsInLobby()); });
    ASSERT_TRUE(PlayerSeat());
    EXPECT_EQ(PlayerSeat().room->Id(), roomId);
  }
}

INSTANTIATE_TEST_SUITE_P(Of, TableExitTest, AllTableGames(), NameOfGame);

}  // namespace
}  // namespace plazio
