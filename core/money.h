// Amounts of gold as text. The formats round differently; each screen has its own.
#pragma once
#include <cstdint>
#include <string>

namespace plazio {

std::string ToCommaString(int64_t number);  // all digits: 1,234,567
// From a million up in thousands, truncated: 1,999,999 is "1,999K".
std::string ToMoneyString(int64_t value);
// From a million up in K, from a billion in M, from a trillion in G, rounded: 1,999,999 is "2,000K". The Mau binh table
// does not use M.
std::string MakeStringMoney(int64_t money);
// For prices: all digits, 79,000. A negative number gets no commas.
std::string MakeStringMoneyFull(int64_t money);

}  // namespace plazio
