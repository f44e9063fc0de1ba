// Goes as soon as no handler logs its message by itself any more: the line to the server does it for all.
#pragma once
#include "protocol/message.h"
#include "toolkit/packet_log.h"

namespace plazio {

inline void ShowMessageLog(const Message&) {}
inline void ShowMessageLogStoC(const Message&) {}

}  // namespace plazio
