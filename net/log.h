// Log hooks of the network library. Credentials are never logged.
#pragma once
#include <sstream>
#include <string>

#include "engine/stage/event.h"

namespace plazio {

using engine::Event, engine::HandlerKey, engine::Subscription;

// The library itself uses only Warn and Error.
enum class LogLevel { Trace, Debug, Info, Warn, Error };
enum class NetLogLevel {
  NONE,  // unused
  LV1,   // frames and the connection
  LV2,   // request queues
  LV3,   // agents
  LV4,   // calls and listeners
};
enum class Direction { Sent, Received };

struct LogHooks {
  LogHooks() = default;
  LogHooks(const LogHooks& other) {
    logger.AddHandlersOf(other.logger);
    lvNetLogger.AddHandlersOf(other.lvNetLogger);
    messageNameLogger.AddHandlersOf(other.messageNameLogger);
  }

  Event<LogLevel, const std::string&> logger;          // gets warnings and errors
  Event<NetLogLevel, const std::string&> lvNetLogger;  // gets each step of the library, for debugging
  // Called for each message of a user, before it is sent or handled. A message that is dropped, for example
  // before the login, is also reported as sent.
  Event<Direction, const std::string& /*name*/> messageNameLogger;

  // The text is only built if there is a handler for it.
  template <class... Parts> void Log(LogLevel level, const Parts&... parts) const {
    if (!logger.IsEmpty()) logger(level, Join(parts...));
  }
  template <class... Parts> void Log(NetLogLevel level, const Parts&... parts) const {
    if (!lvNetLogger.IsEmpty()) lvNetLogger(level, Join(parts...));
  }

 private:
  template <class... Parts> static std::string Join(const Parts&... parts) {
    std::ostringstream text;
    (text << ... << parts);
    return text.str();
  }
};

}  // namespace plazio
