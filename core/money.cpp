#include "core/money.h"

#include "core/game_mode.h"

namespace plazio {

namespace {

struct Amount {  // sign and absolute value are separate, because -value overflows for the lowest number
  explicit Amount(int64_t value)
      : isNegative(value < 0), magnitude(isNegative ? 0 - uint64_t(value) : uint64_t(value)) {}
  bool isNegative;
  uint64_t magnitude;
};

std::string GroupDigits(const Amount& amount, const char* suffix = "") {
  std::string digits = std::to_string(amount.magnitude);
  size_t groupBegin = digits.size();
  while (groupBegin > 3) {
    groupBegin -= 3;
    digits.insert(groupBegin, ",");
  }
  return (amount.isNegative ? "-" : "") + digits + suffix;
}

}  // namespace

std::string ToCommaString(int64_t number) { return GroupDigits(Amount(number)); }

std::string ToMoneyString(int64_t value) {
  Amount amount(value);
  if (amount.magnitude <= 999'999) return GroupDigits(amount);
  amount.magnitude /= 1000;
  return GroupDigits(amount, "K");
}

std::string MakeStringMoney(int64_t money) {
  Amount amount(money);
  auto roundedTo = [&](uint64_t unit, const char* suffix) {
    amount.magnitude = (amount.magnitude + unit / 2) / unit;
    return GroupDigits(amount, suffix);
  };
  if (amount.magnitude <= 999'999) return GroupDigits(amount);
  if (amount.magnitude <= 999'999'999) return roundedTo(1000, "K");
  if (amount.magnitude > 999'999'999'999) return roundedTo(1'000'000'000, "G");
  if (GameModeManager::GetGameScene() == SceneNameTuvo) return roundedTo(1000, "K");  // Mau binh
  return roundedTo(1'000'000, "M");
}

std::string MakeStringMoneyFull(int64_t money) { return money < 0 ? std::to_string(money) : ToCommaString(money); }

}  // namespace plazio
