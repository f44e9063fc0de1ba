// The company's analytics SDK, and its service that collects log lines and crashes.
#pragma once
#include <functional>
#include <string>
#include <vector>

namespace plazio {

class GameAnalytics {
 public:
  GameAnalytics() { current = this; }
  GameAnalytics(const GameAnalytics&) = delete;
  virtual ~GameAnalytics() { current = nullptr; }
  static inline GameAnalytics* current = nullptr;

  // Returns 0 if the SDK is ready, or an error code.
  virtual int InitializeSdk(const std::string& appId, const std::string& companyId, const std::string& version,
                            bool useLoggingUserId) = 0;
  virtual void SetDebugMode(bool on) = 0;
  virtual std::string GetDeviceId() const = 0;
  virtual void TraceActivation() = 0;
  virtual void TraceDeactivation() = 0;
  virtual void TraceFacebookInstall(const std::string& deeplink) = 0;
};

// Sends log lines and crash reports to the company's log service.
class Velkstrom {
 public:
  Velkstrom() { current = this; }
  Velkstrom(const Velkstrom&) = delete;
  virtual ~Velkstrom() { current = nullptr; }
  static inline Velkstrom* current = nullptr;

  enum class Level { Debug, Info, Warn, Error, Fatal };
  enum class BuildType { Real, Alpha, Beta, Development, Test };
  struct Settings {  // of this build; Initialize does not read them
    std::string address, appKey, version;
    BuildType buildType = BuildType::Development;
  } buildSettings;
  // With enableSyncStart, lines are queued until StartSendThread is called. If the address, the key or the version is
  // empty, nothing is ever sent.
  virtual void Initialize(const std::string& address, const std::string& appKey, const std::string& version,
                          int port = 443, bool enableSyncStart = false) = 0;
  virtual void StartSendThread() = 0;
  virtual void SetUserId(const std::string& userId) = 0;           // ignored before Initialize
  virtual void Send(Level level, const std::string& message) = 0;  // lines before Initialize are dropped
  virtual void SetLogType(const std::string& type) = 0;            // for example, "Android-client-log"
  virtual void SetDeduplicate(bool on) = 0;                        // whether identical lines are sent only once
  virtual void SendCrash(const std::string& message, const std::string& trace) = 0;
  virtual void SetCrashHanlder(bool on) = 0;  // whether the service reports crashes by itself
  virtual void SetEnableHost(bool on) = 0;    // whether the device's host name is sent, too

  // Callbacks that are called after a crash report was sent.
  std::vector<std::function<void(const std::string& message)>> exceptionDelegate;
  std::vector<std::function<void(const std::string& log, const std::string& result, const std::string& error)>>
      httpDelegate;  // callbacks that are called after a line was sent, with the response or the error
};

}  // namespace plazio
