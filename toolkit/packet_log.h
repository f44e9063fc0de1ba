// Lines in the log for messages that come and go, and for components that speak under their own name.
#pragma once
#include "engine/stage/component.h"
#include "net/log.h"
#include "toolkit/logger.h"

namespace plazio {

// That it came or went, in debug builds; never what stands in it. The line to the server shows each message once, so
// nobody else does: only records that ride inside one are left to those who read them.
void ShowMessageLog(Direction way, const std::string& name);

// Under the tag, or what the source begins with. Without both, under "Other".
void Log(const engine::Component* source, std::string_view text, std::string_view customTag = "",
         LogType type = LogType::Log);

}  // namespace plazio
