#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

struct Mover : Component {
  void MoveToOrigin() { MoveTo({}, 1s); }
  Ease ease;
  FIELDS(Mover, Component, ease)
};
COMPONENT(Mover)

Mover& NewMover() { return NewObject(Stage::current->SceneRoot(), "mover").Add<Mover>(); }

TEST_SCENE(ANewTweenReplacesThePreviousOne) {
  Mover& mover = NewMover();
  bool hasReplacedTweenCalledBack = false;
  mover.MoveTo({100, 0}, 1s).Then([&] { hasReplacedTweenCalledBack = true; });
  stage.RunFor(0.5s);
  EXPECT_FLOAT_EQ(mover.object.position.x, 50);
  mover.MoveTo({0, 0}, 0.5s);
  stage.RunFor(1s);
  EXPECT_EQ(mover.object.position.x, 0);
  EXPECT_FALSE(hasReplacedTweenCalledBack);
}

TEST_SCENE(ADelayedTweenLetsThePreviousOneEnd) {
  Mover& mover = NewMover();
  int endCount = 0;
  mover.MoveTo({100, 0}, 0.5s).Then([&] { ++endCount; });
  mover.MoveTo({100, 60}, 0.5s).After(0.5s);  // begins when the previous one ends
  stage.RunFor(0.5s);
  EXPECT_EQ(mover.object.position.x, 100);
  stage.RunFor(0.6s);
  EXPECT_EQ(mover.object.position, Vec3(100, 60));
  EXPECT_EQ(endCount, 1);
}

TEST_SCENE(ShiftingAnObjectAlsoShiftsTheGoalOfItsTween) {
  Mover& mover = NewMover();
  mover.MoveTo({100, 0}, 1s);
  stage.RunFor(0.5s);
  ShiftObjectAndTweens(mover.object, {10, 20});
  EXPECT_EQ(mover.object.position, Vec3(60, 20));
  stage.RunFor(0.6s);
  EXPECT_EQ(mover.object.position, Vec3(110, 20));
}

TEST_SCENE(AReplacedTweenNeverCallsBack) {
  Mover& mover = NewMover();
  mover.MoveTo({100, 0}, 0.1s).Then([&] { mover.object.SetActive(false); });
  stage.RunFor(0.05s);
  mover.CallLater(0.05s, &Mover::MoveToOrigin);
  stage.Step(0.3s);  // one slow frame, in which the first tween is both due to end and replaced
  stage.Step();
  EXPECT_TRUE(mover.object.IsActive());
}

TEST_SCENE(SimultaneousTweensAllCallBack) {
  Mover& mover = NewMover();
  std::string calls;
  mover.MoveTo({100, 0}, 0.2s).Then([&] { calls += "a"; });
  mover.MoveTo({50, 0}, 0.4s).KeepEarlierTweens().Then([&] { calls += "b"; });
  mover.ScaleTo(2, 0.1s).Then([&] { calls += "c"; });
  stage.RunFor(0.5s);
  EXPECT_EQ(calls, "cab");  // in the order in which they end
  EXPECT_EQ(mover.object.position, Vec3(50, 0));
}

TEST_SCENE(ACallbackCanStartTweens) {
  Mover& mover = NewMover();
  std::string calls;
  mover.MoveTo({10, 0}, 0.1s).Then([&] {
    calls += "first ";
    for (int i = 0; i < 100; ++i) mover.ScaleTo(2, 0.1s);  // the list of tweens grows during the callback
    mover.MoveTo({20, 0}, 0.1s).Then([&] { calls += "last"; });
  });
  stage.RunFor(1s);
  EXPECT_EQ(calls, "first last");
  EXPECT_EQ(mover.object.position, Vec3(20, 0));
}

TEST_SCENE(ACallbackCanStopTweens) {
  Mover& mover = NewMover();
  Mover& other = NewMover();
  std::string calls;
  Tween stopped = other.MoveTo({9, 9}, 1s).Then([&] { calls += "never "; });
  mover.MoveTo({10, 0}, 0.1s).Then([&] {
    calls += "stops the other";
    stopped.Stop();
  });
  stage.RunFor(1.1s);
  EXPECT_EQ(calls, "stops the other");
  EXPECT_TRUE(stopped.IsOver());
}

TEST_SCENE(ATweenCanStopItself) {
  Mover& mover = NewMover();
  bool hasCalledBack = false;
  StartNumberTween(mover, 0, 1, 0.1s, [&](float) { mover.StopObjectTweens(); }).Then([&] { hasCalledBack = true; });
  stage.RunFor(0.2s);
  EXPECT_FALSE(hasCalledBack);
}

