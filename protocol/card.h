// The playing card of Mau binh and rummy. It is also used to rate poker combinations.
//
// Tien len and Xi to use CardData, which numbers suits and ranks differently.
#pragma once
#include <string>

#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"

namespace plazio {

// Common::Card as a plain value that is cheap to copy, compare and sort. Each type converts to the other implicitly.
struct Card {
  constexpr Card() = default;
  constexpr Card(Common::CardRank rank, Common::CardSuit suit, bool faceDown = false)
      : cardRank(rank), cardSuit(suit), isFaceDown(faceDown) {}
  Card(const Common::Card& card)  // an unknown rank or suit becomes NONE_CARDRANK or NONE_CARDSUIT
      : Card(Common::CardRank_IsValid(card.cardrank()) ? card.cardrank() : Common::NONE_CARDRANK,
             Common::CardSuit_IsValid(card.cardsuit()) ? card.cardsuit() : Common::NONE_CARDSUIT, card.isfacedown()) {}
  operator Common::Card() const;

  constexpr bool operator==(const Card&) const = default;  // also compares isFaceDown

  // "ace_spades", "ten_heart", or "folded_card" if face down. The picture has the same name. A face-up card without
  // rank or suit has no picture.
  std::string GetName() const;
  // 0 to 51: club, diamond, heart, spades, each from ace to king. Negative if the card has no suit.
  constexpr int GetCardIndexInDeck() const;

  // Rank and suit have these values if the server hides the card.
  Common::CardRank cardRank = Common::NONE_CARDRANK;
  Common::CardSuit cardSuit = Common::NONE_CARDSUIT;
  bool isFaceDown = false;  // shows its back, even if rank and suit are known
};

// Returns the card with this index, 0 to 51, in the order of the enum CardSuit: spades, club, diamond, heart, each from
// ace to king. This is not the inverse of GetCardIndexInDeck, which has another order of suits.
constexpr Card CardFromSuitEnumOrder(int index) {
  return {Common::CardRank(index % 13 + 1), Common::CardSuit(index / 13 + 1)};
}

// Sorts cards by rank, then by suit, lowest first. Ignores whether a card is face down.
struct CardComparer {
  // Returns 0 to 12, or -1 if there is no rank.
  constexpr int GetCardRankOrder(Common::CardRank rank) const {
    if (rank < Common::ACE || rank > Common::KING) return -1;
    return isAceHigh ? (rank - Common::TWO + 13) % 13 : rank - Common::ACE;
  }
  constexpr int GetCardRankOrder(const Card& card) const { return GetCardRankOrder(card.cardRank); }

  constexpr int GetCardSuitOrder(Common::CardSuit suit) const {  // club 0, diamond 1, heart 2, spades 3, none -1
    if (suit == Common::SPADES) return 3;
    return suit < Common::CLUB || suit > Common::HEART ? -1 : suit - Common::CLUB;
  }
  constexpr int GetCardSuitOrder(const Card& card) const { return GetCardSuitOrder(card.cardSuit); }

  // Negative if a comes first, 0 if both cards have the same rank and suit.
  constexpr int Compare(const Card& a, const Card& b) const {
    const int ranks = GetCardRankOrder(a) - GetCardRankOrder(b);
    return ranks != 0 ? ranks : GetCardSuitOrder(a) - GetCardSuitOrder(b);
  }
  constexpr bool operator()(const Card& a, const Card& b) const { return Compare(a, b) < 0; }

  bool isAceHigh;
};

inline constexpr CardComparer basicCardComparer{.isAceHigh = false};  // ace below two
inline constexpr CardComparer pokerCardComparer{.isAceHigh = true};   // ace above king
// By suit, then from ace to king.
inline constexpr auto cardShapeComparer = [](const Card& a, const Card& b) {
  return a.GetCardIndexInDeck() < b.GetCardIndexInDeck();
};

constexpr int Card::GetCardIndexInDeck() const {
  return basicCardComparer.GetCardRankOrder(*this) + 13 * basicCardComparer.GetCardSuitOrder(*this);
}

}  // namespace plazio
