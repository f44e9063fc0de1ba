// Random numbers for everything that decides about gold: the cards, the dice, and who begins. They come from the
// operating system, so nobody can predict them from earlier ones. Only tests and demonstrations set a seed, which makes
// them predictable.
#pragma once
#include <sodium.h>

#include <optional>
#include <random>

namespace plazio {

// Works with the algorithms of the standard library, such as std::shuffle.
class SecureRandom {
 public:
  using result_type = uint32_t;
  explicit SecureRandom(std::optional<unsigned> seed) {
    if (seed) seededGenerator_.emplace(*seed);
  }
  static constexpr result_type min() { return 0; }
  static constexpr result_type max() { return UINT32_MAX; }
  result_type operator()() {
    return seededGenerator_ ? static_cast<result_type>((*seededGenerator_)()) : randombytes_random();
  }

 private:
  std::optional<std::mt19937> seededGenerator_;
};

}  // namespace plazio
