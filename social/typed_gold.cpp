#include "social/typed_gold.h"

#include "core/money.h"
#include "protocol/numbers.h"

namespace plazio {

int64_t TypedGold(TextInput& input) {
  std::string digits = input.value;
  std::erase(digits, ',');
  if (digits.empty()) return 0;
  const auto gold = ReadWhole(digits);
  input.value = gold ? ToCommaString(*gold) : digits;
  return gold.value_or(std::numeric_limits<int64_t>::max());
}

}  // namespace plazio
