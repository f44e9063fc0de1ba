#include "toolkit/config_loader.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/algorithm/string/predicate.hpp>
#include <boost/json.hpp>

#include "engine/services/device.h"
#include "engine/services/web.h"
#include "toolkit/android_preference.h"
#include "toolkit/config_records.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"
#include "toolkit/numbers.h"
#include "toolkit/preferences.h"
#include "toolkit/server_info.h"

namespace plazio {

COMPONENT(ConfigLoader)
COMPONENT(ConfigJsonComponent)

namespace json = boost::json;

namespace {

constexpr std::string_view category = "ConfigLoader", steps = "CL_Step";
constexpr auto patience = 6s;  // for the document; asked every 0.1 s

PerRun<json::object> merged;

const json::string* Text(const json::object& from, std::string_view key) {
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

bool ForcesServer(const json::object& source) {
  const json::value* force = source.if_contains("ForceUseServer");
  return force && force->is_bool() && force->as_bool();
}

void Merge(const json::object& source) {
  const bool force = ForcesServer(source);
  for (const auto& [name, value] : source) {
    if (force || (name != "ServerIp" && name != "ServerPort")) (*merged)[name] = value;
  }
}

// ---- what only a developer's sources may do ----
void MergeCustomFields(const json::object& source) {
  const json::value* fields = source.if_contains("CustomField");
  if (!fields || !fields->is_array()) return;
  for (const json::value& field : fields->as_array()) {
    if (!field.is_object()) continue;
    const json::value *key = field.as_object().if_contains("KEY"), *value = field.as_object().if_contains("VALUE");
    if (!key || !value) continue;
    auto plain = [](const json::value& any) {
      std::string text = serialize(any);
      std::erase(text, '"');
      return text;
    };
    (*merged)[plain(*key)] = plain(*value);
  }
}

void ForceServer(const json::object& source) {
  const json::string *ip = Text(source, "ServerIp"), *port = Text(source, "ServerPort"),
                     *dns = Text(source, "ServerDNS");
  if (!ForcesServer(source) || !ip || !port) return;
  const int number = ReadWhole<int>(*port).value_or(0);
  if (number > 0) BrovikServerInfo::servers = {{std::string(*ip), dns ? std::string(*dns) : "", number}};
}

json::object DeveloperSource() {  // of the app that developers have on their phones; players have none to listen to
  if (!Device::IsDebugBuild()) return {};
  AndroidPreference app;
  const std::string key = app.GetString("LASTEST_SELECTED_APP") + "_" + app.GetString("LASTEST_SELECTED_ENV");
  return ParseObject(app.GetString(key), "developer app");
}

json::object LocalSource() {
  const auto local = ConfigJsonComponent::Instance();
  if (!local) return {};
  json::object source{
      {"Environment", boost::to_lower_copy(std::string(boost::describe::enum_to_string(local->targetServer, "")))},
      {"ForceUseServer", local->forceConnectServer},
      {"UIConsoleMode", local->isUseConsole ? "1" : "0"},
      {"DebugInfoMode", std::to_string(local->networkLogLevel)}};
  if (local->forceConnectServer) {
    source["ServerIp"] = local->ipAddress;
    source["ServerPort"] = std::to_string(local->port);
  }
  return source;
}

// ---- the game servers of the remote document ----
const json::value& Either(const json::object& from, const char* name, const char* olderName) {
  return from.at(from.contains(name) ? name : olderName);
}

std::optional<BrovikServerData> ReadServer(const json::object& element) {  // none: it takes nobody
  BrovikServerData server;
  server.ip = Either(element, "ip", "ipAddress").as_string();
  if (const json::string* dns = Text(element, "dns")) server.dns = *dns;
  const bool isNew = element.contains("portNo"), hasGroups = element.contains("connectInfoGroups");
  auto tcp = [&]() -> const json::value& { return element.at("connectInfoGroups").at("TCP_SOCKET"); };
  server.port = (isNew ? element.at("portNo") : tcp().at("port")).to_number<int>();
  server.secure = hasGroups && tcp().at("secure").as_bool();
  const int users = Either(element, "sessionCount", "userCount").to_number<int>();
  const json::value* state = element.if_contains("state");
  if (state ? !boost::iequals(std::string(state->as_string()), "READY") : element.at("blocking").as_bool()) return {};
  Logger::Info(Format("AvailableSessionServer=[{0}@{1}/{2}connections]", server.ip, server.port, users), category);
  return server;
}

void ReadServers() {  // one that cannot be read makes all of them doubtful
  const json::value* list = merged->if_contains("session_server");
  if (!list) return;
  std::vector<BrovikServerData> servers;
  try {
    for (const json::value& element : list->as_array()) {
      if (auto server = ReadServer(element.as_object())) servers.push_back(std::move(*server));
    }
  } catch (const std::exception&) {
    Logger::Error("the list of game servers is unreadable");
    return;
  }
  if (!servers.empty()) BrovikServerInfo::servers = std::move(servers);
}

void LogGames() {
  constexpr const char* states[] = {"INACTIVE", "ACTIVE", "UPDATE"};
  std::vector<GameInfo> games;
  try {
    if (const json::value* list = merged->if_contains("gameInfo")) ReadJson(*list, games);
  } catch (const std::exception&) {
    return;  // whoever needs the list says that it is unreadable
  }
  for (const GameInfo& game : games) {
    if (game.status < 0 || game.status > 2) continue;
    Logger::Info(Format("Game Info List Index: {0} , GameName: {1} , GameStatus: {2}", game.gameIndex, game.gameName,
                        states[game.status]));
  }
}

void ChooseTargetServer(BrovikCoreInspector& core) {
  auto choose = [&](const std::string& environment, std::string_view by) {
    Logger::Info(Format("ConfigLoader.SetBrovikTargetServer by {0} ={1}", by, environment), category);
    core.SetTargetServer(environment);
  };
  const json::object developer = DeveloperSource();
  if (const auto local = ConfigJsonComponent::Instance()) {
    choose(boost::describe::enum_to_string(local->targetServer, ""), "LocalSetting");
  } else if (const json::string* environment = Text(developer, "Environment"); environment && !environment->empty()) {
    choose(std::string(*environment), "ConfigApp");
  } else {
    choose(boost::describe::enum_to_string(core.targetServer, ""), "BrovikCoreInspector");
  }
}

ConfigDownload Judge(const WebReply& reply) {
  ConfigDownload download;
  if (!reply.error.empty()) {
    download.error = reply.error;
    return download;
  }
  json::error_code error;
  const json::value document = json::parse(reply.body, error);
  const json::object* members = error ? nullptr : document.if_object();
  const bool isOurs = members && (members->contains("session_server") || members->contains("channelList"));
  if (reply.status >= 400 && !isOurs) {
    download.error = "status " + std::to_string(reply.status);
  } else if (reply.body.empty()) {
    download.error = "empty config";
  } else if (!members) {
    download.error = "no configuration: " + (error ? error.message() : "no object");
  } else {
    download.result = ConfigLoaderResult::Success;
    download.text = reply.body;
  }
  return download;
}

}  // namespace

void ConfigLoader::LoadStart(Callback callback) {
  load_.Stop();
  load_ = Start(Load(std::move(callback)));
}

void ConfigLoader::Download(const std::string& url, std::function<void(ConfigDownload)> callback) {
  Start(Fetch(url, std::move(callback)));
}

Routine ConfigLoader::Fetch(std::string url, std::function<void(ConfigDownload)> callback) {
  const double sent = RealTime();
  auto request = Web::Get(url);
  for (request.Begin(); !request.IsOver(); co_await RealPause(0.1s)) {
    if (RealTime() - sent < Seconds(patience).count()) continue;
    callback({ConfigLoaderResult::Timeout, "", "no answer"});
    co_return;
  }
  callback(Judge(request.Result()));
}

Routine ConfigLoader::Load(Callback callback) {
  BrovikCoreInspector& core = *BrovikCoreInspector::Instance();
  Logger::Info("[ 1.LoadJson-Start ]", steps);
  isFinished = false;
  *merged = {{"UIConsoleMode", core.isUseConsole ? "1" : "0"}, {"DebugInfoMode", std::to_string(core.networkLogLevel)}};
  ChooseTargetServer(core);

  ConfigDownload web;
  co_await Fetch(core.GetTargetServerData().configUrl, [&web](ConfigDownload download) { web = std::move(download); });
  if (web.result == ConfigLoaderResult::Success) {
    BrovikServerInfo::servers->clear();  // until then the last ones are better than none
    Merge(ParseObject(web.text, "configuration server"));
    ReadServers();
    LogGames();
  } else {
    const char* what = web.result == ConfigLoaderResult::Timeout ? "Timeout" : "LoadError";
    Logger::Warning(Format("[{0}] Load json from web failed ! error={1}", what, web.error));
    if (callback) {
      callback(web.result);
      co_return;
    }
  }
  for (const json::object& source : {DeveloperSource(), LocalSource()}) {
    Merge(source);
    MergeCustomFields(source);
    ForceServer(source);
  }
  Logger::Info("[ 3.LoadJson-Local ]", steps);

  Logger::Log("CheckVersion=[" + std::to_string(GetConfigVersion()) + "]", category);
  core.SetUIConsoleMode(GetConsoleMode());
  core.SetDebugInfoMode(GetDebugInfoLevel());
  isFinished = true;
  if (callback) callback(ConfigLoaderResult::Success);
  getClassInfo();
}

const json::object& ConfigLoader::Document() { return *merged; }
const json::value* ConfigLoader::Find(std::string_view key) { return merged->if_contains(key); }

std::string ConfigLoader::GetValue(std::string_view key, const std::string& otherwise) {
  const json::string* text = Text(*merged, key);
  return text ? std::string(*text) : otherwise;
}

int ConfigLoader::GetConfigVersion() {
  const json::value* version = Find("nVersion");
  json::error_code error;
  const int number = version && version->is_number() ? version->to_number<int>(error) : 0;
  return error ? 0 : number;
}

int64_t ConfigLoader::GetLongFromCommaString(std::string text) {
  std::erase(text, ',');
  return ReadWhole(text).value_or(0);
}

int ConfigLoader::GetDebugInfoLevel() { return ReadWhole<int>(GetValue("DebugInfoMode", "0")).value_or(0); }
int ConfigLoader::GetConsoleMode() { return ReadWhole<int>(GetValue("UIConsoleMode", "0")).value_or(0); }

}  // namespace plazio
