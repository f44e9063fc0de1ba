#include "devtools/config_app.h"

#include "engine/run/testing.h"
#include "platform/simulated/android.h"

namespace plazio {
namespace {

TEST_SCENE(DebugSettingsAreStoredForEachApp) {
  SimulatedAndroid phone;
  phone.installedPackages.insert("com.korvex.plazio");
  auto stored = [](const std::string& key) { return AndroidPreference().GetString(key, "none"); };
  auto value = [&](const char* field) -> std::string& { return stage.Find(field).Get<TextInput>()->value; };
  auto type = [&](const Object& field, const char* text) {  // adds the text at the end of the field
    field.Get<TextInput>()->Focus();
    stage.Step();
    field.Get<TextInput>()->InsertTypedText(text);
    stage.Step();
  };
  auto press = [&](const char* name) { finger.Tap(stage.Find(name).GetInTree<Button>()->object); };
  stage.LoadScene("ConfigScene");
  stage.Advance(0.1s);
  EXPECT_EQ(value("inputServerIp"), "0.0.0.0");
  EXPECT_EQ(value("inputServerPort"), "12000");
  EXPECT_EQ(stored("BrovikAPP_dev"), "none") << "nothing has been changed yet";

  press("buttonObjUIConsole");  // from "Off" to "On", which is stored as 1
  press("buttonObjDebugInfo");  // from "Off" to "1"
  press("buttonObjDebugInfo");  // from "1" to "2"
  const std::string settings =  // without the closing bracket
      R"({"Environment":"dev","ServerIp":"0.0.0.0","ServerPort":"12000","UIConsoleMode":"1","DebugInfoMode":"2")";
  EXPECT_EQ(stored("BrovikAPP_dev"), settings + "}");

  Object& form = stage.Find("inputForm");
  auto addSetting = [&](const char* key, const char* text) {
    const CustomField& field = *form.Get<CustomField>();
    field.inputKey->value = "";
    field.inputValue->value = "";
    type(field.inputKey->object, key);
    type(field.inputValue->object, text);
    finger.Tap(form.GetInTree<Button>()->object);
  };
  addSetting("a", "1");
  addSetting("b", "say \"2\"");
  addSetting("a", "3");  // ignored, because "a" exists already
  const std::string addedSettings = R"(,"CustomField":[{"KEY":"a","VALUE":"1"},{"KEY":"b","VALUE":"say \"2\""}]})";
  EXPECT_EQ(stored("BrovikAPP_dev"), settings + addedSettings);
  SaveScreenshot("test-config");

  const int brovikApp = 0, tienlen = 1;  // places in the list of apps
  auto chooseApp = [&](int app) {
    stage.Find("popuplistApp").Get<DropDown>()->Select(app);
    stage.Step();
  };
  const Object& rows = stage.Find("rows");
  chooseApp(tienlen);
  EXPECT_TRUE(rows.Children().empty()) << "the other app's settings must not be shown";
  type(stage.Find("inputServerIp"), "7");
  EXPECT_NE(stored("tienlen_dev").find(R"("ServerIp":"0.0.0.07")"), std::string::npos);
  chooseApp(brovikApp);
  EXPECT_EQ(rows.Children().size(), 2u);
  EXPECT_EQ(stored("BrovikAPP_dev"), settings + addedSettings);
  EXPECT_EQ(stage.Find("buttonObjDebugInfo").GetInTree<Label>()->text, "2");

  auto removeFirstRow = [&] { finger.Tap(rows.Children()[0]->GetInTree<Button>()->object); };
  removeFirstRow();
  removeFirstRow();
  finger.Tap(stage.Find("launch"));  // also stores that no added setting is left
  EXPECT_EQ(stored("BrovikAPP_dev"), settings + R"(,"CustomField":[]})");
  EXPECT_EQ(stored("LASTEST_SELECTED_ENV"), "dev");
  EXPECT_EQ(phone.openedPackages, std::vector<std::string>{"com.korvex.plazio"});

  auto& screen = *stage.Find("ConfigController").Get<ConfigApp>();
  screen.Remove("BrovikAPP_dev");
  EXPECT_EQ(stored("BrovikAPP_dev"), "none");
  EXPECT_NE(stored("tienlen_dev"), "none");
  EXPECT_EQ(stage.Find("buttonObjDebugInfo").GetInTree<Label>()->text, "2") << "Remove must not change the screen";
  screen.Clear();
  EXPECT_EQ(stored("tienlen_dev"), "none");
}

}  // namespace
}  // namespace plazio
