#include "core/localizing.h"

#include "core/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

struct LocalizingTest : SceneTest {};

TEST_F(LocalizingTest, TranslatesOnlyKnownKeys) {
  EXPECT_EQ(Translate("@Popup_Notice"), "Thông báo");
  EXPECT_EQ(Translate("@@DayBonus_TitleItem"), "Ngày");  // the only key with two @
  for (auto* text : {"", "Popup_Notice", "@Popup_Nowhere", "@"}) EXPECT_EQ(Translate(text), "") << text;
}

TEST_F(LocalizingTest, TextsAreVietnameseUnlessThePlayerChoseEnglish) {
  EXPECT_EQ(Translate("@Popup_Notice"), "Thông báo");
  LocalizingStringManager::ChangeLanguage(Language::English);
  EXPECT_EQ(Translate("@Popup_Notice"), "Notice");
  EXPECT_EQ(PlayerPrefs::GetInt("LanguageSetting"), 10)
      << "English is stored as another number than in existing installations";
  const int unknownLanguage = 3;
  PlayerPrefs::Set("LanguageSetting", unknownLanguage);
  EXPECT_EQ(Translate("@Popup_Notice"), "Thông báo") << "an unknown language does not fall back to Vietnamese";
}

TEST_F(LocalizingTest, ALabelKeepsItsFirstKeyWhenTheLanguageChanges) {
  Show("<LocalizingStringManager/>");
  stage.buildScene = [&](const std::string&, Object& root) {
    CopyTree(templates.Add("Lobby", R"(
      <Object>
        <Label name="title" text="@Ui_Shop"/> <Label name="nickname" text="@tuan"/>
        <Label name="hidden" text="@Ui_Ok" active="false"/>
      </Object>)"),
             root);
  };
  stage.LoadScene("Lobby");
  stage.Step();
  auto label = [&](const char* name) -> Label& { return *stage.SceneRoot().FindDescendant(name)->Get<Label>(); };
  EXPECT_EQ(label("title").text, "Cửa hàng") << "the scene did not open in the player's language";
  EXPECT_EQ(label("hidden").text, "Đồng ý");
  label("title").text = "Thu Hà";
  label("hidden").text = "@Ui_Cancel";
  LocalizingStringManager::ChangeSettingLanguage(Language::English);
  EXPECT_EQ(label("title").text, "Shop");
  EXPECT_EQ(label("hidden").text, "OK");
  EXPECT_EQ(label("nickname").text, "@tuan") << "a nickname that looks like a key was translated";
  Label& copy = Clone(label("title"));
  LocalizingStringManager::ChangeSettingLanguage(Language::Vietnamese);
  EXPECT_EQ(copy.text, "Cửa hàng") << "a copy lost its key";
}

}  // namespace
}  // namespace plazio
