#include "games/maubinh/rules_settlement.h"

#include <array>

#include "table/poker_hands.h"

namespace plazio {

using namespace Common;

namespace {

constexpr int handCount = 3;

// The rankings of a player's cards, and the gold that the player has won, or lost if negative.
struct RatedPlayer {
  std::array<CardRanking, handCount> hands;
  MBNaturalRanking natural;
  bool isFoul;
  int aceCount;
  std::array<int64_t, handCount> goldFromHands{};
  int64_t goldFromAces = 0, goldFromNaturals = 0;
  int64_t TotalGold() const {
    return goldFromHands[BottomHand] + goldFromHands[MiddleHand] + goldFromHands[TopHand] + goldFromAces +
           goldFromNaturals;
  }
};

RatedPlayer RatePlayer(const plazio::MBCardArrangement& cards) {
  return {{GetCardRank(cards.bottomHand), GetCardRank(cards.middleHand), GetCardRank(cards.topHand)},
          GetNaturalRanking(cards).naturalRanking,
          !IsLegalOrNatural(cards),
          static_cast<int>(std::ranges::count(cards.GetListCard(), ACE, &Card::cardRank))};
}

int HandMultiplier(MBHandPosition position, HandRanking ranking, const MBRoomRules& rules) {
  const bool isStrong =
      (position == MiddleHand && ranking >= FULL_HOUSE) || (position == TopHand && ranking == THREE_A_KIND);
  return isStrong && rules.hasStrongHandBonus ? 2 : 1;
}

// Compares two players, and adds the gold that each has won from the other.
void SettlePair(RatedPlayer& a, RatedPlayer& b, const MBRoomRules& rules) {
  const auto pay = [&rules](int64_t& to, int64_t& from, int stakes) {  // negative stakes: `to` pays `from`
    to += stakes * rules.seedMoney;
    from -= stakes * rules.seedMoney;
  };
  if (rules.hasAceBonus) pay(a.goldFromAces, b.goldFromAces, a.aceCount - b.aceCount);
  if (a.natural != MB_NONE_RANKING || b.natural != MB_NONE_RANKING) {
    if (a.natural == b.natural) return;
    constexpr int dragonStakes = 12, otherNaturalStakes = 6;
    const int stakes = std::max(a.natural, b.natural) == DRAGON_STRAIGHT ? dragonStakes : otherNaturalStakes;
    return pay(a.goldFromNaturals, b.goldFromNaturals, a.natural > b.natural ? stakes : -stakes);
  }
  std::array<int, handCount> stakes{};
  int winDifference = 0;  // hands that `a` has won, minus those that `b` has won
  for (const MBHandPosition position : {BottomHand, MiddleHand, TopHand}) {
    // A player with a foul loses every hand. Two fouls are a draw.
    const bool hasFoul = a.isFoul || b.isFoul;
    const int comparison =
        hasFoul ? b.isFoul - a.isFoul : CompareHoldemCardRanking(a.hands[position], b.hands[position]);
    const int sign = (comparison > 0) - (comparison < 0);
    const RatedPlayer& winner = sign > 0 ? a : b;
    stakes[position] = sign * HandMultiplier(position, winner.hands[position].handRanking, rules);
    winDifference += sign;
  }
  const int multiplier = std::abs(winDifference) == handCount ? 2 : 1;
  for (const MBHandPosition position : {BottomHand, MiddleHand, TopHand}) {
    pay(a.goldFromHands[position], b.goldFromHands[position], stakes[position] * multiplier);
  }
}

void SetRanking(MBHand& hand, const CardRanking& ranking) { hand.set_handranking(ranking.handRanking); }

}  // namespace

MBRoomRules RulesOf(int roomType, int64_t seedMoney) {
  enum { Tradition, Normal, CardPenalty };  // values of `roomType`
  return {.seedMoney = seedMoney, .hasStrongHandBonus = roomType != Tradition, .hasAceBonus = roomType == CardPenalty};
}

std::vector<MBPlayerResult> Settle(const std::vector<plazio::MBCardArrangement>& players, const MBRoomRules& rules) {
  std::vector<RatedPlayer> ratedPlayers;
  for (const auto& cards : players) ratedPlayers.push_back(RatePlayer(cards));
  for (size_t i = 0; i < ratedPlayers.size(); ++i) {
    for (size_t j = 0; j < i; ++j) SettlePair(ratedPlayers[i], ratedPlayers[j], rules);
  }
  std::vector<MBPlayerResult> results(players.size());
  for (size_t i = 0; i < players.size(); ++i) {
    const RatedPlayer& own = ratedPlayers[i];
    MBPlayerResult& result = results[i];
    *result.mutable_cardarrangement() = players[i];
    SetRanking(*result.mutable_cardarrangement()->mutable_bottomhand(), own.hands[BottomHand]);
    SetRanking(*result.mutable_cardarrangement()->mutable_middlehand(), own.hands[MiddleHand]);
    SetRanking(*result.mutable_cardarrangement()->mutable_tophand(), own.hands[TopHand]);
    result.set_bottomhand(own.goldFromHands[BottomHand]);
    result.set_middlehand(own.goldFromHands[MiddleHand]);
    result.set_tophand(own.goldFromHands[TopHand]);
    result.set_acehand(own.goldFromAces);
    result.set_changeamount(own.TotalGold());
    result.set_naturalranking(own.natural);
    const auto [worst, best] = std::ranges::minmax(own.goldFromHands);
    result.set_domination(NORMAL);  // WIN: has won gold with all three hands. LOSE: has lost gold with all three.
    if (worst > 0) result.set_domination(WIN);
    if (best < 0) result.set_domination(LOSE);
  }
  return results;
}

}  // namespace plazio
