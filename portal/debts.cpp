#include "portal/debts.h"

#include <algorithm>
#include <cmath>

namespace plazio {

void PayDebts(std::vector<int64_t>& balancesBySeat, std::vector<Debt> debts) {
  bool hasPaid;
  do {
    hasPaid = false;
    for (int seat = 0; seat < std::ssize(balancesBySeat); ++seat) {
      double totalDebt = 0;
      for (const Debt& debt : debts) {
        if (debt.fromSeat == seat) totalDebt += static_cast<double>(debt.amount);
      }
      if (!totalDebt || !balancesBySeat[seat]) continue;
      const double payableFraction = std::min(1., static_cast<double>(balancesBySeat[seat]) / totalDebt);
      for (Debt& debt : debts) {
        if (debt.fromSeat != seat) continue;
        // Rounded up. Otherwise the last coins would never be paid, and the loop would not end.
        const auto share = static_cast<int64_t>(std::ceil(payableFraction * static_cast<double>(debt.amount)));
        const int64_t payment = std::min({balancesBySeat[seat], debt.amount, share});
        debt.amount -= payment;
        balancesBySeat[seat] -= payment;
        balancesBySeat[debt.toSeat] += payment;
      }
      hasPaid = true;
    }
  } while (hasPaid);  // a player who received gold may be able to pay more
}

}  // namespace plazio
