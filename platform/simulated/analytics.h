// Simulates the company's services. They only store what they get, so that tests and developers can read it.
#pragma once
#include <vector>

#include "platform/analytics.h"

namespace plazio {

class SimulatedGameAnalytics : public GameAnalytics {
 public:
  int initializeResult = 0;  // returned by InitializeSdk; 0 means success
  std::string deviceId;
  std::vector<std::string> calls;  // the app's calls, oldest first, such as "init Korvex 1.0.0" or "active"

  int InitializeSdk(const std::string&, const std::string& companyId, const std::string& version, bool) override {
    calls.push_back("init " + companyId + ' ' + version);
    return initializeResult;
  }
  void SetDebugMode(bool) override {}
  std::string GetDeviceId() const override { return deviceId; }
  void TraceActivation() override { calls.push_back("active"); }
  void TraceDeactivation() override { calls.push_back("paused"); }
  void TraceFacebookInstall(const std::string& deeplink) override { calls.push_back("by " + deeplink); }
};

class SimulatedLogService : public Velkstrom {
 public:
  static constexpr size_t maxSentLines = 1000;  // older lines are deleted
  std::string userId, logType;                  // set by the app; `sentLines` does not contain them
  // Settings of the app. They have no effect here: repeated lines are kept, for example.
  bool isDeduplicationRequested = true, isCrashHandlerRequested = true, isHostNameRequested = false;
  std::vector<std::string> sentLines;  // oldest first, as "level: message"

  void Initialize(const std::string& address, const std::string& appKey, const std::string& version, int,
                  bool enableSyncStart) override {
    isInitialized_ = !address.empty() && !appKey.empty() && !version.empty();
    isSendingEnabled_ = !enableSyncStart;  // with enableSyncStart, StartSendThread() begins to send
  }
  void StartSendThread() override {  // sends the queued lines; starts no thread
    isSendingEnabled_ = true;
    const auto queuedLines = std::exchange(unsentLines_, {});
    for (const auto& [level, message] : queuedLines) Send(level, message);
  }
  void SetUserId(const std::string& id) override {
    if (isInitialized_) userId = id;
  }
  void SetLogType(const std::string& type) override {
    if (isInitialized_) logType = type;
  }
  void SetDeduplicate(bool on) override { isDeduplicationRequested = on; }
  void SendCrash(const std::string& message, const std::string&) override {
    Send(Level::Fatal, message);
    if (!isInitialized_) return;
    for (auto& handler : crashSentDelegate) handler(message);
  }
  void SetCrashHanlder(bool on) override { isCrashHandlerRequested = on; }
  void SetEnableHost(bool on) override { isHostNameRequested = on; }
  void Send(Level level, const std::string& message) override {
    static const char* const names[] = {"Debug", "Info", "Warn", "Error", "Fatal"};
    if (!isInitialized_) return;
    if (!isSendingEnabled_) {
      unsentLines_.push_back({level, message});
      return;
    }
    if (sentLines.size() == maxSentLines) sentLines.erase(sentLines.begin());
    sentLines.push_back(names[int(level)] + (": " + message));
    for (auto& handler : httpDelegate) handler(message, "200 OK", "");
  }

 private:
  bool isInitialized_ = false;  // stays false if the address, the key or the version is empty
  bool isSendingEnabled_ = false;
  std::vector<std::pair<Level, std::string>> unsentLines_;
};

}  // namespace plazio
