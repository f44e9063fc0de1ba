// Runs the client on a phone that draws eight frames a second. After each tap, a frame takes 0.8 s, and the player taps
// the same place again. The server must receive the same messages as from a fast phone.
#include "app/portal_testing.h"
#include "engine/run/frame_pacer.h"

namespace plazio {
namespace {

class SlowPhoneWithDoubleTaps : public AppDriver {
 public:
  SlowPhoneWithDoubleTaps(const AppOptions& options, std::function<void()> beforeFrame)
      : AppDriver(options, std::move(beforeFrame)) {
    Stage::current->frameBegan.Add([this] {
      for (const Finger& finger : FingersThisFrame()) {
        if (finger.began && finger.ended) placeTappedInThisFrame_ = finger.position;  // a tap
      }
    });
  }

  void RunFrame() override {
    DrawFrameAfter(0.12);
    if (!placeTappedInThisFrame_) return;
    const Vec2 place = GetScreen().ToReal(*placeTappedInThisFrame_);
    Input::current->Down(1, place, 0.4s);  // 0.4 s before the next frame
    Input::current->Up(1, place, 0.35s);
    DrawFrameAfter(0.8);
    placeTappedInThisFrame_.reset();
  }

 private:
  // Runs the portal for this time, and then the client's steps for it. Draws only the last one.
  void DrawFrameAfter(double seconds) {
    for (const double end = time_ + seconds; time_ < end; time_ += 1 / 60.) beforeFrame_();
    pacer_.BeginFrame(time_);
    pacer_.RunSteps();
    GetScreen().DrawIfChanged();
  }

  FramePacer pacer_;
  double time_ = 0;                             // of the phone's clock, in seconds
  std::optional<Vec2> placeTappedInThisFrame_;  // design pixels
};

// Returns the names and sequence numbers of all messages except pings, as in "> LoginReq 2".
std::vector<std::string> MessagesFromClient(const Portal& portal) {
  std::vector<std::string> messages;
  for (const std::string& line : portal.Trace()) {
    if (line[0] == '>' && !line.starts_with("> Ping")) messages.push_back(line);
  }
  return messages;
}

struct SlowPhoneTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {};

TEST_P(SlowPhoneTest, EachMoveAtATableIsSent) {
  SignInAsNewPlayer<SlowPhoneWithDoubleTaps>(GetParam());
  app->OpenChannelList();
  app->finger.Tap(AppDriver::FirstChannel()->object);
  app->RunUntil("a seat", [&] { return app->IsAtTable(); });
  const Vec2 leave = app->GetScreen().ToReal(TestFinger::MiddleOf(*TableAutoPlayer::Find("leave")));
  // A tap from before the table appeared, while the screen still showed the lobby. It must not leave the table.
  Input::current->Down(1, leave, 1s);
  Input::current->Up(1, leave, 0.9s);
  for (int moves = 0; moves < 3; app->RunFrame()) {
    ASSERT_TRUE(PlayerSeat());
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    if (!app->autoPlayer.HasToAct()) continue;
    // Before the hand, the automatic player only closes the help. That sends no message.
    const bool closesHelp = !IsInHand();
    const size_t countBefore = MessagesFromClient(portal).size();
    app->autoPlayer.PlayOneStep();
    app->RunFor(0.5);  // the move is sent
    if (closesHelp) continue;
    EXPECT_GT(MessagesFromClient(portal).size(), countBefore);
    ++moves;
  }
}

INSTANTIATE_TEST_SUITE_P(Of, SlowPhoneTest, AllTableGames(), NameOfGame);

template <class Phone> std::vector<std::string> PlayDemosAndGetMessages() {
  OnePlayerWithPortal player;
  player.SignInAsNewPlayer<Phone>(GameType::Tienlen);
  for (const char* demo : {"profile", "safe", "settings"}) Demo::AllByName().at(demo)(*player.app);
  return MessagesFromClient(player.portal);
}

TEST(SlowPhone, SendsTheSameMessagesAsAFastPhone) {
  EXPECT_EQ(PlayDemosAndGetMessages<SlowPhoneWithDoubleTaps>(), PlayDemosAndGetMessages<AppDriver>());
}

}  // namespace
}  // namespace plazio
