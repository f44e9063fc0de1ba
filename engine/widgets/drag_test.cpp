#include "engine/widgets/drag.h"

#include "engine/run/testing.h"

namespace engine {

// Two cards that can be dragged. Their parent is drawn at half the size, in a scene with world units.
struct DragTest : SceneTest {
  DragTest() {
    stage.SetWorldUnitsPerDesignPixel(0.0125f);  // any value but 1, so that a missing conversion is noticed
    for (const char* name : {"a", "b"}) {
      Drag& card = *stage.Find(name).Get<Drag>();
      auto record = [this, name](const char* what) { return [=, this] { events += std::string(what) + name + " "; }; };
      card.began.Add(record("began:"));
      card.ended.Add(record("ended:"));
      card.receivedDrop.Add([=, this](Drag& other) { events += other.object.name + ">" + name + " "; });
      stage.Find(name).Get<Button>()->clicked.Add(record("clicked:"));
    }
  }
  Object& parent = Show(R"(
    <Object scale="0.5">
      <Widget.Button.Drag name="a" size="100 140" at="-200 0"/>
      <Widget.Button.Drag name="b" size="100 140" at="200 0"/>
    </Object>)");
  Object& a = *parent.FindDescendant("a");
  std::string events;
};

TEST_F(DragTest, ACardFollowsTheFinger) {
  constexpr float fingerMovement = Drag::maxIgnoredMovement + 4, maxFirstMovement = 15;  // design pixels
  constexpr float parentUnitsPerPixel = 2;  // the parent is drawn at half the size
  finger.Press({-110, 10});
  finger.MoveTo({-110 + fingerMovement, 10});
  EXPECT_EQ(events, "began:a ");
  EXPECT_LT(a.position.x, -200 + maxFirstMovement * parentUnitsPerPixel) << "the card jumped when the drag began";
  stage.RunFor(0.1s);
  EXPECT_NEAR(a.position.x, -200 + fingerMovement * parentUnitsPerPixel, 0.01)
      << "the finger no longer holds the card at the same point";
}

TEST_F(DragTest, ADropIsReportedToTheCardUnderTheFinger) {
  finger.Press({-110, 10});
  finger.MoveTo({90, 10}, 0.2s);  // onto b
  finger.Release();
  EXPECT_EQ(events, "began:a a>b ended:a ") << "b got no drop, or the dragged card was clicked";
}

TEST_F(DragTest, ATapReachesTheCardOnTop) {
  a.position = {200, 0};  // under b
  finger.Tap(a);
  EXPECT_EQ(events, "clicked:b ");
}

TEST_F(DragTest, ATapCountsEvenIfTheFingerSlips) {
  finger.Press({-80, 10});
  finger.MoveTo({-50, 30}, 0.2s);  // off the card, but less than Drag::maxIgnoredMovement away
  finger.Release();
  EXPECT_EQ(events, "clicked:a ");
  EXPECT_EQ(a.position, (Vec3{-200, 0}));
}

TEST_F(DragTest, ACancelledDragStopsFollowingTheFinger) {
  std::function<void()> cancellations[] = {[&] { a.Get<Drag>()->CancelTouch(); },
                                           [&] { a.Get<Drag>()->enabled = false; }, [&] { a.SetActive(false); },
                                           [&] { input.CancelAll(); }};
  for (auto& cancel : cancellations) {
    events.clear();
    a.position = {-200, 0};
    finger.Press({-100, 0});
    finger.MoveTo({0, 0}, 0.2s);
    cancel();
    finger.MoveTo({100, 0}, 0.1s);
    finger.Release();
    EXPECT_EQ(events, "began:a ended:a ") << "a cancelled drag did not end exactly once, or ended in a drop";
    EXPECT_NEAR(a.position.x, 0, 0.01);  // where the finger was when the drag was cancelled
    a.Get<Drag>()->enabled = true;
    a.SetActive(true);
  }
}

}  // namespace engine
