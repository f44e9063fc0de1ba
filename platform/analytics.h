// The maker's analytics, and its service that collects log lines and crashes.
#pragma once
#include <string>

namespace plazio {

class GameAnalytics {
 public:
  GameAnalytics() { current = this; }
  GameAnalytics(const GameAnalytics&) = delete;
  virtual ~GameAnalytics() { current = nullptr; }
  static inline GameAnalytics* current = nullptr;

  // False: it does not work in this run.
  virtual bool InitializeSdk(const std::string& appId, const std::string& companyId, const std::string& version,
                             bool useLoggingUserId) = 0;
  virtual void SetDebugMode(bool on) = 0;
  virtual std::string GetDeviceId() const = 0;
  virtual void TraceActivation() = 0;
  virtual void TraceDeactivation() = 0;
  virtual void TraceFacebookInstall(const std::string& deeplink) = 0;
};

class Velkstrom {
 public:
  Velkstrom() { current = this; }
  Velkstrom(const Velkstrom&) = delete;
  virtual ~Velkstrom() { current = nullptr; }
  static inline Velkstrom* current = nullptr;

  enum class Level { Debug, Info, Warn, Error, Fatal };
  virtual void Initialize(const std::string& address, const std::string& appKey, const std::string& version) = 0;
  virtual void SetUserId(const std::string& userId) = 0;
  virtual void Send(Level level, const std::string& message) = 0;  // dropped before Initialize
  virtual void SetLogType(const std::string& type) = 0;
  virtual void SetDeduplicate(bool on) = 0;  // equal lines are sent once
  virtual void SendCrash(const std::string& message, const std::string& trace) = 0;
};

}  // namespace plazio
