#include "protocol/known_fields.h"

#include <google/protobuf/wire_format.h>

namespace plazio {
namespace {

using google::protobuf::internal::WireFormatLite;

// Returns the number at `position` and moves `position` behind it. Each byte has 7 bits of the number, the lowest
// first. If the highest bit of a byte is set, another byte follows.
uint64_t ReadVarint(const char*& position) {
  uint64_t value = 0;
  for (int shift = 0;; shift += 7) {
    const auto byte = static_cast<unsigned char>(*position++);
    value |= static_cast<uint64_t>(byte & 0x7f) << shift;
    if (byte < 0x80) return value;
  }
}

}  // namespace

const UnknownFieldChecker::FieldsByNumber& UnknownFieldChecker::FieldsOf(const google::protobuf::Descriptor& type) {
  const auto [entry, isNew] = fieldsByType_.try_emplace(&type);
  FieldsByNumber& fields = entry->second;  // stays valid when the recursive calls add types to the map
  if (!isNew) return fields;
  for (int i = 0; i < type.field_count(); ++i) {
    const auto& field = *type.field(i);
    const size_t number = field.number();
    if (fields.size() <= number) fields.resize(number + 1);
    fields[number].wireType = google::protobuf::internal::WireFormat::WireTypeForField(&field);
    if (field.message_type()) fields[number].nestedFields = &FieldsOf(*field.message_type());
  }
  return fields;
}

bool UnknownFieldChecker::HasOnlyKnownFields(std::string_view validBytes) const {
  return HasOnlyKnownFields(fieldsOfCheckedType_, validBytes);
}

bool UnknownFieldChecker::HasOnlyKnownFields(const FieldsByNumber& knownFields, std::string_view validBytes) {
  const char* position = validBytes.data();
  const char* const end = position + validBytes.size();
  while (position < end) {
    const uint64_t tag = ReadVarint(position);  // the field number, and its wire type in the lowest 3 bits
    const uint64_t number = tag >> 3;
    const int wireType = static_cast<int>(tag & 7);
    if (number >= knownFields.size() || knownFields[number].wireType != wireType) return false;
    switch (wireType) {  // moves `position` behind the field's value
      case WireFormatLite::WIRETYPE_VARINT: ReadVarint(position); break;
      case WireFormatLite::WIRETYPE_FIXED64: position += 8; break;
      case WireFormatLite::WIRETYPE_FIXED32: position += 4; break;
      default: {  // WIRETYPE_LENGTH_DELIMITED: a length and that many bytes
        const uint64_t size = ReadVarint(position);
        const FieldsByNumber* nested = knownFields[number].nestedFields;
        if (nested && !HasOnlyKnownFields(*nested, std::string_view(position, size))) return false;
        position += size;
      }
    }
  }
  return true;
}

}  // namespace plazio