TEST_SCENE(ACallbackCanDestroyItsObject) {
  const Ref mover(NewMover());
  bool hasOtherTweenCalledBack = false;
  mover->MoveTo({10, 0}, 0.1s).Then([&] {
    mover->RotateTo({0, 0, 90}, 0.1s).Then([&] { hasOtherTweenCalledBack = true; });
    mover->object.DestroyNow();
  });
  stage.RunFor(1s);
  EXPECT_FALSE(mover);
  EXPECT_FALSE(hasOtherTweenCalledBack);
}

TEST_SCENE(ATweenOutlivesTheComponentThatStartedIt) {
  Mover& mover = NewMover();
  Object& object = mover.object;
  mover.MoveToWorld({30, 0}, 0.2s);
  mover.JumpTo({30, 0}, /*arcHeight=*/100, 0.4s).After(0.2s);
  Step("the component is destroyed", [&] { mover.DestroyComponentNow(); });
  stage.RunFor(0.4s);
  EXPECT_GT(object.position.y, 90);  // the top of the arc
  stage.RunFor(0.3s);
  EXPECT_EQ(object.position, Vec3(30, 0));
}

TEST_SCENE(AStoppedShakeReturnsTheObjectToItsPlace) {
  Mover& mover = NewMover();
  for (int i = 0; i < 5; ++i) {  // each shake begins before the previous one ends
    mover.PunchScale({0.2f, 0.2f}, 0.3s);
    mover.Shake(10, 0.3s);
    mover.ShakeRotation(5, 0.3s);
    stage.RunFor(0.1s);
    EXPECT_GT(mover.object.scale.x, 1.1f);
    EXPECT_NE(mover.object.position, Vec3());
  }
  mover.StopObjectTweens();
  EXPECT_EQ(mover.object.scale, Vec3(1, 1, 1));
  EXPECT_EQ(mover.object.position, Vec3());
  EXPECT_EQ(mover.object.rotation, Vec3());
}

TEST_SCENE(AFailingCallbackDoesNotStopOtherTweens) {
  Mover& mover = NewMover();
  Mover& broken = NewMover();
  mover.RotateTo({0, 0, 360}, 0.4s).With(Linear).Loop();
  ExpectError("mover end of a tween: too late");
  broken.MoveTo({1, 0}, 0.1s).Then([] { throw std::runtime_error("too late"); });
  stage.RunFor(4.1s);  // ten turns and a quarter
  EXPECT_NEAR(mover.object.rotation.z, 90, 1);
}

TEST_SCENE(EasesAreReadFromFiles) {
  auto read = [&](std::string_view text) {
    Ease ease;
    Read(text, ease, {stage.SceneRoot(), stage.SceneRoot(), {}});  // an ease does not use these objects
    return ease;
  };
  for (auto name : {"Linear", "InOutQuad", "OutQuad", "InBack", "OutBack", "InOutBack", "OutElastic"}) {
    Ease ease = read(name);
    EXPECT_EQ(ease(0), 0) << name;
    EXPECT_EQ(ease(1), 1) << name;
  }
  Ease curve = read("0 0, 0.4 1.2, 1 1");
  EXPECT_EQ(curve(0), 0);
  EXPECT_FLOAT_EQ(curve(0.4f), 1.2f);
  EXPECT_EQ(curve(1), 1);
  float highest = 0;
  for (float t = 0; t < 1; t += 0.01f) highest = std::max(highest, curve(t));
  EXPECT_FLOAT_EQ(highest, 1.2f) << "the curve goes above its highest point";
  for (auto wrong : {"", "Quad", "0 0", "0 0, 1", "0 0, 0 1", "0 0, x 1"}) EXPECT_THROW(read(wrong), BadValue) << wrong;
}

TEST_SCENE(ATweenFollowsItsEase) {
  templates.Add("Mover", R"(<Mover ease="0 0, 0.5 2, 1 1"/>)");
  Mover& mover = stage.Create<Mover>();
  mover.MoveTo({100, 0}, 1s).With(mover.ease);
  mover.ScaleTo(3, 1s).With(Ease());  // an empty ease changes nothing
  stage.RunFor(0.5s);
  EXPECT_FLOAT_EQ(mover.object.position.x, 200);  // this ease goes to twice the distance at half the time
  EXPECT_FLOAT_EQ(mover.object.scale.x, 2);
}

TEST_SCENE(ThousandsOfTweensCanEndTogether) {
  constexpr int count = 3000;
  int ended = 0;
  for (int i = 0; i < count; ++i) NewMover().MoveTo({100, 0}, 0.1s).Then([&] { ++ended; });
  stage.RunFor(0.2s);
  EXPECT_EQ(ended, count);
}

}  // namespace
}  // namespace engine
