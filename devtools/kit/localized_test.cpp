#include "devtools/kit/localized.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(TextsAndPicturesFollowTheLanguage) {
  Object& shown = Show(R"(
    <Object>
      <Label.TMPLocalize name="key" key="@Ui_Ok" markup="Tags"/>
      <Sprite.ImageLocalize name="flag" picture="coin" size="9 9">
        <sprites language="English" sprite="drum"/>
      </Sprite.ImageLocalize>
      <LocalizeGameObject> <Object name="VN"/> <Object name="EN"/> </LocalizeGameObject>
      <Label.TextTranslate name="once" text="@Ui_Cancel"/>
      <Label.LabelAutoChanger name="tips" text="một" refreshTime="2">
        <text_seq text="một"/> <text_seq text="hai"/> <text_seq text="ba"/>
      </Label.LabelAutoChanger>
    </Object>)");
  auto text = [&](const char* name) { return shown.FindDescendant(name)->Get<Label>()->text; };
  stage.Step();
  EXPECT_TRUE(shown.FindDescendant("VN")->IsActive() && !shown.FindDescendant("EN")->IsActive());
  EXPECT_EQ(text("once"), "Hủy");
  LocalizingStringManager::ChangeLanguage(Language::English);
  LocalizingStringManager::Localize();
  EXPECT_EQ(text("key"), "OK");
  EXPECT_EQ(text("once"), "Hủy") << "TextTranslate translated again";
  Sprite& flag = *shown.FindDescendant("flag")->Get<Sprite>();
  EXPECT_EQ(flag.picture, "drum");
  const float drumWidth = 196;
  EXPECT_EQ(flag.Extent().x, drumWidth) << "the sprite kept the size from the template";

  std::string tips;
  for (int change = 0; change < 4; ++change) {
    stage.Advance(2s);  // the template's refreshTime
    tips += text("tips") + " ";
  }
  EXPECT_EQ(tips, "hai ba một hai ");
}

}  // namespace
}  // namespace plazio
