#include "devtools/kit/localized.h"

#include "core/testing.h"

namespace plazio {
namespace {

void SwitchToEnglish() {  // tests begin in Vietnamese
  LocalizingStringManager::ChangeLanguage(Language::English);
  LocalizingStringManager::Localize();
}

TEST_SCENE(ALabelFollowsTheLanguage) {
  Object& shown = Show(R"(<Label.TMPLocalize key="@Ui_Ok"/>)");
  stage.Step();
  SwitchToEnglish();
  EXPECT_EQ(shown.Get<Label>()->text, "OK");
}

TEST_SCENE(APictureFollowsTheLanguage) {
  Sprite& flag = *Show(R"(
    <Sprite.ImageLocalize picture="coin" size="9 9">
      <sprites language="English" sprite="drum"/>
    </Sprite.ImageLocalize>)")
                      .Get<Sprite>();
  stage.Step();
  SwitchToEnglish();
  EXPECT_EQ(flag.picture, "drum");
  const float drumWidth = 196;
  EXPECT_EQ(flag.Extent().x, drumWidth) << "the sprite kept the size from the template";
}

TEST_SCENE(OnlyTheObjectOfTheLanguageIsShown) {
  Object& shown = Show(R"(<LocalizeGameObject> <Object name="VN"/> <Object name="EN"/> </LocalizeGameObject>)");
  stage.Step();
  EXPECT_TRUE(shown.FindDescendant("VN")->IsActive());
  EXPECT_FALSE(shown.FindDescendant("EN")->IsActive());
}

TEST_SCENE(ATextIsTranslatedOnlyOnce) {
  const std::string& text = Show(R"(<Label.TextTranslate text="@Ui_Cancel"/>)").Get<Label>()->text;
  stage.Step();
  EXPECT_EQ(text, "Hủy");
  SwitchToEnglish();
  EXPECT_EQ(text, "Hủy");
}

TEST_SCENE(ALabelCanShowSeveralTextsInTurn) {
  const std::string& text = Show(R"(
    <Label.LabelAutoChanger text="một" refreshTime="2">
      <text_seq text="một"/> <text_seq text="hai"/> <text_seq text="ba"/>
    </Label.LabelAutoChanger>)")
                                .Get<Label>()
                                ->text;
  stage.Step();
  std::string texts;
  for (int change = 0; change < 4; ++change) {
    stage.RunFor(2s);  // the template's refreshTime
    texts += text + " ";
  }
  EXPECT_EQ(texts, "hai ba một hai ");
}

}  // namespace
}  // namespace plazio
