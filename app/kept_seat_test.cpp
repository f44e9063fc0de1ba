// Whoever has a seat gets to its table, also when the line drops on the way: from the lobby, and when he starts the app
// while his seat waits for him.
#include <gtest/gtest.h>

#include "app/online_testing.h"
#include "core/all_in_one.h"
#include "lobby/lobby_scene.h"

namespace plazio {
namespace {

struct NewSeat : testing::Test, OnePlayerOnline {
  NewSeat() { SignIn(GameType::AIO); }
  void ExpectBack() {
    app->Wait("his seat", [&] { return IsBack() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::Topmost()) << AppDriver::Notice();
  }
};

TEST_F(NewSeat, IsReachedWhenItsTableOpensWithoutALine) {
  app->ChooseGame(GameType::Kimbo);  // whose table asks for nothing: it was told of the room before it opens
  AllinOneAssetBundleManager::GetInstance()->SetCurrentLocalVersion(GameType::Kimbo, 2);  // there is a newer one
  portal.Fail({.what = "bundle", .how = "slow", .seconds = 0.3});
  portal.Fail({.what = "drop", .name = "RummyRoomStateNoti", .how = "after"});
  portal.Fail({.what = "refuse", .seconds = 3});
  app->TakeSeat();
  ExpectBack();
}

TEST_F(NewSeat, WaitsForNewerContentAndIsPlayedWithTheOldIfThatFails) {
  app->ChooseGame(GameType::Tienlen);
  const auto bundles = AllinOneAssetBundleManager::GetInstance();
  for (const char* how : {"gone", "slow"}) {
    SCOPED_TRACE(how);
    bundles->SetCurrentLocalVersion(GameType::Tienlen, 2);  // there is a newer one
    portal.Fail({.what = "bundle", .how = how, .seconds = 15});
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
  portal.Fail({.what = "bundle", .how = "slow", .seconds = 30});
  LobbySceneManager::Instance()->ReqEnterChannel("KIMBO:FREE-1");
  bool wasInHand = false;
  app->Wait("the table", [&] {
    wasInHand |= IsInHand();
    return app->IsAtTable();
  });
  EXPECT_FALSE(wasInHand);
  app->Wait("the cards", [&] { return IsInHand(); });
}

TEST_F(NewSeat, IsNotForWhoeverWaitsForItNoLonger) {
  auto stopWaiting = [&](const Fault& trouble, void (*act)(), double noLine = 0) {
    SCOPED_TRACE(trouble.what + ' ' + trouble.name);
    BrovikCoreInspector::Instance()->connector.clock = [this] { return now; };  // requests expire by it
    portal.Fail(trouble);
    act();
    Object& giveUp = *Indicator::Instance()->object.FindBelow("giveUp");
    app->Wait("the way out", [&] { return giveUp.IsActive(); });
    portal.Fail({.what = "refuse", .seconds = noLine});
    app->finger.Tap(giveUp);
    app->Rest(30);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(Seat());
    EXPECT_FALSE(AppDriver::IsBusy());
    EXPECT_FALSE(AppDriver::Topmost()) << AppDriver::Notice();
  };
  const Fault lateChannel{.what = "late", .name = "EnterChannelToC", .seconds = 20};
  const Fault lateSeat{.what = "late", .name = "AutoJoinRoomRes", .seconds = 20};
  auto takeSeat = [] { LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1"); };
  app->ChooseGame(GameType::Tienlen);
  stopWaiting(lateChannel, takeSeat);
  stopWaiting(lateSeat, takeSeat);
  stopWaiting(lateSeat, takeSeat, 4);  // he signs in anew
  stopWaiting({.what = "late", .name = "EnterLobbyRes", .seconds = 20},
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

TEST_F(NewSeat, IsLeftByWhoeverHasGivenItUpHoweverOftenHeHasToLogIn) {
  for (const Fault& trouble :
       {Fault{.what = "drop", .name = "LoginRes", .how = "after"}, Fault{.what = "login", .how = "ret", .number = 1}}) {
    SCOPED_TRACE(trouble.what);
    app->ChooseGame(GameType::Tienlen);
    portal.Fail({.what = "late", .name = "AutoJoinRoomRes", .seconds = 20});
    LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:FREE-1");
    app->Wait("his seat", [&] { return !!Seat(); });
    Object& giveUp = *Indicator::Instance()->object.FindBelow("giveUp");
    app->Wait("the way out", [&] { return giveUp.IsActive(); });
    portal.Fail({.what = "refuse", .seconds = 7});
    app->finger.Tap(giveUp);
    app->Wait("the sign-in", [&] { return app->IsIn(AppBuild::LoginScene()); });
    portal.Fail(trouble);
    app->PlayOn(60);
    app->Rest(5);
    EXPECT_TRUE(app->IsInLobby());
    EXPECT_FALSE(Seat());
  }
}

struct KeptSeat : NewSeat {
  KeptSeat() {
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeat();
  }
  void StartAgain(double contentTakes) {  // until his table is opened
    portal.Fail({.what = "bundle", .how = "slow", .seconds = contentTakes});
    Start(GameType::AIO);
    app->Wait("his record", [] { return MyInfo::Instance().isInitialized; });
  }
};

TEST_F(KeptSeat, OutlivesADropWhileItsTableIsOpened) {
  for (int frames : {1, 6, 11, 16, 21}) {
    SCOPED_TRACE(frames);
    StartAgain(0.3);
    while (frames-- > 0) app->Frame();
    LoseLine();
    ExpectBack();
  }
  StartAgain(9);
  portal.Fail({.what = "refuse", .seconds = 6});
  LoseLine();
  ExpectBack();
}

TEST_F(KeptSeat, IsNotLostWithoutAWordWhileItsTableIsOpened) {
  StartAgain(9);
  portal.hall.rooms->Leave(*Seat().room, Seat().seat);
  EXPECT_EQ(app->ReadNotice(), Translate("@PopupKickout_InGame"));
}

TEST_F(KeptSeat, IsTriedAgainFromTheQuestionWhyItDoesNotOpen) {
  const auto nothing = std::make_shared<Common::UserInfoReply>();
  portal.Fail({.what = "answer", .name = "UserInfoRequest", .answer = nothing});
  Start(GameType::AIO);
  app->ReadNotice();
  ExpectBack();

  StartAgain(9);
  LoseLine();
  app->ReadNotice();  // he does not wait for the content
  ExpectBack();
}

}  // namespace
}  // namespace plazio
