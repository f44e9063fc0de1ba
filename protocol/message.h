// Functions for messages of any class: wire name, parsing, comparison, and text for logs.
#pragma once
#include <google/protobuf/generated_enum_reflection.h>
#include <google/protobuf/message.h>

#include <stdexcept>
#include <string>
#include <string_view>

#include "protocol/known_fields.h"
#include "protocol/names.h"

namespace plazio {

using google::protobuf::Message;

struct ParseError : std::runtime_error {  // The bytes are not a valid message.
  using std::runtime_error::runtime_error;
};

// The name that identifies a message in a network frame: its class name without the package.
inline const std::string& WireName(const Message& message) { return message.GetDescriptor()->name(); }
template <class M> const std::string& WireName() { return M::descriptor()->name(); }

// Fills the message from the bytes and drops unknown fields. Throws ParseError if the bytes are invalid. `checker`
// must belong to the message's class.
void ParseDroppingUnknownFields(Message& message, std::string_view bytes, const UnknownFieldChecker& checker);
// Returns the message without its unknown fields. Throws ParseError if the bytes are invalid.
template <class M> M Parse(std::string_view bytes) {
  static const UnknownFieldChecker checker(*M::descriptor());
  M message;
  ParseDroppingUnknownFields(message, bytes, checker);
  return message;
}

// Returns whether both messages have the same class and equal fields. A missing nested message differs from an empty
// one.
bool Equals(const Message& a, const Message& b);

// Returns the message as JSON for logs, without fields that have their default value. Passwords, numbers of top-up
// cards and sign-in data are hidden. So are raw bytes, because they may contain any of these. Always use this function
// to log a message.
std::string ToLogText(const Message& message);

// Returns an enum value's name for logs and texts, such as RetOk for RET_OK. A prefix that repeats the enum's name is
// left out: ePayType_VND_CARD becomes VndCard. Returns the number if the value has no name.
std::string PascalCaseEnumName(const google::protobuf::EnumDescriptor& type, int value);
template <class Enum> std::string PascalCaseEnumName(Enum value) {
  return PascalCaseEnumName(*google::protobuf::GetEnumDescriptor<Enum>(), value);
}

}  // namespace plazio
