// The configuration: one document for the whole run, merged from what the environment's server sends, what the
// developers' app on the same phone holds (debug builds only), and a record in the first scene. A later source wins,
// member by member.
#pragma once
#include <boost/json/fwd.hpp>
#include <functional>

#include "toolkit/brovik_core_inspector.h"

namespace plazio {

enum class ConfigLoaderResult { Success, Timeout, LoadError };

struct ConfigDownload {
  ConfigLoaderResult result = ConfigLoaderResult::LoadError;
  std::string text;   // JSON
  std::string error;  // why there is none
};

class ConfigLoader : public MonoSingleton<ConfigLoader> {
 public:
  using Callback = std::function<void(ConfigLoaderResult)>;
  void LoadStart(Callback callback);  // called once; a load that was still running is given up
  bool isFinished = false;            // the last load has succeeded

  // A configuration server's document, or why there is none. Error pages are no documents, whatever they hold.
  void Download(const std::string& url, std::function<void(ConfigDownload)> callback);

  static const boost::json::object& Document();  // keeps its members until the next load
  static const boost::json::value* Find(std::string_view key);
  static std::string GetValue(std::string_view key, const std::string& otherwise = "");  // of a text
  static int64_t GetLongFromCommaString(std::string text);  // "1,000,000"; 0 for anything else
  static int GetConfigVersion();
  static std::string GetGameID();  // as the configuration server knows this game
  static int GetDebugInfoLevel();
  static int GetConsoleMode();  // above 0: the developers' console may be opened

  // Asks for the table of user classes, once a load has succeeded. Filled by the client of the portal's web API.
  static inline Hook<void()> getClassInfo;

  void OnFirstFrame() override;

 private:
  Routine Load(Callback callback);
  Routine Fetch(std::string url, std::function<void(ConfigDownload)> callback);
  RunningRoutine loadRoutine_;
  FIELDS(ConfigLoader, Component)
};

class ConfigJsonComponent : public SingletonDontDestroy<ConfigJsonComponent> {  // a developer's own settings
 public:
  TargetServer targetServer = TargetServer::LOCAL;
  bool isUseConsole = false;
  int networkLogLevel = 0;
  bool forceConnectServer = false;  // to this one, whatever the document says
  std::string ipAddress;
  int port = 0;
  std::string customJson;  // read as "CustomField"

  void OnFirstFrame() override;
  FIELDS(ConfigJsonComponent, Component, targetServer, isUseConsole, networkLogLevel, forceConnectServer, ipAddress,
         port, customJson)
};

}  // namespace plazio
