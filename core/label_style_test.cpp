#include "core/label_style.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(LabelsAndSpritesHaveTheStyleOfTheirGame) {
  ExpectError("duplicate style name = blue");
  // Each label in this template is a style. The label's text is the style's name.
  templates.Add("UILableStyleManager", R"(
    <UILableStyleManager gameType="Tienlen">
      <Object active="false">
        <Label text="green" font="num"/> <Label text="blue" font="small"/> <Label text="blue" font="title"/>
      </Object>
    </UILableStyleManager>)");
  Object& shown = Show(R"(
    <Object>
      <Label.UILableStyle name="stake" font="head" text="5,000">
        <styleList type="Tienlen" style="green"/> <styleList type="Xito" style="blue"/>
      </Label.UILableStyle>
      <Sprite.UISpriteStyle name="back" picture="panel">
        <spriteNameList type="Kimbo" spriteName="well"/> <spriteNameList type="Xito" spriteName="row"/>
      </Sprite.UISpriteStyle>
    </Object>)");
  Label& stake = *shown.FindDescendant("stake")->Get<Label>();
  Sprite& back = *shown.FindDescendant("back")->Get<Sprite>();
  const struct {
    GameType game;
    const char *font, *picture;
  } cases[] = {
      {GameType::Tienlen, "num", "panel"},
      {GameType::Tuvo, "small", "panel"},     // shares the font of Xi to
      {GameType::Kimbo, "num", "well"},       // shares the font of Tien len
      {GameType::TienlenVS, "num", "panel"},  // not in the lists: keeps the last font, and gets its first picture again
  };
  for (auto& c : cases) {
    UILableStyleManager::Instance()->gameType = c.game;
    UILableStyleManager::Instance()->NotifyChange();
    EXPECT_EQ(stake.font, c.font);
    EXPECT_EQ(back.picture, c.picture);
  }
  EXPECT_EQ(stake.text, "5,000");
  shown.SetActive(false);
  UILableStyleManager::Instance()->gameType = GameType::Tuvo;
  UILableStyleManager::Instance()->NotifyChange();
  EXPECT_EQ(stake.font, "num");
  shown.SetActive(true);
  EXPECT_EQ(stake.font, "small") << "a label that was inactive did not take the new style";
}

}  // namespace
}  // namespace plazio
