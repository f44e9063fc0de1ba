// Random numbers for effects. They are not secure, so don't use them where the result matters.
#pragma once
#include <algorithm>
#include <random>

namespace plazio {

inline std::mt19937& Random() {
  static std::mt19937 generator{std::random_device{}()};
  return generator;
}
// Whole numbers can be equal to `max`. Floating-point numbers are always lower.
template <class Number> Number RandomBetween(Number min, Number max) {
  if constexpr (std::is_floating_point_v<Number>) {
    return std::uniform_real_distribution<Number>(min, max)(Random());
  } else {
    return std::uniform_int_distribution<Number>(min, max)(Random());
  }
}
template <class List> void Shuffle(List& list) { std::ranges::shuffle(list, Random()); }

}  // namespace plazio
