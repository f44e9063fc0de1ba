// The configuration app for developers. It stores settings for each app and environment. Debug builds of the game on
// the same device read them when they load their configuration, see toolkit/config_loader.h.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "devtools/tables/test_cards.h"
#include "toolkit/android_preference.h"

namespace plazio {

// The parent of a button. Each press shows the next text on the button.
class ToggleButtonLabelChanger : public Component {
 public:
  std::vector<std::string> labelTexts;
  void SetNext();            // after the last text, shows the first one again
  void SetIndex(int index);  // from 0; for an index without a text, the label stays as it is
  int GetIndex() const { return index_; }
  void OnActive() override {  // from now on, each press of the button calls SetNext
    ListenUntilInactive(object.GetInTree<Button>()->clicked, &ToggleButtonLabelChanger::SetNext);
  }

 private:
  Ref<Label> label_;
  int index_ = 0;
  FIELDS(ToggleButtonLabelChanger, Component, labelTexts, label_)
};

// A row with the name and the value of a setting that a developer has added. The form for new settings is one, too.
class CustomField : public Component {
 public:
  Ref<TextInput> inputKey, inputValue;
  bool keyEditable = false;  // true for the form; the names of settings in the list cannot be changed
  void OnActive() override;  // enables the input for the name if `keyEditable`
  void OnClickRemove();      // removes this row from the list
  FIELDS(CustomField, Component, inputKey, inputValue, keyEditable, OnClickRemove)
};

class CustomFieldController : public Component {  // the list of settings that a developer has added
 public:
  Event<> changed;        // The developer has added, removed or edited a setting. Set and Clear do not raise it.
  void AddCustomField();  // takes name and value from the form; does nothing if one is empty or the name exists
  void RemoveCustomField(CustomField& row);    // destroys the row, and raises `changed`
  void Clear();                                // removes all rows, but not the form
  void Set(const boost::json::array& fields);  // adds these settings; names that exist already keep their values
  boost::json::array Get() const;              // such as [{"KEY": "gold", "VALUE": "5000"}]

 private:
  void Create(const std::string& key, const std::string& value);  // adds a row; the name must be new
  bool IsExistKey(const std::string& key) const;
  TemplateRef prefabCustomField_;
  Ref<Object> rootInitiate_;            // parent of the rows
  Ref<CustomField> inputForm_;          // for the name and value of a new setting
  std::vector<Ref<CustomField>> rows_;  // without `inputForm_`
  FIELDS(CustomFieldController, Component, AddCustomField, prefabCustomField_, rootInitiate_, inputForm_)
};

class ConfigApp : public Component {  // the only screen of the configuration app
 public:
  void Load(const std::string& app, const std::string& environment);  // selects both, and shows their stored settings
  void Clear();                         // deletes what is stored for all apps, and selects the default app
  void Remove(const std::string& key);  // deletes a stored text, such as "BrovikAPP_dev", but not what the screen shows
  void SaveChangedSetting();            // same as Save, with another log line
  std::string GetValue(const char* key, const char* defaultValue);   // if there is no text, adds the default to `data_`
  const boost::json::value* GetArray(const std::string& key) const;  // a value of any type in `data_`, or null
  void OnClickLaunchApplicationOnThisSetting();  // stores the settings and starts the game, whatever app is selected
  const std::string& Application() const { return selectedApplication_; }
  const std::string& Environment() const { return selectedEnvironment_; }

  void OnFirstFrame() override;        // fills the two lists, subscribes to the inputs, and loads the last selection
  void OnPause(bool paused) override;  // stores the settings and the selection when the app is paused

 private:
  void UpdateUI();            // shows `data_`, and adds defaults to it for missing settings
  void Save();                // stores `data_`
  void SaveLastestSetting();  // stores which app and environment are selected
  void LoadLastestSetting();  // selects the app and environment of the last run, and loads their settings
  void Change(const char* key, std::string_view value);  // changes a setting and stores all

  void ChangedAppId(int index);        // stores the current settings, and loads those of the new app
  void ChangedEnvironment(int index);  // stores the current settings, and loads those of the new environment
  void ChangedServerIp();              // stores the address after each typed character
  void ChangedServerPort();            // stores the port after each typed character
  void ChangedUIConsoleMode();         // stores whether the developers' console is on
  void ChangedDebugInfoMode();         // stores the new level of the network log
  void ChangedCustomField();  // stores the added settings; the removal of the last one only with the next change

  std::vector<std::string> apps_, environments_;  // the choices in the two lists
  std::string launchAppInfo_;                     // package of the app that the launch button starts
  Ref<DropDown> popuplistApp_, popuplistEnv_;
  Ref<TextInput> inputServerIp_, inputServerPort_;
  Ref<ToggleButtonLabelChanger> buttonObjUIConsole_;  // developers' console: off or on
  Ref<ToggleButtonLabelChanger> buttonObjDebugInfo_;  // level of the network log
  Ref<CustomFieldController> customFields_;

  std::string selectedApplication_, selectedEnvironment_;
  boost::json::object data_;      // the settings of the selected app and environment
  bool isUpdating_ = false;       // UpdateUI is filling the widgets. Events of the two lists are ignored meanwhile.
  AndroidPreference preference_;  // stores the settings; only works on Android
  FIELDS(ConfigApp, Component, Clear, OnClickLaunchApplicationOnThisSetting, ChangedUIConsoleMode, ChangedDebugInfoMode,
         apps_, environments_, launchAppInfo_, popuplistApp_, popuplistEnv_, inputServerIp_, inputServerPort_,
         buttonObjUIConsole_, buttonObjDebugInfo_, customFields_)
};

}  // namespace plazio
