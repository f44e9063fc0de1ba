// Log lines for sent and received messages, and for components that log under their own name.
#pragma once
#include "engine/stage/component.h"
#include "net/log.h"
#include "toolkit/logger.h"

namespace plazio {

// In debug builds, logs that a message was sent or received. Never logs its contents. The connection calls this once
// for each message. Code that unpacks a message from another message must also call this.
void ShowMessageLog(Direction direction, const std::string& name);

// Logs a line. If `category` is empty, the first 10 characters of the source's name are the category, or "Other" if
// `source` is null.
void Log(const engine::Component* source, std::string_view text, std::string_view category = "",
         LogType type = LogType::Log);

}  // namespace plazio
