// Loads the app's configuration. It is one document, merged from three sources: the configuration server's document,
// the settings of the developers' app on the same phone (only in debug builds), and the ConfigJsonComponent in the
// first scene. Members of a later source replace those of an earlier one.
#pragma once
#include <boost/json/fwd.hpp>
#include <functional>

#include "toolkit/brovik_core_inspector.h"

namespace plazio {

enum class ConfigLoaderResult { Success, Timeout, LoadError };

struct ConfigDownload {
  ConfigLoaderResult result = ConfigLoaderResult::LoadError;
  std::string text;   // JSON
  std::string error;  // why there is no text
};

class ConfigLoader : public MonoSingleton<ConfigLoader> {
 public:
  using Callback = std::function<void(ConfigLoaderResult)>;
  void LoadStart(Callback callback);  // calls `callback` once; stops an earlier load that is still running
  bool isFinished = false;            // whether the last load was successful

  // Downloads a document from a configuration server. Any page that is not a JSON object is an error. So is every page
  // with status 404 or 500, and a page with another error status unless it is a configuration.
  void Download(const std::string& url, std::function<void(ConfigDownload)> callback);

  static const boost::json::object& Document();                 // valid until the next load
  static const boost::json::value* Find(std::string_view key);  // null if the document has no such member
  // Returns `defaultValue` if the document has no such member, or it is not a text.
  static std::string GetValue(std::string_view key, const std::string& defaultValue = "");
  static int64_t GetLongFromCommaString(std::string text);  // "1,000,000"; 0 for anything else
  static int GetConfigVersion();
  static std::string GetGameID();  // the configuration server's name for this game
  static int GetDebugInfoLevel();
  static int GetConsoleMode();  // above 0, the developers' console can be opened

  // Requests the table of user classes after each successful load. Filled by the client of the portal's web API.
  static inline Hook<void()> getClassInfo;

  void OnFirstFrame() override;

 private:
  Routine Load(Callback callback);
  Routine FetchDocument(std::string url, std::function<void(ConfigDownload)> callback);
  RunningRoutine loadRoutine_;
  FIELDS(ConfigLoader, Component)
};

// Settings of a developer, for the first scene.
class ConfigJsonComponent : public SingletonDontDestroy<ConfigJsonComponent> {
 public:
  TargetServer targetServer = TargetServer::LOCAL;
  bool isUseConsole = false;
  int networkLogLevel = 0;
  // Connects only to the server with this address and port, not to those of the document.
  bool forceConnectServer = false;
  std::string ipAddress;
  int port = 0;
  // Becomes the member "CustomField". Since it is a text there and not a list, the settings in it are not applied.
  std::string customJson;

  void OnFirstFrame() override;
  FIELDS(ConfigJsonComponent, Component, targetServer, isUseConsole, networkLogLevel, forceConnectServer, ipAddress,
         port, customJson)
};

}  // namespace plazio
