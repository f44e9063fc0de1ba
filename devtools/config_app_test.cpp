#include "devtools/config_app.h"

#include "engine/run/testing.h"
#include "platform/simulated/android.h"

namespace plazio {
namespace {

// An app's default settings as they are stored. The closing bracket is missing, so that tests can append a list.
constexpr const char* defaultSettingsPrefix =
    R"({"Environment":"dev","ServerIp":"0.0.0.0","ServerPort":"12000","UIConsoleMode":"0","DebugInfoMode":"0")";

constexpr int brovikApp = 0, tienlen = 1;  // indices in the list of apps
constexpr const char* gamePackage = "com.korvex.plazio";

struct ConfigAppTest : SceneTest {
  ConfigAppTest() {
    phone.installedPackages.insert(gamePackage);
    stage.LoadScene("ConfigScene");
    stage.RunFor(0.1s);
  }
  std::string Stored(const std::string& key) { return AndroidPreference().GetString(key, "none"); }
  void Press(const char* name) { finger.Tap(stage.Find(name).GetInTree<Button>()->object); }
  void Type(const Object& field, const char* text) {  // adds the text at the end of the field
    field.Get<TextInput>()->Focus();
    stage.Step();
    field.Get<TextInput>()->InsertTypedText(text);
    stage.Step();
  }
  void AddSetting(const char* name, const char* value) {
    Object& form = stage.Find("inputForm");
    const CustomField& field = *form.Get<CustomField>();
    field.inputKey->value = "";
    field.inputValue->value = "";
    Type(field.inputKey->object, name);
    Type(field.inputValue->object, value);
    finger.Tap(form.GetInTree<Button>()->object);
  }
  void ChooseApp(int index) {
    stage.Find("popuplistApp").Get<DropDown>()->Select(index);
    stage.Step();
  }
  void StoreSettingsOfTwoApps() {  // Each choice stores the settings of the previous app.
    ChooseApp(tienlen);
    ChooseApp(brovikApp);
  }
  const std::string& DebugInfoLevel() { return stage.Find("buttonObjDebugInfo").GetInTree<Label>()->text; }

  SimulatedAndroid phone;
};

TEST_F(ConfigAppTest, ChangedSettingsAreStored) {
  EXPECT_EQ(stage.Find("inputServerIp").Get<TextInput>()->value, "0.0.0.0");
  EXPECT_EQ(stage.Find("inputServerPort").Get<TextInput>()->value, "12000");
  EXPECT_EQ(Stored("BrovikAPP_dev"), "none") << "settings were stored before the first change";
  Press("buttonObjUIConsole");  // from "Off" to "On", which is stored as 1
  Press("buttonObjDebugInfo");  // from "Off" to "1"
  Press("buttonObjDebugInfo");  // from "1" to "2"
  const char* changedSettings =
      R"({"Environment":"dev","ServerIp":"0.0.0.0","ServerPort":"12000","UIConsoleMode":"1","DebugInfoMode":"2"})";
  EXPECT_EQ(Stored("BrovikAPP_dev"), changedSettings);
}

TEST_F(ConfigAppTest, AddedSettingsAreStored) {
  AddSetting("a", "1");
  AddSetting("b", "say \"2\"");
  AddSetting("a", "3");  // ignored, because "a" exists already
  const std::string addedSettings = R"(,"CustomField":[{"KEY":"a","VALUE":"1"},{"KEY":"b","VALUE":"say \"2\""}]})";
  EXPECT_EQ(Stored("BrovikAPP_dev"), defaultSettingsPrefix + addedSettings);
  SaveScreenshotIfRequested("test-config");
}

TEST_F(ConfigAppTest, RemovedSettingsAreDeleted) {
  AddSetting("a", "1");
  AddSetting("b", "2");
  const Object& rows = stage.Find("rows");
  auto removeFirstRow = [&] { finger.Tap(rows.Children()[0]->GetInTree<Button>()->object); };
  removeFirstRow();
  removeFirstRow();
  finger.Tap(stage.Find("launch"));  // also stores the empty list of added settings
  EXPECT_EQ(Stored("BrovikAPP_dev"), std::string(defaultSettingsPrefix) + R"(,"CustomField":[]})");
}

TEST_F(ConfigAppTest, TheLaunchButtonStoresTheSelectionAndStartsTheGame) {
  finger.Tap(stage.Find("launch"));
  EXPECT_EQ(Stored("LASTEST_SELECTED_ENV"), "dev");
  EXPECT_EQ(phone.openedPackages, std::vector<std::string>{gamePackage});
}

TEST_F(ConfigAppTest, EachAppHasItsOwnSettings) {
  Press("buttonObjDebugInfo");
  AddSetting("a", "1");
  const std::string brovikSettings = Stored("BrovikAPP_dev");

  ChooseApp(tienlen);
  const Object& rows = stage.Find("rows");
  EXPECT_TRUE(rows.Children().empty()) << "the other app's settings are still shown";
  Type(stage.Find("inputServerIp"), "7");
  EXPECT_NE(Stored("tienlen_dev").find(R"("ServerIp":"0.0.0.07")"), std::string::npos);

  ChooseApp(brovikApp);
  EXPECT_EQ(rows.Children().size(), 1u);
  EXPECT_EQ(Stored("BrovikAPP_dev"), brovikSettings);
  EXPECT_EQ(DebugInfoLevel(), "1");
}

TEST_F(ConfigAppTest, RemoveDeletesTheSettingsOfOneApp) {
  Press("buttonObjDebugInfo");  // from "Off" to "1"
  StoreSettingsOfTwoApps();
  stage.Find("ConfigController").Get<ConfigApp>()->Remove("BrovikAPP_dev");
  EXPECT_EQ(Stored("BrovikAPP_dev"), "none");
  EXPECT_NE(Stored("tienlen_dev"), "none");
  EXPECT_EQ(DebugInfoLevel(), "1") << "Remove changed the screen";
}

TEST_F(ConfigAppTest, ClearDeletesTheSettingsOfAllApps) {
  StoreSettingsOfTwoApps();
  stage.Find("ConfigController").Get<ConfigApp>()->Clear();
  EXPECT_EQ(Stored("BrovikAPP_dev"), "none");
  EXPECT_EQ(Stored("tienlen_dev"), "none");
}

}  // namespace
}  // namespace plazio
