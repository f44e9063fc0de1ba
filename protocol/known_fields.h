// Finds out whether a serialized message has fields that its class does not know.
//
// Protobuf keeps unknown fields, and looking for them in a parsed message takes as long as parsing it. A look at the
// bytes is fast, and usually shows that there are none, because both sides have the same schema.
#pragma once
#include <google/protobuf/descriptor.h>

#include <string_view>
#include <unordered_map>
#include <vector>

namespace plazio {

class KnownFields {
 public:
  explicit KnownFields(const google::protobuf::Descriptor& type) : fields_(FieldsOf(type)) {}
  // Only for bytes that protobuf has parsed without an error: there are no bounds checks.
  bool ContainsAllOf(std::string_view encoding) const;

 private:
  struct Field {
    int wireType = -1;                                 // -1 if there is no such field
    const std::vector<Field>* nestedFields = nullptr;  // the fields of a nested message
  };
  using Fields = std::vector<Field>;  // indexed by field number

  const Fields& FieldsOf(const google::protobuf::Descriptor& type);
  static bool ContainsAllOf(const Fields& fields, const char* at, const char* end);

  // Of the class and of all nested messages.
  std::unordered_map<const google::protobuf::Descriptor*, Fields> fieldsByType_;
  const Fields& fields_;
};

}  // namespace plazio
