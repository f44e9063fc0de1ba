#include "engine/run/window.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/run/debug_gui.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/button.h"

namespace engine {
namespace {

TEST(FramePacerTest, TheFrameRateDropsWhileNothingMoves) {
  Stage stage;
  FramePacer pacer;
  auto rate = [&](double now) {
    pacer.BeginFrame(now);
    return std::lround(1 / (pacer.NextFrameTime() - now));
  };
  pacer.SkipTimeSinceLastFrame(10);
  EXPECT_EQ(rate(10), 60);
  EXPECT_EQ(rate(10.4), 60);
  EXPECT_EQ(rate(10.6), 20);
  pacer.NoteActivity(10.7);
  EXPECT_EQ(rate(10.7), 60);
  stage.maxFrameRate = 5;  // a scene can ask for fewer frames
  EXPECT_EQ(rate(10.8), 5);
  stage.maxFrameRate = 60;
  pacer.isWindowHidden = true;
  EXPECT_EQ(rate(10.9), 5);
}

TEST(FramePacerTest, ALateFrameIsCaughtUpInSmallSteps) {
  Stage stage;
  FramePacer pacer;
  std::vector<float> steps;
  stage.frameBegan.Add([&] { steps.push_back(GameSecondsSinceLastFrame()); });
  const struct {
    double frameSeconds;
    size_t stepCount;
    float stepSeconds;
  } cases[] = {{0.016, 1, 0.016f}, {0.1, 3, 0.1f / 3}, {1, 20, 0.05f}, {3600, 20, 0.25f}};
  double now = 0;
  pacer.SkipTimeSinceLastFrame(now);
  for (auto& [frameSeconds, stepCount, stepSeconds] : cases) {
    steps.clear();
    now += frameSeconds;
    pacer.BeginFrame(now);
    pacer.RunSteps();
    EXPECT_EQ(steps.size(), stepCount) << frameSeconds;
    EXPECT_FLOAT_EQ(steps[0], stepSeconds) << frameSeconds;
  }
  stage.buildScene = [](const std::string&, Object&) {};
  stage.LoadScene("next");  // the new scene does not catch up on time before it was loaded
  steps.clear();
  pacer.BeginFrame(now + 1);
  pacer.RunSteps();
  EXPECT_EQ(steps.size(), 1u);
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

  static void Push(uint32_t type, int windowEvent = 0) {
    SDL_Event event{};
    event.type = type;
    event.window.event = static_cast<uint8_t>(windowEvent);
    SDL_PushEvent(&event);
  }
  // Runs f in each frame, except while events that it has pushed are still waiting.
  template <class F> void EachFrame(F f) {
    stage.frameBegan.Add([f, frame = 0]() mutable {
      if (!SDL_HasEvents(SDL_FIRSTEVENT, SDL_LASTEVENT)) f(++frame);
    });
  }
};

TEST_F(WindowTest, AfterALateFrameChangedButtonsIgnoreQuickTaps) {
  Object& object = NewObject(stage.SceneRoot());
  object.Add<Widget>().size = {100, 100};
  int clicks = 0;
  object.Add<Button>().clicked.Add([&] { ++clicks; });
  FramePacer pacer;
  const auto frame = [&](double now) {
    pacer.BeginFrame(now);
    pacer.RunSteps();
    screen.DrawIfChanged();
  };
  const auto tap = [&](double tappedAt, double now) {
    input.Down(1, screen.ToReal({}), Seconds(now - tappedAt));
    input.Up(1, screen.ToReal({}), Seconds(now - tappedAt));
    frame(now);
    return std::exchange(clicks, 0);
  };
  pacer.SkipTimeSinceLastFrame(0);
  bool isFirstStep = true;
  stage.frameBegan.Add([&] {
    if (std::exchange(isFirstStep, false)) RejectStaleTaps(object);
  });
  frame(0.1);  // runs in several steps; drawing it takes until 0.2
  frame(0.2);
  EXPECT_EQ(tap(0.4, 0.41), 0) << "a tap was counted 0.2 s after the change was drawn";
  EXPECT_EQ(tap(0.5, 0.51), 1);
}

TEST_F(WindowTest, TapsDuringAFreezeReachOnlyWhatThePlayerSaw) {
  const auto add = [&](int depth) -> Object& {
    Object& object = NewObject(stage.SceneRoot());
    object.Add<Panel>().depth = depth;
    object.Add<Widget>().size = {300, 100};
    return object;
  };
  std::string clicks;
  Object &table = add(0), &popup = add(1);
  table.Add<Button>().clicked.Add([&] { clicks += "table "; });
  popup.Add<Button>().clicked.Add([&] {
    clicks += "popup ";
    popup.SetActive(false);
  });
  FramePacer pacer;
  pacer.SkipTimeSinceLastFrame(0);
  const auto frame = [&](double now, std::initializer_list<std::pair<double, float>> taps) {
    for (auto [tappedAt, x] : taps) {
      input.Down(1, screen.ToReal({x, 0}), Seconds(now - tappedAt));
      input.Up(1, screen.ToReal({x, 0}), Seconds(now - tappedAt - 0.05));
    }
    pacer.BeginFrame(now);
    pacer.RunSteps();
    screen.DrawIfChanged();
    return std::exchange(clicks, {});
  };
  frame(0.1, {});
  EXPECT_EQ(frame(1.5, {{0.3, 0}, {0.8, 0}, {1.2, 100}}), "popup ");
  EXPECT_EQ(frame(2.5, {{1.7, 0}, {1.9, 100}}), "") << "a tap was counted before the frame was drawn";
  EXPECT_EQ(frame(2.8, {{2.7, 0}}), "") << "a tap was counted too soon after the frame was drawn";
  EXPECT_EQ(frame(2.9, {{2.85, 0}}), "table ");
}

TEST_F(WindowTest, AFlickKeepsTheFingersSpeedInALateFrame) {
  struct List : TouchArea {
    float speed = 0;
    float DistanceDraggedBy(Vec2 way) override { return std::abs(way.x); }
    void OnDragEnded(const Finger& finger, bool) override { speed = finger.speed.x; }
  };
  Object& object = NewObject(stage.SceneRoot());
  object.Add<Widget>().size = {1000, 100};
  List& list = object.Add<List>();
  FramePacer pacer;
  pacer.SkipTimeSinceLastFrame(0);
  int movedAt = 50;  // milliseconds
  for (const int now : {100, 116, 250}) {
    for (; movedAt <= std::min(now, 170); movedAt += 10) {
      auto sendEvent = &Input::Move;
      if (movedAt == 50) sendEvent = &Input::Down;
      if (movedAt == 170) sendEvent = &Input::Up;
      (input.*sendEvent)(1, screen.ToReal({static_cast<float>(movedAt), 0}), Seconds((now - movedAt) / 1000.));
    }
    pacer.BeginFrame(now / 1000.);
    pacer.RunSteps();
  }
  EXPECT_NEAR(list.speed, 1000, 1);
}

TEST_F(WindowTest, AppEventsPauseResumeAndQuitTheGame) {
  struct Listener : Component {
    std::string calls;
    void OnPause(bool paused) override { calls += paused ? "paused " : "back "; }
    void OnQuit() override { calls += "quit"; }
  };
  auto& listener = NewObject(stage.SceneRoot()).Add<Listener>();
  listener.object.Add<Widget>().size = {9999, 9999};
  listener.object.Add<Button>().clicked.Add([&] { listener.calls += "tapped "; });
  EachFrame([&](int frame) {
    if (frame == 2) {  // the player has tapped, then switched to another app
      Push(SDL_FINGERDOWN);
      Push(SDL_FINGERUP);
      Push(SDL_APP_WILLENTERBACKGROUND);
    }
    if (frame == 4) {  // the last frame before the app is paused
      EXPECT_EQ(GameSecondsSinceLastFrame(), 0);
      Push(SDL_APP_DIDENTERFOREGROUND);
    }
    if (frame == 5) Push(SDL_QUIT);
    EXPECT_LT(frame, 6);
  });
  window.RunUntilQuit();
  EXPECT_EQ(listener.calls, "tapped paused back quit");
}

TEST_F(WindowTest, PicturesAreReloadedWhenTexturesAreLost) {
  uint32_t before = 0;
  EachFrame([&](int frame) {
    if (frame == 1) before = screen.painter.atlas.LastClearId();
    if (frame == 1) Push(SDL_RENDER_DEVICE_RESET);
    if (frame == 3) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_GT(screen.painter.atlas.LastClearId(), before);
}

TEST_F(WindowTest, TheScreenResizesWithTheWindow) {
  EachFrame([&](int frame) {
    if (frame == 1) SDL_SetWindowSize(SDL_GetWindowFromID(1), 1600, 720);
    if (frame == 3) Push(SDL_QUIT);
  });
  window.RunUntilQuit();
  EXPECT_EQ(screen.VisibleSize(), (Vec2{1600, 720}));
}

TEST_F(WindowTest, TouchesAndKeysReachTheGame) {
  auto mouse = [](uint32_t type, int x, int y) {
    SDL_Event event{};
    event.type = type;
    event.button.button = SDL_BUTTON_LEFT;
    event.button.x = x;
    event.button.y = y;
    SDL_PushEvent(&event);
  };
  auto finger = [](uint32_t type, float x, float y) {
    SDL_Event event{};
    event.type = type;
    event.tfinger.fingerId = 7;
    event.tfinger.x = x;
    event.tfinger.y = y;
    SDL_PushEvent(&event);
  };
  auto key = [](uint32_t type, int key) {
    SDL_Event event{};
    event.type = type;
    event.key.keysym.sym = key;
    SDL_PushEvent(&event);
  };
  Object& object = NewObject(stage.SceneRoot());
  object.position = {320, 180};
  object.Add<Widget>().size = {100, 100};
  int clicks = 0;
  Button& button = object.Add<Button>();
  button.repeats = true;
  button.clicked.Add([&] { ++clicks; });
  EachFrame([&](int frame) {
    switch (frame) {
      case 1: mouse(SDL_MOUSEBUTTONDOWN, 960, 180); return mouse(SDL_MOUSEBUTTONUP, 960, 180);
      case 2: finger(SDL_FINGERDOWN, 0.75f, 0.25f); return finger(SDL_FINGERUP, 0.75f, 0.25f);
      case 3: EXPECT_EQ(clicks, 2); return key(SDL_KEYDOWN, SDLK_ESCAPE);
      case 4: EXPECT_TRUE(Keys::IsBackHeld()); return key(SDL_KEYUP, SDLK_ESCAPE);
      case 5: EXPECT_TRUE(Keys::WasBackReleased()); return Push(SDL_QUIT);
    }
  });
  window.RunUntilQuit();
  EXPECT_EQ(clicks, 2);
}

}  // namespace
}  // namespace engine
