// The configuration app for developers. It stores settings for each app and environment. Debug builds of the game on
// the same device read these settings together with their configuration, see toolkit/config_loader.h.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "devtools/tables/test_cards.h"  // DropDown
#include "toolkit/android_preference.h"

namespace plazio {

// The parent of a button. Each press gives the button its next label.
class ToggleButtonLabelChanger : public Component {
 public:
  std::vector<std::string> labelTexts;
  void SetNext();
  void SetIndex(int index);  // an index without a text keeps the old text
  int GetIndex() const { return index_; }
  void OnActive() override {
    ListenUntilInactive(object.GetInTree<Button>()->clicked, &ToggleButtonLabelChanger::SetNext);
  }

 private:
  Ref<Label> label_;
  int index_ = 0;
  FIELDS(ToggleButtonLabelChanger, Component, labelTexts, label_)
};

// A row with the name and value of a setting that the developer added. The form for new settings is also such a row.
class CustomField : public Component {
 public:
  Ref<TextInput> inputKey, inputValue;
  bool keyEditable = false;  // true for the form; the names of settings in the list cannot be changed
  void OnActive() override;  // applies `keyEditable`
  void OnClickRemove();
  FIELDS(CustomField, Component, inputKey, inputValue, keyEditable, OnClickRemove)
};

class CustomFieldController : public Component {  // the list of settings that the developer added
 public:
  Event<> changed;  // raised when the developer adds, removes or edits a setting, but not by Set and Clear
  // Adds the form's setting to the list. Does nothing if its name or value is empty, or if the name exists.
  void AddCustomField();
  void RemoveCustomField(CustomField& row);
  void Clear();                                // removes all rows, but not the form
  void Set(const boost::json::array& fields);  // adds these settings; existing names keep their values
  boost::json::array Get() const;              // such as [{"KEY": "gold", "VALUE": "5000"}]

 private:
  void Create(const std::string& key, const std::string& value);  // adds a row; the name must be new
  bool IsExistKey(const std::string& key) const;
  TemplateRef prefabCustomField_;
  Ref<Object> rootInitiate_;  // parent of the rows
  Ref<CustomField> inputForm_;
  std::vector<Ref<CustomField>> rows_;  // without `inputForm_`
  FIELDS(CustomFieldController, Component, AddCustomField, prefabCustomField_, rootInitiate_, inputForm_)
};

class ConfigApp : public Component {  // the only screen of the configuration app
 public:
  void Load(const std::string& app, const std::string& environment);  // selects both and shows their stored settings
  void Clear();  // deletes the stored settings of all apps and selects the default app
  // Deletes the settings with this key, such as "BrovikAPP_dev". If they are shown, the next Save stores them again.
  void Remove(const std::string& key);
  void SaveChangedSetting();                                         // same as Save, with another log line
  std::string GetValue(const char* key, const char* defaultValue);   // also adds a missing value to `data_`
  const boost::json::value* GetArray(const std::string& key) const;  // a value of any type in `data_`, or null
  void OnClickLaunchApplicationOnThisSetting();  // saves, then starts `launchAppInfo_`, whatever app is selected
  const std::string& SelectedApplication() const { return selectedApplication_; }
  const std::string& Environment() const { return selectedEnvironment_; }

  void OnFirstFrame() override;
  void OnPause(bool paused) override;  // stores the settings and the selection when the app is paused

 private:
  void UpdateUI();            // shows `data_` and adds defaults to it for missing settings
  void Save();                // stores `data_`
  void SaveLastestSetting();  // stores which app and environment are selected
  void LoadLastestSetting();  // selects the app and environment of the last run, and loads their settings
  void Change(const char* key, std::string_view value);  // changes a setting and stores all

  // These two store the current settings, then load those of the chosen app and environment.
  void ChangedAppId(int index);
  void ChangedEnvironment(int index);
  // The following functions store the new value. The texts are stored after each typed character.
  void ChangedServerIp();
  void ChangedServerPort();
  void ChangedUIConsoleMode();
  void ChangedDebugInfoMode();
  void ChangedCustomField();

  std::vector<std::string> apps_, environments_;  // the choices in the two lists
  std::string launchAppInfo_;                     // package of the app that the launch button starts
  Ref<DropDown> popuplistApp_, popuplistEnv_;
  Ref<TextInput> inputServerIp_, inputServerPort_;
  Ref<ToggleButtonLabelChanger> buttonObjUIConsole_;  // developers' console: off or on
  Ref<ToggleButtonLabelChanger> buttonObjDebugInfo_;  // level of the network log
  Ref<CustomFieldController> customFields_;

  std::string selectedApplication_, selectedEnvironment_;
  boost::json::object data_;      // the settings of the selected app and environment
  bool isUpdatingUI_ = false;     // while true, events of the two lists are ignored
  AndroidPreference preference_;  // stores the settings; only works on Android
  FIELDS(ConfigApp, Component, Clear, OnClickLaunchApplicationOnThisSetting, ChangedUIConsoleMode, ChangedDebugInfoMode,
         apps_, environments_, launchAppInfo_, popuplistApp_, popuplistEnv_, inputServerIp_, inputServerPort_,
         buttonObjUIConsole_, buttonObjDebugInfo_, customFields_)
};

}  // namespace plazio
