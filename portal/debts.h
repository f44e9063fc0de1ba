// What a hand has left its players owing each other, paid out of what they have.
#pragma once
#include <cstdint>
#include <vector>

namespace plazio {

struct Debt {
  int fromSeat, toSeat;  // seats
  int64_t amount;
};

// Nobody pays more than he has. Who has too little shares it among those he owes, each by his part; what others pay him
// he has, too.
void PayDebts(std::vector<int64_t>& purses, std::vector<Debt> debts);

}  // namespace plazio
