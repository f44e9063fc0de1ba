#include "toolkit/brovik_core_inspector.h"

#include <boost/algorithm/string/case_conv.hpp>

#include "toolkit/const.h"
#include "toolkit/device_info.h"
#include "toolkit/packet_log.h"
#include "toolkit/plugin.h"
#include "toolkit/preferences.h"
#include "toolkit/ui_console.h"

namespace plazio {

COMPONENT(BrovikCoreInspector)

namespace {

void LogConnectorMessage(LogLevel level, const std::string& text) {
  if (level == LogLevel::Error) {
    Logger::Error(text);
  } else if (level == LogLevel::Warn) {
    Logger::Warning(text);
  } else {
    Logger::Info(text);
  }
}

}  // namespace

void BrovikCoreInspector::AwakeEx() {
  brovikUserSubID = GetDeviceUniqueGUID();
  connector.logger.Add(LogConnectorMessage);
  connector.lvNetLogger.Add([this](NetLogLevel level, const std::string& text) { NetLog(level, text); });
  connector.messageNameLogger.Add(ShowMessageLog);
  connector.pingInterval = 4;           // seconds
  connector.pingDisconnectCount = 1;    // the second unanswered ping closes the connection
  connector.defaultReqestTimeout = 12;  // seconds
  connector.Init();
  connector.CreateUser(serviceId, brovikUserSubID);
  SaveToPreference();
  Logger::Info("BrovikCoreInspector targetServer = " + ToString(targetServer));
}

void BrovikCoreInspector::SaveToPreference() {
  Preferences::Environment.Set(boost::to_lower_copy(ToString(targetServer)));
  Preferences::ConfigURL.Set(GetTargetServerData().configUrl);
  Preferences::FocusedSubID.Set(brovikUserSubID);
}

void BrovikCoreInspector::OnActive() { Plugin::AddNetworkConnectHandler(object); }
void BrovikCoreInspector::OnInactive() { Plugin::RemoveNetworkConnectHandler(object); }

void BrovikCoreInspector::OnFrame() {
  ToggleConsoleOnGesture();
  connector.Update();
}

void BrovikCoreInspector::OnNetworkDisconnect() {
  // CloseSocket reports the end of a connection only if Update has reported its beginning. If the end were never
  // reported, the app would wait forever.
  if (connector.IsConnected()) TryOrLog(*this, "OnNetworkDisconnect", [this] { connector.Update(); });
  if (connector.IsConnected()) connector.CloseSocket();
}

void BrovikCoreInspector::NetLog(NetLogLevel level, const std::string& text) const {
  const int levelNumber = static_cast<int>(level);
  if (levelNumber > 0 && levelNumber <= networkLogLevel) Logger::LvNetwork(text, levelNumber);
}

const TargetServerData& BrovikCoreInspector::GetTargetServerData() const {
  switch (targetServer) {
    case TargetServer::DEV: return devServer;
    case TargetServer::ALPHA: return alphaServer;
    case TargetServer::BETA: return betaServer;
    case TargetServer::REAL: return realServer;
    case TargetServer::LOCAL: break;
  }
  return localServer;
}

void BrovikCoreInspector::SetTargetServer(const std::string& environment) {
  // Sets targetServer if the name is known.
  const bool isKnown = boost::describe::enum_from_string(boost::to_upper_copy(environment).c_str(), targetServer);
  if (isKnown) Preferences::Environment.Set(environment);
}

void BrovikCoreInspector::SetDebugInfoMode(int modeNo) {
  Logger::Info(Format("SetDebugInfoMode=[{0}]", modeNo), Const::LC_CONFIG_LOADER);
  networkLogLevel = modeNo;
  Preferences::DebugInfoMode.Set(modeNo);
}

// ---- the console --------------------------------------------------------------------------------
void BrovikCoreInspector::SetUIConsoleMode(int modeNo) {
  Logger::Info(Format("SetUIConsoleIndex=[{0}]", modeNo), Const::LC_CONFIG_LOADER);
  isUseConsole = modeNo > 0;
  if (consoleObject.prototype && !UIConsole::HasInstance()) {
    CopyTree(*consoleObject.prototype, object, "UIConsole").SetActive(true);
  }
}

void BrovikCoreInspector::ShowUIConsole() {
  if (isUseConsole && UIConsole::HasInstance()) UIConsole::Instance()->visible = !UIConsole::IsOpen();
}

void BrovikCoreInspector::ToggleConsoleOnGesture() {
  if (!isUseConsole || !Input::current || FingersThisFrame().empty()) return;
  // Mouse buttons count as fingers with negative numbers.
  const auto touchCount = std::ranges::count_if(FingersThisFrame(), [](auto& finger) { return finger.number >= 0; });
  const bool isMiddleButtonPressed = std::ranges::any_of(
      FingersThisFrame(), [](auto& finger) { return finger.number == Input::middleButton && finger.began; });
  if (touchCount < 3 && !isMiddleButtonPressed) return;
  constexpr int64_t ticksPerSecond = 10'000'000;
  const int64_t now = std::llround(RealTime() * ticksPerSecond);
  // While the fingers stay on the screen, the console opens or closes only once per second.
  if (now - consoleLastShowTime_ > ticksPerSecond) {
    consoleLastShowTime_ = now;
    ShowUIConsole();
  }
  Print(LogType::Log, "nowTick============>" + std::to_string(now));
}

}  // namespace plazio
