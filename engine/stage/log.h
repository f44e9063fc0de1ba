// Every printed line passes here; whoever wants to show, keep or send lines subscribes. Also the barrier that keeps one
// broken step from ending the frame.
#pragma once
#include <string>
#include <string_view>

#include "engine/stage/event.h"

namespace engine {

enum class LogType { Error, Assert, Warning, Log, Exception };

struct LogLine {
  std::string text;
  std::string stackTrace;  // where it was printed; only of errors, asserts and exceptions
  LogType type;
};

// Lines printed by a subscriber go to the terminal only, so that printing cannot call itself.
void Print(LogType type, std::string_view text);
Event<const LogLine&>& Printed();
std::string Trace();  // who has called, a line for each, the innermost first

// Runs a step. An exception ends that step alone, and is logged as "row3/RoomRow OnFrame: what".
void LogException(std::string_view who, std::string_view step);  // inside a catch
template <class Who, class F> bool TryOrLog(const Who& who, const char* step, F&& f) {
  try {
    f();
    return true;
  } catch (...) {
    if constexpr (requires { who.DebugName(); }) {
      LogException(who.DebugName(), step);
    } else {
      LogException(who, step);
    }
    return false;
  }
}

}  // namespace engine
