// What decides about gold: which cards come, how the dice fall, who begins. It comes from the system's own source of
// randomness, so that nobody can work it out from what has come before. Only tests and demonstrations ask for a seed.
#pragma once
#include <sodium.h>

#include <optional>
#include <random>

namespace plazio {

class Fate {  // for whatever takes a generator of the standard library
 public:
  using result_type = uint32_t;
  explicit Fate(std::optional<unsigned> seed) {
    if (seed) repeated_.emplace(*seed);
  }
  static constexpr result_type min() { return 0; }
  static constexpr result_type max() { return UINT32_MAX; }
  result_type operator()() { return repeated_ ? static_cast<result_type>((*repeated_)()) : randombytes_random(); }

 private:
  std::optional<std::mt19937> repeated_;
};

}  // namespace plazio
