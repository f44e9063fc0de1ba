// A player who has a seat in the portal reaches the table, even if something goes wrong before the table opens. The
// player comes from the lobby, or returns after a restart of the app, while the portal keeps the seat. A player who
// cancels waiting for the table loses the seat.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "core/game_downloads.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

struct TableOpeningTest : testing::Test, OnePlayerWithPortal {
  TableOpeningTest() { SignInAsNewPlayer(GameType::AIO); }
  // The app then downloads the game's content again before it opens a table.
  void MarkContentAsOutdated(GameType game) {
    AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(game, outdatedVersion);
  }
  void ExpectTableWithoutAlert() {  // waits until the player can use the table
    app->RunUntil("the player's table", [&] { return IsConnectedAtTable() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::TopAlert()) << AppDriver::TopAlertText();
  }

  static constexpr int outdatedVersion = 2;  // the portal has a newer version of each game
};

TEST_F(TableOpeningTest, ThePlayerReachesTheTableDespiteALostConnection) {
  // Rummy is the hardest case, because its table does not request the room's state: the server sends it before the
  // table opens.
  app->ChooseGame(GameType::Kimbo);
  MarkContentAsOutdated(GameType::Kimbo);
  portal.DelayNextDownload(0.3s);  // so that the connection is lost before the table opens
  portal.DropConnectionAfterSending("RummyRoomStateNoti");
  portal.RefuseConnections(3s);  // the app can't reconnect immediately
  app->TakeSeatInChosenGame();
  ExpectTableWithoutAlert();
}

TEST_F(TableOpeningTest, ThePlayerReachesTheTableAfterAFailedOrSlowUpdate) {
  app->ChooseGame(GameType::Tienlen);
  for (const bool isMissing : {true, false}) {
    SCOPED_TRACE(isMissing ? "the update is missing" : "the update is slow");
    MarkContentAsOutdated(GameType::Tienlen);
    if (isMissing) {
      portal.FailNextDownload();
    } else {
      portal.DelayNextDownload(15s);
    }
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->RunUntil("the progress of the update",
                  [&] { return app->IsObjectActive("loadingPage") && !AppDriver::IsBusy(); });
    ExpectTableWithoutAlert();
    const bool isUpdated =
        AllinOneAssetBundleManager::GetInstance()->GetCurrentLocalVersion(GameType::Tienlen) != outdatedVersion;
    EXPECT_EQ(isUpdated, !isMissing);
    app->FinishHandAndLeaveTable();
  }
}

TEST_F(TableOpeningTest, ThePlayerGetsNoCardsBeforeTheTableAppears) {
  app->ChooseGame(GameType::Kimbo);
  MarkContentAsOutdated(GameType::Kimbo);
  portal.DelayNextDownload(30s);
  LobbySceneManager::Instance()->ReqEnterChannel("KIMBO:FREE-1");
  bool wasInHand = false;
  app->RunUntil("the table", [&] {
    wasInHand |= IsPlayerInHand();
    return app->IsAtTable();
  });
  EXPECT_FALSE(wasInHand);
  app->RunUntil("the cards", [&] { return IsPlayerInHand(); });
}

// ---- the player cancels waiting for a table --------------------------------------------------------
struct CancelledSeatTest : TableOpeningTest {
  static void RequestSeat() { LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1"); }
  void CancelWaitingAndBlockReconnect(Seconds offlineTime) {  // afterwards, the app can't connect for `offlineTime`
    Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
    app->RunUntil("the button to cancel", [&] { return cancelButton.IsActive(); });
    portal.RefuseConnections(offlineTime);
    app->finger.Tap(cancelButton);
  }
  // Sends a request whose reply comes 20 s late, and cancels it. Expects that the player is in the lobby without a
  // seat.
  void ExpectNoSeatAfterCancelling(const char* delayedReply, void (*sendRequest)(), Seconds offlineTime = 0s) {
    SCOPED_TRACE(delayedReply);
    UsePortalClockForTimeouts();
    portal.DelayNextMessage(delayedReply, 20s);
    sendRequest();
    CancelWaitingAndBlockReconnect(offlineTime);
    app->RunFor(30s);  // until the delayed reply would have arrived
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
    EXPECT_FALSE(AppDriver::IsBusy());
    EXPECT_FALSE(AppDriver::TopAlert()) << AppDriver::TopAlertText();
  }
};

TEST_F(CancelledSeatTest, ThePlayerLosesTheSeat) {
  app->ChooseGame(GameType::Tienlen);
  ExpectNoSeatAfterCancelling("EnterChannelToC", RequestSeat);
  ExpectNoSeatAfterCancelling("AutoJoinRoomRes", RequestSeat);
  // The reconnect fails, and the app signs in again.
  ExpectNoSeatAfterCancelling("AutoJoinRoomRes", RequestSeat, /*offlineTime=*/4s);
  // The player can also cancel the return to the game selection screen.
  ExpectNoSeatAfterCancelling("EnterLobbyRes", [] { LobbySceneManager::Instance()->OnReceiveEscape(); });
  // The player can take another seat.
  app->ChooseGame(GameType::Tienlen);
  app->TakeSeatInChosenGame();
  ExpectTableWithoutAlert();
}

// The app for one game has another lobby than the all-in-one app.
TEST_F(CancelledSeatTest, ThePlayerLosesTheSeatInTheAppForOneGame) {
  RestartApp(GameType::Tienlen);
  app->WaitForLobby();
  app->OpenChannelList();
  ExpectNoSeatAfterCancelling("EnterChannelToC", RequestSeat);
  ExpectNoSeatAfterCancelling("AutoJoinRoomRes", RequestSeat);
}

TEST_F(CancelledSeatTest, TheSeatStaysLostEvenIfTheNextLoginFails) {
  for (const bool isRefused : {false, true}) {
    SCOPED_TRACE(isRefused ? "the login is refused" : "the connection is lost after the login");
    app->ChooseGame(GameType::Tienlen);
    portal.DelayNextMessage("AutoJoinRoomRes", 20s);
    RequestSeat();
    app->RunUntil("a seat in the portal", [&] { return !!PlayerSeat(); });
    // The app gives up the reconnect after a few seconds, and then opens the login scene.
    CancelWaitingAndBlockReconnect(/*offlineTime=*/7s);
    app->RunUntil("the login scene", [&] { return app->IsInScene(AppBuild::LoginScene()); });
    if (isRefused) {
      portal.RefuseNextLogin(Common::LoginResult::RET_FAIL);
    } else {
      portal.DropConnectionAfterSending("LoginRes");
    }
    app->TryReachLobby(60s);
    app->RunFor(5s);  // The seat could still come back.
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
  }
}

// ---- the player returns to a seat ------------------------------------------------------------------
// The player sits at a table of Tien len.
struct KeptSeatTest : TableOpeningTest {
  KeptSeatTest() {
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeatInChosenGame();
  }
  // The table opens later, after the download of the version list, which takes `downloadTime`.
  void RestartUntilSignedIn(Seconds downloadTime) {
    portal.DelayNextDownload(downloadTime);
    RestartApp(GameType::AIO);
    app->RunUntil("the player's record", [] { return MyInfo::Instance().isInitialized; });
  }
};

TEST_F(KeptSeatTest, ThePlayerReturnsEvenIfTheConnectionIsLostWhileTheTableOpens) {
  for (int framesBeforeLoss : {1, 6, 11, 16, 21}) {
    SCOPED_TRACE(framesBeforeLoss);
    RestartUntilSignedIn(0.3s);
    for (int frame = 0; frame < framesBeforeLoss; ++frame) app->RunFrame();
    LoseConnection();
    ExpectTableWithoutAlert();
  }
  // The app is offline for 6 s, and the download takes 9 s.
  RestartUntilSignedIn(9s);
  portal.RefuseConnections(6s);
  LoseConnection();
  ExpectTableWithoutAlert();
}

TEST_F(KeptSeatTest, APlayerWhoseSeatIsGoneIsToldWhy) {
  RestartUntilSignedIn(9s);
  portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
  EXPECT_EQ(app->CloseAlert(), Translate("@PopupKickout_InGame"));
}

TEST_F(KeptSeatTest, ThePlayerReturnsAfterAnErrorMessage) {
  // The player's record is missing, so an alert opens.
  const auto emptyReply = std::make_shared<Common::UserInfoReply>();
  portal.ReplyToNextWithoutHandling("UserInfoRequest", emptyReply);
  RestartApp(GameType::AIO);
  app->CloseAlert();
  ExpectTableWithoutAlert();

  RestartUntilSignedIn(9s);
  LoseConnection();
  app->CloseAlert();  // the connection-lost alert, before the download finishes
  ExpectTableWithoutAlert();
}

}  // namespace
}  // namespace plazio
