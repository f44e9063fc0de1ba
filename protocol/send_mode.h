// How a message travels to the game server. That belongs to its type, not to whoever sends it.
#pragma once
#include "protocol/message.h"

namespace plazio {

enum class SendMode {
  Immediate,  // without a number; so does its answer, if there is one
  Queued,     // with a number that its answer bears, too; the next of these waits for that answer
};
SendMode SendModeOf(const Message& message);
bool CanHaveSeq(std::string_view wireName);  // a message of this name

}  // namespace plazio
