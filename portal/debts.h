// Settles what players owe each other after a hand.
#pragma once
#include <cstdint>
#include <vector>

namespace plazio {

struct Debt {
  int fromSeat, toSeat;
  int64_t amount;
};

// Moves gold between `purses`, the players' balances by seat. A player who can't pay everything pays each creditor in
// proportion to the debt, also with gold that others pay them in the same hand.
void PayDebts(std::vector<int64_t>& purses, std::vector<Debt> debts);

}  // namespace plazio
