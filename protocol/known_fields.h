// What a message's class knows of an encoding.
//
// Protobuf keeps fields that a class does not know, and finding them in a parsed message takes as long as parsing it.
// In the bytes it shows at once that there are none, as long as both sides have the same schema.
#pragma once
#include <google/protobuf/descriptor.h>

#include <string_view>
#include <unordered_map>
#include <vector>

namespace plazio {

class KnownFields {
 public:
  explicit KnownFields(const google::protobuf::Descriptor& type) : fields_(FieldsOf(type)) {}
  bool ContainsAllOf(
      std::string_view encoding) const;  // of an encoding that has been parsed; a wrong one is not survived

 private:
  struct Field {
    int wireType = -1;                           // none: there is no such field
    const std::vector<Field>* record = nullptr;  // the fields of a message inside this one
  };
  using Fields = std::vector<Field>;  // by number

  const Fields& FieldsOf(const google::protobuf::Descriptor& type);
  static bool ContainsAllOf(const Fields& fields, const char* at, const char* end);

  std::unordered_map<const google::protobuf::Descriptor*, Fields> fieldsByType_;  // of the class and of those inside it
  const Fields& fields_;
};

}  // namespace plazio
