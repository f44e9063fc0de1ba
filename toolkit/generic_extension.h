// Small helpers for texts, times and lists of ids.
#pragma once
#include <chrono>
#include <map>
#include <string>
#include <vector>

namespace plazio {

struct GenericExtension {
  static std::string CleanInput(std::string_view text);  // letters, digits, "_", ".", "@" and "-" stay
  static std::string PrintPretty(const std::map<std::string, std::string>& values);  // a line each: "key : value"

  // Seconds since the beginning of 2015, UTC.
  static std::chrono::sys_seconds FromUnixTime(int64_t seconds);
  static int64_t ToUnixTime(std::chrono::system_clock::time_point time);  // halves go to the even second
};

struct JsonHelper {  // {"Items":[3,7]}
  static std::string ToJson(const std::vector<int>& list);
  static std::vector<int> ListFromJson(std::string_view text);  // throws when it is something else
};

}  // namespace plazio
