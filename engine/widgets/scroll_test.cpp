#include "engine/widgets/scroll.h"

#include "engine/run/testing.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/layout.h"

namespace engine {

// A list with 1,000 rows of 80, which are 10 apart. Its visible part is 400 high and begins at the top of the screen.
struct ScrollListTest : SceneTest {
  ScrollListTest() {
    Object& row = templates.Add("Row", R"(<Widget.Button size="600 80"/>)");
    for (int i = 0; i < 1000; ++i) {
      Button& button = *CopyTree(row, scroll.content->object).Get<Button>();
      button.pressed.Add([this] { ++pressedCount; });
      button.pressEnded.Add([this] { --pressedCount; });
      button.clicked.Add([this, i] { clicked.push_back(i); });
    }
    scroll.moved.Add([this] { ++moveCount; });
    scroll.dragEnded.Add([this] { ++dragCount; });
    scroll.rested.Add([this] { ++restCount; });
    stage.Step();
  }
  Scroll& scroll = *Show(R"(
    <Panel.Scroll size="600 400" clip="true" at="0 170"> <Rows name="content" spacing="10"/> </Panel.Scroll>)")
                        .Get<Scroll>();
  int pressedCount = 0, moveCount = 0, dragCount = 0, restCount = 0;
  std::vector<int> clicked;
};

TEST_F(ScrollListTest, FollowsTheFingerExactly) {
  EXPECT_EQ(scroll.MeasureMaxPosition(), 1000 * 90 - 10 - 400);
  int drawn = 0;
  screen.VisitWidgetsFromTopUntil([&](auto&) { return ++drawn > 100; });
  EXPECT_LT(drawn, 10) << "rows outside the view are drawn";
  finger.Press({0, 0});
  EXPECT_EQ(pressedCount, 0) << "a row reacted at once, so each flick would highlight the row where it begins";
  finger.MoveTo({0, 10}, 0.1s);
  EXPECT_EQ(pressedCount, 1);
  EXPECT_EQ(scroll.Position(), 0) << "a finger that moved a little scrolled the list";
  finger.MoveTo({3, 50});
  EXPECT_EQ(pressedCount, 0) << "the row stayed pressed although the press became a drag";
  float begun = scroll.Position();
  EXPECT_NEAR(begun, 50 - TouchArea::defaultMaxPressMovement, 0.01) << "the list jumped when the drag began";
  for (float y : {51.f, 170.f, 90.f, 95.f}) {
    finger.MoveTo({200, y});
    EXPECT_NEAR(scroll.Position(), begun + y - 50, 0.01);
    EXPECT_NEAR(scroll.content->object.position.y, 200 - 1000 * 45 + 5 + scroll.Position(), 0.5);
  }
  EXPECT_EQ(moveCount, 5);
  secondFinger.Drag({{100, 0}, {100, 150}}, 0.1s);
  EXPECT_EQ(moveCount, 5) << "the list followed a second finger";
  stage.Advance(0.1s);
  finger.Release();
  stage.Step();
  EXPECT_NEAR(scroll.Position(), begun + 45, 0.01) << "the list moved on although the finger had rested";
  EXPECT_TRUE(dragCount == 1 && restCount == 1);
  finger.Tap({0, 110});
  EXPECT_EQ(clicked, std::vector{3}) << "the drag clicked a row, or the tap did not";
}

TEST_F(ScrollListTest, KeepsTheSpeedOfTheFingerAfterAFlick) {
  // The finger moves slowly, then fast. Only its last speed counts, and the result does not depend on the frame rate.
  for (double frame : {1 / 60., 1 / 20., 1 / 144.}) {
    scroll.SetPosition(0);
    double start = RealTime();
    auto place = [&](double time) {
      auto y = static_cast<float>(time < 0.3 ? time * 100 : 30 + (time - 0.3) * 1500);
      return screen.ToReal({0, y});
    };
    input.Down(1, place(0));
    stage.Step(Seconds(frame));
    double reportedUntil = 0;
    while (reportedUntil < 0.45) {  // the screen reports the finger every 8 ms, independently of the frames
      double now = RealTime() - start + frame;
      for (; reportedUntil + 0.008 < now && reportedUntil < 0.45; reportedUntil += 0.008)
        input.Move(1, place(reportedUntil), Seconds(now - reportedUntil));
      if (reportedUntil >= 0.45) input.Up(1, place(reportedUntil - 0.008), Seconds(now - reportedUntil));
      stage.Step(Seconds(frame));
    }
    EXPECT_NEAR(scroll.speedTowardsEnd, 1500 * std::exp(-2 * frame), 20) << frame;
    float releasePosition = scroll.Position(), goal = scroll.ExpectedStopPosition();
    EXPECT_NEAR(goal - releasePosition, scroll.speedTowardsEnd / 2, 1);
    for (double passed = 0; passed < 1; passed += frame) stage.Step(Seconds(frame));
    EXPECT_NEAR(scroll.Position(), releasePosition + (goal - releasePosition) * (1 - std::exp(-2)), 25) << frame;
    while (scroll.speedTowardsEnd != 0) stage.Step(Seconds(frame));
    EXPECT_NEAR(scroll.Position(), goal, 12) << "the list did not stop near its destination";
  }
}

TEST_F(ScrollListTest, StopsAtATouch) {
  finger.Flick({0, 0}, {0, 150}, 0.1s);
  EXPECT_GT(scroll.speedTowardsEnd, 1000);
  finger.Press({0, 100});
  float stopped = scroll.Position();
  stage.Advance(0.2s);
  EXPECT_EQ(scroll.Position(), stopped);
  finger.MoveTo({0, 95});
  EXPECT_NEAR(scroll.Position(), stopped - 5, 0.01) << "the list did not follow the finger that had stopped it";
  finger.Release();
  stage.Step();
  EXPECT_TRUE(clicked.empty() && pressedCount == 0);
  EXPECT_EQ(restCount, 1);
  finger.Tap({0, 100});
  EXPECT_EQ(clicked.size(), 1u);
}

TEST_F(ScrollListTest, CanBePulledPastItsEndsAndSpringsBack) {
  finger.Press({0, 0});
  finger.MoveTo({0, -114}, 0.2s);
  float pulled = scroll.Position();
  EXPECT_TRUE(pulled < -30 && pulled > -60) << pulled;
  finger.MoveTo({0, -214}, 0.2s);
  EXPECT_TRUE(scroll.Position() < pulled && scroll.Position() > pulled * 2) << "the list did not get harder to pull";
  finger.MoveTo({0, -114}, 0.2s);
  EXPECT_NEAR(scroll.Position(), pulled, 0.01);
  finger.Release();
  float before = pulled;
  while (scroll.Position() != 0) {
    stage.Step();
    ASSERT_GE(scroll.Position(), before) << "the list swung while it came back";
    before = scroll.Position();
  }
  EXPECT_LT(RealTime(), 1.5);

  for (double frame : {1 / 60., 1 / 20.}) {
    scroll.SetNormalizedPosition(1);
    scroll.speedTowardsEnd = 6000;
    float furthest = 0;
    do {
      stage.Step(Seconds(frame));
      furthest = std::max(furthest, scroll.Position() - scroll.MeasureMaxPosition());
    } while (scroll.Position() != scroll.MeasureMaxPosition());
    EXPECT_TRUE(furthest > 15 && furthest < 0.04f * 720) << furthest;
  }
}

TEST_F(ScrollListTest, CanBeScrolledByCodeAndMouseWheel) {
  Object& extra = CopyTree(templates.Get("Row"), scroll.content->object);
  scroll.SetNormalizedPosition(1);
  EXPECT_EQ(scroll.Position(), 1001 * 90 - 10 - 400) << "a row that was added in this frame was not counted";
  extra.SetActive(false);
  stage.Advance(1s);
  EXPECT_EQ(scroll.Position(), scroll.MeasureMaxPosition()) << "the list did not move when it became shorter";

  scroll.SetPosition(0);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.Advance(1s);
  float step = scroll.Position();
  EXPECT_GT(step, 50);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.Advance(1s);
  EXPECT_EQ(scroll.Position(), 3 * step);

  scroll.enabled = false;
  finger.Flick({0, -25}, {0, 0}, 0.1s);
  EXPECT_EQ(scroll.Position(), 3 * step);
  EXPECT_EQ(clicked.size(), 1u) << "a flick that stays within a row of a disabled list did not click it";
}

TEST_F(ScrollListTest, ATapAfterScrollingHitsTheVisibleRow) {
  const auto expectTapHitsVisibleRow = [&] {
    const auto row = input.FindTopmostTouchable({0, 0})->SiblingIndex();
    finger.TapWithoutWaiting({0, 0});
    EXPECT_EQ(std::exchange(clicked, {}), std::vector{static_cast<int>(row)});
  };
  stage.Advance(0.5s);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.Advance(0.3s);
  expectTapHitsVisibleRow();

  stage.Advance(0.5s);
  finger.Drag({{0, 120}, {0, 0}}, 0.1s);
  stage.Advance(0.1s);
  expectTapHitsVisibleRow();

  scroll.SetPosition(5);
  stage.Advance(0.5s);
  scroll.SpringTo(185);  // as an arrow button does
  stage.Advance(0.6s);
  expectTapHitsVisibleRow();
}

TEST_F(ScrollListTest, KeepsItsViewWhenRowsAreInsertedAbove) {
  auto insert = [&] {
    CopyTree(templates.Get("Row"), scroll.content->object).SetSiblingIndex(0);
    scroll.KeepViewAfterGrowth(90);
  };
  scroll.SetPosition(45000);
  stage.Step();
  Object& row = *scroll.content->object.Children()[500];
  float before = row.WorldPosition().y;
  insert();
  stage.Step();
  EXPECT_NEAR(row.WorldPosition().y, before, 0.01);

  finger.Press({0, 0});
  finger.MoveTo({0, 50}, 0.1s);
  before = row.WorldPosition().y;
  insert();
  finger.MoveTo({0, 60});
  EXPECT_NEAR(row.WorldPosition().y, before + 10, 0.01) << "the finger no longer holds the same place";
  finger.MoveTo({0, 200}, 0.1s);
  finger.Release();
  float speedTowardsEnd = scroll.speedTowardsEnd;
  insert();
  EXPECT_EQ(scroll.speedTowardsEnd, speedTowardsEnd);
}

// A strip of five cards, of which three are visible, above a slider. Both are in a page that scrolls vertically.
struct CardStripTest : SceneTest {
  Object& page = Show(R"(
    <Panel.Scroll name="page" size="600 400" clip="true">
      <Rows name="content">
        <Panel.Scroll name="strip" axis="Horizontal" size="600 300" clip="true">
          <Grid.CenterOnChild name="content" cell="200 300"> 
            <Widget size="190 300"/> <Widget size="190 300"/> <Widget size="190 300"/> <Widget size="190 300"/> <Widget size="190 300"/>
          </Grid.CenterOnChild>
        </Panel.Scroll>
        <Widget.Slider name="slider" size="400 100"/>
        <Widget size="600 600"/>
      </Rows>
    </Panel.Scroll>)");
  Scroll &pageScroll = *page.Get<Scroll>(), &strip = *page.FindDescendant("strip")->Get<Scroll>();
  CenterOnChild& centre = *strip.content->object.Get<CenterOnChild>();
  Slider& slider = *page.FindDescendant("slider")->Get<Slider>();
};

TEST_F(CardStripTest, KeepsTheDirectionThatADragBeganWith) {
  centre.SetEnabled(false);
  stage.Step();
  finger.Press({0, 100});
  finger.MoveTo({-40, 115});
  finger.MoveTo({-45, 300}, 0.1s);
  EXPECT_GT(strip.Position(), 20);
  EXPECT_EQ(pageScroll.Position(), 0);
  stage.Advance(0.1s);
  finger.Release();

  finger.Press({0, 100});
  finger.MoveTo({-15, 130});
  finger.MoveTo({-300, 130}, 0.1s);
  EXPECT_NEAR(pageScroll.Position(), 30 - TouchArea::defaultMaxPressMovement, 0.01);
  stage.Advance(0.1s);
  finger.Release();

  float before = pageScroll.Position();
  finger.Drag({{0, -150}, {40, -140}, {100, -100}}, 0.2s);
  EXPECT_NEAR(slider.value, 0.75f, 0.01f);
  EXPECT_EQ(pageScroll.Position(), before);
}

TEST_F(CardStripTest, ComesToRestOnAWholeCard) {
  std::vector<float> reached;
  centre.childCentered.Add([&] { reached.push_back(strip.Position()); });
  stage.Step();
  EXPECT_EQ(strip.MeasureMaxPosition(), 400);
  finger.Drag({{0, 100}, {-124, 100}}, 0.3s);
  stage.Advance(1s);
  EXPECT_EQ(reached, std::vector{200.f}) << "the strip did not stop at 200, which is nearer to 110 than 0";
  EXPECT_EQ(centre.targetChild->SiblingIndex(), 2);
  finger.Flick({0, 100}, {60, 100}, 0.1s);
  stage.Advance(1s);
  EXPECT_EQ(reached.back(), 0) << "a short flick moved the strip no further than the finger";

  int dropped = 0, arrived = 0;
  strip.SpringTo(200, 8, [&] { ++dropped; });
  stage.Step();
  strip.SpringTo(5000, 8, [&] { ++arrived; });
  stage.Advance(0.4s);
  EXPECT_NEAR(strip.Position(), 375, 15);
  stage.Advance(0.6s);
  EXPECT_EQ(strip.Position(), 400);
  EXPECT_TRUE(dropped == 0 && arrived == 1);

  Panel& panel = *strip.object.Get<Panel>();
  std::vector<bool> shown;
  for (auto& card : strip.content->object.Children()) shown.push_back(panel.Overlaps(*card->Get<Widget>()));
  EXPECT_EQ(shown, (std::vector{false, false, true, true, true}));
}

}  // namespace engine
