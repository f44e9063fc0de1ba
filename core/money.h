// Amounts of gold as text. The formats round differently; each screen has its own.
#pragma once
#include <cstdint>
#include <string>

namespace plazio {

std::string ToCommaString(int64_t number);       // 1,234,567
std::string ToMoneyString(int64_t value);        // in thousands from a million up, truncated: 1,999,999 is 1,999K
std::string MakeStringMoney(int64_t money);      // rounded: 2,000K, 1,500M, 2,000G; the Mau binh table does not use M
std::string MakeStringMoneyFull(int64_t money);  // like ToCommaString, but negative amounts have no commas

}  // namespace plazio
