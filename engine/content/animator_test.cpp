#include "engine/content/animator.h"

#include "engine/content/fields.h"
#include "engine/run/testing.h"
#include "engine/widgets/sprite.h"

namespace engine {
namespace {

struct CallRecorder : Component {
  std::string calls;
  void Record(const std::string& name) { calls += name + " "; }
  FIELDS(CallRecorder, Component)
};
COMPONENT(CallRecorder)

struct TestCard {  // a card with a face, and a component that records the clip's calls
  Animator& animator = NewObject(Stage::current->SceneRoot(), "card").Add<Animator>();
  Object& card = animator.object;
  Sprite& face = NewObject(card, "face").Add<Sprite>();
  CallRecorder& recorder = card.Add<CallRecorder>();
  TestCard() { recorder.ListenUntilInactive(animator.callReached, &CallRecorder::Record); }
};

// Turns the card by 180 degrees in half a second.
constexpr auto flipClip = R"(<Clip seconds="0.5">
  <card turn="0: 0 -180; 0.5: 0 0"/>
  <face picture="0: card-back; 0.25: card-front" alpha="0: 1; 0.25: 0.5; 0.5: 1"/>
  <Call at="0.5" name="end"/>
  <Call at="0.25" name="half"/>
  <Call at="0" name="start"/>
</Clip>)";

TEST_SCENE(AClipChangesNumbersGradually) {
  templates.clips.Add("CardFlip", flipClip);
  TestCard test;
  test.animator.Play("CardFlip");
  EXPECT_EQ(test.card.rotation.y, -180);  // the first values apply immediately
  stage.RunFor(0.125s);                   // a quarter of the clip
  const double maxDegreesOff = 7;         // the card turns by 6 degrees a frame
  EXPECT_NEAR(test.card.rotation.y, -135, maxDegreesOff);
  stage.RunFor(0.5s);  // past the end
  EXPECT_EQ(test.card.rotation.y, 0);
  EXPECT_EQ(test.face.alpha, 1);
}

TEST_SCENE(AClipRaisesItsCallsInTheOrderOfTheirTimes) {
  templates.clips.Add("CardFlip", flipClip);
  TestCard test;
  test.animator.Play("CardFlip");  // has calls at 0, 0.25 and 0.5 s
  stage.RunFor(0.125s);
  EXPECT_EQ(test.recorder.calls, "start ");
  stage.RunFor(0.2s);
  EXPECT_EQ(test.recorder.calls, "start half ");
  stage.RunFor(0.3s);
  EXPECT_EQ(test.recorder.calls, "start half end ");
}

TEST_SCENE(OtherCodeCanChangeAPictureUntilItsNextKey) {
  templates.clips.Add("CardFlip", flipClip);
  TestCard test;
  test.animator.Play("CardFlip");
  EXPECT_EQ(test.face.picture, "card-back");
  stage.RunFor(0.1s);
  Step("other code changes the picture", [&] { test.face.picture = "card-shade"; });
  EXPECT_EQ(test.face.picture, "card-shade");
  stage.RunFor(0.2s);  // past the key at 0.25 s
  EXPECT_EQ(test.face.picture, "card-front");
}

TEST_SCENE(AClipEndsAfterItsDuration) {
  templates.clips.Add("CardFlip", flipClip);
  EXPECT_EQ(Animator::ClipDuration("CardFlip"), 0.5s);
  EXPECT_EQ(Animator::ClipDuration("none"), 0s);
  TestCard test;
  auto playingClip = test.animator.Play("CardFlip");
  stage.RunFor(0.4s);
  EXPECT_FALSE(playingClip.IsOver());
  stage.RunFor(0.2s);
  EXPECT_TRUE(playingClip.IsOver());
  EXPECT_FALSE(test.animator.playing);
}

TEST_SCENE(RewindDoesNotStartTheClip) {
  templates.clips.Add("CardFlip", flipClip);
  TestCard test;
  test.animator.Play("CardFlip");
  stage.RunFor(0.6s);  // past the end
  test.animator.Rewind();
  EXPECT_EQ(test.card.rotation.y, -180);
  stage.RunFor(1s);
  EXPECT_EQ(test.card.rotation.y, -180);
}

TEST_SCENE(ACardTurnsFromItsBackToItsFace) {
  templates.clips.Add("Turn", R"(
    <Clip>
      <card turn="0: 0 -180; 0.25: 0 -90; 0.5: 0 0 OutQuad"/>
      <face picture="0: card-back; 0.25: card-8-heart"/>
    </Clip>)");
  templates.Add("Card", R"(
    <Animator name="card">
      <Sprite picture="card-shade" at="4 -6"/>
      <Sprite name="face" picture="card-back"/>
    </Animator>)");
  Object& card = CopyTree(templates.Get("Card"), stage.SceneRoot());
  card.Get<Animator>()->Play("Turn");
  for (int i = 0; i < 5; ++i) Step("the card turns", [&] { stage.RunFor(0.1s); });
  EXPECT_EQ(card.rotation, Vec3());
  EXPECT_EQ(card.FindDescendant("face")->Get<Sprite>()->picture, "card-8-heart");
}

struct Dealer : Component {
  std::string finishedSteps;
  Routine FlipMoveFlip(Ref<Animator> card) {
    co_await card->Play("CardFlip");
    finishedSteps += "flip ";
    co_await card->MoveTo({100, 0}, 0.2s);
    finishedSteps += "move ";
    co_await card->Play("CardFlip");  // the test stops this clip
    finishedSteps += "stopped";
  }
  FIELDS(Dealer, Component)
};
COMPONENT(Dealer)

TEST_SCENE(ARoutineCanWaitForClipsAndTweens) {
  templates.clips.Add("CardFlip", flipClip);
  TestCard test;
  Dealer& dealer = stage.Create<Dealer>();
  dealer.Start(dealer.FlipMoveFlip(test.animator));
  stage.RunFor(0.4s);  // the clip takes 0.5 s
  EXPECT_EQ(dealer.finishedSteps, "");
  stage.RunFor(0.2s);
  EXPECT_EQ(dealer.finishedSteps, "flip ");
  stage.RunFor(0.3s);  // the move takes 0.2 s
  EXPECT_EQ(dealer.finishedSteps, "flip move ");
  test.animator.Stop();
  stage.RunFor(0.1s);
  EXPECT_EQ(dealer.finishedSteps, "flip move stopped");
}

TEST_SCENE(LoopsCanBeSynchronizedByTheirTime) {
  templates.clips.Add("Wait", R"(<Clip loop="true"><face alpha="0: 1; 0.5: 0; 1: 1"/><Call at="0" name="on"/></Clip>)");
  TestCard first, second;
  first.animator.Play("Wait");
  stage.RunFor(3.3s);
  second.animator.Play("Wait");
  second.animator.time = first.animator.time;
  stage.RunFor(0.1s);
  EXPECT_NEAR(first.face.alpha, 0.2, 0.05);  // 0.4 s after the start of the fourth loop
  EXPECT_FLOAT_EQ(first.face.alpha, second.face.alpha);
  EXPECT_EQ(first.recorder.calls, "on on on on ");
  EXPECT_EQ(second.recorder.calls, "");  // calls before the new time are skipped
}

// The sun turns by 90 degrees per second. Its template starts the clip at 1 s.
Object& AddTurningSun() {
  Templates& templates = *Templates::current;
  templates.clips.readXmlFile = [](std::string_view name) {
    return name == "Turn" ? R"(<Clip loop="true"><self turn="0: 0; 4: 360" scale="0: 1; 1: 2 OutQuad"/></Clip>)" : "";
  };
  templates.Add("Sun", R"(<Animator clip="Turn" playing="true" time="1"/>)");
  return CopyTree(templates.Get("Sun"), Stage::current->SceneRoot());
}
constexpr double maxSunDegreesOff = 2;  // the sun turns by 1.5 degrees a frame

TEST_SCENE(AClipPausesWhileItsObjectIsInactive) {
  Object& sun = AddTurningSun();
  stage.RunFor(1s);
  EXPECT_NEAR(sun.rotation.z, 180, maxSunDegreesOff);
  EXPECT_EQ(sun.scale, Vec3(2, 2, 1));
  sun.SetActive(false);
  stage.RunFor(1s);
  sun.SetActive(true);
  stage.RunFor(0.1s);
  EXPECT_NEAR(sun.rotation.z, 189, maxSunDegreesOff);
}

TEST_SCENE(AnUnloadedClipGoesOnPlaying) {
  Object& sun = AddTurningSun();
  templates.clips.Unload("Turn");
  stage.RunFor(1s);
  EXPECT_NEAR(sun.rotation.z, 180, maxSunDegreesOff);
}

constexpr auto clipWithTwoCalls = R"(<Clip seconds="1">
  <self at="0: 0; 1: 10"/>
  <face alpha="0: 1; 1: 0"/>
  <Call at="0.5" name="half"/>
  <Call at="0.5" name="skipped"/>
</Clip>)";

