// A deck of protocol cards with a range of ranks, drawn from the top. The order of `cards` never changes. `remainCards`
// has the indexes of the cards that can still be drawn.
#pragma once
#include <optional>
#include <vector>

#include "protocol/card.h"

namespace plazio::Casino {

class Deck {  // No card can be drawn before the first Shuffle.
 public:
  // Has spades, clubs, diamonds and hearts, each from the first rank to the last. Shuffle before drawing.
  Deck(Common::CardRank firstRank, Common::CardRank lastRank);
  void Shuffle();                     // also puts back all cards that were drawn or removed
  std::optional<Card> GetLastCard();  // removes and returns the top card; empty if no card is left

  int IndexOf(const Card& card) const;  // index in `cards`; -1: not in this deck
  bool CanBeDrawn(const Card& card) const;
  void RemoveCard(const Card& card);    // from any position; afterwards it can't be drawn
  void PutBackOnTop(const Card& card);  // does nothing if the card can still be drawn
  // Exchanges the places of these cards in the order of drawing, if both can still be drawn.
  void Swap(const Card& a, const Card& b);

  std::vector<Card> cards;       // all cards, also those that were drawn
  std::vector<int> remainCards;  // indexes in `cards`; the last one is drawn next

 private:
  std::vector<int>::iterator FindRemaining(const Card& card);
};

}  // namespace plazio::Casino
