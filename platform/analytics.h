// The company's analytics SDK, and its service that collects log lines and crashes.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace plazio {

// Reports installs and use of the app to the company's statistics.
class GameAnalytics {
 public:
  GameAnalytics() { current = this; }
  GameAnalytics(const GameAnalytics&) = delete;
  virtual ~GameAnalytics() { current = nullptr; }
  static inline GameAnalytics* current = nullptr;  // null if this program has no such SDK

  // Returns 0 if the SDK is ready, or an error code.
  virtual int InitializeSdk(const std::string& appId, const std::string& companyId, const std::string& version,
                            bool useLoggingUserId) = 0;
  virtual void SetDebugMode(bool on) = 0;  // the SDK's own debug mode, for test builds
  virtual std::string GetDeviceId() const = 0;
  virtual void TraceActivation() = 0;                                  // the app started or returned to the foreground
  virtual void TraceDeactivation() = 0;                                // the app goes to the background
  virtual void TraceFacebookInstall(const std::string& deeplink) = 0;  // the app was installed through this link
};

// Sends log lines and crash reports to the company's log service.
class Velkstrom {
 public:
  Velkstrom() { current = this; }
  Velkstrom(const Velkstrom&) = delete;
  virtual ~Velkstrom() { current = nullptr; }
  static inline Velkstrom* current = nullptr;  // null if this program sends no logs

  enum class Level { Debug, Info, Warn, Error, Fatal };
  enum class BuildType { Real, Alpha, Beta, Development, Test };  // Real: released to players
  struct LogDemoSettings {  // only for the log samples in devtools; Initialize does not read them
    std::string address;    // the service's URL
    std::string appKey;     // identifies the app at the service
    std::string version;    // the app's version
    BuildType buildType = BuildType::Development;
  } logDemoSettings;
  // With enableSyncStart, lines are queued until StartSendThread is called. If the address, the key or the version is
  // empty, nothing is ever sent.
  virtual void Initialize(const std::string& address, const std::string& appKey, const std::string& version,
                          int port = 443, bool enableSyncStart = false) = 0;
  virtual void StartSendThread() = 0;                              // only needed with enableSyncStart
  virtual void SetUserId(const std::string& userId) = 0;           // ignored before Initialize
  virtual void Send(Level level, const std::string& message) = 0;  // lines before Initialize are dropped
  virtual void SetLogType(const std::string& type) = 0;  // such as "Android-client-log"; ignored before Initialize
  virtual void SetDeduplicate(bool on) = 0;              // whether identical lines are sent only once
  virtual void SendCrash(const std::string& message, const std::string& trace) = 0;
  virtual void SetCrashHanlder(bool on) = 0;  // whether crashes are reported automatically; misspelt as in the SDK
  virtual void SetEnableHost(bool on) = 0;    // whether the device's host name is also sent

  std::vector<std::function<void(const std::string& message)>> crashSentDelegate;
  // Called after a line was sent, with the response or the error.
  std::vector<std::function<void(const std::string& log, const std::string& result, const std::string& error)>>
      httpDelegate;
};

}  // namespace plazio
