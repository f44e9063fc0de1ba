#include "protocol/message.h"

#include <google/protobuf/text_format.h>
#include <google/protobuf/util/message_differencer.h>

#include <algorithm>
#include <cctype>
#include <vector>

namespace plazio {
namespace {

using google::protobuf::FieldDescriptor;

// Raw bytes count as a secret, because they may contain one.
bool IsSecret(const FieldDescriptor& field) {
  static constexpr std::string_view names[] = {"password",    "CurrentPassword", "newPassword", "newPassword_check",
                                               "card_serial", "card_pin_code",   "auth_info",   "photo_auth"};
  return field.type() == FieldDescriptor::TYPE_BYTES || std::ranges::find(names, field.name()) != std::end(names);
}

// Returns the text as a JSON string, with quotes.
std::string Quoted(std::string_view text) {
  static constexpr char hex[] = "0123456789abcdef";
  std::string result = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\') {
      result += '\\';
      result += c;
    } else if (static_cast<unsigned char>(c) < ' ') {
      result += "\\u00";
      result += hex[c >> 4];
      result += hex[c & 15];
    } else {
      result += c;
    }
  }
  return result + '"';
}

// `index` is the position in a repeated field, or -1 for any other field.
std::string ToLogValue(const Message& message, const FieldDescriptor* field, int index) {
  const auto& reflection = *message.GetReflection();
  if (IsSecret(*field)) return "\"***\"";
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE) {
    return ToLogText(index < 0 ? reflection.GetMessage(message, field)
                               : reflection.GetRepeatedMessage(message, field, index));
  }
  if (field->cpp_type() == FieldDescriptor::CPPTYPE_STRING) {
    return Quoted(index < 0 ? reflection.GetString(message, field)
                            : reflection.GetRepeatedString(message, field, index));
  }
  std::string text;
  google::protobuf::TextFormat::PrintFieldValueToString(message, field, index, &text);
  // Enum names, inf and nan are quoted, because they are not JSON values. So are 64-bit numbers, because many JSON
  // parsers round them.
  const bool isBool = field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL;
  const bool is64Bit = field->cpp_type() == FieldDescriptor::CPPTYPE_INT64;
  const bool isNumber = text.find_first_not_of("+-.e0123456789") == text.npos;
  const bool canStayUnquoted = isBool || (isNumber && !is64Bit);
  return canStayUnquoted ? text : Quoted(text);
}

// Returns the length of the prefix that only repeats the enum's name: "DEVICE_TYPE_" for DeviceType's DEVICE_TYPE_WEB.
size_t EnumPrefixLength(std::string_view value, std::string_view type) {
  size_t length = 0;
  for (const char c : type) {
    if (c == '_') continue;
    while (length < value.size() && value[length] == '_') ++length;
    if (length == value.size() || std::tolower(value[length]) != std::tolower(c)) return 0;
    ++length;
  }
  return length < value.size() && value[length] == '_' ? length + 1 : 0;
}

}  // namespace

void ParseDroppingUnknownFields(Message& message, std::string_view bytes, const UnknownFieldChecker& checker) {
  if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
    throw ParseError("unreadable " + WireName(message));
  }
  if (!checker.HasOnlyKnownFields(bytes)) message.DiscardUnknownFields();
}

bool Equals(const Message& a, const Message& b) {
  return a.GetDescriptor() == b.GetDescriptor() && google::protobuf::util::MessageDifferencer::Equals(a, b);
}

std::string ToLogText(const Message& message) {
  std::vector<const FieldDescriptor*> fields;
  message.GetReflection()->ListFields(message, &fields);
  std::string text = "{ ";
  for (const FieldDescriptor* field : fields) {
    if (field != fields.front()) text += ", ";
    text += '"' + field->json_name() + "\": ";
    if (!field->is_repeated()) {
      text += ToLogValue(message, field, /*index=*/-1);
      continue;
    }
    text += "[ ";
    for (int i = 0; i < message.GetReflection()->FieldSize(message, field); ++i) {
      if (i > 0) text += ", ";
      text += ToLogValue(message, field, i);
    }
    text += " ]";
  }
  return text + (fields.empty() ? "}" : " }");
}

std::string PascalCaseEnumName(const google::protobuf::EnumDescriptor& type, int value) {
  const auto* descriptor = type.FindValueByNumber(value);
  if (!descriptor) return std::to_string(value);
  std::string result;
  bool isFirst = true;
  for (const char c : descriptor->name().substr(EnumPrefixLength(descriptor->name(), type.name()))) {
    if (c != '_') result += static_cast<char>(isFirst ? std::toupper(c) : std::tolower(c));
    isFirst = c == '_';
  }
  return result;
}

}  // namespace plazio
