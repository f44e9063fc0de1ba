#include "devtools/config_app.h"

#include <boost/json.hpp>

#include "protocol/numbers.h"
#include "toolkit/const.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ToggleButtonLabelChanger)
COMPONENT(CustomField)
COMPONENT(CustomFieldController)
COMPONENT(ConfigApp)

namespace json = boost::json;

namespace {

constexpr const char *REG_APP_DEFAULT = "BrovikAPP", *REG_ENV_DEFAULT = Const::REG_ENV_DEV;
// Shown until the developer enters a server.
constexpr const char *emptyServerIp = "0.0.0.0", *defaultPort = "12000";

void SelectIfPresent(DropDown& list, const std::vector<std::string>& choices, const std::string& value) {
  const auto found = std::ranges::find(choices, value);
  if (found != choices.end()) list.Select(static_cast<int>(found - choices.begin()));
}

}  // namespace

// ---- parts --------------------------------------------------------------------------------------
void ToggleButtonLabelChanger::SetNext() {
  if (!labelTexts.empty()) SetIndex((index_ + 1) % static_cast<int>(labelTexts.size()));
}

void ToggleButtonLabelChanger::SetIndex(int index) {
  index_ = index;
  if (index >= 0 && index < static_cast<int>(labelTexts.size())) label_->text = labelTexts[index];
}

void CustomField::OnActive() {
  inputKey->enabled = keyEditable;
  inputKey->object.Get<Sprite>()->SetEnabled(keyEditable);
}

void CustomField::OnClickRemove() { object.GetInSelfOrAncestors<CustomFieldController>()->RemoveCustomField(*this); }

// ---- settings that the developer added ----------------------------------------------------------
void CustomFieldController::AddCustomField() {
  const std::string& key = inputForm_->inputKey->value;
  const std::string& value = inputForm_->inputValue->value;
  if (key.empty() || value.empty() || IsExistKey(key)) return;
  Create(key, value);
  changed();
}

void CustomFieldController::Create(const std::string& key, const std::string& value) {
  auto& row = *CopyTree(*prefabCustomField_.prototype, *rootInitiate_, key).Get<CustomField>();
  row.inputKey->value = key;
  row.inputValue->value = value;
  row.inputValue->changedByPlayer.Add([self = Ref(*this)] { self->changed(); });
  rows_.push_back(row);
}

bool CustomFieldController::IsExistKey(const std::string& key) const {
  return std::ranges::any_of(rows_, [&](auto& row) { return row->inputKey->value == key; });
}

void CustomFieldController::RemoveCustomField(CustomField& row) {
  Logger::Info(Format("[RemovedCustomField]={0}/{1}", rows_.size(), row.object.name));
  std::erase(rows_, Ref(row));
  row.object.DestroyAtFrameEnd();
  changed();
}

void CustomFieldController::Clear() {
  for (auto& row : rows_) row->object.DestroyAtFrameEnd();
  rows_.clear();
}

void CustomFieldController::Set(const json::array& fields) {
  for (const json::value& field : fields) {
    const json::object* pair = field.if_object();
    if (!pair || !pair->contains("KEY") || !pair->contains("VALUE")) continue;
    const std::string key = ToUnquotedText(pair->at("KEY"));
    if (!IsExistKey(key)) Create(key, ToUnquotedText(pair->at("VALUE")));
  }
}

json::array CustomFieldController::Get() const {
  json::array fields;
  for (auto& row : rows_) {
    fields.push_back(json::object{{"KEY", row->inputKey->value}, {"VALUE", row->inputValue->value}});
  }
  return fields;
}

// ---- the screen ---------------------------------------------------------------------------------
void ConfigApp::OnFirstFrame() {
  popuplistApp_->SetOptions(apps_);
  popuplistEnv_->SetOptions(environments_);
  ListenUntilInactive(popuplistApp_->chosen, &ConfigApp::ChangedAppId);
  ListenUntilInactive(popuplistEnv_->chosen, &ConfigApp::ChangedEnvironment);
  ListenUntilInactive(inputServerIp_->changedByPlayer, &ConfigApp::ChangedServerIp);
  ListenUntilInactive(inputServerPort_->changedByPlayer, &ConfigApp::ChangedServerPort);
  ListenUntilInactive(customFields_->changed, &ConfigApp::ChangedCustomField);
  LoadLastestSetting();
}

