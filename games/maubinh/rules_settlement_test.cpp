#include "games/maubinh/rules_settlement.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "core/room_options.h"
#include "games/maubinh/rules_testing.h"

namespace plazio {
namespace {

constexpr int64_t stake = 10;  // gold

// Returns the stakes won with the bottom, middle and top row and with aces, then the total. Only the total includes
// naturals. "won all" means that each row won gold in total, although it may have lost to one of the opponents.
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

MBRoomRules RulesOf(TuvoRoomType roomType) { return plazio::RulesOf(roomType, stake); }

// Cards from the bottom row to the top. `weak` loses every row to `strong`, but only the bottom row to `mixed`.
constexpr const char* strong = "9s 9h 9d 4c 4h  8s 8h 8d 2c 2h  As Ah Kc";
constexpr const char* weak = "7s 7h 7d 3c 5h  6s 6h 5d 5c 3h  Qs Qh Jc";
constexpr const char* mixed = "Ks Kh Kd 10c Jh  10s 10h 6d 7c 3s  5s 4d 2d";
constexpr const char* foul = "6c Js 10d 9c 2s  Ad Ac Qd Qc 3d  Kc Kd Ks";
constexpr const char* sixPairs = "2s 2h 5s 5h 7s  7h 9s 9h Js Jh  Ks Kh Ad";
constexpr const char* dragon = "2s 4h 6c 8d 10s  3h 5c 7d 9s Jh  Ac Qd Ks";

TEST(MauBinhSettlement, EachPlayerSettlesWithEachOther) {
  using enum TuvoRoomType;  // Normal adds the bonus for strong rows, CardPenatly also the one for aces
  const struct {
    std::vector<const char*> players;
    TuvoRoomType roomType;
    std::vector<const char*> results;  // see ResultToText
  } cases[] = {
      // A player who wins all three rows gets two stakes for each.
      {{strong, weak}, Tradition, {"2 2 2 0 6 won all", "-2 -2 -2 0 -6 lost all"}},
      {{strong, weak}, Normal, {"2 4 2 0 8 won all", "-2 -4 -2 0 -8 lost all"}},  // the middle row is a full house
      {{strong, weak}, CardPenatly, {"2 4 2 2 10 won all", "-2 -4 -2 -2 -10 lost all"}},
      {{mixed, weak}, Tradition, {"1 -1 -1 0 -1", "-1 1 1 0 1"}},
      {{strong, weak, mixed}, Tradition, {"4 4 4 0 12 won all", "-3 -1 -1 0 -5 lost all", "-1 -3 -3 0 -7 lost all"}},
      {{foul, weak}, CardPenatly, {"-2 -2 -2 2 -4 lost all", "2 2 2 -2 4 won all"}},  // a foul, but two aces
      {{foul, foul}, Normal, {"0 0 0 0 0", "0 0 0 0 0"}},
      {{strong, strong}, Normal, {"0 0 0 0 0", "0 0 0 0 0"}},
      {{sixPairs, weak, foul}, Tradition, {"0 0 0 0 12", "2 2 2 0 0 won all", "-2 -2 -2 0 -12 lost all"}},
      {{dragon, sixPairs}, Tradition, {"0 0 0 0 12", "0 0 0 0 -12"}},
      {{sixPairs, sixPairs}, Tradition, {"0 0 0 0 0", "0 0 0 0 0"}},
  };
  for (const auto& [cards, roomType, expected] : cases) {
    std::vector<MBCardArrangement> players;
    for (const char* hands : cards) players.push_back(ReadArrangement(hands));
    const auto results = Settle(players, RulesOf(roomType));
    for (size_t i = 0; i < players.size(); ++i)
      EXPECT_EQ(ResultToText(results[i]), expected[i]) << cards[0] << " / " << i;
  }
}

TEST(MauBinhSettlement, AResultNamesTheRankings) {
  const auto results = Settle({ReadArrangement(strong), ReadArrangement(dragon)}, RulesOf(TuvoRoomType::Tradition));
  EXPECT_EQ(results[0].cardarrangement().middlehand().handranking(), Common::FULL_HOUSE);
  EXPECT_EQ(results[1].naturalranking(), Common::DRAGON_STRAIGHT);
}

TEST(MauBinhSettlement, LossesAndWinningsAddUpToZero) {
  std::mt19937 random(7);
  CardList deck = MakeDeck();
  for (int hand = 0; hand < 500; ++hand) {
    const int playerCount = 2 + hand % 3;
    const auto roomType = static_cast<TuvoRoomType>(hand / 3 % 3);  // each type with each number of players
    std::ranges::shuffle(deck, random);
    std::vector<MBCardArrangement> players;
    for (int player = 0; player < playerCount; ++player) {
      const auto firstCard = deck.begin() + player * 13;
      const CardList dealt(firstCard, firstCard + 13);
      const bool isArranged = random() % 3 != 0;  // the others are often fouls
      players.push_back(isArranged ? ArrangeAsBot(dealt) : MBCardArrangement(dealt));
      if (isArranged) EXPECT_TRUE(IsLegal(players.back())) << "the bot arranged a foul: " << CardsToText(dealt);
    }
    int64_t sum = 0;
    for (const auto& result : Settle(players, RulesOf(roomType))) sum += result.changeamount();
    EXPECT_EQ(sum, 0) << "hand " << hand;
  }
}

}  // namespace
}  // namespace plazio
