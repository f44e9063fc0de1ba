#include "devtools/trials/trials.h"

#include "core/testing.h"
#include "devtools/trials/rolling_dice.h"
#include "platform/simulated/ads.h"
#include "shop/ads_manager.h"
#include "toolkit/random.h"
#include "widgets/dice.h"

namespace plazio {
namespace {

TEST_SCENE(DiceAreThrownOnce) {
  stage.LoadScene("DiceTestScene");
  stage.Advance(0.2s);
  auto& test = *stage.SceneRoot().GetInTree<TestRollingDice>();
  std::vector<Cube*> dice;
  test.object.ForEachInTree<Cube>([&](Cube& cube) { dice.push_back(&cube); });
  ASSERT_EQ(dice.size(), 3u);
  EXPECT_NEAR(dice[0]->place.y, 0.5f, 0.01f);
  finger.Tap(Vec2{});
  stage.Advance(0.4s);
  EXPECT_GT(dice[0]->place.y, 1);
  SaveScreenshot("test-dice-fly");
  EXPECT_TRUE(test.isRollingEnd) << "the dice are only read from half a second after the throw";
  stage.Advance(0.3s);
  EXPECT_FALSE(test.isRollingEnd);
  ExpectSoon("the numbers of all dice", [&] { return test.isRollingEnd; });
  SaveScreenshot("test-dice-lie");
  const Vec3 placeOnTable = dice[0]->place;
  finger.Tap(Vec2{});
  stage.Advance(0.5s);
  EXPECT_NEAR(dice[0]->place.y, placeOnTable.y, 0.05f) << "a second tap must not throw the dice again";
}

TEST_SCENE(DiceShowEveryNumber) {
  Random().seed(1);
  std::map<int, int> countByNumber;
  for (int round = 0; round < 40; ++round) {
    stage.LoadScene("DiceTestScene");
    stage.Advance(0.1s);
    finger.Tap(Vec2{});
    stage.Advance(4s);
    stage.ForEach<Dice3D>([&](Dice3D& die) { ++countByNumber[die.GetNumber({0, 1, 0}, 50)]; });
  }
  for (int number = 1; number <= 6; ++number) {
    EXPECT_GT(countByNumber[number], 3) << "in 120 throws, the number " << number << " came up this often";
  }
}

TEST_SCENE(ABallBouncesAndAJoystickMovesAWalker) {
  SimulatedAds ads;
  stage.LoadScene("TrialsScene");
  stage.Advance(0.1s);

  float lowest = 0, highest = 0;
  Object& ball = stage.SceneRoot().GetInTree<pingpong>()->object;
  stage.afterFrame = [&, previousHook = stage.afterFrame] {
    lowest = std::min(lowest, ball.position.y);
    highest = std::max(highest, ball.position.y);
    if (previousHook) previousHook();
  };
  stage.Advance(2s);
  EXPECT_TRUE(highest >= 2 && highest < 2.1f && lowest <= -2 && lowest > -2.1f) << lowest << " to " << highest;

  Object& walker = stage.Find("walker");
  walker.position = {300, 300, 7};
  stage.Step();
  EXPECT_EQ(walker.position.z, 7) << "a joystick at rest must not move the walker";
  finger.Press(stage.Find("joystick"));
  finger.MoveTo(TestFinger::MiddleOf(stage.Find("joystick")) + Vec2{0, 80}, 0.1s);
  stage.Advance(3s);
  EXPECT_EQ(walker.position, Vec3(300, 670, 0));
  finger.Release();

  TextInput& field = *stage.Find("field").Get<TextInput>();
  EXPECT_TRUE(field.enabled);
}

TEST_SCENE(ABrowserDialogEditsATextField) {
  int dialogs = 0, callbacks = 0;
  WebGLInputBroker::nativeStringDialog = [&](const std::string& title, const std::string& text) {
    ++dialogs;
    return text + " " + title;
  };
  Object& shown = Show(R"(
    <Object>
      <Sprite.TextInput name="field" picture="input" value="old"/>
      <Widget.WebGLInputBroker name="broker" targetInput="field" size="376 68"/>
    </Object>)");
  auto& broker = *shown.GetInTree<WebGLInputBroker>();
  auto& field = *shown.GetInTree<TextInput>();
  broker.Set("title", [&] { ++callbacks; });
  stage.Step();
  EXPECT_FALSE(field.enabled);
  const Finger press;
  broker.OnPress(press);
  broker.OnPress(press);
  EXPECT_EQ(field.value, "old title");
  EXPECT_TRUE(dialogs == 1 && callbacks == 0);
  stage.Advance(0.05s);
  EXPECT_EQ(callbacks, 1);
  broker.OnPress(press);
  EXPECT_EQ(dialogs, 2);
}

}  // namespace
}  // namespace plazio