void ConfigApp::LoadLastestSetting() {
  const std::string app = preference_.GetString(Const::REG_LASTEST_APP, REG_APP_DEFAULT);
  const std::string environment = preference_.GetString(Const::REG_LASTEST_ENV, REG_ENV_DEFAULT);
  Logger::Info(Format("LoadedLastestSetting=[{0}] [{1}]", app, environment));
  Load(app, environment);
}

void ConfigApp::Load(const std::string& app, const std::string& environment) {
  selectedApplication_ = app;
  selectedEnvironment_ = environment;
  const std::string text = preference_.GetString(app + "_" + environment, "{}");
  Logger::Info(Format("Load({0}/{1})=[{2}]", app, environment, text));
  json::error_code error;
  const json::value stored = json::parse(text, error);
  data_ = !error && stored.is_object() ? stored.get_object() : json::object();
  UpdateUI();
}

void ConfigApp::UpdateUI() {
  isUpdatingUI_ = true;
  data_["Environment"] = selectedEnvironment_;
  SelectIfPresent(*popuplistApp_, apps_, selectedApplication_);
  SelectIfPresent(*popuplistEnv_, environments_, selectedEnvironment_);
  inputServerIp_->value = GetValue("ServerIp", emptyServerIp);
  inputServerPort_->value = GetValue("ServerPort", defaultPort);
  buttonObjUIConsole_->SetIndex(ParseInteger<int>(GetValue("UIConsoleMode", "0")).value_or(0));
  buttonObjDebugInfo_->SetIndex(ParseInteger<int>(GetValue("DebugInfoMode", "0")).value_or(0));
  customFields_->Clear();
  if (const json::value* fields = GetArray("CustomField"); fields && fields->is_array()) {
    customFields_->Set(fields->get_array());
  }
  isUpdatingUI_ = false;
}

std::string ConfigApp::GetValue(const char* key, const char* defaultValue) {
  json::value& value = data_[key];
  if (!value.is_string()) value = defaultValue;
  return std::string(value.get_string());
}

const json::value* ConfigApp::GetArray(const std::string& key) const { return data_.if_contains(key); }

void ConfigApp::Save() {
  const std::string key = selectedApplication_ + "_" + selectedEnvironment_;
  const std::string text = serialize(data_);
  preference_.SetString(key, text);
  Logger::Info(Format("SavedJsonString=[{0}][{1}]", key, text));
}

void ConfigApp::SaveChangedSetting() {
  Logger::Info("OnChangedSetting");
  Save();
}

void ConfigApp::SaveLastestSetting() {
  preference_.SetString(Const::REG_LASTEST_APP, selectedApplication_);
  preference_.SetString(Const::REG_LASTEST_ENV, selectedEnvironment_);
  Logger::Info(Format("SaveLastestSetting=[{0}] [{1}]", selectedApplication_, selectedEnvironment_));
}

void ConfigApp::Clear() {
  preference_.Clear();
  Load(REG_APP_DEFAULT, REG_ENV_DEFAULT);
}

void ConfigApp::Remove(const std::string& key) {
  preference_.RemoveString(key);
  UpdateUI();
}

void ConfigApp::OnClickLaunchApplicationOnThisSetting() {
  Save();
  SaveLastestSetting();
  preference_.LaunchApp(launchAppInfo_);
}

void ConfigApp::OnPause(bool paused) {
  Logger::Info("OnApplication" + ToString(paused));
  if (!paused) return;
  Save();
  SaveLastestSetting();
}

// ---- changes by the developer -------------------------------------------------------------------
void ConfigApp::Change(const char* key, std::string_view value) {
  data_[key] = value;
  SaveChangedSetting();
}

void ConfigApp::ChangedAppId(int index) {
  if (isUpdatingUI_) return;
  Save();
  Load(apps_.at(index), selectedEnvironment_);
}

void ConfigApp::ChangedEnvironment(int index) {
  if (isUpdatingUI_) return;
  Save();
  Load(selectedApplication_, environments_.at(index));
}

void ConfigApp::ChangedServerIp() { Change("ServerIp", inputServerIp_->value); }
void ConfigApp::ChangedServerPort() { Change("ServerPort", inputServerPort_->value); }
void ConfigApp::ChangedUIConsoleMode() { Change("UIConsoleMode", std::to_string(buttonObjUIConsole_->GetIndex())); }
void ConfigApp::ChangedDebugInfoMode() { Change("DebugInfoMode", std::to_string(buttonObjDebugInfo_->GetIndex())); }

void ConfigApp::ChangedCustomField() {
  const json::array fields = customFields_->Get();
  data_["CustomField"] = fields;
  if (!fields.empty()) Save();  // An empty list is stored together with the next change.
}

}  // namespace plazio
