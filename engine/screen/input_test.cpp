#include "engine/screen/input.h"

#include <SDL_keycode.h>

#include "engine/run/testing.h"

namespace engine {

// Records the events of a button: p(ressed), r(eleased), c(licked).
class ClickRecorder {
 public:
  explicit ClickRecorder(Button& button) {
    button.pressBegan.Add([this] { events_ += 'p'; });
    button.pressEnded.Add([this] { events_ += 'r'; });
    button.clicked.Add([this] { events_ += 'c'; });
  }
  std::string TakeEvents() { return std::exchange(events_, {}); }

 private:
  std::string events_;
};

TEST_SCENE(TheTopmostButtonUnderAFingerIsPressed) {
  Show(R"(
    <Object>
      <Widget.Button name="ground" size="1280 720"/>
      <Widget.Button name="small" size="40 40" area="98 0" at="-300 0"/>
      <Widget.Button name="off" size="100 100" enabled="false" at="-100 0"/>
      <Widget.Button name="zeroWidth" size="100 100" turn="0 90 0" at="100 0"/>
      <Panel size="100 100" clip="true" at="300 0">
        <Widget.Button name="cut" size="100 100" at="50 0"/>
        <Widget.Button name="tilted" size="200 20" at="100 100" turn="45"/>
      </Panel>
      <Object at="500 0"> <Button name="row"> <Widget size="100 100"/> <Widget size="20 20"/> </Button> </Object>
    </Object>)");
  ClickRecorder ground(*stage.Find("ground").Get<Button>());
  struct {
    const char* name;
    Vec2 point;
    bool isPressed;  // if false, "ground" behind it is pressed
  } cases[] = {
      {"small", {-348, 0}, true},  // its touch area is wider than its picture, not higher
      {"small", {-300, 21}, false}, {"off", {-100, 0}, false}, {"zeroWidth", {100, 0}, false},
      {"cut", {345, 0}, true},      {"cut", {355, 0}, false},  // outside the panel, which clips it
      {"tilted", {333, 33}, true},                             // only a corner of it is visible
      {"row", {540, 40}, true},                                // has no widget, so its first child is touched
  };
  for (auto& [name, point, isPressed] : cases) {
    SCOPED_TRACE(testing::Message() << name << " at " << point.x);
    ClickRecorder events(*stage.Find(name).Get<Button>());
    finger.Tap(point);
    EXPECT_EQ(events.TakeEvents(), isPressed ? "prc" : "");
    EXPECT_EQ(ground.TakeEvents(), isPressed ? "" : "prc");
  }
}

TEST_SCENE(HoveringIsReportedButIsNotATouch) {
  Show(R"(
    <Object>
      <Widget.Button name="left" size="100 100" at="-100 0"/> <Widget.Button name="right" size="100 100" at="100 0"/>
    </Object>)");
  std::string hoverEvents;
  for (const std::string name : {"left", "right"}) {
    stage.Find(name).Get<Button>()->hoverChanged.Add(
        [&hoverEvents, name](bool isOver) { hoverEvents += (isOver ? "+" : "-") + name + " "; });
  }
  const Vec2 onLeft{-100, 0}, alsoOnLeft{-90, 0}, onRight{100, 0}, between{0, 0};
  for (Vec2 point : {onLeft, alsoOnLeft, onRight, between}) {
    input.Hover(screen.ToReal(point));
    stage.Step();
    EXPECT_FALSE(input.HasTouchOrKeyPress());
  }
  EXPECT_EQ(hoverEvents, "+left -left +right -right ");
}

TEST_SCENE(APressedButtonIsClickedOnlyIfItStaysAvailable) {
  struct {
    const char* description;
    std::function<void(Object& button)> change;
    const char* expectedEvents;  // after the change, until the finger is lifted
  } cases[] = {
      {"nothing changes", [](Object&) {}, "rc"},
      {"the finger moves a little",
       [&](Object&) {
         finger.MoveTo({49, 12});
       },
       "rc"},
      {"the finger leaves the button",
       [&](Object&) {
         finger.MoveTo({80, 0});
       },
       "r"},
      {"destroyed", [](Object& button) { button.DestroyNow(); }, ""},
      {"hidden", [](Object& button) { button.SetActive(false); }, "r"},
      {"switched off", [](Object& button) { button.Get<Button>()->enabled = false; }, "r"},
      {"moved away from the resting finger", [](Object& button) { button.position.x = 300; }, "rc"},
      {"the app goes to the background", [&](Object&) { input.CancelAll(); }, "r"},
      {"a popup covers the button",
       [&](Object&) {
         Object& popup = Show(R"(<Panel depth="9"><Widget.Button size="600 400"/></Panel>)");
         popup.GetInTree<Button>()->pressEnded.Add(
             [] { ADD_FAILURE() << "the popup's button was released without being pressed"; });
       },
       "r"},
  };
  for (auto& [description, change, expectedEvents] : cases) {
    SCOPED_TRACE(description);
    Object& button = Show(R"(<Widget.Button size="100 100"/>)");
    ClickRecorder events(*button.Get<Button>());
    finger.Press({45, 0});
    EXPECT_EQ(events.TakeEvents(), "p");
    change(button);
    finger.Release();
    EXPECT_EQ(events.TakeEvents(), expectedEvents);
    for (auto& object : stage.SceneRoot().Children()) object->DestroyAtFrameEnd();
    stage.Step();
  }
}

TEST_SCENE(AButtonThatIsDestroyedWhenItsPressEndsIsNotClicked) {
  Object& object = Show(R"(<Widget.Button size="100 100"/>)");
  Button& button = *object.Get<Button>();
  ClickRecorder events(button);
  button.pressEnded.Add([&] { object.DestroyNow(); });
  finger.Tap(object);
  EXPECT_EQ(events.TakeEvents(), "pr");
}

constexpr Seconds untilSeen = 0.4s;      // long enough for the player to see a change and decide to tap
constexpr Seconds tooShortToSee = 0.2s;  // a tap after this time was decided before the change
constexpr Seconds longPause = 1s;        // earlier taps and changes have no effect on the next tap

// In front of the wide button "background" are "close", which hides itself when it is clicked, and "plus" on its right.
class ChangingButtonsTest : public SceneTest {
 protected:
  ChangingButtonsTest() {
    close.Get<Button>()->clicked.Add([this] { close.SetActive(false); });
  }
  // Taps at {x, 0}. Returns the events of "background" and "plus".
  std::string WaitTapAndTakeEvents(Seconds waitBefore, float x) {
    stage.RunFor(waitBefore);
    finger.TapImmediately({x, 0});
    return background.TakeEvents() + plus.TakeEvents();
  }
  std::string TapAndTakeEvents(float x) { return WaitTapAndTakeEvents(0s, x); }

