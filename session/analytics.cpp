#include "session/analytics.h"

#include "engine/services/device.h"
#include "platform/analytics.h"
#include "platform/facebook.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(GameAnalyticsManager)
COMPONENT(LogFilter)

// ---- usage --------------------------------------------------------------------------------------
void GameAnalyticsManager::OnFirstFrame() { Init(); }

void GameAnalyticsManager::Init() {
  GameAnalytics* sdk = GameAnalytics::current;
  if (!sdk) return;
  constexpr bool useLoggingUserId = true;
  const int result = sdk->InitializeSdk(appKey, companyID, Device::appVersion, useLoggingUserId);
  isInit_ = result == 0;
  Logger::Info("GameAnalyticsManager result: " + std::to_string(result));
  if (isInit_) {
    sdk->TraceActivation();
    Logger::Log("GameAnalytics - Print Device Info: " + sdk->GetDeviceId());
    Logger::Log("GameAnalytics - PluginVersion: 1.5.3");
    if (Facebook::current && Facebook::current->IsInitialized()) {
      Facebook::current->FetchDeferredAppLink([](const std::string& url) {
        if (!url.empty() && GameAnalytics::current) GameAnalytics::current->TraceFacebookInstall(url);
      });
    }
  } else if (++countRetry_ <= retry) {
    Logger::Log("Retry :" + std::to_string(countRetry_));
    return CallLater(10s, &GameAnalyticsManager::Init);
  }
  if (isTestMode) sdk->SetDebugMode(true);
}

void GameAnalyticsManager::OnPause(bool isPaused) {
  if (!isInit_ || !GameAnalytics::current) return;
  if (isPaused) {
    GameAnalytics::current->TraceDeactivation();
  } else {
    GameAnalytics::current->TraceActivation();
  }
}

// ---- log lines ----------------------------------------------------------------------------------
static constexpr const char* lastPlayerIdKey = "LastLoginID";

void LogFilter::AwakeEx() {
  if (Velkstrom::current) Velkstrom::current->Initialize(serviceUrl, appKey, Device::appVersion);
}

void LogFilter::SetUserID(const std::string& id) {
  if (id.empty()) return;
  if (PlayerPrefs::GetString(lastPlayerIdKey) != id) {
    PlayerPrefs::Set(lastPlayerIdKey, id);
    PlayerPrefs::Save();
  }
  if (Velkstrom::current) Velkstrom::current->SetUserId(id);
}

void LogFilter::Active() {
  const std::string id = PlayerPrefs::GetString(lastPlayerIdKey, "guest");
  Print(LogType::Log, "--------------- LogFilter Set Plazio ID: " + id);
  if (Velkstrom* service = Velkstrom::current) {
    service->SetDeduplicate(false);
    service->SetUserId(id);
    service->SetLogType(Device::Platform() + "-client-log");
  }
  logSubscription_ = Logger::OnLog().Add(this, &LogFilter::OnLog);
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
