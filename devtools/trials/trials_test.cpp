#include "devtools/trials/trials.h"

#include "core/testing.h"
#include "devtools/trials/rolling_dice.h"
#include "platform/simulated/ads.h"
#include "shop/ads_manager.h"
#include "toolkit/random.h"
#include "widgets/dice.h"

namespace plazio {
namespace {

TEST_SCENE(DiceAreThrownAndReadOnce) {
  stage.LoadScene("DiceTestScene");
  stage.RunFor(0.2s);
  auto& test = *stage.SceneRoot().GetInTree<TestRollingDice>();
  std::vector<Cube*> dice;
  test.object.ForEachInTree<Cube>([&](Cube& cube) { dice.push_back(&cube); });
  ASSERT_EQ(dice.size(), 3u);
  constexpr float heightOnTable = 0.5f;  // height of a die's centre; the sides have the length 1
  EXPECT_NEAR(dice[0]->place.y, heightOnTable, 0.01f);
  finger.Tap(Vec2{});
  stage.RunFor(0.4s);
  EXPECT_GT(dice[0]->place.y, 2 * heightOnTable) << "the die did not fly up";
  SaveScreenshotIfRequested("test-dice-fly");
  // isRollingEnd is false only while the dice are read.
  EXPECT_TRUE(test.isRollingEnd) << "reading the dice began too early";
  stage.RunFor(0.3s);
  EXPECT_FALSE(test.isRollingEnd) << "reading the dice did not begin half a second after the throw";
  RunUntil("the numbers of all dice", [&] { return test.isRollingEnd; });
  SaveScreenshotIfRequested("test-dice-lie");
  const float heightAfterThrow = dice[0]->place.y;
  finger.Tap(Vec2{});
  stage.RunFor(0.5s);
  EXPECT_NEAR(dice[0]->place.y, heightAfterThrow, 0.05f) << "a second tap threw the dice again";
}

TEST_SCENE(DiceShowEveryNumber) {
  Random().seed(1);
  std::map<int, int> countByNumber;
  const Vec3 up{0, 1, 0};
  constexpr float maxTiltDegrees = 50;
  for (int round = 0; round < 40; ++round) {  // three dice in each round
    stage.LoadScene("DiceTestScene");
    stage.RunFor(0.1s);
    finger.Tap(Vec2{});
    stage.RunFor(4s);  // until the dice lie still
    stage.ForEach<Dice3D>([&](Dice3D& die) { ++countByNumber[die.GetNumber(up, maxTiltDegrees)]; });
  }
  for (int number = 1; number <= 6; ++number) {
    // On average, each number comes up 20 times.
    EXPECT_GT(countByNumber[number], 3) << "the number " << number << " came up too rarely";
  }
}

struct TrialsSceneTest : SceneTest {
  TrialsSceneTest() {
    stage.LoadScene("TrialsScene");
    stage.RunFor(0.1s);
  }
  SimulatedAds ads;  // The scene also has a button that shows a video.
};

TEST_F(TrialsSceneTest, ABallBounces) {
  float lowest = 0, highest = 0;
  Object& ball = stage.SceneRoot().GetInTree<pingpong>()->object;
  stage.afterFrame = [&, previousHook = stage.afterFrame] {
    lowest = std::min(lowest, ball.position.y);
    highest = std::max(highest, ball.position.y);
    if (previousHook) previousHook();
  };
  stage.RunFor(2s);
  // The ball turns round in the first frame in which it is beyond 2 or -2.
  EXPECT_GE(highest, 2);
  EXPECT_LT(highest, 2.1f);
  EXPECT_LE(lowest, -2);
  EXPECT_GT(lowest, -2.1f);
}

TEST_F(TrialsSceneTest, AJoystickMovesAWalker) {
  Object& walker = stage.Find("walker");
  const Vec3 start{300, 300, 7};  // Any movement would set z to 0.
  walker.position = start;
  stage.Step();
  EXPECT_EQ(walker.position, start) << "a joystick at rest moved the walker";
  finger.Press(stage.Find("joystick"));
  const Vec2 upwards{0, 80};
  finger.MoveTo(TestFinger::CentreOf(stage.Find("joystick")) + upwards, 0.1s);
  stage.RunFor(3s);             // enough to reach the edge
  constexpr float margin = 50;  // of MovePlayers
  EXPECT_EQ(walker.position, Vec3(start.x, screen.VisibleSize().y - margin, 0))
      << "the walker did not stop before the screen's edge";
  finger.Release();
}

TEST_F(TrialsSceneTest, ATextFieldWorksOutsideABrowser) {
  EXPECT_TRUE(stage.Find("field").Get<TextInput>()->enabled) << "the text field was disabled outside a browser";
}

TEST_SCENE(ABrowserDialogEditsATextField) {
  int dialogCount = 0, callbackCount = 0;
  WebGLInputBroker::nativeStringDialog = [&](const std::string& title, const std::string& text) {
    ++dialogCount;
    return text + " " + title;  // the text that the player enters
  };
  Object& shown = Show(R"(
    <Object>
      <Sprite.TextInput name="field" picture="input" value="old"/>
      <Widget.WebGLInputBroker name="broker" targetInput="field" size="376 68"/>
    </Object>)");
  auto& broker = *shown.GetInTree<WebGLInputBroker>();
  auto& field = *shown.GetInTree<TextInput>();
  broker.Set("title", [&] { ++callbackCount; });
  stage.Step();
  EXPECT_FALSE(field.enabled) << "the field was still enabled";
  const Finger press;
  broker.OnPress(press);
  broker.OnPress(press);
  EXPECT_EQ(field.value, "old title");
  EXPECT_EQ(dialogCount, 1) << "a second press directly after the dialog opened it again";
  EXPECT_EQ(callbackCount, 0) << "the callback was called too early";
  stage.RunFor(0.05s);
  EXPECT_EQ(callbackCount, 1);
  broker.OnPress(press);
  EXPECT_EQ(dialogCount, 2);
}

}  // namespace
}  // namespace plazio
