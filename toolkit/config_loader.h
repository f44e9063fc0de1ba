// Loads the app's configuration. It is one document, merged from three sources: the configuration server's document,
// the settings of the developers' app on the same phone (only in debug builds), and the ConfigJsonComponent in the
// first scene. Members of a later source replace those of an earlier one.
#pragma once
#include <boost/json/fwd.hpp>
#include <functional>

#include "toolkit/brovik_core_inspector.h"

namespace plazio {

// LoadError also means that the response was no valid configuration.
enum class ConfigLoaderResult { Success, Timeout, LoadError };

struct ConfigTextOrError {
  ConfigLoaderResult result = ConfigLoaderResult::LoadError;
  std::string text;   // JSON
  std::string error;  // why the download failed
};

class ConfigLoader : public MonoSingleton<ConfigLoader> {
 public:
  using Callback = std::function<void(ConfigLoaderResult)>;
  // Loads the configuration and applies its list of game servers, its log level and its console mode. Then calls
  // `callback`. If the download fails, a load with a callback passes the reason to it and applies nothing. A load
  // without a callback continues with the other two sources. A new load stops the running one without calling its
  // callback.
  void LoadStart(Callback callback);
  bool isFinished = false;  // whether the last load has applied its settings

  // Downloads a configuration document without applying it. Fails if the response is not a JSON object, or if the HTTP
  // status is 404 or 500. Other error statuses are ignored if the response contains a list of servers or channels.
  void Download(const std::string& url, std::function<void(ConfigTextOrError)> callback);

  // Returns a member of the merged document, or null. LoadStart resets the document before it loads.
  static const boost::json::value* Find(std::string_view key);
  // Returns `defaultValue` if the document has no such member, or it is not a string.
  static std::string GetValue(std::string_view key, const std::string& defaultValue = "");
  static int64_t GetLongFromCommaString(std::string text);  // unused; reads "1,000", or returns 0
  static int GetConfigVersion();                            // only for the log; 0 if the document has none
  static std::string GetGameID();                           // BrovikCoreInspector::serviceId in lower case
  // Returns the document's DebugInfoMode, which becomes BrovikCoreInspector::networkLogLevel.
  static int GetDebugInfoLevel();
  // Returns the document's UIConsoleMode. If it is above 0, the developers' console can be opened.
  static int GetConsoleMode();

  // Called after each load that applied its settings. Requests the limits that divide players into classes by their
  // gold.
  static inline Hook<void()> requestPlayerClasses;

  void OnFirstFrame() override;

 private:
  Routine Load(Callback callback);
  Routine FetchDocument(std::string url, std::function<void(ConfigTextOrError)> callback);
  RunningRoutine loadRoutine_;
  FIELDS(ConfigLoader, Component)
};

// Settings that a developer can add to the first scene. They replace those of the other sources.
class ConfigJsonComponent : public SingletonDontDestroy<ConfigJsonComponent> {
 public:
  // These three replace the members of BrovikCoreInspector that have the same names.
  TargetServer targetServer = TargetServer::LOCAL;
  bool isUseConsole = false;
  int networkLogLevel = 0;

  // If true, the app connects only to the game server with this address and port, not to the document's servers.
  bool forceConnectServer = false;
  std::string ipAddress;
  int port = 0;
  // Has no effect, because it becomes the member "CustomField", which must be a list and not a string.
  std::string customJson;

  void OnFirstFrame() override;  // stores targetServer in Preferences
  FIELDS(ConfigJsonComponent, Component, targetServer, isUseConsole, networkLogLevel, forceConnectServer, ipAddress,
         port, customJson)
};

}  // namespace plazio
