// Random numbers for effects that only change what the player sees and hears.
#pragma once
#include <algorithm>
#include <random>

namespace plazio {

inline std::mt19937& Random() {
  static std::mt19937 generator{std::random_device{}()};
  return generator;
}
template <class Number> Number RandomBetween(Number least, Number most) {
  if constexpr (std::is_floating_point_v<Number>) {
    return std::uniform_real_distribution<Number>(least, most)(Random());
  } else {
    return std::uniform_int_distribution<Number>(least, most)(Random());
  }
}
template <class List> void Shuffle(List& list) { std::ranges::shuffle(list, Random()); }

}  // namespace plazio
