// Decides whether a message to the game server is sent immediately or waits for the reply to the previous one. This
// depends on the message's type, unless the caller passes another mode.
#pragma once
#include "protocol/message.h"

namespace plazio {

enum class SendMode {
  // The message is sent at once, without a sequence number. If there is a reply, it has no sequence number either.
  Immediate,
  // The message waits until the previous message of this mode has its reply, or until the last retry of that message
  // has timed out. It is sent with a sequence number, which its reply repeats.
  AfterPreviousReply,
};
SendMode DefaultSendMode(const Message& message);
// Returns whether messages with this wire name are sent AfterPreviousReply by default. Classes of several packages can
// share a wire name. The result is then true if this is the default for at least one of them.
bool AwaitsPreviousReplyByDefault(std::string_view wireName);

}  // namespace plazio
