// Numbers from outside, which may be anything. What is beyond a type is held to its ends: nothing turns round.
#pragma once
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string_view>
#include <type_traits>

namespace plazio {

template <std::integral Number = int64_t>
std::optional<Number> ParseInteger(std::string_view text) {  // all of the text
  Number number = 0;
  const char* end = text.data() + text.size();
  const auto [read, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && read == end ? std::optional(number) : std::nullopt;
}

template <std::integral Number> Number SaturatingAdd(Number one, std::type_identity_t<Number> other) {
  Number sum;
  if (!__builtin_add_overflow(one, other, &sum)) return sum;
  return other < 0 ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
}

template <std::integral Number> Number SaturatingMultiply(Number one, std::type_identity_t<Number> other) {
  Number product;
  if (!__builtin_mul_overflow(one, other, &product)) return product;
  return (one < 0) != (other < 0) ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
}

template <std::integral Number = int> Number SaturatingCast(double value) {  // cut off; 0 for what is no number
  constexpr auto least = std::numeric_limits<Number>::min(), most = std::numeric_limits<Number>::max();
  if (std::isnan(value)) return 0;
  return value <= double(least) ? least : value >= double(most) ? most : static_cast<Number>(value);
}

}  // namespace plazio
