#include "devtools/kit/effects.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ACountdownShowsWholeSecondsAndHides) {
  auto& count =
      *Show(R"(<CountDownAnimation> <Label name="countText"/> </CountDownAnimation>)").Get<CountDownAnimation>();
  const std::string& text = stage.Find("countText").Get<Label>()->text;
  count.StartCountDown(2400);  // milliseconds
  EXPECT_EQ(text, "2") << "the seconds were not rounded";
  stage.Advance(1s);
  EXPECT_EQ(text, "1");
  count.StartCountDown(3000);  // replaces the running countdown
  stage.Advance(2.4s);
  EXPECT_EQ(text, "1") << "0.6 s were not rounded to 1";
  stage.Advance(0.7s);
  EXPECT_FALSE(count.object.IsActive());
}

TEST_SCENE(NumbersLightsAndColoursFollowTheTemplate) {
  templates.Add("UILableStyleManager", R"(<UILableStyleManager gameType="Tienlen"/>)");
  Object& shown = Show(R"(
    <Object>
      <ImageNumber _spriteNameFormat="num-{0}"> <Sprite name="_spNumber"/> </ImageNumber>
      <NodeLedAnim nodeIndex="ONE"> <Sprite name="ledOn" picture="dot-on" at="100 0"/> </NodeLedAnim>
      <NodeLedAnim nodeIndex="TWO"> <Sprite name="ledOn" picture="dot-on" at="200 0"/> </NodeLedAnim>
      <Sprite.UIWidgetColor name="line" at="300 0" picture="plain" colour="111111">
        <colorList type="Tuvo" color="ff0000"/>
      </Sprite.UIWidgetColor>
    </Object>)");
  auto& number = *shown.GetInTree<ImageNumber>();
  number.SetNumber(8);
  EXPECT_EQ(number._spNumber->picture, "num-8");

  std::string lights;  // both lights in four steps; '*' is on
  for (int i = 0; i < 4; ++i) {
    shown.ForEachInTree<NodeLedAnim>([&](NodeLedAnim& led) { lights += led.ledOn->IsActive() ? '*' : '.'; });
    stage.Advance(0.3s);
  }
  EXPECT_EQ(lights, ".**..**.") << "the lights did not take turns";

  const Colour& lineColour = shown.FindDescendant("line")->Get<Sprite>()->colour;
  EXPECT_EQ(lineColour, Colour{}) << "not white, although the template has no colour for Tienlen";
  UILableStyleManager::Instance()->gameType = GameType::Tuvo;
  UILableStyleManager::Instance()->NotifyChange();
  EXPECT_EQ(lineColour, (Colour{255, 0, 0}));
}

}  // namespace
}  // namespace plazio
