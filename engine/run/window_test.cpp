#include "engine/run/window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/run/debug_gui.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/button.h"

namespace engine {
namespace {

class FramePacerTest : public testing::Test {
 protected:
  FramePacerTest() { pacer.SkipTimeSinceLastFrame(/*now=*/0); }  // also counts as a change on the screen
  long FrameRateAt(double now) {
    pacer.BeginFrame(now);
    return std::lround(1 / (pacer.NextFrameTime() - now));
  }
  Stage stage;
  FramePacer pacer;
};

TEST_F(FramePacerTest, TheFrameRateDropsWhileNothingMoves) {
  const int fullFrameRate = 60;
  EXPECT_EQ(FrameRateAt(0), fullFrameRate);
  EXPECT_EQ(FrameRateAt(0.4), fullFrameRate);
  EXPECT_EQ(FrameRateAt(0.6), FramePacer::idleFrameRate) << "the frame rate stayed high although nothing changed";
  pacer.NoteActivity(0.7);
  EXPECT_EQ(FrameRateAt(0.7), fullFrameRate);
}

TEST_F(FramePacerTest, ASceneCanAskForFewerFrames) {
  stage.maxFrameRate = 15;
  EXPECT_EQ(FrameRateAt(0), 15);
}

TEST_F(FramePacerTest, AHiddenWindowHasFewFrames) {
  pacer.isWindowHidden = true;
  EXPECT_EQ(FrameRateAt(0), FramePacer::hiddenFrameRate);
}

TEST_F(FramePacerTest, ALateFrameIsCaughtUpInSmallSteps) {
  std::vector<float> steps;
  stage.frameBegan.Add([&] { steps.push_back(DeltaTime()); });
  const struct {
    double frameSeconds;
    size_t expectedStepCount;
    float expectedStepSeconds;
  } cases[] = {
      {0.016, 1, 0.016f},
      {0.1, 3, 0.1f / 3},
      {1, 20, 1.f / 20},     // a frame never has more than 20 steps
      {3600, 20, 5.f / 20},  // after an hour, only 5 seconds are caught up on
  };
  double now = 0;
  for (auto& [frameSeconds, expectedStepCount, expectedStepSeconds] : cases) {
    steps.clear();
    now += frameSeconds;
    pacer.BeginFrame(now);
    pacer.RunSteps();
    EXPECT_EQ(steps.size(), expectedStepCount) << frameSeconds;
    EXPECT_FLOAT_EQ(steps[0], expectedStepSeconds) << frameSeconds;
  }
}

TEST_F(FramePacerTest, ANewSceneDoesNotCatchUpOnTheTimeBeforeIt) {
  int stepCount = 0;
  stage.frameBegan.Add([&] { ++stepCount; });
  stage.buildScene = [](const std::string&, Object&) {};
  stage.LoadScene("next");
  pacer.BeginFrame(1);  // a second late, which would be 20 steps
  pacer.RunSteps();
  EXPECT_EQ(stepCount, 1);
}

class WindowTest : public testing::Test {  // uses SDL's dummy video driver, so it needs no display
 public:
  static int ChooseDummyDriver() { return SDL_setenv("SDL_VIDEODRIVER", "dummy", 1); }
  int driverResult = ChooseDummyDriver();  // before the window opens
  Window window{"test"};
  Stage stage;
  Screen screen{window.Renderer()};
  Input input{stage, screen};
  DebugGui gui{stage, screen};

