// Converts JSON to records and back. A record is a struct with BOOST_DESCRIBE_STRUCT, and its members have the same
// names in JSON. Members that the JSON lacks keep their default, and members that the record lacks are ignored.
//
// Takes long to compile, so include it in source files only.
#pragma once
#include <boost/describe.hpp>
#include <boost/json.hpp>
#include <boost/mp11.hpp>
#include <charconv>
#include <optional>

#include "toolkit/logger.h"

namespace plazio {

// Fills `to` from JSON. Throws if a value has the wrong type. In that case, `to` may contain some new values.
template <class T> void ReadJson(const boost::json::value& from, T& to) {
  if (from.is_null()) return;  // null counts as missing
  if constexpr (std::is_same_v<T, bool>) {
    to = from.as_bool();
  } else if constexpr (std::is_arithmetic_v<T>) {
    to = from.to_number<T>();
  } else if constexpr (std::is_convertible_v<std::string, T>) {  // std::string or PlayerText
    to = std::string(from.as_string());
  } else if constexpr (boost::describe::has_describe_members<T>::value) {
    const boost::json::object& members = from.as_object();
    using Members = boost::describe::describe_members<T, boost::describe::mod_public | boost::describe::mod_inherited>;
    boost::mp11::mp_for_each<Members>([&](auto member) {
      if (const auto* value = members.if_contains(member.name)) ReadJson(*value, to.*member.pointer);
    });
  } else {
    to.clear();
    for (const auto& element : from.as_array()) ReadJson(element, to.emplace_back());
  }
}

// Writes a record as JSON, without its empty strings and lists.
template <class T> boost::json::value WriteJson(const T& from) {
  if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, std::string>) {
    return boost::json::value(from);
  } else if constexpr (boost::describe::has_describe_members<T>::value) {
    boost::json::object members;
    using Members = boost::describe::describe_members<T, boost::describe::mod_public | boost::describe::mod_inherited>;
    boost::mp11::mp_for_each<Members>([&](auto member) {
      const auto& value = from.*member.pointer;
      if constexpr (requires { value.empty(); }) {
        if (value.empty()) return;
      }
      members[member.name] = WriteJson(value);
    });
    return members;
  } else {
    boost::json::array elements;
    for (const auto& element : from) elements.push_back(WriteJson(element));
    return elements;
  }
}

// Returns a setting's value as a person would type it: without quotes, and 1.5 in place of JSON's 1.5E0.
inline std::string ToUnquotedText(const boost::json::value& value) {
  if (value.is_string()) return std::string(value.get_string());
  if (!value.is_double()) return serialize(value);
  char digits[32];
  return {digits, std::to_chars(digits, std::end(digits), value.get_double()).ptr};
}

// Returns readable JSON with one member per line. `newLine` is a line break and the indentation of this value.
inline std::string WriteIndented(const boost::json::value& value, const std::string& newLine = "\n") {
  const std::string innerNewLine = newLine + "  ";
  auto writeMembers = [&](char opening, const auto& members, char closing, auto writeMember) {
    std::string text;
    for (const auto& member : members) {
      if (!text.empty()) text += ",";
      text += innerNewLine + writeMember(member);
    }
    if (!text.empty()) text += newLine;
    return opening + text + closing;
  };
  auto writeValue = [&](const boost::json::value& member) { return WriteIndented(member, innerNewLine); };
  auto writeKeyAndValue = [&](const boost::json::key_value_pair& member) {
    return serialize(boost::json::value(member.key())) + ": " + writeValue(member.value());
  };
  if (value.is_array()) return writeMembers('[', value.get_array(), ']', writeValue);
  if (value.is_object()) return writeMembers('{', value.get_object(), '}', writeKeyAndValue);
  return serialize(value);
}

struct JSONDotNetHelper {
  // Returns the result of WriteJson as readable text.
  template <class T> static std::string SerializeObject(const T& value) { return WriteIndented(WriteJson(value)); }
  // Logs an error and returns an empty optional if the text is not valid JSON for a T.
  template <class T> static std::optional<T> DeserializeObject(const std::string& text) {
    try {
      T value{};
      ReadJson(boost::json::parse(text), value);
      return value;
    } catch (const std::exception& error) {
      Logger::Error(std::string("Error has been catched : ") + error.what() + "\t response data : " + text);
      return {};
    }
  }
};

}  // namespace plazio
