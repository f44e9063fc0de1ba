// A player who has a seat in the portal reaches the table, even if something goes wrong before the table opens. The
// player comes from the lobby, or returns after a restart of the app, while the portal keeps the seat.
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
  void WaitForTable() {  // and expects that no alert is open there
    app->RunUntil("the player's table", [&] { return IsBackAtTable() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::TopAlert()) << AppDriver::TopAlertText();
  }

  static constexpr int outdatedVersion = 2;  // The portal has a newer one of each game.
};

TEST_F(TableOpeningTest, ThePlayerReachesTheTableDespiteALostConnection) {
  // Rummy is the hardest case, because its table does not request the room's state: the server sends it before the
  // table opens.
  app->ChooseGame(GameType::Kimbo);
  MarkContentAsOutdated(GameType::Kimbo);
  portal.DelayDownload(0.3s);
  portal.DropConnectionAfter("RummyRoomStateNoti");
  portal.RefuseConnections(3s);  // the app can't reconnect immediately
  app->TakeSeatInChosenGame();
  WaitForTable();
}

TEST_F(TableOpeningTest, ThePlayerReachesTheTableEvenIfAnUpdateFails) {
  app->ChooseGame(GameType::Tienlen);
  for (const bool isMissing : {true, false}) {
    SCOPED_TRACE(isMissing ? "the update is missing" : "the update is slow");
    MarkContentAsOutdated(GameType::Tienlen);
    if (isMissing) {
      portal.ReportMissingDownload();
    } else {
      portal.DelayDownload(15s);
    }
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->RunUntil("the progress of the update", [&] { return app->IsShown("loadingPage") && !AppDriver::IsBusy(); });
    WaitForTable();
    const bool isUpdated =
        AllinOneAssetBundleManager::GetInstance()->GetCurrentLocalVersion(GameType::Tienlen) != outdatedVersion;
    EXPECT_EQ(isUpdated, !isMissing);
    app->LeaveTable();
  }
}

TEST_F(TableOpeningTest, ThePlayerGetsNoCardsBeforeTheTableAppears) {
  app->ChooseGame(GameType::Kimbo);
  MarkContentAsOutdated(GameType::Kimbo);
  portal.DelayDownload(30s);
  LobbySceneManager::Instance()->ReqEnterChannel("KIMBO:FREE-1");
  bool wasInHand = false;
  app->RunUntil("the table", [&] {
    wasInHand |= IsInHand();
    return app->IsAtTable();
  });
  EXPECT_FALSE(wasInHand);
  app->RunUntil("the cards", [&] { return IsInHand(); });
}

TEST_F(TableOpeningTest, ThePlayerLosesTheSeatByCancelling) {
  // Starts a request whose reply comes 20 s late and cancels it. For `offlineTime` after that, the app can't connect.
  auto requestAndCancel = [&](const char* delayedReply, void (*sendRequest)(), Seconds offlineTime = 0s) {
    SCOPED_TRACE(delayedReply);
    // Requests expire by the portal's clock.
    BrovikCoreInspector::Instance()->connector.clock = [this] { return portalTime; };
    portal.DelayMessage(delayedReply, 20s);
    sendRequest();
    Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
    app->RunUntil("the button to cancel", [&] { return cancelButton.IsActive(); });
    portal.RefuseConnections(offlineTime);
    app->finger.Tap(cancelButton);
    app->RunFor(30s);  // until the delayed reply would have arrived
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
    EXPECT_FALSE(AppDriver::IsBusy());
    EXPECT_FALSE(AppDriver::TopAlert()) << AppDriver::TopAlertText();
  };
  auto enterChannel = [] { LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1"); };
  app->ChooseGame(GameType::Tienlen);
  requestAndCancel("EnterChannelToC", enterChannel);
  requestAndCancel("AutoJoinRoomRes", enterChannel);
  requestAndCancel("AutoJoinRoomRes", enterChannel, 4s);  // the player has to sign in again
  // The back key leaves the lobby of Tien len.
  requestAndCancel("EnterLobbyRes", [] { LobbySceneManager::Instance()->OnReceiveEscape(); });
  app->ChooseGame(GameType::Tienlen);
  app->TakeSeatInChosenGame();
  WaitForTable();
  app->LeaveTable();

  // The app for one game has another lobby.
  RestartApp(GameType::Tienlen);
  app->WaitForLobby("lobby");
  app->OpenChannelList();
  requestAndCancel("EnterChannelToC", enterChannel);
  requestAndCancel("AutoJoinRoomRes", enterChannel);
}

TEST_F(TableOpeningTest, ACancelledSeatStaysLostEvenIfTheNextLoginFails) {
  for (const bool isRefused : {false, true}) {
    SCOPED_TRACE(isRefused ? "the login is refused" : "the connection is lost after the login");
    app->ChooseGame(GameType::Tienlen);
    portal.DelayMessage("AutoJoinRoomRes", 20s);
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->RunUntil("a seat in the portal", [&] { return !!PlayerSeat(); });
    Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
    app->RunUntil("the button to cancel", [&] { return cancelButton.IsActive(); });
    // The app gives up the reconnect after a few seconds, and then opens the login scene.
    portal.RefuseConnections(7s);
    app->finger.Tap(cancelButton);
    app->RunUntil("the login scene", [&] { return app->IsInScene(AppBuild::LoginScene()); });
    if (isRefused) {
      portal.RefuseLogin(Common::LoginResult::RET_FAIL);
    } else {
      portal.DropConnectionAfter("LoginRes");
    }
    app->TryReachLobby(60s);
    app->RunFor(5s);  // The seat could still come back.
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
  }
}

struct KeptSeatTest : TableOpeningTest {
  KeptSeatTest() {
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeatInChosenGame();
  }
  // Restarts the app. Returns after the sign-in, before the table opens. The table first has to wait for the download
  // of the game's content.
  void SignInAgain(Seconds downloadTime) {
    portal.DelayDownload(downloadTime);
    RestartApp(GameType::AIO);
    app->RunUntil("the player's record", [] { return MyInfo::Instance().isInitialized; });
  }
};

TEST_F(KeptSeatTest, ThePlayerReturnsEvenIfTheConnectionIsLostWhileTheTableOpens) {
  for (int framesBeforeLoss : {1, 6, 11, 16, 21}) {
    SCOPED_TRACE(framesBeforeLoss);
    SignInAgain(0.3s);
    for (int frame = 0; frame < framesBeforeLoss; ++frame) app->RunFrame();
    LoseConnection();
    WaitForTable();
  }
  // The app is still offline for 6 s of the 9 s that the download takes.
  SignInAgain(9s);
  portal.RefuseConnections(6s);
  LoseConnection();
  WaitForTable();
}

TEST_F(KeptSeatTest, APlayerWhoseSeatIsGoneIsToldWhy) {
  SignInAgain(9s);
  portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
  EXPECT_EQ(app->CloseAlert(), Translate("@PopupKickout_InGame"));
}

TEST_F(KeptSeatTest, ThePlayerReturnsAfterAnErrorMessage) {
  // The player's record is missing, so an alert opens.
  const auto emptyReply = std::make_shared<Common::UserInfoReply>();
  portal.ReplaceReply("UserInfoRequest", emptyReply);
  RestartApp(GameType::AIO);
  app->CloseAlert();
  WaitForTable();

  SignInAgain(9s);
  LoseConnection();
  app->CloseAlert();  // before the download finishes
  WaitForTable();
}

}  // namespace
}  // namespace plazio
