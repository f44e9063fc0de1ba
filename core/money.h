// Amounts of gold as texts. Each screen has its way, and they round differently.
#pragma once
#include <cstdint>
#include <string>

namespace plazio {

std::string ToCommaString(int64_t number);       // 1,234,567
std::string ToMoneyString(int64_t value);        // from a million up in thousands, cut off: 1,999,999 is 1,999K
std::string MakeStringMoney(int64_t money);      // rounded: 2,000K, 1,500M, 2,000G; at the Mau binh table no M
std::string MakeStringMoneyFull(int64_t money);  // as ToCommaString, but less than nothing has no commas

}  // namespace plazio
