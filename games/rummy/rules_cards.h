// Cards and melds of rummy, and whether two cards can be neighbours in a meld.
#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/card.h"

namespace plazio {

// RummyCard and RummyMeld convert implicitly to and from the messages of the same name.
struct RummyCard {
  Card card;
  bool isStolenCard = false;  // was taken from the previous player's discards

  RummyCard() = default;
  explicit RummyCard(const Card& card, bool isStolenCard = false);
  RummyCard(const Kimbo::RummyCard& message);
  operator Kimbo::RummyCard() const;
  // Creates a card whose face is not known. Each call returns a different card.
  static RummyCard Hidden() { return RummyCard({Common::NONE_CARDRANK, Common::NONE_CARDSUIT, /*faceDown=*/true}); }

  // Returns a name like "ace_spades", or "facedown_card_7" for a hidden card.
  std::string GetCardId() const;
  // Updates and returns the id. A hidden card that got a face keeps its old id until this is called.
  std::string ResetCardId();

  bool operator==(const RummyCard& other) const { return card == other.card && isStolenCard == other.isStolenCard; }
  // Unlike operator==, tells hidden cards apart. Two hidden cards are the same only if one is a copy of the other. A
  // hidden card that is converted to a message and back becomes another card.
  bool Is(const RummyCard& other) const { return *this == other && hiddenNumber_ == other.hiddenNumber_; }
  int GetMyIndexIn(const std::vector<RummyCard>& cards) const;  // -1 if it is missing

  bool IsEmpty() const;                                  // whether the card is hidden
  bool IsSameRankAndSuit(const RummyCard& other) const;  // also true for two hidden cards
  // Returns the type of meld in which both cards can be neighbours: SET for equal ranks, RUN for adjacent ranks of one
  // suit. Otherwise returns NONE, for example for a 5 and a 7. The ace is low.
  Kimbo::RummyType GetWatingMeldTypeWith(const RummyCard& other) const;
  // Returns whether both cards can be neighbours in a meld.
  bool IsMeldOrWatingMeldWith(const RummyCard& other) const { return GetWatingMeldTypeWith(other) != Kimbo::NONE; }

 private:
  int hiddenNumber_ = 0;  // 0 if the face is known
};

using RummyCards = std::vector<RummyCard>;
int CountPoints(const RummyCards& cards);  // sum of the ranks; an ace is 1, a king 13

struct RummyMeld {
  Kimbo::RummyType type = Kimbo::NONE;  // NONE if it is unknown or the cards are not a meld
  RummyCards rummyCards;                // in any order
  std::string conflictId;               // id of a card that another meld also needs, or empty

  RummyMeld() = default;
  RummyMeld(Kimbo::RummyType type, RummyCards cards) : type(type), rummyCards(std::move(cards)) {}
  RummyMeld(const Kimbo::RummyMeld& message);
  operator Kimbo::RummyMeld() const;

  bool operator==(const RummyMeld& other) const { return type == other.type && rummyCards == other.rummyCards; }
  // A stolen card is different from the same card that was not stolen.
  bool Contains(const RummyCard& card) const { return card.GetMyIndexIn(rummyCards) >= 0; }
  int GetPoints() const { return CountPoints(rummyCards); }
  const RummyCard* GetStolendCard() const;  // null if no card is stolen
  // Returns the id of the stolen card, or an empty string if there is none. Once found, the id stays the same, even if
  // the card leaves the meld.
  std::string GetStolenID() const;
  bool IsHaveEmptyCard() const;  // whether the rank or suit of a card is unknown

 private:
  mutable std::string stolenCardID_;  // see GetStolenID
};

RummyCards CardsOutside(const std::vector<RummyMeld>& melds, RummyCards cards);

// A deck of cards. Unused, because at a table the server deals.
class RummyClientDeck {
 public:
  RummyClientDeck(Common::CardRank startedRank, Common::CardRank endedRank);
  // Also puts back the cards that were taken.
  template <class Random> void Shuffle(Random& random) {
    undealtCards_ = cards_;
    std::ranges::shuffle(undealtCards_, random);
  }
  // Removes and returns the last card. Returns nothing if no card is left or before the first Shuffle.
  std::optional<Card> GetLastCard();

 private:
  std::vector<Card> cards_, undealtCards_;
};

}  // namespace plazio
