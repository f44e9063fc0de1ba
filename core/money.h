// Amounts of gold as text. The formats round differently.
#pragma once
#include <cstdint>
#include <string>

namespace plazio {

std::string ToCommaString(int64_t number);  // all digits: 1,234,567
// Returns amounts of a million or more in thousands, without rounding: 1,999,999 is "1,999K".
std::string ToMoneyString(int64_t value);
// Rounds amounts of a million or more to thousands (K), of a billion or more to millions (M), and of a trillion or more
// to billions (G). 1,999,999 is "2,000K". While Mau binh is open, 2 billion is "2,000,000K", not "2,000M".
std::string MakeStringMoney(int64_t money);
// For prices. Returns all digits: 79,000. A negative number gets no commas.
std::string MakeStringMoneyFull(int64_t money);

}  // namespace plazio
