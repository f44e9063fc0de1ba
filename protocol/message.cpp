#include "protocol/message.h"

#include <google/protobuf/util/message_differencer.h>

namespace plazio {

void ParseInto(Message& message, std::string_view bytes) {
  if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
    throw ParseError("unreadable " + WireName(message));
  }
  message.DiscardUnknownFields();
}

bool Equals(const Message& a, const Message& b) {
  return a.GetDescriptor() == b.GetDescriptor() && google::protobuf::util::MessageDifferencer::Equals(a, b);
}

}  // namespace plazio
