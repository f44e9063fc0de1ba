#include "toolkit/logger.h"

#include <algorithm>
#include <chrono>

#include "engine/content/texts.h"
#include "engine/services/device.h"

namespace plazio {

namespace {

constexpr const char* typeNames[] = {"Error", "Assert", "Warning", "Log", "Exception"};  // indexed by LogType
bool isPrintingOwnLine = false;  // true while Logger prints a line that OnLog already passed on
engine::Subscription printedLinesSubscription;

bool IsError(LogType type) { return type != LogType::Log && type != LogType::Warning; }

void NotifySubscribers(std::string_view text, std::string_view category, LogType type, std::string trace) {
  static bool isNotifying = false;  // prevents endless recursion if a subscriber logs something
  if (isNotifying || !Logger::OnLog().Count()) return;
  isNotifying = true;
  engine::TryOrLog("Logger", "OnLog", [&] {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    Logger::OnLog()({.unixMilliseconds = std::chrono::duration_cast<std::chrono::milliseconds>(now).count(),
                     .categoryName = std::string(category),
                     .text = std::string(text),
                     .logType = type,
                     .stackTrace = std::move(trace)});
  });
  isNotifying = false;
}

}  // namespace

engine::Event<const LogMessage&>& Logger::OnLog() {
  // Never destroyed, because other code may log while the program ends.
  static auto& onLog = *new engine::Event<const LogMessage&>;
  return onLog;
}

void Logger::Log(std::string_view text, std::string_view category, LogType type) {
  LogWithStackTrace(text, category, type, IsError(type) ? engine::StackTrace() : "");
}

void Logger::LogWithStackTrace(std::string_view text, std::string_view category, LogType type, std::string trace) {
  NotifySubscribers(text, category, type, std::move(trace));
  if (type == LogType::Assert || !engine::Device::IsDebugBuild()) return;
  isPrintingOwnLine = true;
  engine::Print(type, engine::Format("[{0}] [{1}] {2}", typeNames[static_cast<int>(type)], category, text));
  isPrintingOwnLine = false;
}

void Logger::LvNetwork(std::string_view text, int level) {
  Info(text, engine::Format("Network_LV:{0}", level >= 1 && level <= 4 ? level : 1));
}

void Logger::EnableDebugLog(bool on) {
  if (printedLinesSubscription.end) printedLinesSubscription.end();
  printedLinesSubscription = {};
  if (!on) return;
  printedLinesSubscription = engine::LogLinePrinted().Add([](const engine::LogLine& line) {
    if (!isPrintingOwnLine) NotifySubscribers(line.text, LogCat::EngineConsole, line.type, line.stackTrace);
  });
}

}  // namespace plazio
