#include "session/analytics.h"

#include "engine/services/device.h"
#include "platform/analytics.h"
#include "platform/facebook.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(GameAnalyticsManager)
COMPONENT(ZeltoAnalyticsManager)
COMPONENT(LogFilter)

// ---- the app is used ----------------------------------------------------------------------------
void GameAnalyticsManager::OnFirstFrame() { Init(); }

void GameAnalyticsManager::Init() {
  GameAnalytics* sdk = GameAnalytics::current;
  if (!sdk) return;
  isInit_ = sdk->InitializeSdk(appKey, companyID, Device::version, true);
  Logger::Info(std::string("GameAnalyticsManager result: ") + (isInit_ ? "0" : "1"));
  if (isInit_) {
    sdk->TraceActivation();
    Logger::Log("GameAnalytics - Print Device Info: " + sdk->GetDeviceId());
    if (Facebook::current && Facebook::current->IsInitialized()) {
      Facebook::current->FetchDeferredAppLink([](const std::string& url) {
        if (!url.empty() && GameAnalytics::current) GameAnalytics::current->TraceFacebookInstall(url);
      });
    }
  } else if (++countRetry_ <= retry) {
    return CallLater(10s, &GameAnalyticsManager::Init);
  }
  if (isTestMode) sdk->SetDebugMode(true);
}

void GameAnalyticsManager::OnPause(bool isPaused) {
  if (!isInit_ || !GameAnalytics::current) return;
  isPaused ? GameAnalytics::current->TraceDeactivation() : GameAnalytics::current->TraceActivation();
}

void ZeltoAnalyticsManager::OnFirstFrame() {
  if (!GameAnalytics::current || GameAnalytics::current->InitializeSdk(appKey_, "Wb4rJ9pQ", version_, false)) return;
  Logger::Error("GameAnalytics.initializeSdk fail error = 1");
}

void ZeltoAnalyticsManager::OnPause(bool isPaused) {
  if (!GameAnalytics::current) return;
  isPaused ? GameAnalytics::current->TraceDeactivation() : GameAnalytics::current->TraceActivation();
}

// ---- what goes wrong ----------------------------------------------------------------------------
static constexpr const char* lastLogin = "LastLoginID";

void LogFilter::AwakeEx() {
  if (Velkstrom::current) Velkstrom::current->Initialize(collector, appKey, Device::version);
}

void LogFilter::SetUserID(const std::string& id) {
  if (id.empty()) return;
  if (PlayerPrefs::GetString(lastLogin) != id) {
    PlayerPrefs::Set(lastLogin, id);
    PlayerPrefs::Save();
  }
  if (Velkstrom::current) Velkstrom::current->SetUserId(id);
}

void LogFilter::Active() {
  if (Velkstrom* service = Velkstrom::current) {
    service->SetDeduplicate(false);
    service->SetUserId(PlayerPrefs::GetString(lastLogin, "guest"));
    service->SetLogType(Device::Platform() + "-client-log");
  }
  subscription_.end();
  subscription_ = Logger::OnLog().Add(this, &LogFilter::OnLog);
}

void LogFilter::OnLog(const LogMessage& message) {
  using enum Velkstrom::Level;
  if (!UseVelkstrom || !Velkstrom::current) return;
  switch (message.logType) {
    case LogType::Error: return Velkstrom::current->Send(Error, message.text);
    case LogType::Assert:
    case LogType::Exception: return Velkstrom::current->Send(Fatal, message.text);
    case LogType::Warning:
      if (Device::IsDebugBuild()) Velkstrom::current->Send(Warn, message.text);
      return;
    case LogType::Log:
      if (Device::IsDebugBuild()) Velkstrom::current->Send(Info, message.text);
  }
}

}  // namespace plazio
