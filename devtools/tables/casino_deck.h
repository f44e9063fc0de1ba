// A deck of cards with a range of ranks.
#pragma once
#include <optional>
#include <vector>

#include "protocol/card.h"

namespace plazio::Casino {

class Deck {
 public:
  // Has all four suits, each from the first rank to the last. No card can be drawn before the first Shuffle.
  Deck(Common::CardRank firstRank, Common::CardRank lastRank);
  void Shuffle();                     // also puts back all cards that were drawn or removed
  std::optional<Card> GetLastCard();  // draws the top card; empty if no card is left

  int IndexInCards(const Card& card) const;  // -1 if the deck has no such card
  bool CanBeDrawn(const Card& card) const;
  void RemoveCard(const Card& card);    // The card can no longer be drawn.
  void PutBackOnTop(const Card& card);  // does nothing if the card can still be drawn
  // Exchanges these two cards in the order of drawing, if both can still be drawn.
  void Swap(const Card& a, const Card& b);

  std::vector<Card> cards;       // all cards in a fixed order, also those that were drawn
  std::vector<int> remainCards;  // indexes in `cards` of the cards that can be drawn, the top card last

 private:
  std::vector<int>::iterator FindRemaining(const Card& card);
};

}  // namespace plazio::Casino
