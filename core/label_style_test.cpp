#include "core/label_style.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct LabelStyleTest : SceneTest {
  static void ApplyStylesOfGame(GameType game) {
    UILableStyleManager::Instance()->gameType = game;
    UILableStyleManager::Instance()->NotifyChange();
  }
  Object& ShowLabelAndSprite() {
    // Each label is a style. Its text is the style's name.
    templates.Add("UILableStyleManager", R"(
      <UILableStyleManager gameType="Tienlen">
        <Object active="false"> <Label text="green" font="num"/> <Label text="blue" font="small"/> </Object>
      </UILableStyleManager>)");
    return Show(R"(
      <Object>
        <Label.UILableStyle name="stake" font="head" text="5,000">
          <styleList type="Tienlen" style="green"/> <styleList type="Xito" style="blue"/>
        </Label.UILableStyle>
        <Sprite.UISpriteStyle name="back" picture="panel">
          <spriteNameList type="Kimbo" spriteName="well"/> <spriteNameList type="Xito" spriteName="row"/>
        </Sprite.UISpriteStyle>
      </Object>)");
  }
  Object& shown = ShowLabelAndSprite();
  Label& stake = *shown.FindDescendant("stake")->Get<Label>();
  Sprite& back = *shown.FindDescendant("back")->Get<Sprite>();
};

TEST_F(LabelStyleTest, EachGameHasItsStyleOrThatOfAnotherGame) {
  // Each font except the last differs from the previous one, so that a missing change is noticed.
  const struct {
    GameType game;
    const char *font, *picture;
  } cases[] = {
      {GameType::Tuvo, "small", "panel"},  // shares the font of Xi to, but not the picture
      {GameType::Kimbo, "num", "well"},    // shares the font of Tien len
      {GameType::Xito, "small", "row"},
      {GameType::TienlenVS, "small", "panel"},  // not in the lists, so the label keeps its font
  };
  for (auto& c : cases) {
    ApplyStylesOfGame(c.game);
    EXPECT_EQ(stake.font, c.font);
    EXPECT_EQ(back.picture, c.picture);
  }
  EXPECT_EQ(stake.text, "5,000");
}

TEST_F(LabelStyleTest, AnInactiveLabelTakesTheNewStyleLater) {
  shown.SetActive(false);
  ApplyStylesOfGame(GameType::Tuvo);
  EXPECT_EQ(stake.font, "num");
  shown.SetActive(true);
  EXPECT_EQ(stake.font, "small");
}

TEST_SCENE(OfTwoStylesWithTheSameNameTheFirstCounts) {
  ExpectError("duplicate style name = blue");
  templates.Add("UILableStyleManager", R"(
    <UILableStyleManager>
      <Object active="false"> <Label text="blue" font="small"/> <Label text="blue" font="title"/> </Object>
    </UILableStyleManager>)");
  Label& label = *Show("<Label/>").Get<Label>();
  EXPECT_TRUE(UILableStyleManager::Instance()->GetStyle("blue", label));
  EXPECT_EQ(label.font, "small");
}

}  // namespace
}  // namespace plazio
