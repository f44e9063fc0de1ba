#include "games/rummy/client_utils.h"

namespace plazio {

std::string MakeStringMoneyRangeK(int64_t money) {
  const uint64_t amount = money < 0 ? -uint64_t(money) : uint64_t(money);
  const bool isShort = amount > 999'999;
  std::string text = std::to_string(isShort ? (amount + 500) / 1000 : amount);
  for (int index = int(text.size()) - 3; index > 0; index -= 3) text.insert(index, 1, ',');
  return isShort ? text + "K" : text;
}

std::string GetSoundNameByGender(int gender, const std::string& sound) { return (gender == 1 ? "11" : "12") + sound; }

}  // namespace plazio
