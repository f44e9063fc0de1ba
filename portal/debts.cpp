#include "portal/debts.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace plazio {

void PayDebts(std::vector<int64_t>& purses, std::vector<Debt> debts) {
  for (bool hasMoved = true; std::exchange(hasMoved, false);) {  // a player who was paid may now be able to pay more
    for (int from = 0; from < std::ssize(purses); ++from) {
      double owed = 0;
      for (const Debt& debt : debts) owed += debt.fromSeat == from ? static_cast<double>(debt.amount) : 0;
      if (!owed || !purses[from]) continue;
      const double part = std::min(1., static_cast<double>(purses[from]) / owed);
      for (Debt& debt : debts) {
        if (debt.fromSeat != from) continue;
        const auto share = static_cast<int64_t>(std::ceil(part * static_cast<double>(debt.amount)));
        const int64_t paid = std::min({purses[from], debt.amount, share});
        debt.amount -= paid;
        purses[from] -= paid;
        purses[debt.toSeat] += paid;
      }
      hasMoved = true;
    }
  }
}

}  // namespace plazio
