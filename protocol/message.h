// What the client asks of every message beside what protobuf's own classes give.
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

struct ParseError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The name that a message travels under: its class's own, without package.
inline const std::string& WireName(const Message& message) { return message.GetDescriptor()->name(); }
template <class M> const std::string& WireName() { return M::descriptor()->name(); }

// Reads a whole message or throws; fields that the schema does not know are gone afterwards.
void ParseInto(Message& message, std::string_view bytes, const KnownFields& known);
template <class M> M Parse(std::string_view bytes) {
  static const KnownFields known(*M::descriptor());
  M message;
  ParseInto(message, bytes, known);
  return message;
}

// Same class and every field equal; an absent record equals only an absent one.
bool Equals(const Message& a, const Message& b);

// The message as JSON for log lines, without fields at their defaults. It never shows a password, a card's numbers,
// a proof of who somebody is, or raw bytes, which may hold any of these. Logs get messages from here only.
std::string ToLogText(const Message& message);

// An enum value as logs and texts name it: RetOk for RET_OK, VndCard for ePayType_VND_CARD; digits if it has no name.
std::string EnumValueName(const google::protobuf::EnumDescriptor& type, int value);
template <class Enum> std::string EnumValueName(Enum value) {
  return EnumValueName(*google::protobuf::GetEnumDescriptor<Enum>(), value);
}

}  // namespace plazio
