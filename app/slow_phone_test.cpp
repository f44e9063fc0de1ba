// Runs the client on a phone that draws eight frames per second. After each tap, a frame takes 0.8 s, and the player
// taps the same point again. The server must receive the same messages as from a fast phone.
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
        if (finger.began && finger.ended) tappedPoint_ = finger.position;  // a tap
      }
    });
  }

  void RunFrame() override {  // after a tap, repeats the tap and runs a second frame
    DrawFrameAfter(0.12);
    if (!tappedPoint_) return;
    const Vec2 point = GetScreen().ToReal(*tappedPoint_);
    Input::current->Down(/*finger=*/1, point, 0.4s);  // 0.4 s before the next frame
    Input::current->Up(/*finger=*/1, point, 0.35s);
    DrawFrameAfter(0.8);
    tappedPoint_.reset();
  }

 private:
  // Runs the portal, then the client, for this time. Draws only one frame, at the end.
  void DrawFrameAfter(double seconds) {
    const double end = phoneSeconds_ + seconds;
    for (; phoneSeconds_ < end; phoneSeconds_ += 1 / 60.) beforeFrame_();
    pacer_.BeginFrame(phoneSeconds_);
    pacer_.RunSteps();
    GetScreen().DrawToBackBufferIfChanged();
  }

  FramePacer pacer_;
  double phoneSeconds_ = 0;          // time of the phone's clock
  std::optional<Vec2> tappedPoint_;  // the point tapped in this frame, in design pixels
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
  const Vec2 leaveButton = app->GetScreen().ToReal(TestFinger::CentreOf(*TableAutoPlayer::Find("leave")));
  // A tap from before the table appeared, while the screen still showed the lobby. It must not leave the table.
  Input::current->Down(/*finger=*/1, leaveButton, 1s);
  Input::current->Up(/*finger=*/1, leaveButton, 0.9s);
  int moves = 0;
  while (moves < 3) {
    app->RunFrame();
    ASSERT_TRUE(PlayerSeat());
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    if (!app->autoPlayer.HasToAct()) continue;
    // Before the hand, the automatic player only closes the help. That sends no message.
    const bool closesHelp = !IsPlayerInHand();
    const size_t countBefore = MessagesFromClient(portal).size();
    app->autoPlayer.PlayOneStep();
    app->RunFor(0.5s);  // the move is sent
    if (closesHelp) continue;
    EXPECT_GT(MessagesFromClient(portal).size(), countBefore);
    ++moves;
  }
}

INSTANTIATE_TEST_SUITE_P(Of, SlowPhoneTest, AllTableGames(), NameOfGame);

// Plays the demos of three features (see Demo in ui_driver.h).
template <class Phone> std::vector<std::string> RecordClientMessagesInDemos() {
  OnePlayerWithPortal player;
  player.SignInAsNewPlayer<Phone>(GameType::Tienlen);
  for (const char* demo : {"profile", "safe", "settings"}) Demo::AllByName().at(demo)(*player.app);
  return MessagesFromClient(player.portal);
}

TEST(SlowPhone, SendsTheSameMessagesAsAFastPhone) {
  EXPECT_EQ(RecordClientMessagesInDemos<SlowPhoneWithDoubleTaps>(), RecordClientMessagesInDemos<AppDriver>());
}

}  // namespace
}  // namespace plazio
