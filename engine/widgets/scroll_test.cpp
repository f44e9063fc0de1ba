#include "engine/widgets/scroll.h"

#include "engine/run/testing.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/layout.h"

namespace engine {

// A list with 1,000 rows. Its visible part is between the heights 370 and -30 on the screen.
struct ScrollListTest : SceneTest {
  static constexpr int rowCount = 1000;
  static constexpr float spacing = 10, rowHeight = 80, rowDistance = rowHeight + spacing;
  static constexpr float visibleTop = 370, visibleHeight = 400, contentHeight = rowCount * rowDistance - spacing;
  ScrollListTest() {
    Object& row = templates.Add("Row", R"(<Widget.Button size="600 80"/>)");
    for (int i = 0; i < rowCount; ++i) {
      Button& button = *CopyTree(row, scroll.content->object).Get<Button>();
      button.pressBegan.Add([this] { ++currentlyPressedRows; });
      button.pressEnded.Add([this] { --currentlyPressedRows; });
      button.clicked.Add([this, i] { clickedRows.push_back(i); });
    }
    scroll.moved.Add([this] { ++moveCount; });
    scroll.dragEnded.Add([this] { ++endedDragCount; });
    scroll.rested.Add([this] { ++restCount; });
    stage.Step();
  }
  Scroll& scroll = *Show(R"(
    <Panel.Scroll size="600 400" clip="true" at="0 170"> <Rows name="content" spacing="10"/> </Panel.Scroll>)")
                        .Get<Scroll>();
  int currentlyPressedRows = 0, moveCount = 0, endedDragCount = 0, restCount = 0;
  std::vector<int> clickedRows;
};

TEST_F(ScrollListTest, DrawsOnlyTheVisibleRows) {
  int drawnCount = 0;
  screen.VisitWidgetsFromTop([&](auto&) {
    ++drawnCount;
    return false;  // goes on to the next widget
  });
  EXPECT_LT(drawnCount, 10);
}

TEST_F(ScrollListTest, PressesARowOnlyIfTheFingerDoesNotScroll) {
  finger.Press({0, 0});
  EXPECT_EQ(currentlyPressedRows, 0)
      << "a row reacted immediately, so each flick would highlight the row where it begins";
  finger.MoveTo({0, 10}, 0.1s);
  EXPECT_EQ(currentlyPressedRows, 1);
  EXPECT_EQ(scroll.Position(), 0) << "a finger that moved a little scrolled the list";
  finger.MoveTo({3, 50});
  EXPECT_EQ(currentlyPressedRows, 0) << "the row stayed pressed although the press became a drag";
}

TEST_F(ScrollListTest, FollowsTheFingerExactly) {
  finger.Press({0, 0});
  finger.MoveTo({3, 50});
  const float positionAtDragStart = scroll.Position();
  EXPECT_NEAR(positionAtDragStart, 50 - TouchArea::defaultMaxIgnoredMovement, 0.01)
      << "the list jumped when the drag began";
  for (float y : {51.f, 170.f, 90.f, 95.f}) {
    finger.MoveTo({200, y});
    EXPECT_NEAR(scroll.Position(), positionAtDragStart + (y - 50), 0.01);
    const float contentCentreAtStart = visibleHeight / 2 - contentHeight / 2;
    EXPECT_NEAR(scroll.content->object.position.y, contentCentreAtStart + scroll.Position(), 0.5);
  }
  EXPECT_EQ(moveCount, 5);
  stage.RunFor(0.1s);
  finger.Release();
  stage.Step();
  EXPECT_NEAR(scroll.Position(), positionAtDragStart + (95 - 50), 0.01)
      << "the list moved on although the finger had rested";
  EXPECT_EQ(endedDragCount, 1);
  EXPECT_EQ(restCount, 1);
}

TEST_F(ScrollListTest, OnlyATapClicksARow) {
  finger.Press({0, 0});
  finger.MoveTo({0, 95});
  stage.RunFor(0.1s);  // the finger rests, so the list stops when it is lifted
  finger.Release();
  const float startOfList = visibleTop + scroll.Position();
  const float middleOfRow3 = startOfList - 3 * rowDistance - rowHeight / 2;
  finger.Tap({0, middleOfRow3});
  EXPECT_EQ(clickedRows, std::vector{3}) << "the drag clicked a row, or the tap did not";
}

TEST_F(ScrollListTest, IgnoresASecondFinger) {
  finger.Press({0, 0});
  finger.MoveTo({0, 50});
  EXPECT_EQ(moveCount, 1);
  secondFinger.Drag({{100, 0}, {100, 150}}, 0.1s);
  EXPECT_EQ(moveCount, 1);
}

struct FlickTest : ScrollListTest {
  static constexpr double flickSpeed = 1500;  // design pixels per second
  // Moves a finger slowly for 0.3 s, then with `flickSpeed`, and lifts it after 0.45 s.
  void FlickAfterASlowMovement(double frameSeconds) {
    constexpr int fingerNumber = 1;
    const double slowSpeed = 100, flickBeginsAt = 0.3, liftedAt = 0.45;
    const double start = RealTime();
    const auto realPointAt = [&](double time) {
      const double slowTime = std::min(time, flickBeginsAt);
      const double y = slowTime * slowSpeed + (time - slowTime) * flickSpeed;
      return screen.ToReal({0, static_cast<float>(y)});
    };
    input.Down(fingerNumber, realPointAt(0));
    stage.Step(Seconds(frameSeconds));
    const double reportInterval = 0.008;  // the screen reports the finger independently of the frames
    double nextReportAt = 0;
    while (nextReportAt < liftedAt) {
      const double nextFrameAt = RealTime() - start + frameSeconds;
      // The report after this one must also come before the frame, because it may lift the finger.
      while (nextReportAt + reportInterval < nextFrameAt && nextReportAt < liftedAt) {
        input.Move(fingerNumber, realPointAt(nextReportAt), /*timeBeforeFrame=*/Seconds(nextFrameAt - nextReportAt));
        nextReportAt += reportInterval;
      }
      if (nextReportAt >= liftedAt) {
        const Vec2 lastReportedPoint = realPointAt(nextReportAt - reportInterval);
        input.Up(fingerNumber, lastReportedPoint, /*timeBeforeFrame=*/Seconds(nextFrameAt - nextReportAt));
      }
      stage.Step(Seconds(frameSeconds));
    }
  }
};

TEST_F(FlickTest, KeepsTheLastSpeedOfTheFingerAtAnyFrameRate) {
  const double speedDecayRate = 2;  // per second; as in scroll.cpp
  for (double frame : {1 / 60., 1 / 20., 1 / 144.}) {
    scroll.SetPosition(0);
    FlickAfterASlowMovement(frame);
    // The list has already moved for one frame after the finger was lifted.
    EXPECT_NEAR(scroll.speedTowardsEnd, flickSpeed * std::exp(-speedDecayRate * frame), 20) << frame;
    const float releasePosition = scroll.Position(), goal = scroll.ExpectedStopPosition();
    EXPECT_NEAR(goal - releasePosition, scroll.speedTowardsEnd / speedDecayRate, 1);
    for (double passed = 0; passed < 1; passed += frame) stage.Step(Seconds(frame));
    const double partMovedInASecond = 1 - std::exp(-speedDecayRate);
    EXPECT_NEAR(scroll.Position(), releasePosition + (goal - releasePosition) * partMovedInASecond, 25) << frame;
    while (scroll.speedTowardsEnd != 0) stage.Step(Seconds(frame));
    EXPECT_NEAR(scroll.Position(), goal, 12) << "the list did not stop near its destination";
  }
}

TEST_F(ScrollListTest, StopsAtATouch) {
  finger.Flick({0, 0}, {0, 150}, 0.1s);
  EXPECT_GT(scroll.speedTowardsEnd, 1000);
  finger.Press({0, 100});
  float stopped = scroll.Position();
  stage.RunFor(0.2s);
  EXPECT_EQ(scroll.Position(), stopped);
  finger.MoveTo({0, 95});
  EXPECT_NEAR(scroll.Position(), stopped - 5, 0.01) << "the list did not follow the finger that had stopped it";
  finger.Release();
  stage.Step();
  EXPECT_TRUE(clickedRows.empty());
  EXPECT_EQ(currentlyPressedRows, 0);
  EXPECT_EQ(restCount, 1);
  finger.Tap({0, 100});
  EXPECT_EQ(clickedRows.size(), 1u);
}

TEST_F(ScrollListTest, GetsHarderToPullBeyondItsEnd) {
  finger.Press({0, 0});
  finger.MoveTo({0, -114}, 0.2s);          // pulls by 100, because the first 14 do not count
  const float pulled = scroll.Position();  // about half as far as the finger
  EXPECT_LT(pulled, -30);
  EXPECT_GT(pulled, -60);
  finger.MoveTo({0, -214}, 0.2s);
  EXPECT_LT(scroll.Position(), pulled);
  EXPECT_GT(scroll.Position(), pulled * 2);
  finger.MoveTo({0, -114}, 0.2s);
  EXPECT_NEAR(scroll.Position(), pulled, 0.01);
}

TEST_F(ScrollListTest, SpringsBackToItsEnd) {
  finger.Press({0, 0});
  finger.MoveTo({0, -214}, 0.2s);
  finger.MoveTo({0, -114}, 0.2s);
  float lastPosition = scroll.Position();
  const double releasedAt = RealTime();
  finger.Release();
  while (scroll.Position() != 0) {
    stage.Step();
    ASSERT_GE(scroll.Position(), lastPosition) << "the list swung while it came back";
    lastPosition = scroll.Position();
  }
  EXPECT_LT(RealTime() - releasedAt, 0.85) << "the list came back too slowly";
}

TEST_F(ScrollListTest, PassesItsEndOnlyALittleAfterAStrongFlick) {
  for (double frame : {1 / 60., 1 / 20.}) {
    scroll.SetNormalizedPosition(1);
    scroll.speedTowardsEnd = 6000;
    float furthest = 0;
    do {
      stage.Step(Seconds(frame));
      furthest = std::max(furthest, scroll.Position() - scroll.MeasureMaxPosition());
    } while (scroll.Position() != scroll.MeasureMaxPosition());
    EXPECT_GT(furthest, 15) << frame;
    EXPECT_LT(furthest, 0.04f * Screen::minVisibleSize.y) << frame;
  }
}

TEST_F(ScrollListTest, EndsAtItsLastActiveRow) {
  EXPECT_EQ(scroll.MeasureMaxPosition(), contentHeight - visibleHeight);
  Object& extra = CopyTree(templates.Get("Row"), scroll.content->object);
  scroll.SetNormalizedPosition(1);
  EXPECT_EQ(scroll.Position(), contentHeight + rowDistance - visibleHeight)
      << "a row that was added in this frame was not counted";
  extra.SetActive(false);
  stage.RunFor(1s);
  EXPECT_EQ(scroll.Position(), scroll.MeasureMaxPosition()) << "the list did not move when it became shorter";
}

TEST_F(ScrollListTest, EachStepOfTheMouseWheelScrollsByTheSameDistance) {
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.RunFor(1s);  // until the list stops
  const float wheelStep = scroll.Position();
  EXPECT_GT(wheelStep, 50);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.RunFor(1s);
  EXPECT_EQ(scroll.Position(), 3 * wheelStep);
}

TEST_F(ScrollListTest, DoesNotScrollWhileDisabled) {
  stage.RunFor(0.5s);  // otherwise the tap would come before the player could see the row
  scroll.enabled = false;
  finger.Flick({0, -25}, {0, 0}, 0.1s);
  EXPECT_EQ(scroll.Position(), 0);
  EXPECT_EQ(clickedRows.size(), 1u) << "a flick that stays within a row of a disabled list did not click it";
}

TEST_F(ScrollListTest, ATapAfterScrollingHitsTheVisibleRow) {
  // A tap usually goes to what was at this point 0.25 s ago. In all three cases, the list still moved then, and another
  // row was there. Between the cases, the list rests for 0.5 s.
  const auto expectTapHitsVisibleRow = [&] {
    const int visibleRow = input.FindTopmostTouchable({0, 0})->SiblingIndex();
    finger.TapImmediately({0, 0});
    EXPECT_EQ(std::exchange(clickedRows, {}), std::vector{visibleRow});
  };
  stage.RunFor(0.5s);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  stage.RunFor(0.3s);
  expectTapHitsVisibleRow();

  stage.RunFor(0.5s);
  finger.Drag({{0, 120}, {0, 0}}, 0.1s);
  stage.RunFor(0.1s);
  expectTapHitsVisibleRow();

  scroll.SetPosition(5);
  stage.RunFor(0.5s);
  scroll.SpringTo(5 + 2 * rowDistance);  // as an arrow button does
  stage.RunFor(0.6s);
  expectTapHitsVisibleRow();
}

TEST_F(ScrollListTest, KeepsItsViewWhenRowsAreInsertedAbove) {
  auto insertRowAbove = [&] {
    CopyTree(templates.Get("Row"), scroll.content->object).SetSiblingIndex(0);
    scroll.KeepViewAfterGrowthAbove(rowDistance);
  };
  scroll.SetPosition(500 * rowDistance);
  stage.Step();
  Object& row = *scroll.content->object.Children()[500];
  float rowY = row.WorldPosition().y;
  insertRowAbove();
  stage.Step();
  EXPECT_NEAR(row.WorldPosition().y, rowY, 0.01);

  finger.Press({0, 0});
  finger.MoveTo({0, 50}, 0.1s);
  rowY = row.WorldPosition().y;
  insertRowAbove();
  finger.MoveTo({0, 60});
  EXPECT_NEAR(row.WorldPosition().y, rowY + 10, 0.01) << "the row does not follow the finger after an insertion";
  finger.MoveTo({0, 200}, 0.1s);
  finger.Release();
  const float speedBefore = scroll.speedTowardsEnd;
  insertRowAbove();
  EXPECT_EQ(scroll.speedTowardsEnd, speedBefore);
}

// A strip of five cards, of which three are visible, above a slider. Both are in a page that scrolls vertically.
struct CardStripTest : SceneTest {
  Object& page = Show(R"(
    <Panel.Scroll name="page" size="600 400" clip="true">
      <Rows name="content">
        <Panel.Scroll name="strip" axis="Horizontal" size="600 300" clip="true">
          <Grid.CenterOnChild name="content" cell="200 300">
            <Widget size="190 300"/> <Widget size="190 300"/> <Widget size="190 300"/> <Widget size="190 300"/>
            <Widget size="190 300"/>
          </Grid.CenterOnChild>
        </Panel.Scroll>
        <Widget.Slider name="slider" size="400 100"/>
        <Widget size="600 600"/>
      </Rows>
    </Panel.Scroll>)");
  Scroll& pageScroll = *page.Get<Scroll>();
  Scroll& strip = *page.FindDescendant("strip")->Get<Scroll>();
  CenterOnChild& centre = *strip.content->object.Get<CenterOnChild>();
  Slider& slider = *page.FindDescendant("slider")->Get<Slider>();
};

TEST_F(CardStripTest, KeepsTheDirectionThatADragBeganWith) {
  centre.SetEnabled(false);  // otherwise the strip would go on moving after a drag
  stage.Step();
  finger.Press({0, 100});     // on the strip
  finger.MoveTo({-40, 115});  // begins mostly sideways, then goes up
  finger.MoveTo({-45, 300}, 0.1s);
  EXPECT_GT(strip.Position(), 20);
  EXPECT_EQ(pageScroll.Position(), 0);
  stage.RunFor(0.1s);
  finger.Release();

  finger.Press({0, 100});
  finger.MoveTo({-15, 130});  // begins mostly upwards, then goes sideways
  finger.MoveTo({-300, 130}, 0.1s);
  EXPECT_NEAR(pageScroll.Position(), 30 - TouchArea::defaultMaxIgnoredMovement, 0.01);
  stage.RunFor(0.1s);
  finger.Release();

  const float pagePosition = pageScroll.Position();
  finger.Drag({{0, -150}, {40, -140}, {100, -100}}, 0.2s);  // on the slider, which is 400 wide
  EXPECT_NEAR(slider.value, 0.5f + 100 / 400.f, 0.01f);
  EXPECT_EQ(pageScroll.Position(), pagePosition);
}

TEST_F(CardStripTest, ComesToRestOnAWholeCard) {
  std::vector<float> restPositions;
  centre.childCentered.Add([&] { restPositions.push_back(strip.Position()); });
  stage.Step();
  EXPECT_EQ(strip.MeasureMaxPosition(), 400);
  finger.Drag({{0, 100}, {-110 - TouchArea::defaultMaxIgnoredMovement, 100}}, 0.3s);
  stage.RunFor(1s);
  EXPECT_EQ(restPositions, std::vector{200.f}) << "dragged to 110, the strip did not go on to the nearest card, at 200";
  EXPECT_EQ(centre.targetChild->SiblingIndex(), 2);
  finger.Flick({0, 100}, {60, 100}, 0.1s);
  stage.RunFor(1s);
  EXPECT_EQ(restPositions.back(), 0) << "a short flick moved the strip no further than the finger";
}

TEST_F(CardStripTest, SpringsToThePositionThatCodeAsksFor) {
  stage.Step();
  int replacedArrivals = 0, arrivals = 0;
  strip.SpringTo(200, /*strength=*/8, [&] { ++replacedArrivals; });
  stage.Step();
  strip.SpringTo(5000, /*strength=*/8, [&] { ++arrivals; });  // goes to the end, which is at 400
  stage.RunFor(0.4s);
  EXPECT_NEAR(strip.Position(), 375, 15) << "the strip is not almost there after half of the time";
  stage.RunFor(0.6s);
  EXPECT_EQ(strip.Position(), 400);
  EXPECT_EQ(replacedArrivals, 0) << "a movement that another one replaced reported its arrival";
  EXPECT_EQ(arrivals, 1);
}

TEST_F(CardStripTest, ThePanelOverlapsOnlyTheVisibleCards) {
  stage.Step();
  strip.SetPosition(400);  // its end
  Panel& panel = *strip.object.Get<Panel>();
  std::vector<bool> isCardVisible;
  for (auto& card : strip.content->object.Children()) isCardVisible.push_back(panel.Overlaps(*card->Get<Widget>()));
  EXPECT_EQ(isCardVisible, (std::vector{false, false, true, true, true}));
}

}  // namespace engine
