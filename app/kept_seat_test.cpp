// A player who has a seat gets to its table even if the connection is lost on the way: from the lobby, and after a
// restart of the app while the seat is kept.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "core/all_in_one.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

struct NewSeat : testing::Test, OnePlayerWithPortal {
  NewSeat() { SignIn(GameType::AIO); }
  void ExpectBack() {
    app->Wait("his seat", [&] { return IsBackAtTable() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::TopMessage()) << AppDriver::Notice();
  }
};

TEST_F(NewSeat, IsReachedDespiteALostConnection) {
  app->ChooseGame(GameType::Kimbo);  // this table sends no request: the state of the room arrives before it opens
  AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(GameType::Kimbo, 2);  // the portal has a newer one
  portal.Fail({.kind = "bundle", .variant = "slow", .seconds = 0.3});
  portal.Fail({.kind = "drop", .name = "RummyRoomStateNoti", .variant = "after"});
  portal.Fail({.kind = "refuse", .seconds = 3});
  app->TakeSeat();
  ExpectBack();
}

TEST_F(NewSeat, IsReachedEvenIfAnUpdateFails) {
  app->ChooseGame(GameType::Tienlen);
  const auto bundles = AllinOneAssetBundleManager::GetInstance();
  for (const char* how : {"gone", "slow"}) {
    SCOPED_TRACE(how);
    bundles->SetCurrentLocalVersion(GameType::Tienlen, 2);  // the portal has a newer one
    portal.Fail({.kind = "bundle", .variant = how, .seconds = 15});
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->Wait("how far it is", [&] { return app->IsShown("loadingPage") && !AppDriver::IsBusy(); });
    ExpectBack();
    EXPECT_EQ(bundles->GetCurrentLocalVersion(GameType::Tienlen) == 2, how == std::string("gone"));
    app->LeaveTable();
  }
}

TEST_F(NewSeat, GetsNoCardsBeforeItsTableShows) {
  app->ChooseGame(GameType::Kimbo);
  AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(GameType::Kimbo, 2);
  portal.Fail({.kind = "bundle", .variant = "slow", .seconds = 30});
  LobbySceneManager::Instance()->ReqEnterChannel("KIMBO:FREE-1");
  bool wasInHand = false;
  app->Wait("the table", [&] {
    wasInHand |= IsInHand();
    return app->IsAtTable();
  });
  EXPECT_FALSE(wasInHand);
  app->Wait("the cards", [&] { return IsInHand(); });
}

TEST_F(NewSeat, IsGivenUpWhenThePlayerCancels) {
  auto stopWaiting = [&](const Fault& trouble, void (*act)(), double noLine = 0) {
    SCOPED_TRACE(trouble.kind + ' ' + trouble.name);
    BrovikCoreInspector::Instance()->connector.clock = [this] { return now; };  // the clock by which requests expire
    portal.Fail(trouble);
    act();
    Object& giveUp = *Indicator::Instance()->object.FindDescendant("giveUp");
    app->Wait("the way out", [&] { return giveUp.IsActive(); });
    portal.Fail({.kind = "refuse", .seconds = noLine});
    app->finger.Tap(giveUp);
    app->RunFor(30);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
    EXPECT_FALSE(AppDriver::IsBusy());
    EXPECT_FALSE(AppDriver::TopMessage()) << AppDriver::Notice();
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
  ExpectBack();
  app->LeaveTable();

  Start(GameType::Tienlen);
  app->ReachLobby("lobby");
  app->ReachChannels();
  stopWaiting(lateChannel, takeSeat);
  stopWaiting(lateSeat, takeSeat);
}

TEST_F(NewSeat, StaysGivenUpAfterFurtherLogins) {
  for (const Fault& trouble : {Fault{.kind = "drop", .name = "LoginRes", .variant = "after"},
                               Fault{.kind = "login", .variant = "ret", .number = 1}}) {
    SCOPED_TRACE(trouble.kind);
    app->ChooseGame(GameType::Tienlen);
    portal.Fail({.kind = "late", .name = "AutoJoinRoomRes", .seconds = 20});
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->Wait("his seat", [&] { return !!PlayerSeat(); });
    Object& giveUp = *Indicator::Instance()->object.FindDescendant("giveUp");
    app->Wait("the way out", [&] { return giveUp.IsActive(); });
    portal.Fail({.kind = "refuse", .seconds = 7});
    app->finger.Tap(giveUp);
    app->Wait("the sign-in", [&] { return app->IsInScene(AppBuild::LoginScene()); });
    portal.Fail(trouble);
    app->ReturnToLobby(60);
    app->RunFor(5);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(PlayerSeat());
  }
}

struct KeptSeat : NewSeat {
  KeptSeat() {
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeat();
  }
  void StartAgain(double contentTakes) {  // until the table begins to open
    portal.Fail({.kind = "bundle", .variant = "slow", .seconds = contentTakes});
    Start(GameType::AIO);
    app->Wait("his record", [] { return MyInfo::Instance().isInitialized; });
  }
};

TEST_F(KeptSeat, SurvivesAReconnectWhileItsTableOpens) {
  for (int frames : {1, 6, 11, 16, 21}) {
    SCOPED_TRACE(frames);
    StartAgain(0.3);
    while (frames-- > 0) app->RunFrame();
    LoseConnection();
    ExpectBack();
  }
  StartAgain(9);
  portal.Fail({.kind = "refuse", .seconds = 6});
  LoseConnection();
  ExpectBack();
}

TEST_F(KeptSeat, IsNeverLostWithoutANotice) {
  StartAgain(9);
  portal.server.rooms->Leave(*PlayerSeat().room, PlayerSeat().seat);
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@PopupKickout_InGame"));
}

TEST_F(KeptSeat, IsReachedAfterAnErrorMessage) {
  const auto nothing = std::make_shared<Common::UserInfoReply>();
  portal.Fail({.kind = "answer", .name = "UserInfoRequest", .answer = nothing});
  Start(GameType::AIO);
  app->ReadAndCloseMessage();
  ExpectBack();

  StartAgain(9);
  LoseConnection();
  app->ReadAndCloseMessage();  // the player does not wait for the content
  ExpectBack();
}

}  // namespace
}  // namespace plazio
