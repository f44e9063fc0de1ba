#include "games/xito/rules_bot.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace plazio {

XitoBotStyle XitoBotStyle::FromPreset(int number) {
  constexpr XitoBotStyle presets[] = {
      // folds often, but plays good cards to the end
      {.requiredMargin = 0.06, .raiseProbability = 0.45, .bluffProbability = 0.02},
      // calls often, to see the next card
      {.requiredMargin = -0.03, .raiseProbability = 0.3, .bluffProbability = 0.05},
      // keeps the others under pressure
      {.requiredMargin = 0.02, .raiseProbability = 0.75, .bluffProbability = 0.12},
      // plays neither too carefully nor too boldly
      {.requiredMargin = 0, .raiseProbability = 0.55, .bluffProbability = 0.07},
  };
  return presets[number % std::size(presets)];
}

XitoBotView XitoBotView::FromGame(const XitoGame& game, int seat, int ownRaisesInRound) {
  XitoBotView view{.mode = game.mode, .ownCards = game.hands[seat].cards, .ownRaisesInRound = ownRaisesInRound};
  for (int other : game.ActiveSeats()) {
    if (other != seat) view.opponentsOpenCards.push_back(game.FaceUpCards(other));
  }
  view.betCosts = GetBetCosts(game.bets, seat);
  std::erase_if(view.betCosts, [](const XitoBetCost& offer) { return offer.cost < 0; });  // not possible now
  // The bot can win from each player only as much as it can pay itself.
  const XitoBettingState::Seat& own = game.bets.seats[seat];
  for (const auto& other : game.bets.seats) view.winnablePot += std::min(other.paidInHand, own.paidInHand + own.gold);
  view.stake = game.bets.stake;
  return view;
}

// ---- strength of cards --------------------------------------------------------------------------
// Returns 0 for a two, up to 12 for an ace.
static int AceHighRankIndex(const CardData& card) { return (int(card.number) + 12) % 13; }

// Returns 4 for a straight up to a five, 13 for one up to an ace, and 0 if there is none. `rankBits` has a bit for each
// AceHighRankIndex.
static int StraightStrength(uint32_t rankBits) {
  const uint32_t ranks = rankBits << 1 | rankBits >> 12;  // the ace is also the lowest rank
  const uint32_t lowestRanksOfStraights = ranks & ranks >> 1 & ranks >> 2 & ranks >> 3 & ranks >> 4;
  return lowestRanksOfStraights ? std::bit_width(lowestRanksOfStraights) + 3 : 0;
}

uint32_t FastHandStrength(std::span<const CardData> cards) {
  // Bit sets of ranks, with the ace as the highest bit. `ranksByCount[n]` has the ranks that occur n times.
  uint32_t suits[4] = {}, ranksByCount[5] = {};
  int count[13] = {};
  for (const CardData& card : cards) {
    const int rank = AceHighRankIndex(card);
    suits[int(card.type)] |= 1u << rank;
    ++count[rank];
  }
  for (int rank = 0; rank < 13; ++rank) ranksByCount[count[rank]] |= 1u << rank;
  const auto top = [](uint32_t ranks) { return static_cast<uint32_t>(std::bit_width(ranks)); };
  const auto withoutTop = [&](uint32_t ranks) { return ranks & ~(1u << (top(ranks) - 1)); };
  // `kind` goes from 0 for a high card to 8 for a straight flush. `first`, then `second` decide between equal kinds.
  const auto strength = [](uint32_t kind, uint32_t first, uint32_t second = 0) {
    return kind << 20 | first << 13 | second;
  };

  uint32_t flush = 0, straightFlush = 0;
  for (uint32_t suit : suits) {
    straightFlush = std::max<uint32_t>(straightFlush, StraightStrength(suit));
    if (std::popcount(suit) < 5) continue;
    while (std::popcount(suit) > 5) suit &= suit - 1;  // removes the lowest rank
    flush = std::max(flush, suit);
  }
  if (straightFlush) return strength(8, straightFlush);
  if (ranksByCount[4]) return strength(7, top(ranksByCount[4]));
  if (ranksByCount[3]) {
    const uint32_t pairs = ranksByCount[2] | withoutTop(ranksByCount[3]);
    if (pairs) return strength(6, top(ranksByCount[3]), top(pairs));
  }
  if (flush) return strength(5, 0, flush);
  const int straight = StraightStrength(ranksByCount[1] | ranksByCount[2] | ranksByCount[3]);
  if (straight) return strength(4, straight);
  if (ranksByCount[3]) return strength(3, top(ranksByCount[3]));
  const uint32_t pairs = ranksByCount[2];
  if (std::popcount(pairs) > 1) return strength(2, top(pairs), top(withoutTop(pairs)));
  // Xi to compares no kickers.
  return pairs ? strength(1, top(pairs)) : strength(0, top(ranksByCount[1]));
}