TEST_SCENE(AHandlerCanPlayAnotherClip) {
  templates.clips.Add("First", clipWithTwoCalls);
  templates.clips.Add("Second", R"(
    <Clip><self at="0: 50; 0.5: 60"/></Clip>)");
  TestCard test;
  test.animator.callReached.Add([&](const std::string&) { test.animator.Play("Second"); });
  test.animator.Play("First");
  stage.RunFor(0.6s);
  EXPECT_NEAR(test.card.position.x, 52, 0.5);  // 0.1 s after the start of the second clip
  EXPECT_EQ(test.recorder.calls, "half ");
}

TEST_SCENE(AClipThatDeactivatesItsObjectRaisesNoMoreCalls) {
  templates.clips.Add("Hide", R"(<Clip><self active="0: true; 0.5: false"/><Call at="0.5" name="skipped"/></Clip>)");
  TestCard test;
  bool isCallRaised = false;
  test.animator.callReached.Add([&](const std::string&) { isCallRaised = true; });
  test.animator.Play("Hide");
  stage.RunFor(1s);
  EXPECT_FALSE(test.card.IsActive());
  EXPECT_FALSE(isCallRaised);
}

TEST_SCENE(AHandlerCanDestroyTheAnimator) {
  templates.clips.Add("First", clipWithTwoCalls);
  TestCard test;
  const Ref card(test.card);
  test.animator.callReached.Add([&](const std::string&) { card->DestroyNow(); });
  test.animator.Play("First");
  stage.RunFor(1s);
  EXPECT_FALSE(card);
}

