#include "engine/widgets/drag.h"

#include "engine/run/testing.h"

namespace engine {

// Two cards that can be dragged. Their hand is drawn at half the size, in a scene with world units.
struct Cards : SceneTest {
  Cards() {
    stage.SetUnitsPerPixel(0.0125f);
    for (const char* name : {"a", "b"}) {
      Drag& card = *stage.Find(name).Get<Drag>();
      auto say = [this, name](const char* what) { return [=, this] { heard += std::string(what) + name + " "; }; };
      card.began.Add(say("began:"));
      card.ended.Add(say("ended:"));
      card.receivedDrop.Add([=, this](Drag& other) { heard += other.object.name + ">" + name + " "; });
      stage.Find(name).Get<Button>()->clicked.Add(say("clicked:"));
    }
  }
  Object& hand = Show(R"(
    <Object scale="0.5">
      <Widget.Button.Drag name="a" size="100 140" at="-200 0"/>
      <Widget.Button.Drag name="b" size="100 140" at="200 0"/>
    </Object>)");
  Object& a = *hand.FindDescendant("a");
  std::string heard;
};

TEST_F(Cards, FollowTheFingerAndReportTheDrop) {
  finger.Press({-110, 10});
  finger.MoveTo({-66, 10});
  EXPECT_EQ(heard, "began:a ");
  EXPECT_LT(a.position.x, -200 + 15 * 2) << "the card jumped when the drag began";
  stage.Advance(0.1s);
  EXPECT_NEAR(a.position.x, -200 + 44 * 2, 0.01) << "the finger no longer holds the card at the same point";
  finger.MoveTo({90, 10}, 0.2s);
  finger.Release();
  EXPECT_EQ(heard, "began:a a>b ended:a ") << "the card below got no drop, or the dragged card was clicked";
  finger.Tap(a);
  EXPECT_EQ(heard, "began:a a>b ended:a clicked:b ") << "the tap did not reach b, which is above a";
}

TEST_F(Cards, AreTappedEvenIfTheFingerSlips) {
  finger.Press({-80, 10});
  finger.MoveTo({-50, 30}, 0.2s);  // off the card
  finger.Release();
  EXPECT_EQ(heard, "clicked:a ");
  EXPECT_EQ(a.position, (Vec3{-200, 0}));
}

TEST_F(Cards, StopFollowingWhenTheDragIsCancelled) {
  std::function<void()> ways[] = {[&] { a.Get<Drag>()->CancelTouch(); }, [&] { a.Get<Drag>()->enabled = false; },
                                  [&] { a.SetActive(false); }, [&] { input.Cancel(); }};
  for (auto& takeAway : ways) {
    heard.clear();
    a.position = {-200, 0};
    finger.Press({-100, 0});
    finger.MoveTo({0, 0}, 0.2s);
    takeAway();
    finger.MoveTo({100, 0}, 0.1s);
    finger.Release();
    EXPECT_EQ(heard, "began:a ended:a ") << "a cancelled drag did not end exactly once, or ended in a drop";
    EXPECT_NEAR(a.position.x, 0, 0.01);
    a.Get<Drag>()->enabled = true;
    a.SetActive(true);
  }
}

}  // namespace engine
