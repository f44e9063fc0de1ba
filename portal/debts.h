// Settles what players owe each other after a hand.
#pragma once
#include <cstdint>
#include <vector>

namespace plazio {

struct Debt {
  int fromSeat, toSeat;
  int64_t amount;
};

// Moves gold between the players' balances. A player who can't pay all debts pays each creditor in proportion to the
// debt. For that, the player also uses what others pay them in the same hand.
void PayDebtsProportionally(std::vector<int64_t>& balancesBySeat, std::vector<Debt> debts);

}  // namespace plazio
