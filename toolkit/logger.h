// The app's log: every line has a category, and whoever wants to keep or send lines subscribes. What else is printed,
// by the engine for example, passes here too once EnableDebugLog is on.
#pragma once
#include <boost/describe/enum_to_string.hpp>

#include "engine/stage/log.h"

namespace plazio {

using engine::LogType;

struct LogMessage {
  int64_t timeStamp;  // milliseconds since 1970
  std::string categoryName, text;
  LogType logType;
  std::string stackTrace;  // a line for each call, the innermost first; only of errors, asserts and exceptions
};

struct LogCat {  // categories that more than one file uses
  static constexpr std::string_view EngineConsole = "EngineConsole", Network = "Network", Logic = "Logic",
                                    Tracking = "Tracking";
};

// A flag, or an enum's value as the code writes it.
inline std::string ToString(bool value) { return value ? "True" : "False"; }
template <class Enum> std::string ToString(Enum value) { return boost::describe::enum_to_string(value, ""); }

class Logger {
 public:
  static void Info(std::string_view text, std::string_view category = "") { Log(text, category); }
  static void Warning(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Warning); }
  static void Error(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Error); }
  static void Assert(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Assert); }
  static void Exception(std::string_view text, std::string_view category = "") {
    Log(text, category, LogType::Exception);
  }
  static void HandlerLog(std::string_view text) { Info(text, "MsgHandler"); }
  static void LvNetwork(std::string_view text, int level);  // 1 to 4; any other counts as 1

  static void Log(std::string_view text, std::string_view category = LogCat::EngineConsole,
                  LogType type = LogType::Log);
  static void LogWithStackTrace(std::string_view text, std::string_view category = LogCat::EngineConsole,
                                LogType type = LogType::Log, std::string trace = "");

  static engine::Event<const LogMessage&>& OnLog();  // called at once; what a subscriber logs itself is only printed
  static void EnableDebugLog(bool on);               // lines that others print come here as well, under EngineConsole
};

}  // namespace plazio
