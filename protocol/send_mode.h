// Decides whether a message to the game server is sent immediately or waits for the reply to the previous one. Callers
// can choose another mode than the default of the message's type.
#pragma once
#include "protocol/message.h"

namespace plazio {

enum class SendMode {
  // Neither the message nor its reply has a sequence number.
  Immediate,
  // The message is queued until the previous message of this mode has a reply, or has timed out after its last retry.
  // Each message has a sequence number, which its reply repeats.
  AfterPreviousReply,
};
SendMode DefaultSendMode(const Message& message);
// Returns whether AfterPreviousReply is the default for at least one message class with this wire name. Classes of
// different packages can have the same name.
bool IsQueuedByDefault(std::string_view wireName);

}  // namespace plazio
