#include "devtools/kit/effects.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct CountDownTest : SceneTest {
  CountDownAnimation& countDown =
      *Show(R"(<CountDownAnimation> <Label name="countText"/> </CountDownAnimation>)").Get<CountDownAnimation>();
  const std::string& text = stage.Find("countText").Get<Label>()->text;
};

TEST_F(CountDownTest, ShowsWholeSecondsUntilItsEnd) {
  countDown.StartCountDown(2400);  // milliseconds
  EXPECT_EQ(text, "2") << "the seconds were not rounded";
  stage.RunFor(1.8s);
  EXPECT_EQ(text, "1") << "0.6 s were not rounded to 1";
  stage.RunFor(0.7s);
  EXPECT_FALSE(countDown.object.IsActive());
}

TEST_F(CountDownTest, ANewCountdownReplacesTheRunningOne) {
  countDown.StartCountDown(2400);
  stage.RunFor(1s);
  countDown.StartCountDown(3000);
  stage.RunFor(2.4s);
  EXPECT_TRUE(countDown.object.IsActive()) << "the first countdown continued";
  EXPECT_EQ(text, "1");
}

TEST_SCENE(ANumberIsShownAsAPicture) {
  auto& number = *Show(R"(<ImageNumber _spriteNameFormat="num-{0}"> <Sprite name="_spNumber"/> </ImageNumber>)")
                      .Get<ImageNumber>();
  number.SetNumber(8);
  EXPECT_EQ(number._spNumber->picture, "num-8");
}

TEST_SCENE(LightsTakeTurns) {
  Object& shown = Show(R"(
    <Object>
      <NodeLedAnim nodeIndex="ONE"> <Sprite name="ledOn" picture="dot-on" at="100 0"/> </NodeLedAnim>
      <NodeLedAnim nodeIndex="TWO"> <Sprite name="ledOn" picture="dot-on" at="200 0"/> </NodeLedAnim>
    </Object>)");
  std::string lights;  // '*' is on
  for (int i = 0; i < 4; ++i) {
    shown.ForEachInTree<NodeLedAnim>([&](NodeLedAnim& led) { lights += led.ledOn->IsActive() ? '*' : '.'; });
    lights += ' ';
    stage.RunFor(0.3s);  // the default ledSpeed
  }
  EXPECT_EQ(lights, ".* *. .* *. ");
}

TEST_SCENE(AWidgetHasTheColourOfTheGame) {
  // UILableStyleManager::Instance() uses this template.
  templates.Add("UILableStyleManager", R"(<UILableStyleManager gameType="Tienlen"/>)");
  Object& widget = Show(R"(
    <Sprite.UIWidgetColor picture="plain" colour="111111">
      <colorList type="Tuvo" color="ff0000"/>
    </Sprite.UIWidgetColor>)");
  const Colour& colour = widget.Get<Sprite>()->colour;
  EXPECT_EQ(colour, Colour{}) << "not white, although the template has no colour for Tienlen";
  UILableStyleManager::Instance()->gameType = GameType::Tuvo;
  UILableStyleManager::Instance()->NotifyChange();
  EXPECT_EQ(colour, (Colour{255, 0, 0}));
}

}  // namespace
}  // namespace plazio
