// An old phone that draws eight frames a second. The player taps again when nothing seems to happen.
#include "app/portal_testing.h"
#include "engine/run/frame_pacer.h"

namespace plazio {
namespace {

class SlowPhone : public AppDriver {
 public:
  SlowPhone(const AppOptions& options, std::function<void()> pace) : AppDriver(options, std::move(pace)) {
    Stage::current->frameBegan.Add([this] {
      for (const Finger& finger : Fingers()) {
        if (finger.began && finger.ended) tappedPlace_ = finger.place;
      }
    });
  }

  void RunFrame() override {
    DrawFrameAfter(0.12);
    if (!tappedPlace_) return;
    const Vec2 place = GetScreen().ToReal(*tappedPlace_);
    Input::current->Down(1, place, 0.4s);  // 0.4 seconds before the next frame
    Input::current->Up(1, place, 0.35s);
    DrawFrameAfter(0.8);
    tappedPlace_.reset();
  }

 private:
  void DrawFrameAfter(double seconds) {  // until then, the last frame stays on the screen
    for (const double next = time_ + seconds; time_ < next; time_ += 1 / 60.) beforeFrame_();
    pacer_.BeginFrame(time_);
    pacer_.RunSteps();
    GetScreen().Draw();
  }

  FramePacer pacer_;
  double time_ = 0;
  std::optional<Vec2> tappedPlace_;  // in this frame
};

std::vector<std::string> SentMessages(const Portal& portal) {  // the messages that the client has sent
  std::vector<std::string> told;
  for (const std::string& line : portal.Trace()) {
    if (line[0] == '>' && !line.starts_with("> Ping")) told.push_back(line);
  }
  return told;
}

struct SlowPhoneTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {};

TEST_P(SlowPhoneTest, EachMoveAtATableIsSent) {
  SignInAsNewPlayer<SlowPhone>(GetParam());
  app->ReachChannels();
  app->finger.Tap(AppDriver::FirstChannel()->object);
  app->RunUntil("a seat", [&] { return app->IsAtTable(); });
  const Vec2 leave = app->GetScreen().ToReal(TestFinger::MiddleOf(*TableAutoPlayer::Find("leave")));
  Input::current->Down(1, leave, 1s);  // a tap on the lobby, which still showed while the table was loading
  Input::current->Up(1, leave, 0.9s);
  for (int decisions = 0; decisions < 3; app->RunFrame()) {
    ASSERT_TRUE(PlayerSeat());
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    if (!app->autoPlayer.HasToAct()) continue;
    const bool isHelp = !IsInHand();  // the player only closes it
    const size_t told = SentMessages(portal).size();
    app->autoPlayer.PlayTurn();
    app->RunFor(0.5);
    if (isHelp) continue;
    EXPECT_GT(SentMessages(portal).size(), told);
    ++decisions;
  }
}

INSTANTIATE_TEST_SUITE_P(Of, SlowPhoneTest, AllTableGames(), NameOfGame);

template <class Phone> std::vector<std::string> SentMessagesInDemos() {
  OnePlayerWithPortal online;
  online.SignInAsNewPlayer<Phone>(GameType::Tienlen);
  for (const char* act : {"profile", "safe", "settings"}) Demo::All().at(act)(*online.app);
  return SentMessages(online.portal);
}

TEST(SlowPhone, SendsTheSameMessagesAsAFastPhone) {
  EXPECT_EQ(SentMessagesInDemos<SlowPhone>(), SentMessagesInDemos<AppDriver>());
}

}  // namespace
}  // namespace plazio
