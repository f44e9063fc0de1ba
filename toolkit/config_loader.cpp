#include "toolkit/config_loader.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/algorithm/string/predicate.hpp>
#include <boost/algorithm/string/trim.hpp>
#include <boost/json.hpp>

#include "engine/services/device.h"
#include "engine/services/web.h"
#include "protocol/numbers.h"
#include "toolkit/android_preference.h"
#include "toolkit/config_records.h"
#include "toolkit/const.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"
#include "toolkit/server_info.h"

namespace plazio {

COMPONENT(ConfigLoader)
COMPONENT(ConfigJsonComponent)

namespace json = boost::json;

namespace {

constexpr std::string_view category = Const::LC_CONFIG_LOADER;
constexpr auto downloadTimeout = 6s;

PerRun<json::object> mergedConfig;

// Returns null if the member is missing or not a string.
const json::string* FindString(const json::object& from, std::string_view key) {
  const json::value* value = from.if_contains(key);
  return value ? value->if_string() : nullptr;
}

json::object ParseObject(const std::string& text, std::string_view source) {
  if (text.empty()) return {};
  json::error_code error;
  json::value read = json::parse(text, error);
  if (!error && read.is_object()) return read.as_object();
  Logger::Error("the settings of the " + std::string(source) + " are unreadable");
  return {};
}

bool IsServerForced(const json::object& source) {
  const json::value* force = source.if_contains("ForceUseServer");
  return force && force->is_bool() && force->as_bool();
}

// Adds the source's members to the configuration, or replaces members with the same names. ServerIp and ServerPort are
// only added if the source has ForceUseServer.
void MergeIntoConfig(const json::object& source) {
  if (source.empty()) return;
  Logger::Info("[UpdateJson] => " + serialize(source), category);
  const bool isServerForced = IsServerForced(source);
  for (const auto& [name, value] : source) {
    if (isServerForced || (name != "ServerIp" && name != "ServerPort")) (*mergedConfig)[name] = value;
  }
}

// ---- settings that only developers can use: custom fields and a forced server ----
// "CustomField" is a list of settings, each an object with KEY and VALUE.
void MergeCustomFields(const json::object& source) {
  if (source.empty()) return Logger::Info("[No CustomFieldList]=======================", category);
  const json::value* fields = source.if_contains("CustomField");
  if (!fields) return;
  if (!fields->is_array()) return Logger::Info("[No CustomField array]=======================", category);
  if (fields->as_array().empty()) return;
  Logger::Info("[CustomFieldList]=======================", category);
  int number = -1;
  for (const json::value& field : fields->as_array()) {
    ++number;
    if (!field.is_object()) continue;
    const json::value *key = field.as_object().if_contains("KEY"), *value = field.as_object().if_contains("VALUE");
    if (!key || !value) continue;
    auto withoutQuotes = [](const json::value& json) {
      std::string text = ToUnquotedText(json);
      std::erase(text, '"');
      return text;
    };
    Logger::Info(Format("[{0}] Key<{1}> Value<{2}>", number, withoutQuotes(*key), withoutQuotes(*value)), category);
    (*mergedConfig)[withoutQuotes(*key)] = withoutQuotes(*value);
  }
  Logger::Info("==================================", category);
}

// If the source forces a server, makes it the only server in BrovikServerInfo.
void UseForcedServer(const json::object& source) {
  const json::string *ip = FindString(source, "ServerIp"), *portText = FindString(source, "ServerPort"),
                     *dns = FindString(source, "ServerDNS");
  if (!IsServerForced(source) || !ip || !portText) return;
  const int port = ParseInteger<int>(*portText).value_or(0);
  if (port <= 0) return;
  BrovikServerInfo::Clear();
  BrovikServerInfo::AddIPandPort(std::string(*ip), dns ? std::string(*dns) : "", port);
}

// Returns the settings of the developers' configuration app on the same phone. Players' builds ignore that app.
json::object ReadSettingsFromDeveloperApp() {
  if (!Device::IsDebugBuild()) return {};
  AndroidPreference app;
  const std::string key = app.GetString(Const::REG_LASTEST_APP) + "_" + app.GetString(Const::REG_LASTEST_ENV);
  const std::string text = app.GetString(key);
  Logger::Info("LoadFromConfigApp=[" + text + "]", category);
  return ParseObject(text, "developer app");
}

// Must only be called if the scene has a ConfigJsonComponent.
json::object ReadSettingsFromScene() {
  const auto settings = ConfigJsonComponent::Instance();
  json::object source{{"Environment", boost::to_lower_copy(ToString(settings->targetServer))},
                      {"ForceUseServer", settings->forceConnectServer},
                      {"UIConsoleMode", settings->isUseConsole ? "1" : "0"},
                      {"DebugInfoMode", std::to_string(settings->networkLogLevel)}};
  if (settings->forceConnectServer) {
    source["ServerIp"] = settings->ipAddress;
    source["ServerPort"] = std::to_string(settings->port);
  }
  source["CustomField"] = boost::trim_copy(settings->customJson);  // not a list, so MergeCustomFields ignores the text
  return source;
}

// ---- the game servers of the remote document ----
// Returns a member that has another name in the older format. Throws if both are missing.
const json::value& RequireMember(const json::object& from, const char* name, const char* olderName) {
  return from.at(from.contains(name) ? name : olderName);
}

// Reads a server in the current or in the older format. Throws if a member is missing.
SessionServer ReadServer(const json::object& element) {
  SessionServer server{.connectType = "TCP_SOCKET"};
  server.ipAddress = RequireMember(element, "ip", "ipAddress").as_string();
  if (const json::string* name = FindString(element, "name")) server.name = *name;
  if (const json::string* dns = FindString(element, "dns")) server.dns = *dns;
  const bool hasPort = element.contains("portNo"), hasGroups = element.contains("connectInfoGroups");
  auto tcpGroup = [&]() -> const json::value& { return element.at("connectInfoGroups").at("TCP_SOCKET"); };
  const json::value& port = hasPort ? element.at("portNo") : tcpGroup().at("port");
  server.portNo = port.to_number<int>();
  server.isUsingSequre = hasGroups && tcpGroup().at("secure").as_bool();
  server.userCount = RequireMember(element, "sessionCount", "userCount").to_number<int>();
  const json::value* state = element.if_contains("state");
  server.blocking =
      state ? !boost::iequals(std::string(state->as_string()), "READY") : element.at("blocking").as_bool();
  return server;
}

// Adds the configured servers that accept players to BrovikServerInfo. If one server is unreadable, adds none.
void AddAvailableServers() {
  const json::value* list = mergedConfig->if_contains("session_server");
  if (!list) return;
  std::vector<SessionServer> servers;
  try {
    for (const json::value& element : list->as_array()) servers.push_back(ReadServer(element.as_object()));
  } catch (const std::exception&) {
    Logger::Error("the list of game servers is unreadable");
    return;
  }
  for (const SessionServer& server : servers) {
    if (server.blocking) continue;
    Logger::Info(Format("AvailableSessionServer=[{0}@{1}/{2}connections / blocking:False ]", server.ipAddress,
                        server.portNo, server.userCount),
                 category);
    Logger::Info("isUsingSequre" + ToString(server.isUsingSequre), category);
    BrovikServerInfo::AddHost(server.ipAddress, server.dns, server.portNo, server.connectType, server.isUsingSequre);
  }
}

void LogGames() {
  constexpr const char* states[] = {"INACTIVE", "ACTIVE", "UPDATE"};
  std::vector<GameInfo> games;
  try {
    if (const json::value* list = mergedConfig->if_contains("gameInfo")) ReadJson(*list, games);
  } catch (const std::exception&) {
    return;  // the list is only logged, so the app works without it
  }
  if (!games.empty()) Print(LogType::Log, " --------------- Game Info List --------------- ");
  for (const GameInfo& game : games) {
    if (game.status < 0 || game.status > 2) continue;
    Print(LogType::Log, Format("Game Info List Index: {0} , GameName: {1} , GameStatus: {2}", game.gameIndex,
                               game.gameName, states[game.status]));
  }
}

// Selects the configuration server that the ConfigJsonComponent names or, without that component, the developers' app.
// If neither names one, `core` keeps its server.
void SelectConfigurationServer(BrovikCoreInspector& core) {
  auto setServer = [&](const std::string& environment, std::string_view source) {
    Logger::Info(Format("ConfigLoader.SetBrovikTargetServer by {0} ={1}", source, environment), category);
    core.SetTargetServer(environment);
  };
  const json::object developerSettings = ReadSettingsFromDeveloperApp();
  if (const auto sceneSettings = ConfigJsonComponent::Instance()) {
    setServer(ToString(sceneSettings->targetServer), "LocalSetting");
  } else if (const json::string* environment = FindString(developerSettings, "Environment");
             environment && !environment->empty()) {
    setServer(std::string(*environment), "ConfigApp");
  } else {
    setServer(ToString(core.targetServer), "BrovikCoreInspector");
  }
}

void LogConfig(const std::string& step) {
  Logger::Info("[ " + step + " ]=" + serialize(*mergedConfig), Const::LC_CL_STEP);
}

// Merges the document into the configuration, and replaces the list of game servers.
void ApplyRemoteDocument(const std::string& text) {
  BrovikServerInfo::Clear();  // not earlier, so that the old servers stay usable during the download
  MergeIntoConfig(ParseObject(text, "configuration server"));
  AddAvailableServers();
  LogGames();
  LogConfig("1.LoadJson-Web");
}

void ApplyDeveloperSettings() {
  auto apply = [](const json::object& source) {
    MergeIntoConfig(source);
    MergeCustomFields(source);
    UseForcedServer(source);
  };
  apply(ReadSettingsFromDeveloperApp());
  LogConfig("2.LoadJson-App");
  if (ConfigJsonComponent::HasInstance()) {
    apply(ReadSettingsFromScene());
    LogConfig("3.LoadJson-Local");
  }
}

ConfigTextOrError CheckConfigResponse(const WebResponse& response) {
  ConfigTextOrError config;
  if (!response.transferError.empty()) {
    config.error = response.transferError;
    return config;
  }
  json::error_code error;
  const json::value document = json::parse(response.body, error);
  const json::object* members = error ? nullptr : document.if_object();
  // A configuration counts in spite of an error status, except for 404 and 500.
  const bool isConfig = members && (members->contains("session_server") || members->contains("channelList"));
  if (response.status == 404 || response.status == 500 || (response.status >= 400 && !isConfig)) {
    config.error = "status " + std::to_string(response.status);
  } else if (response.body.empty()) {
    config.error = "empty config";
  } else if (!members) {
    config.error = "no configuration: " + (error ? error.message() : "no object");
  } else {
    config.result = ConfigLoaderResult::Success;
    config.text = response.body;
  }
  return config;
}

}  // namespace

// Some code reads the environment before the configuration is loaded.
void ConfigJsonComponent::OnFirstFrame() { Preferences::Environment.Set(boost::to_lower_copy(ToString(targetServer))); }

void ConfigLoader::OnFirstFrame() { Logger::Info("ConfigLoader Start", category); }

void ConfigLoader::LoadStart(Callback callback) {
  loadRoutine_.Stop();
  loadRoutine_ = Start(Load(std::move(callback)));
}

void ConfigLoader::Download(const std::string& url, std::function<void(ConfigTextOrError)> callback) {
  Start(FetchDocument(url, std::move(callback)));
}

Routine ConfigLoader::FetchDocument(std::string url, std::function<void(ConfigTextOrError)> callback) {
  Logger::Log(url);
  auto logResult = [](int status, bool isError, bool isDone) {
    Logger::Info(Format("ConfigWebLoader.LoadFromWeb : responseCode={0}, isError={1}, isDone={2}", status,
                        ToString(isError), ToString(isDone)),
                 category);
  };
  const double sentAt = RealTime();
  auto request = Web::Get(url);
  request.Begin();
  while (!request.IsOver()) {
    if (RealTime() - sentAt >= Seconds(downloadTimeout).count()) {
      logResult(/*status=*/0, /*isError=*/false, /*isDone=*/false);
      callback({.result = ConfigLoaderResult::Timeout, .text = "", .error = "no response"});
      co_return;
    }
    co_await RealTimeDelay(0.1s);
  }
  const WebResponse response = request.Result();
  logResult(response.status, !response.transferError.empty(), /*isDone=*/true);
  if (response.transferError.empty()) Logger::Info("DownloadedJsonString=" + response.body, category);
  callback(CheckConfigResponse(response));
}

Routine ConfigLoader::Load(Callback callback) {
  BrovikCoreInspector& core = *BrovikCoreInspector::Instance();
  Logger::Info("[ 1.LoadJson-Start ]", Const::LC_CL_STEP);
  isFinished = false;
  // Keeps the console mode and the log level unless a source replaces them.
  *mergedConfig = {{"UIConsoleMode", core.isUseConsole ? "1" : "0"},
                   {"DebugInfoMode", std::to_string(core.networkLogLevel)}};
  SelectConfigurationServer(core);

  ConfigTextOrError web;
  co_await FetchDocument(core.GetTargetServerData().configUrl,
                         [&web](ConfigTextOrError download) { web = std::move(download); });
  if (web.result == ConfigLoaderResult::Success) {
    ApplyRemoteDocument(web.text);
  } else {
    Logger::Error(web.result == ConfigLoaderResult::Timeout
                      ? "[Timeout] Load json from web failed !"
                      : "[LoadError] Load json from web failed ! error=" + web.error);
    if (callback) {  // without a callback, the load continues with the developers' settings
      callback(web.result);
      co_return;
    }
  }
  ApplyDeveloperSettings();

  Logger::Log("CheckVersion=[" + std::to_string(GetConfigVersion()) + "]", category);
  core.SetUIConsoleMode(GetConsoleMode());
  core.SetDebugInfoMode(GetDebugInfoLevel());
  isFinished = true;
  if (callback) callback(ConfigLoaderResult::Success);
  requestPlayerClasses();
}

const json::value* ConfigLoader::Find(std::string_view key) { return mergedConfig->if_contains(key); }

std::string ConfigLoader::GetValue(std::string_view key, const std::string& defaultValue) {
  const json::string* text = FindString(*mergedConfig, key);
  return text ? std::string(*text) : defaultValue;
}

std::string ConfigLoader::GetGameID() { return boost::to_lower_copy(BrovikCoreInspector::Instance()->serviceId); }

int ConfigLoader::GetConfigVersion() {
  const json::value* version = Find("nVersion");
  json::error_code error;
  const int number = version && version->is_number() ? version->to_number<int>(error) : 0;
  return error ? 0 : number;
}

int64_t ConfigLoader::GetLongFromCommaString(std::string text) {
  std::erase(text, ',');
  return ParseInteger(text).value_or(0);
}

int ConfigLoader::GetDebugInfoLevel() { return ParseInteger<int>(GetValue("DebugInfoMode", "0")).value_or(0); }
int ConfigLoader::GetConsoleMode() { return ParseInteger<int>(GetValue("UIConsoleMode", "0")).value_or(0); }

}  // namespace plazio
