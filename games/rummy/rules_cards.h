// Cards and melds of rummy, and whether two cards can be in one meld.
#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/card.h"

namespace plazio {

// RummyCard and RummyMeld convert implicitly to and from the messages of the same name. Two objects are the
// same card if they have the same visible face and the same isStolenCard. A hidden card is only the same as its copies.
// If it is converted to a message and back, the result is a different card.
struct RummyCard {
  Card card;
  bool isStolenCard = false;  // the player has taken it from the previous player's discards

  RummyCard() = default;
  explicit RummyCard(const Card& card, bool isStolenCard = false);
  RummyCard(const Kimbo::RummyCard& message);
  operator Kimbo::RummyCard() const;
  // Creates a card whose face is not known. Each call returns a different card.
  static RummyCard Hidden() { return RummyCard({Common::NONE_CARDRANK, Common::NONE_CARDSUIT, true}); }

  // Returns the key of the card in hands and piles. For a hidden card it looks like "facedown_card_7".
  std::string GetCardId() const;
  // Updates and returns the id. A hidden card that got a face keeps its old id until this is called.
  std::string ResetCardId();

  bool operator==(const RummyCard& other) const { return card == other.card && isStolenCard == other.isStolenCard; }
  // Returns whether both are the same card. Unlike operator==, tells hidden cards apart.
  bool Is(const RummyCard& other) const { return *this == other && hiddenNumber_ == other.hiddenNumber_; }
  int GetMyIndexIn(const std::vector<RummyCard>& cards) const;  // -1: not there

  bool IsEmpty() const;                                  // hidden: face down without rank and suit
  bool IsSameRankAndSuit(const RummyCard& other) const;  // also true for two hidden cards
  // Returns the type of meld that both cards could be in, or NONE. The ace is low.
  Kimbo::RummyType GetWatingMeldTypeWith(const RummyCard& other) const;
  // Returns whether both cards could be in one meld.
  bool IsMeldOrWatingMeldWith(const RummyCard& other) const { return GetWatingMeldTypeWith(other) != Kimbo::NONE; }

 private:
  int hiddenNumber_ = 0;  // 0 if the face is known
};

using RummyCards = std::vector<RummyCard>;

struct RummyMeld {
  Kimbo::RummyType type = Kimbo::NONE;  // NONE: not determined, or the cards are not a meld
  RummyCards rummyCards;
  // Id of a card that another meld of the hand also needs. Both melds have the same id here.
  std::string conflictId;  // empty: no other meld needs a card of this one

  RummyMeld() = default;
  RummyMeld(Kimbo::RummyType type, RummyCards cards) : type(type), rummyCards(std::move(cards)) {}
  RummyMeld(const Kimbo::RummyMeld& message);
  operator Kimbo::RummyMeld() const;

  bool operator==(const RummyMeld& other) const { return type == other.type && rummyCards == other.rummyCards; }
  // Returns false if only the card's isStolenCard is different.
  bool Contains(const RummyCard& card) const { return card.GetMyIndexIn(rummyCards) >= 0; }
  int GetPoints() const;                    // sum of the ranks; an ace is 1, a king 13
  const RummyCard* GetStolendCard() const;  // null: no card is stolen
  // Returns the id of the stolen card, which identifies the meld. It stays the same after that card has left the meld.
  std::string GetStolenID() const;
  bool IsHaveEmptyCard() const;  // the rank or the suit of a card is unknown

 private:
  mutable std::string stolenCardID_;  // set by the first call of GetStolenID
};

RummyCards CardsOutside(const std::vector<RummyMeld>& melds, RummyCards cards);  // cards that are in none of the melds

// A deck of cards. Only tests use it, because at a table the server deals.
class RummyClientDeck {
 public:
  RummyClientDeck(Common::CardRank startedRank, Common::CardRank endedRank);
  // Also puts back the cards that were taken.
  template <class Random> void Shuffle(Random& random) {
    remainingCards_ = cards_;
    std::ranges::shuffle(remainingCards_, random);
  }
  // Removes and returns the last card. Returns nothing if no card is left, or Shuffle was never called.
  std::optional<Card> GetLastCard();

 private:
  std::vector<Card> cards_, remainingCards_;
};

}  // namespace plazio
