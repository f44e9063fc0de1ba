// Checks whether a serialized message has fields that its class does not know.
//
// Protobuf keeps unknown fields, and searching a parsed message for them takes as long as parsing it. Searching the
// serialized bytes is fast. Unknown fields are rare, because client and server usually have the same schema.
#pragma once
#include <google/protobuf/descriptor.h>

#include <string_view>
#include <unordered_map>
#include <vector>

namespace plazio {

class UnknownFieldChecker {
 public:
  explicit UnknownFieldChecker(const google::protobuf::Descriptor& type) : fieldsOfCheckedType_(FieldsOf(type)) {}
  // There are no bounds checks, so call this only after protobuf parsed the same bytes without an error.
  bool HasOnlyKnownFields(std::string_view validBytes) const;

 private:
  struct Field {
    int wireType = -1;                                 // -1 if the message type has no field with this number
    const std::vector<Field>* nestedFields = nullptr;  // fields of the nested message; null for any other field
  };
  using FieldsByNumber = std::vector<Field>;  // indexed by field number

  // Returns the fields of `type`. The first call for a type collects them, and those of all its nested messages.
  const FieldsByNumber& FieldsOf(const google::protobuf::Descriptor& type);
  static bool HasOnlyKnownFields(const FieldsByNumber& knownFields, std::string_view validBytes);

  std::unordered_map<const google::protobuf::Descriptor*, FieldsByNumber> fieldsByType_;
  const FieldsByNumber& fieldsOfCheckedType_;
};

}  // namespace plazio
