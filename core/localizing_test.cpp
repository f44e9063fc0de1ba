#include "core/localizing.h"

#include "core/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

struct LocalizingTest : SceneTest {
  static void Choose(Language language) {
    LocalizingStringManager::ChangeLanguage(language);
    LocalizingStringManager::Localize();
  }
};

TEST_F(LocalizingTest, TranslatesKeysAndNothingElse) {
  EXPECT_EQ(Translate("@Popup_Notice"), "Thông báo") << "Vietnamese, until somebody chooses";
  EXPECT_EQ(Translate("@@DayBonus_TitleItem"), "Ngày");
  for (auto* none : {"", "Popup_Notice", "@Popup_Nowhere", "@"}) EXPECT_EQ(Translate(none), "") << none;
  LocalizingStringManager::ChangeLanguage(Language::English);
  EXPECT_EQ(Translate("@Popup_Notice"), "Notice");
  EXPECT_EQ(PlayerPrefs::GetInt("LanguageSetting"), 10) << "as it was always stored";
  PlayerPrefs::Set("LanguageSetting", 3);
  EXPECT_EQ(Translate("@Popup_Notice"), "Thông báo") << "a language that the app does not have";
}

TEST_F(LocalizingTest, ALabelStaysWithItsFirstKey) {
  Show("<LocalizingStringManager/>");
  stage.buildScene = [&](const std::string&, Object& root) {
    CopyTree(templates.Add("Lobby", R"(
      <Object>
        <Label name="title" text="@Ui_Shop"/> <Label name="nickname" text="@tuan"/>
        <Label name="closed" text="@Ui_Ok" active="false"/>
      </Object>)"),
             root);
  };
  stage.LoadScene("Lobby");
  stage.Step();
  auto label = [&](const char* name) -> Label& { return *stage.Scene().FindBelow(name)->Get<Label>(); };
  EXPECT_EQ(label("title").text, "Cửa hàng") << "a scene comes in the player's language";
  EXPECT_EQ(label("closed").text, "Đồng ý");
  label("title").text = "Thu Hà";
  label("closed").text = "@Ui_Cancel";
  Choose(Language::English);
  EXPECT_EQ(label("title").text, "Shop");
  EXPECT_EQ(label("closed").text, "OK");
  EXPECT_EQ(label("nickname").text, "@tuan") << "no key, though it looks like one";
  Label& copy = Clone(label("title"));
  Choose(Language::Vietnamese);
  EXPECT_EQ(copy.text, "Cửa hàng");
}

TEST_F(LocalizingTest, WhatTemplatesShowInEachLanguage) {
  Object& shown = Show(R"(
    <Object>
      <Label.TMPLocalize name="key" key="@Ui_Ok" markup="Tags"/>
      <Sprite.ImageLocalize name="flag" picture="coin" size="9 9"> <sprites language="English" sprite="drum"/> </Sprite.ImageLocalize>
      <LocalizeGameObject> <Object name="VN"/> <Object name="EN"/> </LocalizeGameObject>
      <Label.TextTranslate name="once" text="@Ui_Cancel"/>
      <Label.LabelAutoChanger name="tips" text="một" refreshTime="2">
        <text_seq text="một"/> <text_seq text="hai"/> <text_seq text="ba"/>
      </Label.LabelAutoChanger>
    </Object>)");
  auto text = [&](const char* name) { return shown.FindBelow(name)->Get<Label>()->text; };
  stage.Step();
  EXPECT_TRUE(shown.FindBelow("VN")->IsActive() && !shown.FindBelow("EN")->IsActive());
  EXPECT_EQ(text("once"), "Hủy");
  Choose(Language::English);
  EXPECT_EQ(text("key"), "OK");
  EXPECT_EQ(text("once"), "Hủy");
  Sprite& flag = *shown.FindBelow("flag")->Get<Sprite>();
  EXPECT_EQ(flag.picture, "drum");
  EXPECT_EQ(flag.Extent().x, 196);
  std::string tips;
  for (int i = 0; i < 4; ++i) {
    stage.Advance(2s);
    tips += text("tips") + " ";
  }
  EXPECT_EQ(tips, "hai ba một hai ");
}

}  // namespace
}  // namespace plazio