TEST_SCENE(AClipGoesOnAfterOneOfItsComponentsIsDestroyed) {
  templates.clips.Add("First", clipWithTwoCalls);
  TestCard test;
  test.animator.Play("First");
  test.face.DestroyComponentNow();
  stage.RunFor(1.1s);
  EXPECT_EQ(test.card.position.x, 10);
}

TEST_SCENE(ErrorsInAClipNameTheirLine) {
  struct {
    const char *text, *error;
  } unreadable[] = {
      {"<Clip>\n<card", "C.xml:2: "},
      {"<Card/>", "C.xml:1: a clip begins with <Clip>"},
      {"<Clip second='1'/>", "C.xml:1: unknown attribute \"second\" in <Clip>"},
      {"<Clip>\n<card at='0: 1; x: 2'/></Clip>", "C.xml:2: \"x\" is not a number"},
      {"<Clip>\n\n<card at='0 1'/></Clip>", "C.xml:3: \"0 1\" is not a key"},
      {"<Clip><card at='1: 1; 0: 2'/></Clip>", "C.xml:1: keys go back in time"},
      {"<Clip seconds='1'><Call at='2' name='a'/></Clip>", "keys or calls after the end"},
  };
  for (auto [text, error] : unreadable) {
    try {
      Clip("C", text);
      ADD_FAILURE() << text << " was read without an error";
    } catch (const BadFile& thrown) {
      EXPECT_NE(std::string(thrown.what()).find(error), std::string::npos) << thrown.what();
    }
  }
}

TEST_SCENE(BrokenTracksAreReportedAndLeftOut) {
  TestCard test;
  templates.clips.Add("C", R"(<Clip seconds="1">
    <hand at="0: 1"/>
    <face colur="0: ffffff"/>
    <face alpha="0: 12 x"/>
    <face mirror="0: yes"/>
    <card at="0: 5"/></Clip>)");
  for (auto expectedError :
       {"C.xml:2: no object \"hand\"", "C.xml:3: no field \"colur\"", "C.xml:4: ", "C.xml:5: \"yes\""}) {
    ExpectError(expectedError);
  }
  test.animator.Play("C");
  EXPECT_EQ(test.card.position.x, 5) << "a correct track did not play";
}

TEST_SCENE(AMissingClipIsReported) {
  TestCard test;
  ExpectError("card/Animator: no clip D.xml");
  test.animator.Play("D");
  EXPECT_FALSE(test.animator.playing);
}

}  // namespace
}  // namespace engine
