// The log. TryOrLog keeps an exception from ending the whole frame.
#pragma once
#include <string>
#include <string_view>

#include "engine/stage/event.h"

namespace engine {

enum class LogType { Error, Assert, Warning, Log, Exception };

struct LogLine {
  std::string text;        // without the "error: " that the terminal shows before it
  std::string stackTrace;  // shows where Print was called; only for errors, asserts and exceptions
  LogType type;
};

// Writes a line to the terminal and raises LogLinePrinted. Lines that its subscribers print go only to the terminal, so
// they cannot cause an endless recursion.
void Print(LogType type, std::string_view text);
Event<const LogLine&>& LogLinePrinted();  // for code that shows, stores or sends the log
std::string StackTrace();  // a line for each function, innermost first, without StackTrace and its caller

void LogCurrentException(std::string_view who, std::string_view step);  // only inside a catch block
// Runs a function. If it throws, logs the exception, such as "row3/RoomRow OnFrame: bad number", and returns false.
template <class Who, class F> bool TryOrLog(const Who& who, const char* step, F&& f) {
  try {
    f();
    return true;
  } catch (...) {
    if constexpr (requires { who.DebugName(); }) {
      LogCurrentException(who.DebugName(), step);
    } else {
      LogCurrentException(who, step);
    }
    return false;
  }
}

}  // namespace engine
