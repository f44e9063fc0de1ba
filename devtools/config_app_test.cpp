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
  auto type = [&](const Object& field, const char* text) {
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

  press("buttonObjUIConsole");
  press("buttonObjDebugInfo");
  press("buttonObjDebugInfo");
  const std::string dev =
      R"({"Environment":"dev","ServerIp":"0.0.0.0","ServerPort":"12000","UIConsoleMode":"1","DebugInfoMode":"2")";
  EXPECT_EQ(stored("BrovikAPP_dev"), dev + "}");

  Object& form = stage.Find("inputForm");
  auto add = [&](const char* key, const char* text) {
    const CustomField& field = *form.Get<CustomField>();
    field.inputKey->value = "";
    field.inputValue->value = "";
    type(field.inputKey->object, key);
    type(field.inputValue->object, text);
    finger.Tap(form.GetInTree<Button>()->object);
  };
  add("a", "1");
  add("b", "say \"2\"");
  add("a", "3");
  const std::string fields = R"(,"CustomField":[{"KEY":"a","VALUE":"1"},{"KEY":"b","VALUE":"say \"2\""}]})";
  EXPECT_EQ(stored("BrovikAPP_dev"), dev + fields);
  SaveScreenshot("test-config");

  auto choose = [&](const char* list, int index) {
    stage.Find(list).Get<DropDown>()->Select(index);
    stage.Step();
  };
  const Object& rows = stage.Find("rows");
  choose("popuplistApp", 1);
  EXPECT_TRUE(rows.Children().empty());
  type(stage.Find("inputServerIp"), "7");
  EXPECT_NE(stored("tienlen_dev").find(R"("ServerIp":"0.0.0.07")"), std::string::npos);
  choose("popuplistApp", 0);
  EXPECT_EQ(rows.Children().size(), 2u);
  EXPECT_EQ(stored("BrovikAPP_dev"), dev + fields);
  EXPECT_EQ(stage.Find("buttonObjDebugInfo").GetInTree<Label>()->text, "2");

  auto removeFirstRow = [&] { finger.Tap(rows.Children()[0]->GetInTree<Button>()->object); };
  removeFirstRow();
  removeFirstRow();
  finger.Tap(stage.Find("launch"));
  EXPECT_EQ(stored("BrovikAPP_dev"), dev + R"(,"CustomField":[]})");
  EXPECT_EQ(stored("LASTEST_SELECTED_ENV"), "dev");
  EXPECT_EQ(phone.openedPackages, std::vector<std::string>{"com.korvex.plazio"});

  auto& screen = *stage.Find("ConfigController").Get<ConfigApp>();
  screen.Remove("BrovikAPP_dev");
  EXPECT_EQ(stored("BrovikAPP_dev"), "none");
  EXPECT_NE(stored("tienlen_dev"), "none");
  EXPECT_EQ(stage.Find("buttonObjDebugInfo").GetInTree<Label>()->text, "2");
  screen.Clear();
  EXPECT_EQ(stored("tienlen_dev"), "none");
}

}  // namespace
}  // namespace plazio
