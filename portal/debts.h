// Settles what players owe each other after a hand.
#pragma once
#include <cstdint>
#include <vector>

namespace plazio {

struct Debt {
  int fromSeat, toSeat;
  int64_t amount;
};

// Moves gold between the balances. Players also pay with what they win in the same hand. A player who can't pay all
// debts pays each creditor in proportion to the debt.
void PayDebts(std::vector<int64_t>& balancesBySeat, std::vector<Debt> debts);

}  // namespace plazio
