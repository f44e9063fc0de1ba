// Lines in the log for messages that come and go, and for components that speak under their own name.
#pragma once
#include "engine/stage/component.h"
#include "protocol/message.h"
#include "toolkit/logger.h"

namespace plazio {

// That it came or went, in debug builds; never what stands in it.
void ShowMessageLog(const Message& message);      // the name tells which way
void ShowMessageLogStoC(const Message& message);  // came from the server, whatever it is called

// Under the tag, or what the source begins with. Without both, under "Other".
void Log(const engine::Component* source, std::string_view text, std::string_view customTag = "",
         LogType type = LogType::Log);

}  // namespace plazio
