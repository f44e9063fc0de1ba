// What the maker learns of a run: that the app is used, and what goes wrong in it. The first scene holds both.
#pragma once
#include "toolkit/logger.h"
#include "toolkit/singleton.h"

namespace plazio {

class GameAnalyticsManager : public SingletonDontDestroy<GameAnalyticsManager> {
 public:
  std::string appKey = "Tq3zLm8RyX2vN6cJ", companyID = "Korvex";
  bool isTestMode = true;
  int retry = 3;  // times, ten seconds apart
  bool IsInit() const { return isInit_; }

  void OnFirstFrame() override;
  void OnPause(bool isPaused) override;

 private:
  void Init();
  bool isInit_ = false;
  int countRetry_ = 0;
  FIELDS(GameAnalyticsManager, Component, appKey, companyID, isTestMode, retry)
};

// Sends lines of the log to the maker's log service, once it is known who plays: errors from everybody, the rest from
// debug builds only.
class LogFilter : public SingletonDontDestroy<LogFilter> {
 public:
  bool UseVelkstrom = true;
  std::string collector, appKey;  // without them nothing is sent

  static void NOOP() { Print(LogType::Log, "<COLOR=red> [LogFilter NOOP] </COLOR>"); }  // that it is there
  void SetUserID(const std::string& id);
  void Active();  // from now on
  void AwakeEx() override;
  void OnInactive() override { logSubscription_.end(); }

 private:
  void OnLog(const LogMessage& message);
  Subscription logSubscription_{[] {}};
  FIELDS(LogFilter, Component, UseVelkstrom, collector, appKey)
};

}  // namespace plazio
