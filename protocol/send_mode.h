// Decides whether a message to the game server is sent immediately or waits for the reply to the previous one. This
// depends on the message's type, unless the caller passes another mode.
#pragma once
#include "protocol/message.h"

namespace plazio {

enum class SendMode {
  Immediate,  // without a sequence number; its reply, if there is one, has none either
  Queued,     // with a sequence number, which its reply repeats; the next queued message waits for that reply
};
SendMode DefaultSendMode(const Message& message);
// Returns whether any message class with this wire name is Queued by default. Several packages may have such a class.
bool IsQueuedByDefault(std::string_view wireName);

}  // namespace plazio
