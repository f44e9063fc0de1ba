#include "portal/debts.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace plazio {
namespace {

TEST(Debts, ArePaidInPartWhenGoldRunsOut) {
  const struct {
    const char* what;
    std::vector<int64_t> had;
    std::vector<Debt> debts;
    std::vector<int64_t> have;
  } cases[] = {
      {"enough gold for all debts", {900, 0, 50}, {{0, 1, 300}, {0, 2, 200}}, {400, 300, 250}},
      {"two equal winners", {3500, 0, 0}, {{0, 1, 3000}, {0, 2, 3000}}, {0, 1750, 1750}},
      {"each winner gets a share in proportion", {700, 0, 0}, {{0, 1, 600}, {0, 2, 6000}}, {0, 64, 636}},
      {"a player also pays with what they win", {1000, 500, 0}, {{0, 1, 800}, {1, 2, 2000}}, {200, 0, 1300}},
      {"the order of seats makes no difference", {500, 1000, 0}, {{0, 2, 2000}, {1, 0, 800}}, {0, 200, 1300}},
      {"winnings without debts are kept", {500, 9000, 100}, {{0, 1, 3000}, {0, 2, 1000}, {2, 1, 300}}, {0, 9600, 0}},
      {"debts in a circle, and nobody has gold", {0, 0, 0}, {{0, 1, 5}, {1, 2, 5}, {2, 0, 5}}, {0, 0, 0}},
      {"a single coin", {1, 0, 0}, {{0, 1, 600}, {0, 2, 600}}, {0, 1, 0}},
      {"too many digits for a double", {1LL << 55, 0}, {{0, 1, (1LL << 53) + 3}}, {(3LL << 53) - 3, (1LL << 53) + 3}},
  };
  for (const auto& one : cases) {
    std::vector<int64_t> purses = one.had;
    PayDebts(purses, one.debts);
    EXPECT_EQ(purses, one.have) << one.what;
  }
}

TEST(Debts, LeaveNoNegativeBalanceAndNoUnpaidDebtorWithGold) {
  std::mt19937 chance(7);
  const auto any = [&](int64_t most) { return std::uniform_int_distribution<int64_t>(0, most)(chance); };
  for (int hand = 0; hand < 2000; ++hand) {
    const int64_t stake = any(3) ? 500 : 50'000'000'000;
    std::vector<int64_t> purses(4);
    for (int64_t& purse : purses) purse = stake + any(30 * stake);
    const auto had = purses;
    std::vector<Debt> debts;
    std::vector<int64_t> owed(4), due(4);
    for (int a = 0; a < 4; ++a) {
      for (int b = 0; b < a; ++b) {
        debts.push_back(any(1) ? Debt{a, b, any(20) * stake} : Debt{b, a, any(20) * stake});
        owed[debts.back().fromSeat] += debts.back().amount;
        due[debts.back().toSeat] += debts.back().amount;
      }
    }
    PayDebts(purses, debts);
    EXPECT_EQ(std::reduce(purses.begin(), purses.end()), std::reduce(had.begin(), had.end()));
    for (int seat = 0; seat < 4; ++seat) {
      EXPECT_GE(purses[seat], 0);
      EXPECT_LE(purses[seat], had[seat] + due[seat]);
      if (purses[seat]) {
        EXPECT_LE(purses[seat], had[seat] + due[seat] - owed[seat])
            << "a player keeps gold only after paying all debts";
      }
    }
  }
}

}  // namespace
}  // namespace plazio
