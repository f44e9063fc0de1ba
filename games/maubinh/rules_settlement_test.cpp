#include "games/maubinh/rules_settlement.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "protocol/card_text.h"

namespace plazio {
namespace {

constexpr int64_t stake = 10;  // gold

// Returns how many stakes were won with the bottom, middle and top hand and with aces, then the total. Only the total
// includes what was won with naturals. "won all" means that each of the three hands has won gold in total, against all
// opponents together. "lost all" means that each has lost gold.
std::string ResultToText(const Common::MBPlayerResult& result) {
  std::string text;
  for (int64_t amount :
       {result.bottomhand(), result.middlehand(), result.tophand(), result.acehand(), result.changeamount()}) {
    text += (text.empty() ? "" : " ") + std::to_string(amount / stake);
  }
  if (result.domination() == Common::WIN) text += " won all";
  if (result.domination() == Common::LOSE) text += " lost all";
  return text;
}

MBCardArrangement ReadArrangement(const char* bottomToTop) { return MBCardArrangement(ReadCards(bottomToTop)); }

TEST(MauBinhSettlement, EachPlayerSettlesWithEachOther) {
  // bottom, middle and top hand
  constexpr const char* strong = "9s 9h 9d 4c 4h  8s 8h 8d 2c 2h  As Ah Kc";
  constexpr const char* weak = "7s 7h 7d 3c 5h  6s 6h 5d 5c 3h  Qs Qh Jc";
  constexpr const char* mixed = "Ks Kh Kd 10c Jh  10s 10h 6d 7c 3s  5s 4d 2d";
  constexpr const char* foul = "6c Js 10d 9c 2s  Ad Ac Qd Qc 3d  Kc Kd Ks";
  constexpr const char* sixPairs = "2s 2h 5s 5h 7s  7h 9s 9h Js Jh  Ks Kh Ad";
  constexpr const char* dragon = "2s 4h 6c 8d 10s  3h 5c 7d 9s Jh  Ac Qd Ks";
  const struct {
    std::vector<const char*> players;
    int roomType;  // 1: with the bonus for strong hands; 2: also with the bonus for aces
    std::vector<const char*> results;
  } cases[] = {
      {{strong, weak}, 0, {"2 2 2 0 6 won all", "-2 -2 -2 0 -6 lost all"}},
      {{strong, weak}, 1, {"2 4 2 0 8 won all", "-2 -4 -2 0 -8 lost all"}},  // a full house in the middle
      {{strong, weak}, 2, {"2 4 2 2 10 won all", "-2 -4 -2 -2 -10 lost all"}},
      {{mixed, weak}, 0, {"1 -1 -1 0 -1", "-1 1 1 0 1"}},
      {{strong, weak, mixed}, 0, {"4 4 4 0 12 won all", "-3 -1 -1 0 -5 lost all", "-1 -3 -3 0 -7 lost all"}},
      {{foul, weak}, 2, {"-2 -2 -2 2 -4 lost all", "2 2 2 -2 4 won all"}},
      {{foul, foul}, 1, {"0 0 0 0 0", "0 0 0 0 0"}},
      {{strong, strong}, 1, {"0 0 0 0 0", "0 0 0 0 0"}},
      {{sixPairs, weak, foul}, 0, {"0 0 0 0 12", "2 2 2 0 0 won all", "-2 -2 -2 0 -12 lost all"}},
      {{dragon, sixPairs}, 0, {"0 0 0 0 12", "0 0 0 0 -12"}},
      {{sixPairs, sixPairs}, 0, {"0 0 0 0 0", "0 0 0 0 0"}},
  };
  for (const auto& [cards, roomType, expected] : cases) {
    std::vector<MBCardArrangement> players;
    for (const char* hands : cards) players.push_back(ReadArrangement(hands));
    const auto results = Settle(players, RulesOf(roomType, stake));
    for (size_t i = 0; i < players.size(); ++i)
      EXPECT_EQ(ResultToText(results[i]), expected[i]) << cards[0] << " / " << i;
  }
  const auto rankedResults = Settle({ReadArrangement(strong), ReadArrangement(dragon)}, RulesOf(0, stake));
  EXPECT_EQ(rankedResults[0].cardarrangement().middlehand().handranking(), Common::FULL_HOUSE);
  EXPECT_EQ(rankedResults[1].naturalranking(), Common::DRAGON_STRAIGHT);
}

// The losses equal the winnings for any cards and arrangements.
TEST(MauBinhSettlement, LossesAndWinningsAddUpToZero) {
  std::mt19937 random(7);
  CardList deck;
  for (int card = 0; card < 52; ++card) deck.push_back(CardFromProtocolOrder(card));
  for (int game = 0; game < 500; ++game) {
    std::ranges::shuffle(deck, random);
    std::vector<MBCardArrangement> players;
    for (int i = 0; i < 2 + game % 3; ++i) {
      CardList dealt(deck.begin() + i * 13, deck.begin() + i * 13 + 13);
      const bool isUnarranged = random() % 3 == 0;
      players.push_back(isUnarranged ? MBCardArrangement(dealt) : ArrangeAsBot(dealt));
      EXPECT_TRUE(isUnarranged || IsLegalOrNatural(players.back())) << CardsToText(dealt);
    }
    int64_t sum = 0;
    for (const auto& result : Settle(players, RulesOf(game % 3, 100))) sum += result.changeamount();
    EXPECT_EQ(sum, 0) << "game " << game;
  }
}

}  // namespace
}  // namespace plazio