  static constexpr float onClose = 45, onPlusBesideClose = 55, onPlus = 100, onBackground = -100;
  Object& scene = Show(R"(
    <Widget.Button name="background" size="400 100">
      <Widget.Button name="close" size="100 100"/> <Widget.Button name="plus" size="100 100" at="100 0" repeats="true"/>
    </Widget.Button>)");
  Object& close = *scene.FindDescendant("close");
  Object& buttonPlus = *scene.FindDescendant("plus");
  ClickRecorder background{*scene.Get<Button>()}, plus{*buttonPlus.Get<Button>()};
};

TEST_F(ChangingButtonsTest, ATapDoesNotReachAButtonThatJustAppeared) {
  TapAndTakeEvents(onClose);  // hides "close", so the next tap there can hit only "background"
  EXPECT_EQ(TapAndTakeEvents(onClose), "") << "the second of two quick taps hit a button that had just appeared";
  EXPECT_EQ(TapAndTakeEvents(onPlusBesideClose), "prc")
      << "a tap was ignored by a button nearby that had been there all the time";
  EXPECT_EQ(TapAndTakeEvents(onBackground), "prc") << "a tap elsewhere was ignored";
  EXPECT_EQ(WaitTapAndTakeEvents(untilSeen, onClose), "prc")
      << "a tap was ignored although the player had seen the button";
}

TEST_F(ChangingButtonsTest, ASlowerSecondTapDoesNotReachANewButton) {
  stage.RunFor(untilSeen);
  const Seconds holdTime = 0.1s;  // "close" disappears only when the finger is lifted
  finger.TapImmediately({onClose, 0}, holdTime);
  EXPECT_EQ(WaitTapAndTakeEvents(tooShortToSee, onClose), "");
}

TEST_F(ChangingButtonsTest, ANewButtonIgnoresAllTapsOfASeries) {
  WaitTapAndTakeEvents(untilSeen, onClose);
  for (int i = 0; i < 4; ++i) EXPECT_EQ(WaitTapAndTakeEvents(0.12s, onClose), "");
  EXPECT_EQ(WaitTapAndTakeEvents(untilSeen, onClose), "prc");
}

TEST_F(ChangingButtonsTest, AChangedButtonIgnoresTapsDecidedBeforeTheChange) {
  stage.RunFor(longPause);
  RejectStaleTaps(buttonPlus);  // as when the server's message changes the button
  EXPECT_EQ(TapAndTakeEvents(onPlus), "");
  EXPECT_EQ(TapAndTakeEvents(onBackground), "prc") << "a tap on another button was ignored";
}

TEST_F(ChangingButtonsTest, AButtonChangedByAReplyIgnoresTapsUntilThePlayerSeesTheChange) {
  WaitTapAndTakeEvents(longPause, onBackground);
  RejectStaleTaps(buttonPlus);  // the change is the reply to this tap
  Input::current->AcceptTapsOnLastTapResult();
  EXPECT_EQ(TapAndTakeEvents(onPlus), "");
  EXPECT_EQ(WaitTapAndTakeEvents(untilSeen, onPlus), "prc");
}

TEST_F(ChangingButtonsTest, AButtonChangedByThePlayersKeyAcceptsTapsImmediately) {
  stage.RunFor(longPause);
  Input::current->KeyDown(SDLK_ESCAPE);
  stage.Step();
  RejectStaleTaps(buttonPlus);
  EXPECT_EQ(TapAndTakeEvents(onPlus), "prc");
}

TEST_SCENE(AButtonThatChangesUnderAFingerIsClickedOnlyAfterThePlayerSeesIt) {
  Object& button = Show(R"(<Widget.Button size="100 100" repeats="true"/>)");
  ClickRecorder events(*button.Get<Button>());
  finger.Press(button);
  RejectStaleTaps(button);
  finger.Release();
  EXPECT_EQ(events.TakeEvents(), "pr") << "the button was clicked although it changed under the finger";
  finger.Press(button);
  RejectStaleTaps(button);
  stage.RunFor(untilSeen);
  finger.Release();
  EXPECT_EQ(events.TakeEvents(), "prc") << "the click was ignored although the player had seen the change";
}

TEST_SCENE(ATappedButtonWorksAgainOnceItsReplyArrives) {
  Object& scene = Show(R"(
    <Widget.Button name="next" size="100 100">
      <Panel name="busy" depth="1"> <Widget.Button size="1280 720"/> </Panel>
    </Widget.Button>)");
  Object& busy = *scene.FindDescendant("busy");  // covers the screen until the reply to a tap arrives
  const auto showReply = [&] {
    busy.SetActive(false);
    Input::current->AcceptTapsOnLastTapResult();
  };
  showReply();  // the test begins with a usable button
  stage.RunFor(longPause);
  ClickRecorder next(*scene.Get<Button>());
  scene.Get<Button>()->clicked.Add([&] { busy.SetActive(true); });
  for (const Seconds replyTime : {0.2s, 0.4s, 0.6s}) {
    finger.TapImmediately({0, 0});
    stage.RunFor(replyTime);
    showReply();
    stage.RunFor(0.1s);  // the player waits for the button and taps it at once
    next.TakeEvents();   // removes the events of the first tap
    finger.TapImmediately({0, 0});
    EXPECT_EQ(next.TakeEvents(), "prc") << replyTime.count();
    showReply();
    stage.RunFor(longPause);
  }
}

// The button "seat" appears as the reply to the player's last tap.
class NewButtonTest : public SceneTest {
 protected:
  void ShowSeatAsReply() {
    seat.SetActive(true);
    Input::current->AcceptTapsOnLastTapResult();
    stage.Step();
  }
  static constexpr Vec2 onFirstButton{0, 0}, onSeat{200, 0};
  Object& scene =
      Show(R"(<Widget.Button size="100 100"> <Widget.Button name="seat" size="100 100" at="200 0"/> </Widget.Button>)");
  Object& seat = *scene.FindDescendant("seat");
  ClickRecorder events{*seat.Get<Button>()};
};

TEST_F(NewButtonTest, AcceptsAQuickTapOnlyIfTheReplyWasQuick) {
  for (const auto& [replyTime, expectedEvents] : {std::pair{0.4s, "prc"}, {3s, ""}}) {
    seat.SetActive(false);
    stage.RunFor(longPause);
    finger.TapImmediately(onFirstButton);
    stage.RunFor(replyTime);
    ShowSeatAsReply();
    finger.TapImmediately(onSeat);
    EXPECT_EQ(events.TakeEvents(), expectedEvents) << replyTime.count();
  }
}

TEST_F(NewButtonTest, IsNotClickedByAFingerThatKeepsTapping) {
  seat.SetActive(false);
  for (int i = 0; i < 3; ++i) {
    stage.RunFor(0.2s);
    finger.TapImmediately(onSeat);
  }
  ShowSeatAsReply();
  finger.TapImmediately(onSeat);
  EXPECT_EQ(events.TakeEvents(), "");
}

TEST_SCENE(AfterAMissedTapThePlayerHasToPause) {
  Button& play = *Show(R"(<Widget.Button size="100 100"/>)").Get<Button>();
  ClickRecorder events(play);
  const auto tap = [&](Seconds waitBefore) {
    stage.RunFor(waitBefore);
    finger.TapImmediately(play.object);
    return events.TakeEvents();
  };
  const auto missATap = [&] {
    play.enabled = false;
    tap(longPause);
    play.enabled = true;
    RequirePauseIfLastTapMissed();
  };
  // The player has to pause for 0.6 s, but taps are ignored for 2 s at most.
  missATap();
  EXPECT_EQ(tap(0.4s), "") << "a tap right after a missed one was counted";
  for (int i = 0; i < 3; ++i) EXPECT_EQ(tap(0.4s), "");
  EXPECT_EQ(tap(0.4s), "prc") << "a player who keeps tapping is ignored for too long";
  missATap();
  EXPECT_EQ(tap(0.7s), "prc") << "a tap after a pause was ignored";
  RequirePauseIfLastTapMissed();
  EXPECT_EQ(tap(0.3s), "prc") << "a tap was ignored although no other one was missed";
}

TEST_SCENE(AQuickSecondTapCountsOnlyOnARepeatingButton) {
  Show(R"(
    <Object>
      <Widget.Button name="heart" size="90 90"/> <Widget.Button name="plus" size="90 90" at="90 0" repeats="true"/>
    </Object>)");
  ClickRecorder heart(*stage.Find("heart").Get<Button>()), plus(*stage.Find("plus").Get<Button>());
  const auto tapThrice = [this](const char* name, Seconds timeFromTapToTap) {
    const Seconds holdTime = 0.08s;
    for (int i = 0; i < 3; ++i) {
      finger.TapImmediately(stage.Find(name), holdTime);
      stage.RunFor(timeFromTapToTap - holdTime);
    }
  };
  tapThrice("heart", 0.15s);
  EXPECT_EQ(heart.TakeEvents(), "prcprc") << "of three quick taps, only the second one must be ignored";
  stage.RunFor(longPause);
  tapThrice("heart", 0.33s);
  EXPECT_EQ(heart.TakeEvents(), "prcprcprc") << "one of three slower taps was ignored";
  tapThrice("plus", 0.15s);
  EXPECT_EQ(plus.TakeEvents(), "prcprcprc");
}

TEST_SCENE(QuickTapsOnTwoNeighbouringButtonsBothCount) {
  Show(R"(
    <Object>
      <Widget.Button name="five" size="90 90"/> <Widget.Button name="six" size="90 90" at="90 0"/>
    </Object>)");
  ClickRecorder five(*stage.Find("five").Get<Button>()), six(*stage.Find("six").Get<Button>());
  stage.Step();
  const Vec2 onFive{30, 0}, onSix{60, 0};  // so close that they could be a double tap
  finger.TapImmediately(onFive);
  finger.TapImmediately(onSix);
  EXPECT_EQ(five.TakeEvents() + six.TakeEvents(), "prcprc") << "a tap on one of two neighbouring buttons was ignored";
}

// Two cards, of which "b" covers a part of "a".
class MovingRowTest : public SceneTest {
 protected:
  MovingRowTest() {
    for (const char* name : {"a", "b"}) {
      stage.Find(name).Get<Button>()->clicked.Add([this, name] { clicked += name; });
    }
    stage.Step();
  }
  void Slide(float distance) {
    for (auto& card : row.Children()) card->position.x += distance;
  }
  Object& row = Show(R"(
    <Object>
      <Widget.Button name="a" size="120 160" at="-40 0"/> <Widget.Button name="b" size="120 160" at="40 0"/>
    </Object>)");
  std::string clicked;
};

TEST_F(MovingRowTest, TapsHitOldPositionsRightAfterAMovement) {
  Slide(-80);  // now "b" covers the place where "a" was
  stage.RunFor(tooShortToSee);
  finger.TapImmediately({-80, 0});
  EXPECT_EQ(std::exchange(clicked, ""), "a");
  stage.RunFor(untilSeen);
  finger.TapImmediately({-80, 0});
  EXPECT_EQ(clicked, "b") << "a tap hit the old position although the player had seen the move";
}

TEST_F(MovingRowTest, EachFingerClicksWhatWasThereWhenItCameDown) {
  Slide(-80);
  stage.RunFor(longPause);
  finger.Press({-80, -40});  // on "b"
  Slide(80);                 // "a" is there again
  stage.RunFor(longPause);
  secondFinger.TapImmediately({-80, 40});
  EXPECT_EQ(std::exchange(clicked, ""), "a") << "a second finger did not hit the button that is there now";
  finger.Release();
  EXPECT_EQ(clicked, "b");
}

TEST_F(MovingRowTest, ATapOnADestroyedButtonDoesNotHitTheOneBelowIt) {
  stage.RunFor(untilSeen);
  stage.Find("b").DestroyNow();
  finger.TapImmediately({0, 60});  // where "b" covered "a"
  EXPECT_EQ(clicked, "");
}

TEST_SCENE(AChangedButtonIgnoresTapsEvenAfterATapElsewhere) {
  Object& button = Show(R"(<Widget.Button size="100 100"/>)");
  ClickRecorder events(*button.Get<Button>());
  // A message from the server changes the button in the frame of the tap.
  stage.afterFrame = [&] { RejectStaleTaps(button); };
  const Vec2 besideButton{300, 0};
  finger.TapImmediately(besideButton);
  stage.afterFrame = {};
  finger.TapImmediately(button);
  EXPECT_EQ(events.TakeEvents(), "");
}

// TestFinger::Tap waits until the button accepts taps. It must not crash if the button is destroyed during this wait.
TEST_SCENE(ATestFingerCanWaitForAButtonThatIsDestroyed) {
  const Ref button = Show(R"(<Widget.Button size="100 100"/>)");
  RejectStaleTaps(*button);
  stage.frameBegan.Add([=] { button->DestroyAtFrameEnd(); });
  finger.Tap(*button);
  EXPECT_FALSE(button);
}

TEST_SCENE(AFailingHandlerDoesNotStopLaterEvents) {
  Button& button = *Show(R"(<Widget.Button size="100 100"/>)").Get<Button>();
  button.pressBegan.Add([] { throw std::runtime_error("no such room"); });
  ClickRecorder events(button);
  ExpectError("no such room");
  finger.Tap(button);
  EXPECT_EQ(events.TakeEvents(), "rc");  // the failure stopped only the later handler of `pressBegan`
}

// The buttons "a" and "b" are in front of a larger one.
class TwoFingersTest : public SceneTest {
 protected:
  static constexpr Vec2 onA{-200, 0}, onB{0, 0}, onLargeButton{400, 0};
  Object& scene = Show(R"(
    <Widget.Button name="background" size="900 600">
      <Widget.Button name="a" size="100 100" at="-200 0"/> <Widget.Button name="b" size="100 100"/>
    </Widget.Button>)");
  ClickRecorder a{*scene.FindDescendant("a")->Get<Button>()}, b{*scene.FindDescendant("b")->Get<Button>()};
};

TEST_F(TwoFingersTest, OnOneButtonPressItOnce) {
  finger.Press(onA);
  secondFinger.Press(onA);
  EXPECT_EQ(a.TakeEvents(), "p");
  EXPECT_EQ(FingersThisFrame().size(), 2u);
  secondFinger.Release();
  EXPECT_TRUE(FingersThisFrame()[1].ended);
  EXPECT_EQ(a.TakeEvents(), "");
  finger.Release();
  EXPECT_EQ(a.TakeEvents(), "rc");
}

TEST_F(TwoFingersTest, CanPressTwoButtons) {
  for (const Vec2 restingAt : {onA, onLargeButton}) {
    finger.Press(restingAt);
    secondFinger.Tap(onB);
    EXPECT_EQ(b.TakeEvents(), "prc") << "a resting finger at " << restingAt.x << " blocked the other one";
    finger.Release();
  }
  EXPECT_EQ(a.TakeEvents(), "prc");
}

TEST_F(TwoFingersTest, PressOnlyOneButtonIfMultiTouchIsOff) {
  input.isMultiTouchAllowed = false;
  finger.Press(onA);
  secondFinger.Tap(onB);
  EXPECT_EQ(b.TakeEvents(), "");
  finger.Release();
  EXPECT_EQ(a.TakeEvents(), "prc");
}

TEST_SCENE(TheRightMouseButtonIsInputButPressesNothing) {
  ClickRecorder events(*Show(R"(<Widget.Button size="100 100"/>)").Get<Button>());
  const Vec2 centre = screen.ToReal({0, 0});
  input.Down(Input::rightButton, centre);
  stage.Step();
  EXPECT_TRUE(HasTouchOrKeyPress());
  EXPECT_EQ(events.TakeEvents(), "") << "the right mouse button pressed something";
  input.Up(Input::rightButton, centre);
  stage.Step();
  EXPECT_TRUE(HasTouchOrKeyPress()) << "the frame in which the button was released does not count";
  stage.Step();
  EXPECT_FALSE(HasTouchOrKeyPress());
}

TEST_SCENE(KeyPressesAndReleasesAreReportedForOneFrame) {
  input.KeyDown(SDLK_ESCAPE);
  input.KeyDown(SDLK_KP_ENTER);
  stage.Step();
  EXPECT_TRUE(Keys::IsBackHeld());
  EXPECT_TRUE(Keys::WasReturnPressed());
  EXPECT_TRUE(HasTouchOrKeyPress());
  input.KeyDown(SDLK_KP_ENTER);  // a key repeat
  stage.Step();
  EXPECT_TRUE(Keys::IsBackHeld());
  EXPECT_FALSE(Keys::WasReturnPressed());
  EXPECT_FALSE(HasTouchOrKeyPress());
  EXPECT_FALSE(Keys::WasBackReleased());
  input.KeyUp(SDLK_ESCAPE);
  stage.Step();
  EXPECT_TRUE(Keys::WasBackReleased());
  EXPECT_FALSE(Keys::IsBackHeld());
  stage.Step();
  EXPECT_FALSE(Keys::WasBackReleased());
}

TEST_SCENE(TypedDigitsAreReportedInTheirOrder) {
  for (int key : {SDLK_1, SDLK_1, SDLK_KP_0, SDLK_BACKSPACE, SDLK_a, SDLK_KP_9}) {  // all within one frame
    input.KeyDown(key);
    input.KeyUp(key);
  }
  stage.Step();
  EXPECT_EQ(Keys::TypedDigitsAndBackspace(), "110\b9");
}

}  // namespace engine
