// Parsing and arithmetic for numbers that come from other programs. If a result is outside the type's range, the
// Saturating… functions return the type's minimum or maximum.
#pragma once
#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string_view>
#include <type_traits>

namespace plazio {

// Returns nothing unless the whole text is a number in the range of the type.
template <std::integral Number = int64_t> std::optional<Number> ParseInteger(std::string_view text) {
  Number number = 0;
  const char* end = text.data() + text.size();
  const auto [parsedEnd, error] = std::from_chars(text.data(), end, number);
  return error == std::errc() && parsedEnd == end ? std::optional(number) : std::nullopt;
}

template <std::integral Number> Number SaturatingAdd(Number a, std::type_identity_t<Number> b) {
  Number sum;
  if (!__builtin_add_overflow(a, b, &sum)) return sum;
  return b < 0 ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
}

template <std::integral Number> Number SaturatingMultiply(Number a, std::type_identity_t<Number> b) {
  Number product;
  if (!__builtin_mul_overflow(a, b, &product)) return product;
  return (a < 0) != (b < 0) ? std::numeric_limits<Number>::min() : std::numeric_limits<Number>::max();
}

template <std::integral Number = int> Number SaturatingCast(double value) {  // drops the fraction; 0 for NaN
  constexpr auto min = std::numeric_limits<Number>::min(), max = std::numeric_limits<Number>::max();
  if (std::isnan(value)) return 0;
  if (value <= double(min)) return min;
  if (value >= double(max)) return max;
  return static_cast<Number>(value);
}

}  // namespace plazio
