// Parsing and arithmetic for numbers that come from other programs. A result outside the type's range becomes the
// type's minimum or maximum instead of wrapping around.
#pragma once
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string_view>
#include <type_traits>

namespace plazio {

// Returns nothing unless the whole text is a number in range.
template <std::integral Number = int64_t> std::optional<Number> ParseInteger(std::string_view text) {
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

template <std::integral Number = int> Number SaturatingCast(double value) {  // drops the fraction; 0 for NaN
  constexpr auto least = std::numeric_limits<Number>::min(), most = std::numeric_limits<Number>::max();
  if (std::isnan(value)) return 0;
  return value <= double(least) ? least : value >= double(most) ? most : static_cast<Number>(value);
}

}  // namespace plazio
