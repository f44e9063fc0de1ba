// What decides about gold: which cards come, how the dice fall, who begins. It comes from the system's own source of
// randomness, so that nobody can work it out from what has come before. Only tests and demonstrations ask for a seed.
#pragma once
#include <sodium.h>

#include <optional>
#include <random>

namespace plazio {

class SecureRandom {  // for whatever takes a generator of the standard library
 public:
  using result_type = uint32_t;
  explicit SecureRandom(std::optional<unsigned> seed) {
    if (seed) seeded_.emplace(*seed);
  }
  static constexpr result_type min() { return 0; }
  static constexpr result_type max() { return UINT32_MAX; }
  result_type operator()() { return seeded_ ? static_cast<result_type>((*seeded_)()) : randombytes_random(); }

 private:
  std::optional<std::mt19937> seeded_;
};

}  // namespace plazio
