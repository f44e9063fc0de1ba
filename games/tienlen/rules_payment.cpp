#include "games/tienlen/rules_payment.h"

#include <algorithm>
#include <numeric>

#include "protocol/numbers.h"

namespace plazio {

namespace {

using Cards = std::vector<CardData>;
constexpr int powerOfThree = 2, powerOfAce = 13, powerOfTwo = 15;  // by TienlenCardNumPower

Cards CardsWithPower(const Cards& hand, int power) {
  Cards cards;
  std::ranges::copy_if(hand, std::back_inserter(cards),
                       [&](auto& card) { return TienlenCardNumPower(card.number) == power; });
  return cards;
}

// Returns the highest run of `rankCount` ranks with `cardsPerRank` cards each, or an empty list.
Cards FindHighestRun(const Cards& hand, size_t cardsPerRank, int rankCount) {
  for (int top = powerOfAce; top - rankCount + 1 >= powerOfThree; --top) {
    Cards run;
    for (int power = top - rankCount + 1; power <= top; ++power) {
      const Cards equal = CardsWithPower(hand, power);
      if (equal.size() >= cardsPerRank)
        run.insert(run.end(), equal.begin(), equal.begin() + static_cast<long>(cardsPerRank));
    }
    if (run.size() == cardsPerRank * static_cast<size_t>(rankCount)) return run;
  }
  return {};
}

void RemoveCards(Cards& hand, const Cards& cards) {
  std::erase_if(hand, [&](auto& card) { return std::ranges::count(cards, card) > 0; });
}

TienlenSpecialjocbo BombKindOf(std::span<const CardData> cards) {
  const TienlenJocboCategory category = GetTienlenJocbo(cards);
  return GetTienlenJocbo(category, cards);
}

}  // namespace

int PenaltyInStakes(std::span<const CardData> set) {
  switch (BombKindOf(set)) {
    case TienlenSpecialjocbo::ThreeConsecutivePairs: return 3;
    case TienlenSpecialjocbo::FourCard: return 4;
    case TienlenSpecialjocbo::FourConsecutivePairs: return 6;
    default: break;
  }
  if (!std::ranges::all_of(set, IsTwo)) return 0;
  int penalty = 0;
  for (const CardData& two : set) penalty += two.IsBlack() ? 1 : 2;
  return penalty;
}

bool IsPaidBomb(std::span<const CardData> tableCards, std::span<const CardData> play) {
  const bool isBomb = BombKindOf(play) != TienlenSpecialjocbo::None;
  return isBomb && PenaltyInStakes(tableCards) > 0;
}

std::vector<Cards> FindPenaltySets(Cards hand) {
  struct BombShape {
    size_t cardsPerRank;
    int rankCount;
  };
  const auto divideIntoSets = [](Cards remaining, std::initializer_list<BombShape> bombs) {
    std::vector<Cards> sets;
    for (const auto& [cardsPerRank, rankCount] : bombs) {
      while (true) {
        Cards set = FindHighestRun(remaining, cardsPerRank, rankCount);
        if (set.empty()) break;
        RemoveCards(remaining, set);
        sets.push_back(std::move(set));
      }
    }
    if (Cards twos = CardsWithPower(remaining, powerOfTwo); !twos.empty()) sets.push_back(std::move(twos));
    return sets;
  };
  const auto totalPenalty = [](const std::vector<Cards>& sets) {
    return std::accumulate(sets.begin(), sets.end(), 0, [](int sum, auto& set) { return sum + PenaltyInStakes(set); });
  };
  // Four cards of a rank that also belong to a run of pairs count as whichever set costs more. Otherwise a player
  // could owe more after playing a card.
  constexpr BombShape fourPairs{.cardsPerRank = 2, .rankCount = 4};
  constexpr BombShape fourOfAKind{.cardsPerRank = 4, .rankCount = 1};
  constexpr BombShape threePairs{.cardsPerRank = 2, .rankCount = 3};
  std::vector<Cards> pairsFirst = divideIntoSets(hand, {fourPairs, fourOfAKind, threePairs});
  std::vector<Cards> fourOfAKindFirst = divideIntoSets(hand, {fourOfAKind, fourPairs, threePairs});
  if (totalPenalty(fourOfAKindFirst) > totalPenalty(pairsFirst)) return fourOfAKindFirst;
  return pairsFirst;
}

std::optional<OutrightWin> BestOutrightWin(Cards hand) {
  if (hand.size() != fullHandSize) return {};
  std::ranges::stable_sort(hand, SortTienlenCard);
  Cards pairs;
  for (int power = powerOfThree; power <= powerOfTwo; ++power) {
    const Cards equal = CardsWithPower(hand, power);
    const auto pairCount = static_cast<long>(equal.size() / 2);
    pairs.insert(pairs.end(), equal.begin(), equal.begin() + 2 * pairCount);
  }
  const Cards twos = CardsWithPower(hand, powerOfTwo);
  const Cards threeToAce = FindHighestRun(hand, /*cardsPerRank=*/1, /*rankCount=*/12);
  if (!threeToAce.empty() && !twos.empty()) return OutrightWin{OutrightWinCode::dragonStraight, hand};
  if (twos.size() == 4) return OutrightWin{OutrightWinCode::fourTwos, twos};
  if (!threeToAce.empty()) return OutrightWin{OutrightWinCode::twelveCardStraight, threeToAce};
  if (pairs.size() == 12) return OutrightWin{OutrightWinCode::sixPairs, pairs};
  const Cards fivePairs = FindHighestRun(hand, /*cardsPerRank=*/2, /*rankCount=*/5);
  if (!fivePairs.empty()) return OutrightWin{OutrightWinCode::fiveConsecutivePairs, fivePairs};
  return {};
}

bool CompletesMission(MissionType mission, std::span<const CardData> play) {
  using enum MissionType;
  const TienlenJocboCategory category = GetTienlenJocbo(play);
  const size_t size = play.size();
  switch (mission) {
    case PlayOneCard: return category == TienlenJocboCategory::OneCard;
    case PlayPair: return category == TienlenJocboCategory::Pair && size == 2;  // a Pair has two to four cards
    case PlayTriple: return category == TienlenJocboCategory::Pair && size == 3;
    case PlayFourConsecutivePairs: return category == TienlenJocboCategory::ConsecutivePairs && size == 8;
    case PlayStraight3:
    case PlayStraight4:
    case PlayStraight5:
    case PlayStraight6:
    case PlayStraight7:
      return category == TienlenJocboCategory::Straight && size == size_t(mission) - size_t(PlayStraight3) + 3;
    default: return false;
  }
}

int MissionMultiple(MissionType mission) {
  using enum MissionType;
  switch (mission) {
    case PlayFourConsecutivePairs: return 5;
    case PlayStraight6:
    case PlayStraight7: return 4;
    case PlayTriple:
    case PlayStraight5: return 3;
    default: return 2;
  }
}

int64_t StakesOwed(const Tienlen::GameResultInfo& winner, const Tienlen::GameResultInfo& loser, int playerCount,
                   TienlenRoomType room, int missionMultiple) {
  using enum TienlenRoomType;
  const int place = loser.rank(), outrightWinCode = winner.handstrength().handstrength();
  const Cards unplayedCards = CardData::ConvertCardList(loser.hand_cards());
  if (place <= winner.rank()) return 0;
  int64_t owed = 1;
  if (ParseTienlenJocbo(outrightWinCode) != TienlenJocbo::None) {
    owed = OutrightWin{outrightWinCode, /*cards=*/{}}.StakesPerLoser();
  } else if (room == Point) {
    owed = PointsOfUnplayedCards(unplayedCards);
  } else if (room == Ranking && place < playerCount) {
    // The second pays nothing. The third pays the second player, so the winner's mission does not count.
    return place == 3 ? 1 : 0;
  } else {
    if (room == Duel) owed = std::ssize(unplayedCards);
    if (room == Ranking && playerCount == 4) owed = 2;  // the last of four pays double
    for (const auto& penalty : loser.penalty_list()) {
      owed = room == Duel ? SaturatingMultiply(owed, penalty.penalty_score()) : owed + penalty.penalty_score();
    }
  }
  return SaturatingMultiply(owed, winner.is_mission_success() ? missionMultiple : 1);
}

}  // namespace plazio
