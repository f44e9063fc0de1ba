#include "games/xito/rules.h"

namespace plazio {

// CardNumber has 0 for an ace, CardRank has 1. CardShape lists the suits from hearts to spades, CardSuit from spades to
// hearts.
static Card ToCard(const CardData& card) {
  constexpr Common::CardSuit suits[] = {Common::HEART, Common::DIAMOND, Common::CLUB, Common::SPADES};
  return {Common::CardRank(int(card.number) + 1), suits[int(card.type)]};
}

static CardData ToCardData(const Card& card) {
  return {CardShape(Common::HEART - card.cardSuit), CardNumber(card.cardRank - 1)};
}

static JocboType ToJocboType(const CardRanking& ranking) {
  // The first card is the highest. In a straight from ace to five, the five is the highest.
  const bool isAceHigh = !ranking.cards.empty() && ranking.cards[0].cardRank == Common::ACE;
  switch (ranking.handRanking) {
    case Common::STRAIGHT_FLUSH: return isAceHigh ? JocboType::Rotiple : JocboType::Stiple;
    case Common::FOUR_A_KIND: return JocboType::Fourcard;
    case Common::FULL_HOUSE: return JocboType::Fullhouse;
    case Common::FLUSH: return JocboType::Flush;
    case Common::STRAIGHT: return isAceHigh ? JocboType::Mountain : JocboType::Straight;
    case Common::THREE_A_KIND: return JocboType::Triple;
    case Common::TWO_PAIRS: return JocboType::Twopair;
    case Common::PAIR: return JocboType::Onepair;
    case Common::HIGH_CARD: return JocboType::Top;
    default: return JocboType::None;
  }
}

XitoCombination EvaluateXitoHand(std::span<const CardData> cards) {
  CardList list;
  for (const CardData& card : cards) list.push_back(ToCard(card));
  XitoCombination hand{.ranking = GetCardRank(list)};
  hand.jocbo = ToJocboType(hand.ranking);
  for (const Card& card : hand.ranking.fiveCardSet) hand.bestFiveCards.push_back(ToCardData(card));
  return hand;
}

bool IsBetterXitoHand(const XitoCombination& one, const XitoCombination& two) {
  const CardList& a = one.ranking.cards;
  const CardList& b = two.ranking.cards;
  const bool areStraightFlushes =
      one.ranking.handRanking == Common::STRAIGHT_FLUSH && two.ranking.handRanking == Common::STRAIGHT_FLUSH;
  // Between straight flushes of the same rank, the suit decides, which CompareXiToCardRanking ignores.
  if (areStraightFlushes && a[0].cardRank == b[0].cardRank) return pokerCardComparer.Compare(a[0], b[0]) > 0;
  return CompareXiToCardRanking(one.ranking, two.ranking) > 0;
}

}  // namespace plazio
