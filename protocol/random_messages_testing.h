// For tests: random messages, as a broken or hostile program may send them. Fields are missing or have extreme values.
#pragma once
#include <google/protobuf/dynamic_message.h>

#include <limits>
#include <random>

#include "protocol/message.h"

namespace plazio {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::FileDescriptor;

inline std::vector<const Descriptor*> TopLevelMessageTypes(std::initializer_list<const FileDescriptor*> files) {
  std::vector<const Descriptor*> all;
  for (auto* file : files) {
    for (int i = 0; i < file->message_type_count(); ++i) all.push_back(file->message_type(i));
  }
  return all;
}

class RandomMessages {
 public:
  explicit RandomMessages(unsigned seed) : random_(seed) {}
  // Text fields get one of these, such as a text's key or markup with placeholders. A test can add more, such as the
  // id of a player.
  std::vector<std::string> textValues{
      "", "0", "-1", "99999999999999999999", "@Ui_Shop", "[b]{0}{9}", std::string(20'000, 'W')};

  // Returns a number from `min` to `max`, both included.
  int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(random_); }
  template <class T> const T& PickFrom(const std::vector<T>& all) {
    return all[size_t(RandomInt(0, int(all.size()) - 1))];
  }
  std::unique_ptr<Message> Make(const Descriptor& type) {
    std::unique_ptr<Message> message(google::protobuf::MessageFactory::generated_factory()->GetPrototype(&type)->New());
    FillRandomFields(*message, /*currentDepth=*/0);
    return message;
  }

 private:
  // Small and extreme numbers are equally likely. 52 is the first invalid card number.
  int64_t SmallOrExtremeInteger() {
    static const std::vector<int64_t> extremes{
        -1, 52, 1000, 1'000'000, INT32_MAX, INT32_MIN, INT64_MAX, INT64_MIN, 1'000'000'000'000'000};
    return RandomInt(0, 1) ? RandomInt(0, 4) : PickFrom(extremes);
  }
  double SmallOrExtremeDouble() {
    using Limits = std::numeric_limits<double>;
    static const std::vector<double> all{0, 0.5, 3, -1, 1e300, Limits::infinity(), Limits::quiet_NaN()};
    return PickFrom(all);
  }
  void FillRandomFields(Message& message, int currentDepth) {
    const auto& type = *message.GetDescriptor();
    for (int i = 0; i < type.field_count(); ++i) {
      const FieldDescriptor& field = *type.field(i);
      int count = 0;
      if (field.is_repeated()) {
        count = RandomElementCount(currentDepth);
      } else if (RandomInt(0, 3) > 0) {  // one field in four is missing
        count = 1;
      }
      for (int added = 0; added < count; ++added) AddRandomValue(message, field, currentDepth);
    }
  }
  // Returns how many elements a repeated field gets. Usually these are few, but one field in ten gets as many as a
  // hostile program might send. Deeper fields get fewer, so that the whole message doesn't become too large.
  int RandomElementCount(int currentDepth) {
    if (RandomInt(0, 9) == 0) return 200 / (1 + currentDepth * 20);  // 200, 9, 4, 3, …
    return RandomInt(0, currentDepth < 2 ? 5 : 1);
  }
  // Sets the field, or adds an element to a repeated one.
  void AddRandomValue(Message& message, const FieldDescriptor& field, int currentDepth) {
    const auto& fields = *message.GetReflection();
    auto setOrAdd = [&](auto set, auto add, auto value) {
      if (field.is_repeated()) {
        (fields.*add)(&message, &field, value);
      } else {
        (fields.*set)(&message, &field, value);
      }
    };
    using R = google::protobuf::Reflection;
    switch (field.cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32:
        return setOrAdd(&R::SetInt32, &R::AddInt32, int32_t(SmallOrExtremeInteger()));
      case FieldDescriptor::CPPTYPE_INT64: return setOrAdd(&R::SetInt64, &R::AddInt64, SmallOrExtremeInteger());
      case FieldDescriptor::CPPTYPE_UINT32:
        return setOrAdd(&R::SetUInt32, &R::AddUInt32, uint32_t(SmallOrExtremeInteger()));
      case FieldDescriptor::CPPTYPE_UINT64:
        return setOrAdd(&R::SetUInt64, &R::AddUInt64, uint64_t(SmallOrExtremeInteger()));
      case FieldDescriptor::CPPTYPE_DOUBLE: return setOrAdd(&R::SetDouble, &R::AddDouble, SmallOrExtremeDouble());
      case FieldDescriptor::CPPTYPE_FLOAT: return setOrAdd(&R::SetFloat, &R::AddFloat, float(SmallOrExtremeDouble()));
      case FieldDescriptor::CPPTYPE_BOOL: return setOrAdd(&R::SetBool, &R::AddBool, bool(RandomInt(0, 1)));
      case FieldDescriptor::CPPTYPE_ENUM:
        return setOrAdd(&R::SetEnumValue, &R::AddEnumValue, int(SmallOrExtremeInteger()));
      case FieldDescriptor::CPPTYPE_STRING: return setOrAdd(&R::SetString, &R::AddString, PickFrom(textValues));
      case FieldDescriptor::CPPTYPE_MESSAGE:
        if (currentDepth > 5) return;  // limits the size of the message
        Message* nested =
            field.is_repeated() ? fields.AddMessage(&message, &field) : fields.MutableMessage(&message, &field);
        return FillRandomFields(*nested, currentDepth + 1);
    }
  }
  std::minstd_rand random_;
};

}  // namespace plazio
