// The app's log. Each line has a category, which may be empty. Code that stores or sends lines subscribes to OnLog.
// Debug builds also print the lines, except those of Assert.
#pragma once
#include <boost/describe/enum_to_string.hpp>

#include "engine/stage/log.h"

namespace plazio {

using engine::LogType;

struct LogMessage {  // a line of the log, for the subscribers of OnLog
  int64_t unixMilliseconds;
  std::string categoryName, text;
  LogType logType;
  std::string stackTrace;  // one line for each call, innermost first; only for errors, asserts and exceptions
};

struct LogCat {  // log categories; some files have their own
  static constexpr std::string_view EngineConsole = "EngineConsole", Network = "Network";
  static constexpr std::string_view Logic = "Logic", Tracking = "Tracking";  // unused
};

inline std::string ToString(bool value) { return value ? "True" : "False"; }  // capitalised, unlike in JSON
template <class Enum> std::string ToString(Enum value) { return boost::describe::enum_to_string(value, ""); }

class Logger {
 public:
  static void Info(std::string_view text, std::string_view category = "") { Log(text, category); }
  static void Warning(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Warning); }
  static void Error(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Error); }
  // Logs a failed check, but never prints it. Does not test anything itself and does not stop the program.
  static void Assert(std::string_view text, std::string_view category = "") { Log(text, category, LogType::Assert); }
  // Logs the text of an exception. Does not throw.
  static void Exception(std::string_view text, std::string_view category = "") {
    Log(text, category, LogType::Exception);
  }
  // Logs a line under the category of its level, such as Network_LV:2. A level outside 1 to 4 counts as 1.
  static void LvNetwork(std::string_view text, int level);

  // Unlike in the functions above, the default category is EngineConsole.
  static void Log(std::string_view text, std::string_view category = LogCat::EngineConsole,
                  LogType type = LogType::Log);
  // Logs a line with the given stack trace. The other functions add the caller's stack trace to errors.
  static void LogWithStackTrace(std::string_view text, std::string_view category = LogCat::EngineConsole,
                                LogType type = LogType::Log, std::string trace = "");

  // Called immediately for each line, in all builds. Lines that a subscriber logs during the call are only printed.
  static engine::Event<const LogMessage&>& OnLog();

  // ---- not used by the app

  // For code that handles messages. The category is MsgHandler.
  static void HandlerLog(std::string_view text) { Info(text, "MsgHandler"); }
  // If `on`, OnLog also gets lines that were printed without Logger. Their category is EngineConsole.
  static void EnableDebugLog(bool on);
};

}  // namespace plazio
