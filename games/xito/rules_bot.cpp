#include "games/xito/rules_bot.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace plazio {

XitoBotStyle XitoBotStyle::FromPreset(int number) {
  constexpr XitoBotStyle tempers[] = {
      {.requiredMargin = 0.06,
       .raiseProbability = 0.45,
       .bluffProbability = 0.02},  // plays few hands, but those to the end
      {.requiredMargin = -0.03, .raiseProbability = 0.3, .bluffProbability = 0.05},  // wants to see every card
      {.requiredMargin = 0.02, .raiseProbability = 0.75, .bluffProbability = 0.12},  // keeps the others under pressure
      {.requiredMargin = 0, .raiseProbability = 0.55, .bluffProbability = 0.07},
  };
  return tempers[number % std::size(tempers)];
}

XitoBotView XitoBotView::FromGame(const XitoGame& game, int seat, int raises) {
  XitoBotView sight{.mode = game.mode, .ownCards = game.hands[seat].cards, .raiseCount = raises};
  for (int other : game.ActiveSeatsFromLeader()) {
    if (other != seat) sight.opponentsOpenCards.push_back(game.FaceUpCards(other));
  }
  sight.offeredBets = GetOfferedBets(game.bets, seat);
  // The bot can win from each player only as much as it can pay itself.
  const XitoBettingState::Seat& own = game.bets.seats[seat];
  for (const auto& other : game.bets.seats) sight.winnablePot += std::min(other.paidInHand, own.paidInHand + own.gold);
  sight.stake = game.bets.stake;
  return sight;
}

// ---- strength of hands --------------------------------------------------------------------------
static int AceHighRank(const CardData& card) { return (int(card.number) + 12) % 13; }  // 0: two, 12: ace

// Returns the highest rank of the straight, 1 to 13, or 0 if there are no five consecutive ranks.
static int HighestStraightRank(uint32_t ranks) {
  ranks = ranks << 1 | ranks >> 12;  // the ace is also the lowest rank
  const uint32_t runs = ranks & ranks >> 1 & ranks >> 2 & ranks >> 3 & ranks >> 4;
  return runs ? std::bit_width(runs) + 3 : 0;
}

uint32_t FastHandStrength(std::span<const CardData> cards) {
  // Bit sets of ranks, with the ace as the highest bit. ofCount[n]: ranks that occur n times.
  uint32_t suits[4] = {}, ofCount[5] = {};
  int count[13] = {};
  for (const CardData& card : cards) {
    const int rank = AceHighRank(card);
    suits[int(card.type)] |= 1u << rank;
    ++count[rank];
  }
  for (int rank = 0; rank < 13; ++rank) ofCount[count[rank]] |= 1u << rank;
  const auto top = [](uint32_t ranks) { return static_cast<uint32_t>(std::bit_width(ranks)); };
  const auto below = [&](uint32_t ranks) { return ranks & ~(1u << (top(ranks) - 1)); };
  const auto hand = [](uint32_t kind, uint32_t first, uint32_t second = 0) {
    return kind << 20 | first << 13 | second;
  };

  uint32_t flush = 0, run = 0;
  for (uint32_t suit : suits) {
    run = std::max<uint32_t>(run, HighestStraightRank(suit));
    if (std::popcount(suit) < 5) continue;
    while (std::popcount(suit) > 5) suit &= suit - 1;
    flush = std::max(flush, suit);
  }
  if (run) return hand(8, run);
  if (ofCount[4]) return hand(7, top(ofCount[4]));
  if (ofCount[3]) {
    const uint32_t pairs = ofCount[2] | below(ofCount[3]);
    if (pairs) return hand(6, top(ofCount[3]), top(pairs));
  }
  if (flush) return hand(5, 0, flush);
  if (const int straight = HighestStraightRank(ofCount[1] | ofCount[2] | ofCount[3])) return hand(4, straight);
  if (ofCount[3]) return hand(3, top(ofCount[3]));
  if (std::popcount(ofCount[2]) > 1) return hand(2, top(ofCount[2]), top(below(ofCount[2])));
  return ofCount[2] ? hand(1, top(ofCount[2])) : hand(0, top(ofCount[1]));
}

