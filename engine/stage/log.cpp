#include "engine/stage/log.h"

#include <execinfo.h>

#include <cstdio>
#include <cstdlib>

namespace engine {

std::string StackTrace() {
  constexpr int maxFunctions = 32;
  void* functions[maxFunctions];
  int count = backtrace(functions, maxFunctions);
  char** names = backtrace_symbols(functions, count);
  std::string trace;
  for (int i = 2; names && i < count; ++i) {  // without this function and its caller
    trace += names[i];
    trace += '\n';
  }
  std::free(names);
  return trace;
}

Event<const LogLine&>& LogLinePrinted() {
  static auto& printed = *new Event<const LogLine&>;  // never destroyed: lines are also printed while the program ends
  return printed;
}

void Print(LogType type, std::string_view text) {
  static const char* const prefixes[] = {"error: ", "assert: ", "warning: ", "", "error: "};  // in LogType's order
  std::fprintf(stderr, "%s%.*s\n", prefixes[static_cast<int>(type)], static_cast<int>(text.size()), text.data());

  static bool isRaisingEvent = false;
  if (isRaisingEvent || !LogLinePrinted().Count()) return;
  isRaisingEvent = true;
  bool needsStackTrace = type != LogType::Warning && type != LogType::Log;
  try {
    LogLinePrinted()({std::string(text), needsStackTrace ? StackTrace() : std::string(), type});
  } catch (const std::exception& error) {
    std::fprintf(stderr, "error: a subscriber of the log failed: %s\n", error.what());
  } catch (...) {
    std::fprintf(stderr, "error: a subscriber of the log failed\n");
  }
  isRaisingEvent = false;
}

void LogCurrentException(std::string_view who, std::string_view step) {
  std::string text = std::string(who) + " " + std::string(step) + ": ";
  try {
    throw;
  } catch (const std::exception& error) {
    text += error.what();
  } catch (...) {
    text += "unknown error";
  }
  Print(LogType::Exception, text);
}

}  // namespace engine
