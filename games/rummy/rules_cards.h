// Rummy's cards and melds, and what two cards are to each other.
#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "protocol/KimboRoomProto.pb.h"
#include "protocol/card.h"

namespace plazio {

// Cards and melds turn into the messages of the same name, and those into cards and melds, by themselves.
// A copy stands for the same card. Two records of a face-up card are the same card too, a hidden one is only itself:
// RummyCard(Kimbo::RummyCard(hidden)) is a new record, and another card.
struct RummyCard {
  Card card;
  bool isStolenCard = false;

  RummyCard() = default;
  explicit RummyCard(const Card& card, bool isStolenCard = false);
  RummyCard(const Kimbo::RummyCard& message);
  operator Kimbo::RummyCard() const;
  // One whose face nobody may see. Each call makes another card.
  static RummyCard Hidden() { return RummyCard({Common::NONE_CARDRANK, Common::NONE_CARDSUIT, true}); }

  // The card's name, under which hands and piles keep it; "facedown_card_7" for a hidden one.
  std::string GetCardId() const;
  // A hidden card that has got its face keeps its old name until this is called.
  std::string ResetCardId();

  bool operator==(const RummyCard& other) const { return card == other.card && isStolenCard == other.isStolenCard; }
  bool Is(const RummyCard& other) const { return *this == other && hiddenNumber_ == other.hiddenNumber_; }
  int GetMyIndexIn(const std::vector<RummyCard>& cards) const;  // -1 when it is not there

  bool IsEmpty() const;  // hidden: face down without rank and suit
  bool IsSameRankAndSuit(const RummyCard& other) const;
  // The kind of meld that the two could be part of. The ace is low.
  Kimbo::RummyType GetWatingMeldTypeWith(const RummyCard& other) const;
  bool IsMeldOrWatingMeldWith(const RummyCard& other) const { return GetWatingMeldTypeWith(other) != Kimbo::NONE; }

 private:
  int hiddenNumber_ = 0;
};

using RummyCards = std::vector<RummyCard>;

struct RummyMeld {
  Kimbo::RummyType type = Kimbo::NONE;
  RummyCards rummyCards;
  std::string conflictId;  // the card that another meld of the same hand needs too; both name it

  RummyMeld() = default;
  RummyMeld(Kimbo::RummyType type, RummyCards cards) : type(type), rummyCards(std::move(cards)) {}
  RummyMeld(const Kimbo::RummyMeld& message);
  operator Kimbo::RummyMeld() const;

  bool operator==(const RummyMeld& other) const { return type == other.type && rummyCards == other.rummyCards; }
  bool Contains(const RummyCard& card) const { return card.GetMyIndexIn(rummyCards) >= 0; }
  int GetPoints() const;
  const RummyCard* GetStolendCard() const;  // nullptr when no card of it was stolen
  std::string GetStolenID() const;          // the name of the meld on its table: it stays even when that card goes
  bool IsHaveEmptyCard() const;             // some card lacks its rank or its suit

 private:
  mutable std::string stolenCardID_;  // once somebody has asked for it
};

RummyCards CardsOutside(const std::vector<RummyMeld>& melds, RummyCards cards);  // those that are in none of them

class RummyClientDeck {  // for simulations; at a table the server deals
 public:
  RummyClientDeck(Common::CardRank startedRank, Common::CardRank endedRank);
  template <class Random> void Shuffle(Random& random) {
    remainingCards_ = cards_;
    std::ranges::shuffle(remainingCards_, random);
  }
  std::optional<Card> GetLastCard();  // none: it is empty, or was never shuffled

 private:
  std::vector<Card> cards_, remainingCards_;
};

}  // namespace plazio