double ChanceToWin(const XitoBotView& sight, std::mt19937& chance) {
  constexpr int tries = 80;
  std::vector<CardData> unseen;
  for (int card = 0; card < 52; ++card) unseen.emplace_back(card);
  for (const CardData& card : sight.ownCards) std::erase(unseen, card);
  for (const auto& rival : sight.opponentsOpenCards) {
    for (const CardData& card : rival) std::erase(unseen, card);
  }
  double won = 0;
  for (int i = 0; i < tries; ++i) {
    size_t drawn = 0;
    const auto complete = [&](std::vector<CardData> cards) {
      while (static_cast<int>(cards.size()) < sight.mode.HandSize()) {
        std::swap(unseen[drawn], unseen[std::uniform_int_distribution(drawn, unseen.size() - 1)(chance)]);
        cards.push_back(unseen[drawn++]);
      }
      return FastHandStrength(cards);
    };
    const uint32_t own = complete(sight.ownCards);
    uint32_t best = 0;
    for (const auto& rival : sight.opponentsOpenCards) best = std::max(best, complete(rival));
    won += own > best ? 1 : own == best ? 0.5 : 0;
  }
  return won / tries;
}

// ---- decisions ----------------------------------------------------------------------------------
XitoBet ChooseXitoBet(const XitoBotView& sight, const XitoBotStyle& bot, std::mt19937& chance) {
  using enum XitoBet;
  constexpr int mostRaises = 2;
  const auto cost = [&](XitoBet bet) {
    const auto offer = std::ranges::find(sight.offeredBets, bet, &XitoOfferedBet::bet);
    return offer == sight.offeredBets.end() ? -1 : offer->cost;
  };
  const auto happens = [&](double share) { return std::bernoulli_distribution(std::clamp(share, 0.0, 1.0))(chance); };
  const bool isFree = cost(Check) == 0;
  const double toCall = isFree ? 0 : static_cast<double>(cost(Call) >= 0 ? cost(Call) : cost(Allin));
  // The more the opponents have paid, the better their cards probably are. The last bet counts little, since it may be
  // a bluff.
  const double paid = static_cast<double>(sight.winnablePot) - 0.9 * toCall;
  const double heat = std::max(0.0, std::log10(paid / static_cast<double>(sight.stake * 5)));
  const double blind = ChanceToWin(sight, chance), win = blind / (blind + (1 - blind) * (1 + 5.5 * heat));
  const double fair = 1.0 / static_cast<double>(sight.opponentsOpenCards.size() + 1);
  const double price = toCall / (static_cast<double>(sight.winnablePot) + toCall);
  const bool isWorthIt = win > price + bot.requiredMargin;

  if (sight.raiseCount < mostRaises) {
    const bool isAhead = win > fair + 0.15;
    if (isAhead && isWorthIt && happens(isFree ? bot.raiseProbability + (win - fair) / 2 : bot.raiseProbability / 2)) {
      for (XitoBet bet : {win > 0.85 && heat < 1 ? Full : win > 0.65 ? Half : Quarter, Quarter, Chip}) {
        if (cost(bet) >= 0) return bet;
      }
      if (win > 0.8) return Allin;
    }
    if (!isAhead && price < 0.25 && heat < 1 && happens(bot.bluffProbability)) {
      const XitoBet bet = happens(0.5) ? Half : Quarter;
      if (cost(bet) >= 0) return bet;
    }
  }
  if (isFree) return Check;
  if (!isWorthIt) return Die;
  return cost(Call) >= 0 ? Call : Allin;
}

// Discards, and then shows, the card that the remaining cards need least.
XitoCardSelection ChooseXitoCards(const std::vector<CardData>& cards, XitoMode mode) {
  const auto worth = [](const std::vector<CardData>& kept) {
    int sum = 0;
    for (size_t i = 0; i < kept.size(); ++i) {
      const int rank = AceHighRank(kept[i]);
      sum += rank;
      for (size_t k = 0; k < i; ++k) {
        const int gap = std::abs(rank - AceHighRank(kept[k]));
        sum += gap == 0 ? 40 : gap < 3 ? 4 : 0;
        sum += kept[i].type == kept[k].type ? 5 : 0;
      }
    }
    return sum;
  };
  const auto without = [](std::vector<CardData> kept, const CardData& card) {
    std::erase(kept, card);
    return kept;
  };
  const auto leastMissed = [&](const std::vector<CardData>& held) {
    return *std::ranges::max_element(held, {}, [&](const CardData& card) { return worth(without(held, card)); });
  };
  XitoCardSelection choice;
  std::vector<CardData> kept = cards;
  if (mode.HasDiscard()) {
    choice.discarded = leastMissed(kept);
    kept = without(kept, choice.discarded);
  }
  choice.shown = leastMissed(kept);
  return choice;
}

}  // namespace plazio
