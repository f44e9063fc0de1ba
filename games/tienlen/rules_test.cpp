#include "games/tienlen/rules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numeric>
#include <random>

#include "games/tienlen/rules_payment.h"
#include "table/cards_from_text.h"

namespace plazio {
namespace {

TEST(TienlenRules, APlayHasToBeatTheTable) {
  const struct {
    const char *selected, *table;
    bool canPlay;
  } cases[] = {
      // leading
      {"", "", false},
      {"7s", "", true},
      {"7s 7d 7c 7h", "", true},
      {"Qs Kd Ac", "", true},
      {"Ks Ad 2c", "", false},
      {"As 2d 3c", "", false},
      {"3s 4d", "", false},
      {"3s 3d 4c 4h", "", false},
      {"3s 3d 4c 4h 5s 5h", "", true},
      {"3s 3d 3c 4s 4d 4c", "", false},
      {"3s 3d 3c 4s 4d 4c 5s 5d 5c", "", true},
      // the same kind, higher: first by rank, then by the suit of the highest card
      {"3h", "3s", true},
      {"3s", "3h", false},
      {"2h", "2s", true},
      {"2s", "Ah", true},
      {"5s 5h", "4s 4c", true},
      {"5s 5h", "5d 5c", true},
      {"5d 5c", "5s 5h", false},
      {"5s 5h", "4s", false},
      {"5s 5h 5d", "4s 4c", false},
      {"6h 4s 5s", "4d 5d 6d", true},
      {"6s 4h 5h", "4d 5d 6d", false},
      {"4s 5s 6s 7s", "3d 4d 5d", false},
      {"4s 4h 5s 5h 6s 6h 7s 7h 8s 8h", "3s 3h 4d 4c 5d 5c 6d 6c 7d 7c", true},
      // bombs
      {"5s 5h 6s 6h 7s 7h", "2h", true},
      {"5s 5h 6s 6h 7s 7h", "2s 2h", false},
      {"5s 5h 6s 6h 7s 7h", "Ah", false},
      {"5s 5h 6s 6h 7s 7h 8s 8h", "2s 2h", true},
      {"5s 5h 6s 6h 7s 7h 8s 8h", "9s 9h 10s 10h Js Jh", true},
      {"5s 5h 6s 6h 7s 7h 8s 8h", "9s 9c 9d 9h", true},
      {"7s 7c 7d 7h", "2h", true},
      {"7s 7c 7d 7h", "2s 2h", true},
      {"7s 7c 7d 7h", "2s 2d 2h", false},
      {"7s 7c 7d 7h", "9s 9h 10s 10h Js Jh", true},
      {"7s 7c 7d 7h", "3s 3h 4s 4h 5s 5h 6s 6h", false},
      {"7s 7c 7d 7h", "8s 8c 8d 8h", false},
      {"7s 7c 7d 7h", "5s 5h", false},
  };
  for (const auto& [selected, table, canPlay] : cases) {
    EXPECT_EQ(CheckCard(Cards(table), Cards(selected)), canPlay) << selected << " on " << (*table ? table : "nothing");
  }
}

TEST(TienlenRules, SetsOfCardsAreRecognised) {
  using enum TienlenJocboCategory;
  EXPECT_EQ(GetTienlenJocbo(Cards("")), None);
  EXPECT_EQ(GetTienlenJocbo(Cards("3s 3d 3h")), Pair);  // a Pair can have up to four cards
  EXPECT_EQ(GetTienlenJocbo(Cards("3s 3d 4c 4h")), UnplayablePairs);
  EXPECT_EQ(GetTienlenJocbo(Cards("Ks Kd As Ad 2c 2h")), UnplayablePairs);
  EXPECT_EQ(GetTienlenJocbo(Cards("5c 3s 4d")), Straight);
  EXPECT_EQ(GetTienlenJocbo(Cards("3s 4d 5c 7h")), None);
  EXPECT_EQ(GetTienlenJocbo(Cards("3s 3d 4c")), None);

  const auto fivePairs = Cards("3s 3d 4s 4d 5s 5d 6s 6d 7s 7d");
  const TienlenJocboCategory category = GetTienlenJocbo(fivePairs);
  EXPECT_EQ(GetTienlenJocbo(category, fivePairs), TienlenSpecialjocbo::None) << "five consecutive pairs are a bomb";
}

TEST(TienlenRules, SpecialPlaysHaveAnEffect) {
  using enum TienlenJocbo;
  const std::pair<const char*, TienlenJocbo> cases[] = {
      {"2s", Card2},
      {"As", None},
      {"2s 2h", None},
      {"3s 4s 5s", Straight34},
      {"3s 3d 3h", Triple},
      {"3s 3d 3h 3c", FourCard},
      {"3s 4s 5s 6s 7d", OverFiveCard},
      {"3s 3d 4s 4d 5s 5d", OverFiveCard},
  };
  for (const auto& [cards, effect] : cases) EXPECT_EQ(GetTienlenEffectType(Cards(cards)), effect) << cards;
}

TEST(TienlenRules, FourConsecutivePairsAllowAReturnToTheRound) {
  EXPECT_TRUE(GetStraight4Pair(Cards("Qs 9s 3d 9h 10s 10h Js Jh Qd Qh")));
  EXPECT_TRUE(GetStraight4Pair(Cards("Js Jh Qs Qh Ks Kh As Ah")));
  EXPECT_FALSE(GetStraight4Pair(Cards("Qs Qh Ks Kh As Ah 2s 2h")));
  EXPECT_FALSE(GetStraight4Pair(Cards("9s 9h 10s 10h Jh Qs Qh Ks Kh")));
}

TEST(TienlenRules, UnplayedCardsCostPointsByRank) {
  EXPECT_EQ(PointsOfUnplayedCards(Cards("As 2h 3c Kd")), 14 + 15 + 3 + 13);
  EXPECT_EQ(PointsOfUnplayedCards({}), 0);
}

TEST(TienlenRules, ABombMakesTheBeatenPlayerPayForTwosAndBombs) {
  const struct {
    const char *table, *play;
    int stakesForBeatenCards;  // 0 if the play isn't a bomb
  } cases[] = {{"2s", "3s 3h 4s 4h 5s 5h", 1},
               {"2h", "7s 7c 7d 7h", 2},
               {"2c 2d", "7s 7c 7d 7h", 3},
               {"3s 3h 4s 4h 5s 5h", "7s 7c 7d 7h", 3},
               {"6s 6c 6d 6h", "7s 7c 7d 7h", 4},
               {"3s 3h 4s 4h 5s 5h 6s 6h", "4c 4d 5c 5d 6c 6d 7c 7d", 6},
               {"2s", "2h", 0},
               {"9s 9h", "10s 10h", 0}};
  for (auto& [table, play, stakesForBeatenCards] : cases) {
    EXPECT_EQ(IsPaidBomb(Cards(table), Cards(play)) ? PenaltyInStakes(Cards(table)) : 0, stakesForBeatenCards) << table;
  }
}

TEST(TienlenRules, UnplayedBombsAndTwosCostAPenalty) {
  using PenaltyPerSet = std::vector<int>;  // in stakes
  const auto penalties = [](const char* hand) {
    PenaltyPerSet list;
    for (auto& set : FindPenaltySets(Cards(hand))) list.push_back(PenaltyInStakes(set));
    return list;
  };
  EXPECT_EQ(penalties("3s 4s 9h 9s"), PenaltyPerSet());
  EXPECT_EQ(penalties("3s 2s 2h 7s 7c 7d 7h"), (PenaltyPerSet{4, 3}));
  EXPECT_EQ(penalties("3s 3h 4s 4h 5s 5h 6s 6h 2d"), (PenaltyPerSet{6, 2}));
  EXPECT_EQ(penalties("3s 3h 4s 4h 5s 5h 5c 5d"), PenaltyPerSet{4}) << "a card counts in two sets";
  EXPECT_EQ(penalties("3s 3h 4s 4h 5s 5h 5c 5d 6s 6h 6c 6d"), (PenaltyPerSet{4, 4}))
      << "a card does not count in the most expensive set";
  EXPECT_EQ(penalties("3s 3h 4s 4h 5s 5h 6s 6h 6c 6d"), (PenaltyPerSet{4, 3}));
}

TEST(TienlenRules, SomeHandsWinOutright) {
  const struct {
    const char* hand;
    int code;          // 0 if the cards have to be played
    size_t cardCount;  // of the combination that wins
  } cases[] = {
      {"3s 4s 5s 6s 7s 8s 9s 10s Js Qs Ks As 2s", OutrightWinCode::dragonStraight, 13},
      {"3s 3h 3c 6s 6h 8s 8h 9s Js 2h 2s 2c 2d", OutrightWinCode::fourTwos, 4},
      {"3s 4s 5s 6s 7s 8s 9s 10s Js Qs Ks As Ah", OutrightWinCode::twelveCardStraight, 12},
      {"3s 3h 3c 3d 6h 6s 8h 8s 9h 9s Kh Ks Qd", OutrightWinCode::sixPairs, 12},
      {"3s 3h 4s 4h 5s 5h 6s 6h 7s 7h 9s Ks 2s", OutrightWinCode::fiveConsecutivePairs, 10},
      {"3s 3h 4s 4h 5s 5h 6s 6h 8s 8h 9s Ks 2s", 0, 0},
  };
  for (auto& [hand, code, cardCount] : cases) {
    const auto win = BestOutrightWin(Cards(hand));
    EXPECT_EQ(win ? win->code : 0, code) << hand;
    EXPECT_EQ(win ? win->cards.size() : 0, cardCount) << hand;
  }
}

TEST(TienlenRules, WhatLosersPayDependsOnTheRoomType) {
  using enum TienlenRoomType;
  constexpr int penalty = 3;  // of each player, in stakes; a factor in a Duel room
  constexpr int missionMultiple = 2;
  const struct {
    TienlenRoomType room;
    std::vector<const char*> cardsLeft;                // of each player, from the first place to the last
    std::vector<int64_t> stakesOwed, owedWithMission;  // by the same players, in stakes
    int outrightWinCode = 0;                           // of the winner's hand
  } cases[] = {{Ranking, {"", "", "", "2c Ah"}, {0, 0, 1, 2 + penalty}, {0, 0, 1, 10}},  // the third pays the second
               {Ranking, {"", "", "5d 9c Qh"}, {0, 0, 1 + penalty}, {0, 0, 8}},
               {Winner, {"", "3c", "5d 9c Qh", "2c Ah"}, {0, 1 + penalty, 1 + penalty, 1 + penalty}, {0, 8, 8, 8}},
               {Point, {"", "3c", "5d 9c Qh", "2c Ah"}, {0, 3, 5 + 9 + 12, 15 + 14}, {0, 6, 52, 58}},
               {Point, {"", "3c", "5d 9c Qh", "2c Ah"}, {0, 13, 13, 13}, {0, 26, 26, 26}, OutrightWinCode::sixPairs},
               {Duel, {"", "5d 9c"}, {0, 2 * penalty}, {0, 12}},
               {Duel, {"", "5d 9c Qh"}, {0, 26}, {0, 52}, OutrightWinCode::dragonStraight}};
  for (auto& each : cases) {
    const int playerCount = static_cast<int>(each.cardsLeft.size());
    std::vector<Tienlen::GameResultInfo> places(each.cardsLeft.size());
    for (int i = 0; i < playerCount; ++i) {
      places[i].set_rank(i + 1);
      for (const CardData& card : Cards(each.cardsLeft[i])) places[i].add_hand_cards(card.GetServerData());
      places[i].add_penalty_list()->set_penalty_score(penalty);
    }
    Tienlen::GameResultInfo& winner = places[0];
    winner.mutable_handstrength()->set_handstrength(each.outrightWinCode);
    const auto owedByAll = [&] {
      std::vector<int64_t> owed;
      for (auto& loser : places) owed.push_back(StakesOwed(winner, loser, playerCount, each.room, missionMultiple));
      return owed;
    };
    EXPECT_EQ(owedByAll(), each.stakesOwed);
    winner.set_is_mission_success(true);
    EXPECT_EQ(owedByAll(), each.owedWithMission);
  }
}

TEST(TienlenRules, AMissionIsCompletedByItsKindOfPlay) {
  using enum MissionType;
  EXPECT_TRUE(CompletesMission(PlayTriple, Cards("7s 7c 7d")));
  EXPECT_FALSE(CompletesMission(PlayPair, Cards("7s 7c 7d")));
  EXPECT_TRUE(CompletesMission(PlayStraight4, Cards("7s 8c 9d 10h")));
  EXPECT_FALSE(CompletesMission(PlayStraight5, Cards("7s 8c 9d 10h")));
  EXPECT_TRUE(CompletesMission(PlayFourConsecutivePairs, Cards("3s 3h 4s 4h 5s 5h 6s 6h")));
  EXPECT_FALSE(CompletesMission(Win, Cards("3s"))) << "a single play completed the mission to win";
}

TEST(TienlenRules, EachMissionHasItsNumber) {
  for (const int code : {0, 1, 30, 70, 60, 90, 91, 92, 93, 94}) EXPECT_EQ(ParseToInt(ParseMissionType(code)), code);
  EXPECT_EQ(ParseMissionType(70), MissionType::PlayTriple);
  EXPECT_EQ(ParseMissionType(60), MissionType::PlayFourConsecutivePairs);
  EXPECT_EQ(ParseToInt(MissionType::None), -1);
}

TEST(TienlenRules, ServerCodesAreRead) {
  EXPECT_EQ(ParseTienlenJocbo(OutrightWinCode::fourTwos), TienlenJocbo::FourCard2);
  EXPECT_EQ(ParseTienlenRank(4), TienlenRank::Rank4);
  EXPECT_EQ(ParseBombState(2), BombState::Fire);
}

TEST(TienlenRules, UnknownServerCodesBecomeNone) {
  EXPECT_EQ(ParseMissionType(2), MissionType::None);
  EXPECT_EQ(ParseTienlenJocbo(3), TienlenJocbo::None);
  EXPECT_EQ(ParseTienlenRank(5), TienlenRank::None);
  EXPECT_EQ(ParseBombState(3), BombState::None);
}

// Compares all plays that can be made from eleven random cards. Also checks that the order of the selected cards does
// not matter.
TEST(TienlenRules, TwoPlaysNeverBeatEachOther) {
  constexpr int cardCount = 11;
  std::mt19937 random(/*seed=*/4);
  std::vector<int32_t> deck(52);  // card numbers of the protocol
  std::iota(deck.begin(), deck.end(), 0);
  int beatenPlays = 0;
  for (int deal = 0; deal < 100; ++deal) {
    std::ranges::shuffle(deck, random);
    std::vector<std::vector<CardData>> plays;
    for (int chosenBits = 0; chosenBits < 1 << cardCount; ++chosenBits) {  // bit i: the play contains deck[i]
      std::vector<CardData> cards;
      for (int i = 0; i < cardCount; ++i) {
        if (chosenBits >> i & 1) cards.emplace_back(deck[i]);
      }
      if (CheckCard(/*tableCards=*/{}, cards)) plays.push_back(cards);
    }
    for (const auto& table : plays) {
      auto ascending = table;
      std::ranges::stable_sort(ascending, SortTienlenCard);
      for (auto selected : plays) {
        if (!CheckCard(ascending, selected)) continue;
        ++beatenPlays;
        std::ranges::shuffle(selected, random);
        EXPECT_TRUE(CheckCard(ascending, selected));
        std::ranges::stable_sort(selected, SortTienlenCard);
        EXPECT_FALSE(CheckCard(selected, table));
      }
    }
  }
  EXPECT_GT(beatenPlays, 1000) << "too few plays were compared";
}

}  // namespace
}  // namespace plazio