  static void Push(uint32_t type) {
    SDL_Event event{};
    event.type = type;
    SDL_PushEvent(&event);
  }
  // Calls f(1), f(2) … in successive frames, but not while events that `f` pushed are still waiting.
  template <class F> void EachFrame(F f) {
    stage.frameBegan.Add([f, frame = 0]() mutable {
      if (!SDL_HasEvents(SDL_FIRSTEVENT, SDL_LASTEVENT)) f(++frame);
    });
  }
};

class LateFrameTest : public WindowTest {
 public:
  LateFrameTest() { pacer.SkipTimeSinceLastFrame(/*now=*/0); }
  void RunFrame(double now) {  // in seconds
    pacer.BeginFrame(now);
    pacer.RunSteps();
    screen.DrawToBackBufferIfChanged();
  }
  FramePacer pacer;
};

TEST_F(LateFrameTest, AChangedButtonIgnoresQuickTaps) {
  Object& object = NewObject(stage.SceneRoot());
  object.Add<Widget>().size = {100, 100};
  int clicks = 0;
  object.Add<Button>().clicked.Add([&] { ++clicks; });
  const auto countClicks = [&](double tappedAt, double now) {  // taps, and runs the next frame
    const Vec2 centre = screen.ToReal({0, 0});
    input.Down(/*finger=*/1, centre, Seconds(now - tappedAt));
    input.Up(/*finger=*/1, centre, Seconds(now - tappedAt));
    RunFrame(now);
    return std::exchange(clicks, 0);
  };
  bool isFirstStep = true;
  stage.frameBegan.Add([&] {
    if (std::exchange(isFirstStep, false)) RejectStaleTaps(object);
  });
  RunFrame(0.1);  // runs in several steps; drawing takes until 0.2
  RunFrame(0.2);
  EXPECT_EQ(countClicks(0.4, 0.41), 0) << "a tap was counted 0.2 s after the change was drawn";
  EXPECT_EQ(countClicks(0.5, 0.51), 1);
}

TEST_F(LateFrameTest, TapsReachOnlyWhatThePlayerSaw) {
  const auto addPanel = [&](int depth) -> Object& {
    Object& object = NewObject(stage.SceneRoot());
    object.Add<Panel>().depth = depth;
    object.Add<Widget>().size = {300, 100};
    return object;
  };
  std::string clicks;
  Object& table = addPanel(/*depth=*/0);
  Object& popup = addPanel(/*depth=*/1);  // covers the table's button
  table.Add<Button>().clicked.Add([&] { clicks += "table "; });
  popup.Add<Button>().clicked.Add([&] {
    clicks += "popup ";
    popup.SetActive(false);
  });
  struct Tap {
    double downAt;
    float x;
  };
  const auto runFrameWithTaps = [&](double now, std::initializer_list<Tap> tapsBefore) {
    for (const auto& [downAt, x] : tapsBefore) {
      const double upAt = downAt + 0.05;
      input.Down(/*finger=*/1, screen.ToReal({x, 0}), Seconds(now - downAt));
      input.Up(/*finger=*/1, screen.ToReal({x, 0}), Seconds(now - upAt));
    }
    RunFrame(now);
    return std::exchange(clicks, {});
  };
  const float centre = 0, elsewhere = 100;  // so far from each other that two taps are no double tap
  RunFrame(0.1);
  // The first tap closes the popup. The player still sees it during the other taps, because no frame is drawn.
  EXPECT_EQ(runFrameWithTaps(1.5, {{0.3, centre}, {0.8, centre}, {1.2, elsewhere}}), "popup ");
  // Drawing the table without the popup takes until 2.5.
  EXPECT_EQ(runFrameWithTaps(2.5, {{1.7, centre}, {1.9, elsewhere}}), "") << "a tap counted before the frame was drawn";
  EXPECT_EQ(runFrameWithTaps(2.8, {{2.7, centre}}), "") << "a tap counted too soon after the frame was drawn";
  EXPECT_EQ(runFrameWithTaps(2.9, {{2.85, centre}}), "table ");
}

TEST_F(LateFrameTest, AFlickKeepsTheSpeedOfTheFinger) {
  struct List : TouchArea {
    float fingerSpeedAtDragEnd = 0;  // pixels per second
    float DistanceDraggedBy(Vec2 movement) override { return std::abs(movement.x); }
    void OnDragEnded(const Finger& finger, bool /*isLifted*/) override { fingerSpeedAtDragEnd = finger.speed.x; }
  };
  Object& object = NewObject(stage.SceneRoot());
  object.Add<Widget>().size = {1000, 100};
  List& list = object.Add<List>();
  // All times are in milliseconds. The finger moves one pixel per millisecond, so its x is also the time.
  const int downAt = 50, upAt = 170;
  int eventAt = downAt;
  for (const int frameAt : {100, 116, 250}) {  // the last frame is late
    for (; eventAt <= std::min(frameAt, upAt); eventAt += 10) {
      auto sendEvent = &Input::Move;
      if (eventAt == downAt) sendEvent = &Input::Down;
      if (eventAt == upAt) sendEvent = &Input::Up;
      const Vec2 point{static_cast<float>(eventAt), 0};
      (input.*sendEvent)(/*finger=*/1, screen.ToReal(point), Seconds((frameAt - eventAt) / 1000.));
    }
    RunFrame(frameAt / 1000.);
  }
  EXPECT_NEAR(list.fingerSpeedAtDragEnd, 1000, 1);
}

TEST_F(WindowTest, AppEventsPauseResumeAndQuitTheGame) {
  struct Listener : Component {
    std::string calls;
    void OnPause(bool paused) override { calls += paused ? "paused " : "back "; }
    void OnQuit() override { calls += "quit"; }
  };
  auto& listener = NewObject(stage.SceneRoot()).Add<Listener>();
  listener.object.Add<Widget>().size = {9999, 9999};  // larger than the screen, so that a tap anywhere hits it
  listener.object.Add<Button>().clicked.Add([&] { listener.calls += "tapped "; });
  EachFrame([&](int frame) {
    if (frame == 2) {  // the player taps, then switches to another app
      Push(SDL_FINGERDOWN);
      Push(SDL_FINGERUP);
      Push(SDL_APP_WILLENTERBACKGROUND);
    }
    if (frame == 4) {  // frame 3 handled the tap; this frame follows OnPause and takes no time
      EXPECT_EQ(DeltaTime(), 0);
      Push(SDL_APP_DIDENTERFOREGROUND);
    }
    if (frame == 5) Push(SDL_QUIT);
    EXPECT_LT(frame, 6) << "the game goes on after it has quit";
  });
  window.RunUntilQuit();
  EXPECT_EQ(listener.calls, "tapped paused back quit");
}

TEST_F(WindowTest, TheAtlasIsClearedWhenTexturesAreLost) {
  uint32_t before = 0;
  EachFrame([&](int frame) {
    if (frame == 1) {
      before = screen.painter.atlas.LastClearId();
      Push(SDL_RENDER_DEVICE_RESET);
    }
    if (frame == 3) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_GT(screen.painter.atlas.LastClearId(), before);
}

TEST_F(WindowTest, TheScreenResizesWithTheWindow) {
  EachFrame([&](int frame) {
    if (frame == 1) SDL_SetWindowSize(SDL_RenderGetWindow(window.Renderer()), 1600, 720);
    if (frame == 3) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_EQ(screen.VisibleSize(), (Vec2{1600, 720}));
}

// The button is at the centre of the window's upper right quarter. The window has 1280 x 720 pixels.
class ButtonInWindowTest : public WindowTest {
 public:
  ButtonInWindowTest() {
    Object& object = NewObject(stage.SceneRoot());
    object.position = {320, 180};  // the screen's centre is at 0, and y goes up
    object.Add<Widget>().size = {100, 100};
    object.Add<Button>().clicked.Add([this] { ++clicks; });
  }
  int clicks = 0;
};

TEST_F(ButtonInWindowTest, IsClickedByTheMouse) {
  const auto pushMouse = [](uint32_t type) {
    SDL_Event event{};
    event.type = type;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = 960;  // pixels from the upper left corner
    event.button.y = 180;
    SDL_PushEvent(&event);
  };
  EachFrame([&](int frame) {
    if (frame == 1) {
      pushMouse(SDL_MOUSEBUTTONDOWN);
      pushMouse(SDL_MOUSEBUTTONUP);
    }
    if (frame == 2) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_EQ(clicks, 1);
}

TEST_F(ButtonInWindowTest, IsClickedByAFinger) {
  const auto pushFinger = [](uint32_t type) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = 7;
    event.tfinger.x = 0.75f;  // as a part of the window's size, from the upper left corner
    event.tfinger.y = 0.25f;
    SDL_PushEvent(&event);
  };
  EachFrame([&](int frame) {
    if (frame == 1) {
      pushFinger(SDL_FINGERDOWN);
      pushFinger(SDL_FINGERUP);
    }
    if (frame == 2) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_EQ(clicks, 1);
}

TEST_F(WindowTest, KeysReachTheGame) {
  const auto pushEscapeKey = [](uint32_t type) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = SDLK_ESCAPE;
    SDL_PushEvent(&event);
  };
  EachFrame([&](int frame) {
    if (frame == 1) pushEscapeKey(SDL_KEYDOWN);
    if (frame == 2) {
      EXPECT_TRUE(Keys::IsBackHeld());
      pushEscapeKey(SDL_KEYUP);
    }
    if (frame == 3) {
      EXPECT_TRUE(Keys::WasBackReleased());
      Push(SDL_QUIT);
    }
  });
  window.RunUntilQuit();
}

}  // namespace
}  // namespace engine
