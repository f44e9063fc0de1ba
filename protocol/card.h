// The protocol's playing card: Mau binh and rummy send it, the poker hands are rated with it.
// Tien len and Xi to play with table cards, which number suits and ranks differently.
#pragma once
#include <string>

#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Common::Card as a plain value, cheap to copy, compare and sort. Each turns into the other where it is needed.
struct Card {
  constexpr Card() = default;
  constexpr Card(Common::CardRank rank, Common::CardSuit suit, bool faceDown = false)
      : cardRank(rank), cardSuit(suit), isFaceDown(faceDown) {}
  Card(const Common::Card& card)  // a rank or suit that does not exist is none
      : Card(Common::CardRank_IsValid(card.cardrank()) ? card.cardrank() : Common::NONE_CARDRANK,
             Common::CardSuit_IsValid(card.cardsuit()) ? card.cardsuit() : Common::NONE_CARDSUIT, card.isfacedown()) {}
  operator Common::Card() const;

  constexpr bool operator==(const Card&) const = default;

  // ace_spades, ten_heart; folded_card when face down. Also the name of its picture.
  std::string GetName() const;
  // 0 to 51: club, diamond, heart, spades, each from ace to king.
  constexpr int GetCardIndexInDeck() const;

  Common::CardRank cardRank = Common::NONE_CARDRANK;
  Common::CardSuit cardSuit = Common::NONE_CARDSUIT;
  bool isFaceDown = false;
};

// By the numbers that decks are shuffled with, from 0: spades, club, diamond, heart, each from ace to king.
constexpr Card CardOfDeck(int number) { return {Common::CardRank(number % 13 + 1), Common::CardSuit(number / 13 + 1)}; }

// An order of cards for sorting, lowest first: by rank, then by suit. Neighbouring ranks are 1 apart, which is what
// makes a straight; a rank or suit that is none has the place -1. Whether a card is face down plays no part.
struct CardComparer {
  constexpr int GetCardRankOrder(Common::CardRank rank) const {
    if (rank < Common::ACE || rank > Common::KING) return -1;
    return isAceHigh ? (rank - Common::TWO + 13) % 13 : rank - Common::ACE;
  }
  constexpr int GetCardRankOrder(const Card& card) const { return GetCardRankOrder(card.cardRank); }
  constexpr int GetCardSuitOrder(Common::CardSuit suit) const {
    if (suit == Common::SPADES) return 3;
    return suit < Common::CLUB || suit > Common::HEART ? -1 : suit - Common::CLUB;
  }
  constexpr int GetCardSuitOrder(const Card& card) const { return GetCardSuitOrder(card.cardSuit); }

  // Below 0 when a goes first, 0 when they tie.
  constexpr int Compare(const Card& a, const Card& b) const {
    const int ranks = GetCardRankOrder(a) - GetCardRankOrder(b);
    return ranks != 0 ? ranks : GetCardSuitOrder(a) - GetCardSuitOrder(b);
  }
  constexpr bool operator()(const Card& a, const Card& b) const { return Compare(a, b) < 0; }

  bool isAceHigh;
};

inline constexpr CardComparer basicCardComparer{.isAceHigh = false};
inline constexpr CardComparer pokerCardComparer{.isAceHigh = true};
// By suit, then from ace to king.
inline constexpr auto cardShapeComparer = [](const Card& a, const Card& b) {
  return a.GetCardIndexInDeck() < b.GetCardIndexInDeck();
};

constexpr int Card::GetCardIndexInDeck() const {
  return basicCardComparer.GetCardRankOrder(*this) + 13 * basicCardComparer.GetCardSuitOrder(*this);
}

}  // namespace plazio
