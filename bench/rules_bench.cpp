// Measures the game rules. Bots use them, and the client runs them whenever the local player touches a card. The
// targets are 1 µs for a Tien len check, 1 ms for splitting ten rummy cards into melds, and 1 ms for arranging thirteen
// cards.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <random>

#include "games/maubinh/rules_naturals.h"
#include "games/rummy/rules.h"
#include "games/tienlen/rules.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

// Checks whether the selected cards can be played on the table's cards. Both are runs of four pairs.
void TienLenCheck(benchmark::State& state) {
  const auto table = Cards("3s 3h 4d 4c 5d 5c 6d 6c");
  const auto selected = Cards("7c 4s 4h 5s 6s 5h 6h 7s");
  for (auto _ : state) benchmark::DoNotOptimize(CheckCard(table, selected));
}
BENCHMARK(TienLenCheck);

// Returns the cards of a thousand players, because a single player's could be unusually fast to check.
std::vector<CardList> RandomHands(size_t cardsPerHand) {
  CardList deck;
  for (int card = 0; card < 52; ++card) deck.push_back(CardFromSuitEnumOrder(card));
  std::mt19937 random(/*seed=*/52);
  std::vector<CardList> hands;
  for (int i = 0; i < 1000; ++i) {
    std::ranges::shuffle(deck, random);
    hands.emplace_back(deck.begin(), deck.begin() + cardsPerHand);
  }
  return hands;
}

void RummyMelds(benchmark::State& state) {
  std::vector<RummyCards> hands;
  for (const CardList& hand : RandomHands(/*cardsPerHand=*/10)) {
    RummyCards& cards = hands.emplace_back();
    for (const Card& card : hand) cards.emplace_back(card);
  }
  size_t i = 0;
  for (auto _ : state) {
    RummyCards cards = hands[i++ % hands.size()];
    benchmark::DoNotOptimize(GetAllMeldsOf(cards, /*blockedMelds=*/{}));
  }
}
BENCHMARK(RummyMelds);

void MauBinhAutoArrange(benchmark::State& state) {
  const auto hands = RandomHands(/*cardsPerHand=*/13);
  size_t i = 0;
  for (auto _ : state) benchmark::DoNotOptimize(AuToArrangeCards(hands[i++ % hands.size()]));
}
BENCHMARK(MauBinhAutoArrange);

// Looks for a natural: thirteen cards that win without comparing the three rows.
void MauBinhNatural(benchmark::State& state) {
  const auto hands = RandomHands(/*cardsPerHand=*/13);
  size_t i = 0;
  for (auto _ : state) {
    CardList cards = hands[i++ % hands.size()];
    benchmark::DoNotOptimize(GetNaturalRanking(cards));
  }
}
BENCHMARK(MauBinhNatural);

}  // namespace
}  // namespace plazio
