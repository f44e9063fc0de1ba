// Reports the use of the app and its errors to the maker's services. Both components are created in the loading scene.
#pragma once
#include "toolkit/logger.h"
#include "toolkit/singleton.h"

namespace plazio {

// Initializes the analytics SDK and reports when the app opens, pauses and resumes.
class GameAnalyticsManager : public SingletonDontDestroy<GameAnalyticsManager> {
 public:
  std::string appKey = "Tq3zLm8RyX2vN6cJ", companyID = "Korvex";
  bool isTestMode = true;  // sets the SDK's debug mode
  int retry = 3;           // how many times a failed initialization is repeated, 10 seconds apart
  bool IsInit() const { return isInit_; }

  void OnFirstFrame() override;
  void OnPause(bool isPaused) override;

 private:
  // After a successful initialization, reports that the app was opened. If Facebook's SDK is initialized already, also
  // reports the Facebook link that led to the app's download.
  void Init();
  bool isInit_ = false;
  int countRetry_ = 0;
  FIELDS(GameAnalyticsManager, Component, appKey, companyID, isTestMode, retry)
};

// Sends lines of the log to the maker's log service as soon as the player's id is known. Release builds send only
// errors, debug builds send everything.
class LogFilter : public SingletonDontDestroy<LogFilter> {
 public:
  bool UseVelkstrom = true;        // if false, nothing is sent
  std::string serviceUrl, appKey;  // if either is empty, nothing is sent

  static void NOOP() { Print(LogType::Log, "<COLOR=red> [LogFilter NOOP] </COLOR>"); }
  void SetUserID(const std::string& id);  // also saves the id on the device; ignores an empty one
  void Active();                          // starts sending
  void AwakeEx() override;                // initializes the log service's SDK
  void OnInactive() override { logSubscription_ = {}; }

 private:
  void OnLog(const LogMessage& message);
  ScopedSubscription logSubscription_;
  FIELDS(LogFilter, Component, UseVelkstrom, serviceUrl, appKey)
};

}  // namespace plazio
