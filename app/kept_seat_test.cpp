// Whoever starts the app while his seat waits for him comes back to it, also when the line drops on the way.
#include <gtest/gtest.h>

#include "app/online_testing.h"

namespace plazio {
namespace {

struct KeptSeat : testing::Test, OnePlayerOnline {
  KeptSeat() {
    Start(GameType::AIO);
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("games");
    app->ChooseGame(GameType::Tienlen);
    app->TakeSeat();
  }
  void StartAgain(double contentTakes) {  // until his table is opened
    portal.Fail({.what = "bundle", .how = "slow", .seconds = contentTakes});
    Start(GameType::AIO);
    app->Wait("his record", [] { return MyInfo::Instance().isInitialized; });
  }
  void ExpectBack() {
    app->Wait("his seat", [&] { return IsBack() && !AppDriver::IsBusy(); });
    EXPECT_FALSE(AppDriver::Topmost()) << AppDriver::Notice();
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
