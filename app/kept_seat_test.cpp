// A player who has a seat gets to its table even if the connection is lost on the way: from the lobby, and after a
// restart of the app while the seat is kept.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "core/game_downloads.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

struct NewSeatTest : testing::Test, OnePlayerWithPortal {
  NewSeatTest() { SignInAsNewPlayer(GameType::AIO); }
  void ExpectBackAtTable() {
    app->RunUntil("his seat", [&] { return IsBackAtTable() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::TopMessage()) << AppDriver::TopMessageText();
  }
};

TEST_F(NewSeatTest, IsReachedDespiteALostConnection) {
  app->ChooseGame(GameType::Kimbo);  // this table sends no request: the state of the room arrives before it opens
  AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(GameType::Kimbo, 2);  // the portal has a newer one
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 0.3});
  portal.InjectFault({.kind = "drop", .name = "RummyRoomStateNoti", .variant = "after"});
  portal.InjectFault({.kind = "refuse", .seconds = 3});
  app->TakeSeat();
  ExpectBackAtTable();
}

TEST_F(NewSeatTest, IsReachedEvenIfAnUpdateFails) {
  app->ChooseGame(GameType::Tienlen);
  const auto bundles = AllinOneAssetBundleManager::GetInstance();
  for (const char* how : {"gone", "slow"}) {
    SCOPED_TRACE(how);
    bundles->SetCurrentLocalVersion(GameType::Tienlen, 2);  // the portal has a newer one
    portal.InjectFault({.kind = "bundle", .variant = how, .seconds = 15});
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->RunUntil("how far it is", [&] { return app->IsShown("loadingPage") && !AppDriver::IsBusy(); });
    ExpectBackAtTable();
    EXPECT_EQ(bundles->GetCurrentLocalVersion(GameType::Tienlen) == 2, how == std::string("gone"));
    app->LeaveTable();
  }
}

TEST_F(NewSeatTest, GetsNoCardsBeforeItsTableShows) {
  app->ChooseGame(GameType::Kimbo);
  AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(GameType::Kimbo, 2);
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 30});
  LobbySceneManager::Instance()->ReqEnterChannel("KIMBO:FREE-1");
  bool wasInHand = false;
  app->RunUntil("the table", [&] {
    wasInHand |= IsInHand();
    return app->IsAtTable();
  });
  EXPECT_FALSE(wasInHand);
  app->RunUntil("the cards", [&] { return IsInHand(); });
}

TEST_F(NewSeatTest, IsGivenUpWhenThePlayerCancels) {
  auto stopWaiting = [&](const Fault& trouble, void (*act)(), double noLine = 0) {
    SCOPED_TRACE(trouble.kind + ' ' + trouble.name);
    BrovikCoreInspector::Instance()->connector.clock = [this] {
      return portalTime;
    };  // the clock by which requests expire
    portal.InjectFault(trouble);
    act();
    Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
    app->RunUntil("the way out", [&] { return cancelButton.IsActive(); });
    portal.InjectFault({.kind = "refuse", .seconds = noLine});
    app->finger.Tap(cancelButton);
    app->RunFor(30);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
    EXPECT_FALSE(AppDriver::IsBusy());
    EXPECT_FALSE(AppDriver::TopMessage()) << AppDriver::TopMessageText();
  };
  const Fault lateChannel{.kind = "late", .name = "EnterChannelToC", .seconds = 20};
  const Fault lateSeat{.kind = "late", .name = "AutoJoinRoomRes", .seconds = 20};
  auto takeSeat = [] { LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1"); };
  app->ChooseGame(GameType::Tienlen);
  stopWaiting(lateChannel, takeSeat);
  stopWaiting(lateSeat, takeSeat);
  stopWaiting(lateSeat, takeSeat, 4);  // the player has to sign in again
  stopWaiting({.kind = "late", .name = "EnterLobbyRes", .seconds = 20},
              [] { LobbySceneManager::Instance()->OnReceiveEscape(); });
  app->ChooseGame(GameType::Tienlen);
  app->TakeSeat();
  ExpectBackAtTable();
  app->LeaveTable();

  RestartApp(GameType::Tienlen);
  app->WaitForLobby("lobby");
  app->ReachChannels();
  stopWaiting(lateChannel, takeSeat);
  stopWaiting(lateSeat, takeSeat);
}

TEST_F(NewSeatTest, StaysGivenUpAfterFurtherLogins) {
  for (const Fault& trouble : {Fault{.kind = "drop", .name = "LoginRes", .variant = "after"},
                               Fault{.kind = "login", .variant = "ret", .number = 1}}) {
    SCOPED_TRACE(trouble.kind);
    app->ChooseGame(GameType::Tienlen);
    portal.InjectFault({.kind = "late", .name = "AutoJoinRoomRes", .seconds = 20});
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->RunUntil("his seat", [&] { return !!PlayerSeat(); });
    Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
    app->RunUntil("the way out", [&] { return cancelButton.IsActive(); });
    portal.InjectFault({.kind = "refuse", .seconds = 7});
    app->finger.Tap(cancelButton);
    app->RunUntil("the sign-in", [&] { return app->IsInScene(AppBuild::LoginScene()); });
    portal.InjectFault(trouble);
    app->ReturnToLobby(60);
    app->RunFor(5);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
  }
}

struct KeptSeatTest : NewSeatTest {
  KeptSeatTest() {
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeat();
  }
  void RestartWithSlowContent(double contentTakes) {  // until the table begins to open
    portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = contentTakes});
    RestartApp(GameType::AIO);
    app->RunUntil("his record", [] { return MyInfo::Instance().isInitialized; });
  }
};

TEST_F(KeptSeatTest, SurvivesAReconnectWhileItsTableOpens) {
  for (int frames : {1, 6, 11, 16, 21}) {
    SCOPED_TRACE(frames);
    RestartWithSlowContent(0.3);
    while (frames-- > 0) app->RunFrame();
    LoseConnection();
    ExpectBackAtTable();
  }
  RestartWithSlowContent(9);
  portal.InjectFault({.kind = "refuse", .seconds = 6});
  LoseConnection();
  ExpectBackAtTable();
}

TEST_F(KeptSeatTest, IsNeverLostWithoutANotice) {
  RestartWithSlowContent(9);
  portal.server.rooms->RemovePlayer(*PlayerSeat().room, PlayerSeat().seat);
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupKickout_InGame"));
}

TEST_F(KeptSeatTest, IsReachedAfterAnErrorMessage) {
  const auto nothing = std::make_shared<Common::UserInfoReply>();
  portal.InjectFault({.kind = "answer", .name = "UserInfoRequest", .reply = nothing});
  RestartApp(GameType::AIO);
  app->ReadAndCloseMessage();
  ExpectBackAtTable();

  RestartWithSlowContent(9);
  LoseConnection();
  app->ReadAndCloseMessage();  // the player does not wait for the content
  ExpectBackAtTable();
}

}  // namespace
}  // namespace plazio
