// An old phone: it shows eight pictures a second, and its owner taps again when nothing seems to happen.
#include <SDL_timer.h>

#include "app/online_testing.h"
#include "engine/run/debug_gui.h"
#include "engine/run/feed.h"
#include "engine/run/pace.h"

namespace plazio {
namespace {

class SlowPhone : public AppDriver {
 public:
  SlowPhone(const AppOptions& options, const std::function<void()>& online)
      : AppDriver(options, online), online_(online) {
    TestFinger::late = [this](auto what, int64_t finger, Vec2 real) { Touch(what, finger, real); };
  }
  ~SlowPhone() override { TestFinger::late = {}; }

  void Frame() override {
    do {
      online_();
      now_ += 1 / 60.;
      if (now_ >= next_) Show();
    } while (!touches_.empty() && touches_.back().type == SDL_FINGERUP);  // he looks what his tap does
  }

 private:
  void Touch(TestFinger::Report what, int64_t finger, Vec2 real) {
    const Vec2 size = Gui::ScreenSize();
    SDL_Event event{};
    event.type = what == &Input::Down ? SDL_FINGERDOWN : what == &Input::Up ? SDL_FINGERUP : SDL_FINGERMOTION;
    event.tfinger.timestamp = Milliseconds();
    event.tfinger.fingerId = finger;
    event.tfinger.x = real.x / size.x;
    event.tfinger.y = real.y / size.y;
    touches_.push_back(event);
    if (touches_.size() != 2 || event.type != SDL_FINGERUP) return;
    for (const int one : {0, 1}) {
      touches_.push_back(touches_[one]);
      touches_.back().tfinger.timestamp += 400;
    }
    next_ = now_ + 0.8;  // so long this picture stands still
  }
  void Show() {
    next_ = now_ + 0.12;
    for (SDL_Event& event : touches_) event.tfinger.timestamp += SDL_GetTicks() - Milliseconds();
    Feed(touches_, {1, 1});
    touches_.clear();
    const uint32_t scene = Stage::current->Scene().Id();
    pace_.Begin(now_);
    pace_.Step();
    if (Stage::current->Scene().Id() != scene) pace_.Restart(now_);
    GetScreen().Draw();
  }
  uint32_t Milliseconds() const { return static_cast<uint32_t>(std::lround(now_ * 1000)); }

  std::function<void()> online_;
  double now_ = 0, next_ = 0;
  class Pace pace_;
  std::vector<SDL_Event> touches_;
};

struct PhoneOnline : OnePlayerOnline {
  template <class Phone> void SignIn(GameType game) {
    app = std::make_unique<Phone>(
        AppOptions{.game = std::string(InWords(game)), .configUrl = portal.ConfigUrl(), .folder = folder},
        [this] { Pace(); });
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
  }
  std::vector<std::string> Told() const {  // by the client
    std::vector<std::string> told;
    for (const std::string& line : portal.Trace()) {
      if (line[0] == '>' && !line.starts_with("> Ping")) told.push_back(line);
    }
    return told;
  }
};

struct SlowPhoneTest : testing::TestWithParam<GameType>, PhoneOnline {};

TEST_P(SlowPhoneTest, WhatHeDecidesAtATableIsPlayed) {
  SignIn<SlowPhone>(GetParam());
  app->ReachChannels();
  app->finger.Tap(AppDriver::FirstChannel()->object);
  app->Wait("a seat", [&] { return app->IsAtTable(); });
  const Vec2 leave = app->GetScreen().ToReal(TestFinger::MiddleOf(*TableFinger::Find("leave")));
  Input::current->Down(1, leave, 1s);  // he saw the lobby, while the table was being loaded
  Input::current->Up(1, leave, 0.9s);
  for (int decisions = 0; decisions < 3; app->Frame()) {
    ASSERT_TRUE(Seat());
    if (app->player.CanPress("start")) app->player.Tap("start");
    if (!app->player.IsOnTurn()) continue;
    const bool isHelp = !IsInHand();  // which he closes
    const size_t told = Told().size();
    app->player.PlayTurn();
    app->Rest(0.5);
    if (isHelp) continue;
    EXPECT_GT(Told().size(), told);
    ++decisions;
  }
}

INSTANTIATE_TEST_SUITE_P(Of, SlowPhoneTest, EveryTable(), NameOfGame);

template <class Phone> std::vector<std::string> ToldInAnEvening() {
  PhoneOnline online;
  online.SignIn<Phone>(GameType::Tienlen);
  for (const char* act : {"profile", "safe", "settings"}) Act::All().at(act)(*online.app);
  return online.Told();
}

TEST(SlowPhone, TellsTheServerWhatOthersTell) { EXPECT_EQ(ToldInAnEvening<SlowPhone>(), ToldInAnEvening<AppDriver>()); }

}  // namespace
}  // namespace plazio
