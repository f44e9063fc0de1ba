#include "toolkit/generic_extension.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <boost/json.hpp>

namespace plazio {

namespace {
// FromUnixTime and ToUnixTime count from 2015, in spite of their names.
constexpr std::chrono::sys_days epoch = std::chrono::year(2015) / 1 / 1;
// Unicode categories of letters, combining marks, digits and "_".
constexpr uint32_t wordMask = U_GC_L_MASK | U_GC_MN_MASK | U_GC_ND_MASK | U_GC_PC_MASK;
}  // namespace

std::string GenericExtension::CleanInput(std::string_view text) {
  std::string clean;
  const auto length = static_cast<int32_t>(text.size());
  int32_t position = 0;
  while (position < length) {
    const int32_t begin = position;
    UChar32 character;
    U8_NEXT(text.data(), position, length, character);  // moves `position` to the next character
    if (character < 0) continue;                        // invalid UTF-8
    if (U_GET_GC_MASK(character) & wordMask || character == '.' || character == '@' || character == '-') {
      clean.append(text.substr(begin, position - begin));
    }
  }
  return clean;
}

std::string GenericExtension::PrintPretty(const std::map<std::string, std::string>& values) {
  std::string lines;
  for (auto& [key, value] : values) lines += key + " : " + value + "\n";
  return lines;
}

std::chrono::sys_seconds GenericExtension::FromUnixTime(int64_t seconds) {
  return epoch + std::chrono::seconds(seconds);
}

int64_t GenericExtension::ToUnixTime(std::chrono::system_clock::time_point time) {
  return std::chrono::round<std::chrono::seconds>(time - epoch).count();
}

std::string JsonHelper::ToJson(const std::vector<int>& list) {
  return serialize(boost::json::object{{"Items", boost::json::value_from(list)}});
}

std::vector<int> JsonHelper::ListFromJson(std::string_view text) {
  return boost::json::value_to<std::vector<int>>(boost::json::parse(text).at("Items"));
}

}  // namespace plazio
