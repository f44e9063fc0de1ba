// Tien len: what a set of cards is, and what beats what. The server judges; this tells players and bots beforehand.
#pragma once
#include <span>

#include "table/cards.h"

namespace plazio {

// What may be played together. Three or four cards of one rank are a Pair as well.
enum class TienlenJocboCategory { None, OneCard, Pair, MultiPair, Straight, StraightPair };

// Sets that also beat twos and each other, whatever their number of cards.
enum class TienlenSpecialjocbo { None, StraightPair3, StraightPair4, FourCard };

enum class TienlenJocbo {
  None,
  // plays that are shown with an effect
  Card2,
  Triple,
  Straight34,
  FourCard,
  OverFiveCard,
  // hands that win as they are dealt
  Pair6,
  FourCard2,
  Straight12,
  StraightPair5,
  DragonStraight
};

// Three is the lowest, two the highest. The two is 15, not 14, so that no run goes on from the ace to it.
int TienlenCardNumPower(CardNumber number);
// Spade, clover, diamond, heart, from 0 to 3.
int TienlenCardTypePower(CardShape shape);

// What is left of a hand counts this much in Point rooms: an ace 14, a two 15, the others what they show.
int TienlenCardSum(std::span<const CardData> cards);

// Whether a stands before b in ascending order: std::ranges::stable_sort(cards, SortTienlenCard).
bool SortTienlenCard(const CardData& a, const CardData& b);

TienlenJocboCategory GetTienlenJocbo(std::span<const CardData> cards);
TienlenSpecialjocbo GetTienlenJocbo(TienlenJocboCategory category, std::span<const CardData> cards);
TienlenJocbo GetTienlenEffectType(std::span<const CardData> cards);

// Four consecutive pairs in a hand let a player who has passed come back into the round.
bool GetStraight4Pair(std::span<const CardData> hand);

// Whether the selected cards, in any order, may be thrown on those of the table, which are in ascending order.
// An empty table is a lead.
bool CheckCard(std::span<const CardData> tableCards, std::span<const CardData> selectedCards);

inline bool IsTwo(const CardData& card) { return card.number == CardNumber::CARD_2; }

}  // namespace plazio
