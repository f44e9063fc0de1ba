#include "games/maubinh/rules_settlement.h"

#include <array>

#include "table/poker_hands.h"

namespace plazio {

using namespace Common;

namespace {

constexpr int rowCount = 3;

// The rankings of a player's cards and the gold that they won. Negative gold is a loss.
struct RatedPlayer {
  std::array<CardRanking, rowCount> rankings;
  MBNaturalRanking natural;
  bool isFoul;
  int aceCount;
  std::array<int64_t, rowCount> goldFromRows{};
  int64_t goldFromAces = 0, goldFromNaturals = 0;
  int64_t TotalGold() const {
    return goldFromRows[BottomHand] + goldFromRows[MiddleHand] + goldFromRows[TopHand] + goldFromAces +
           goldFromNaturals;
  }
};

RatedPlayer RatePlayer(const plazio::MBCardArrangement& cards) {  // Common has a message of the same name
  return {{GetCardRank(cards.bottomHand), GetCardRank(cards.middleHand), GetCardRank(cards.topHand)},
          GetNaturalRanking(cards).naturalRanking,
          !IsLegal(cards),
          static_cast<int>(std::ranges::count(cards.GetListCard(), ACE, &Card::cardRank))};
}

int RowMultiplier(MBHandPosition position, HandRanking ranking, const MBRoomRules& rules) {
  const bool isStrong =
      (position == MiddleHand && ranking >= FULL_HOUSE) || (position == TopHand && ranking == THREE_A_KIND);
  return isStrong && rules.hasStrongRowBonus ? 2 : 1;
}

// Compares two players and records what each wins from the other.
void SettlePair(RatedPlayer& a, RatedPlayer& b, const MBRoomRules& rules) {
  const auto pay = [&rules](int64_t& to, int64_t& from, int stakes) {  // negative stakes: `to` pays `from`
    to += stakes * rules.seedMoney;
    from -= stakes * rules.seedMoney;
  };
  if (rules.hasAceBonus) pay(a.goldFromAces, b.goldFromAces, a.aceCount - b.aceCount);
  if (a.natural != MB_NONE_RANKING || b.natural != MB_NONE_RANKING) {
    if (a.natural == b.natural) return;
    constexpr int dragonStakes = 12, otherNaturalStakes = 6;
    const MBNaturalRanking better = std::max(a.natural, b.natural);  // the enum lists the best natural last
    const int stakes = better == DRAGON_STRAIGHT ? dragonStakes : otherNaturalStakes;
    return pay(a.goldFromNaturals, b.goldFromNaturals, a.natural > b.natural ? stakes : -stakes);
  }
  std::array<int, rowCount> stakes{};
  int winDifference = 0;  // rows that `a` won, minus those that `b` won
  for (const MBHandPosition position : {BottomHand, MiddleHand, TopHand}) {
    int sign = 0;  // 1 if `a` wins this row, -1 if `b` does
    if (a.isFoul != b.isFoul) {
      sign = a.isFoul ? -1 : 1;
    } else if (!a.isFoul) {  // two fouls are a draw
      const int comparison = CompareHoldemCardRanking(a.rankings[position], b.rankings[position]);
      sign = (comparison > 0) - (comparison < 0);
    }
    const RatedPlayer& winner = sign > 0 ? a : b;
    stakes[position] = sign * RowMultiplier(position, winner.rankings[position].handRanking, rules);
    winDifference += sign;
  }
  const int multiplier = std::abs(winDifference) == rowCount ? 2 : 1;
  for (const MBHandPosition position : {BottomHand, MiddleHand, TopHand}) {
    pay(a.goldFromRows[position], b.goldFromRows[position], stakes[position] * multiplier);
  }
}

}  // namespace

MBRoomRules RulesOf(TuvoRoomType roomType, int64_t seedMoney) {
  return {.seedMoney = seedMoney,
          .hasStrongRowBonus = roomType != TuvoRoomType::Tradition,
          .hasAceBonus = roomType == TuvoRoomType::CardPenatly};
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
    Common::MBCardArrangement& cards = *result.mutable_cardarrangement();
    cards = players[i];
    cards.mutable_bottomhand()->set_handranking(own.rankings[BottomHand].handRanking);
    cards.mutable_middlehand()->set_handranking(own.rankings[MiddleHand].handRanking);
    cards.mutable_tophand()->set_handranking(own.rankings[TopHand].handRanking);
    result.set_bottomhand(own.goldFromRows[BottomHand]);
    result.set_middlehand(own.goldFromRows[MiddleHand]);
    result.set_tophand(own.goldFromRows[TopHand]);
    result.set_acehand(own.goldFromAces);
    result.set_changeamount(own.TotalGold());
    result.set_naturalranking(own.natural);
    const auto [worst, best] = std::ranges::minmax(own.goldFromRows);
    result.set_domination(NORMAL);
    if (worst > 0) result.set_domination(WIN);  // gold from each of the three rows
    if (best < 0) result.set_domination(LOSE);
  }
  return results;
}

}  // namespace plazio