double ChanceToWin(const XitoBotView& view, std::mt19937& random) {
  constexpr int tries = 80;
  std::vector<CardData> unseen;
  for (int card = 0; card < 52; ++card) unseen.emplace_back(card);
  for (const CardData& card : view.ownCards) std::erase(unseen, card);
  for (const auto& openCards : view.opponentsOpenCards) {
    for (const CardData& card : openCards) std::erase(unseen, card);
  }
  double won = 0;
  for (int i = 0; i < tries; ++i) {
    size_t drawn = 0;
    // Completes the cards with random unseen ones and returns their strength.
    const auto completeAndRank = [&](std::vector<CardData> cards) {
      while (static_cast<int>(cards.size()) < view.mode.HandSize()) {
        std::swap(unseen[drawn], unseen[std::uniform_int_distribution(drawn, unseen.size() - 1)(random)]);
        cards.push_back(unseen[drawn++]);
      }
      return FastHandStrength(cards);
    };
    const uint32_t own = completeAndRank(view.ownCards);
    uint32_t bestOpponent = 0;
    for (const auto& openCards : view.opponentsOpenCards) {
      bestOpponent = std::max(bestOpponent, completeAndRank(openCards));
    }
    if (own > bestOpponent) won += 1;
    if (own == bestOpponent) won += 0.5;
  }
  return won / tries;
}

// ---- decisions ----------------------------------------------------------------------------------
XitoBet ChooseXitoBet(const XitoBotView& view, const XitoBotStyle& style, std::mt19937& random) {
  using enum XitoBet;
  constexpr int maxRaisesInRound = 2;
  const auto cost = [&](XitoBet bet) {
    const auto offer = std::ranges::find(view.betCosts, bet, &XitoBetCost::bet);
    return offer == view.betCosts.end() ? -1 : offer->cost;
  };
  const auto happensWith = [&](double probability) {
    return std::bernoulli_distribution(std::clamp(probability, 0.0, 1.0))(random);
  };
  const bool isFree = cost(Check) == 0;
  const int64_t callCost = cost(Call) >= 0 ? cost(Call) : cost(Allin);
  const double toCall = isFree ? 0 : static_cast<double>(callCost);
  // The more the opponents paid, the better their cards probably are. Only a tenth of the bet to call counts, since it
  // may be a bluff. The estimate is 0 for up to 5 stakes in the pot, 1 for 50, and 2 for 500.
  const double paid = static_cast<double>(view.winnablePot) - 0.9 * toCall;
  const double opponentStrength = std::max(0.0, std::log10(paid / static_cast<double>(view.stake * 5)));
  const double chanceAgainstRandomCards = ChanceToWin(view, random);
  // With this value, no strategy that ignores the opponents' cards won against the bots in simulations.
  constexpr double opponentStrengthWeight = 5.5;
  const double lossFactor = 1 + opponentStrengthWeight * opponentStrength;  // strong opponents make a loss more likely
  const double chance =
      chanceAgainstRandomCards / (chanceAgainstRandomCards + lossFactor * (1 - chanceAgainstRandomCards));
  const double averageChance = 1.0 / static_cast<double>(view.opponentsOpenCards.size() + 1);
  const double potOdds = toCall / (static_cast<double>(view.winnablePot) + toCall);
  const bool isWorthIt = chance > potOdds + style.requiredMargin;

  if (view.ownRaisesInRound < maxRaisesInRound) {
    const bool isAboveAverage = chance > averageChance + 0.15;
    const double raiseProbability =
        isFree ? style.raiseProbability + (chance - averageChance) / 2 : style.raiseProbability / 2;
    if (isAboveAverage && isWorthIt && happensWith(raiseProbability)) {
      XitoBet preferred = chance > 0.65 ? Half : Quarter;
      if (chance > 0.85 && opponentStrength < 1) preferred = Full;
      for (XitoBet bet : {preferred, Quarter, BetStake}) {
        if (cost(bet) >= 0) return bet;
      }
      if (chance > 0.8) return Allin;
    }
    if (!isAboveAverage && potOdds < 0.25 && opponentStrength < 1 && happensWith(style.bluffProbability)) {
      const XitoBet bet = happensWith(0.5) ? Half : Quarter;
      if (cost(bet) >= 0) return bet;
    }
  }
  if (isFree) return Check;
  if (!isWorthIt) return Die;
  return cost(Call) >= 0 ? Call : Allin;
}

// Selects the least valuable card as the discard, then the least valuable of the others as the card to show.
XitoCardSelection ChooseXitoCards(const std::vector<CardData>& cards, XitoMode mode) {
  // Pairs are worth the most. High cards, cards of the same suit and cards with near ranks also count.
  const auto worth = [](const std::vector<CardData>& kept) {
    int sum = 0;
    for (size_t i = 0; i < kept.size(); ++i) {
      const int rank = AceHighRankIndex(kept[i]);
      sum += rank;
      for (size_t k = 0; k < i; ++k) {
        const int gap = std::abs(rank - AceHighRankIndex(kept[k]));
        if (gap == 0) {
          sum += 40;
        } else if (gap < 3) {
          sum += 4;
        }
        if (kept[i].type == kept[k].type) sum += 5;
      }
    }
    return sum;
  };
  const auto without = [](std::vector<CardData> kept, const CardData& card) {
    std::erase(kept, card);
    return kept;
  };
  const auto leastValuable = [&](const std::vector<CardData>& hand) {
    const auto worthOfTheOthers = [&](const CardData& card) { return worth(without(hand, card)); };
    return *std::ranges::max_element(hand, {}, worthOfTheOthers);
  };
  XitoCardSelection choice;
  std::vector<CardData> kept = cards;
  if (mode.HasDiscard()) {
    choice.discarded = leastValuable(kept);
    kept = without(kept, choice.discarded);
  }
  choice.shown = leastValuable(kept);
  return choice;
}

}  // namespace plazio
