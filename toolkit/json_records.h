// Records out of JSON: every described member is read by its exact name; what the JSON lacks keeps its default, and
// what the record lacks is ignored. Heavy: for source files only.
#pragma once
#include <boost/describe.hpp>
#include <boost/json.hpp>
#include <boost/mp11.hpp>

namespace plazio {

template <class T> void ReadJson(const boost::json::value& from, T& to) {  // throws when it does not fit
  if constexpr (std::is_same_v<T, bool>) {
    to = from.as_bool();
  } else if constexpr (std::is_arithmetic_v<T>) {
    to = from.to_number<T>();
  } else if constexpr (std::is_convertible_v<std::string, T>) {
    if (!from.is_null()) to = std::string(from.as_string());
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

}  // namespace plazio
