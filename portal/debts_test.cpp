#include "portal/debts.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

namespace plazio {
namespace {

TEST(DebtsTest, EachPlayerPaysAsMuchAsTheyCan) {
  // A debt is written as {fromSeat, toSeat, amount}.
  const struct {
    const char* name;
    std::vector<int64_t> before;
    std::vector<Debt> debts;
    std::vector<int64_t> after;
  } cases[] = {
      {"enough gold for all debts", {900, 0, 50}, {{0, 1, 300}, {0, 2, 200}}, {400, 300, 250}},
      {"two equal winners", {3500, 0, 0}, {{0, 1, 3000}, {0, 2, 3000}}, {0, 1750, 1750}},
      {"each winner gets a share in proportion", {700, 0, 0}, {{0, 1, 600}, {0, 2, 6000}}, {0, 64, 636}},
      {"a player also pays with what they win", {1000, 500, 0}, {{0, 1, 800}, {1, 2, 2000}}, {200, 0, 1300}},
      {"the order of seats makes no difference", {500, 1000, 0}, {{0, 2, 2000}, {1, 0, 800}}, {0, 200, 1300}},
      {"unpaid winnings pay no debts", {500, 9000, 100}, {{0, 1, 3000}, {0, 2, 1000}, {2, 1, 300}}, {0, 9600, 0}},
      {"debts in a circle, and nobody has gold", {0, 0, 0}, {{0, 1, 5}, {1, 2, 5}, {2, 0, 5}}, {0, 0, 0}},
      {"a single coin", {1, 0, 0}, {{0, 1, 600}, {0, 2, 600}}, {0, 1, 0}},
      {"too many digits for a double", {1LL << 54, 0}, {{0, 1, (1LL << 53) + 3}}, {(1LL << 53) - 3, (1LL << 53) + 3}},
  };
  for (const auto& testCase : cases) {
    std::vector<int64_t> balances = testCase.before;
    PayDebts(balances, testCase.debts);
    EXPECT_EQ(balances, testCase.after) << testCase.name;
  }
}

TEST(DebtsTest, APlayerWithUnpaidDebtsEndsWithZeroGold) {
  std::mt19937 random(7);
  const auto randomUpTo = [&](int64_t max) { return std::uniform_int_distribution<int64_t>(0, max)(random); };
  for (int hand = 0; hand < 2000; ++hand) {
    const int64_t stake = randomUpTo(3) ? 500 : 50'000'000'000;  // very high in a quarter of the hands
    std::vector<int64_t> balances(4);
    for (int64_t& balance : balances) balance = stake + randomUpTo(30 * stake);
    const auto before = balances;
    std::vector<Debt> debts;
    std::vector<int64_t> owedBy(4), owedTo(4);  // by seat
    for (int a = 0; a < 4; ++a) {
      for (int b = 0; b < a; ++b) {
        debts.push_back(randomUpTo(1) ? Debt{a, b, randomUpTo(20) * stake} : Debt{b, a, randomUpTo(20) * stake});
        owedBy[debts.back().fromSeat] += debts.back().amount;
        owedTo[debts.back().toSeat] += debts.back().amount;
      }
    }
    PayDebts(balances, debts);
    EXPECT_EQ(std::reduce(balances.begin(), balances.end()), std::reduce(before.begin(), before.end()));
    for (int seat = 0; seat < 4; ++seat) {
      EXPECT_GE(balances[seat], 0);
      const int64_t maxBalanceAfterPayingDebts = before[seat] + owedTo[seat] - owedBy[seat];
      if (balances[seat])
        EXPECT_LE(balances[seat], maxBalanceAfterPayingDebts) << "a player kept gold without paying all debts";
    }
  }
}

}  // namespace
}  // namespace plazio
