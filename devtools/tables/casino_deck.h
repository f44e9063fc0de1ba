// A deck of protocol cards over a range of ranks, drawn from its top. The cards stay in the order in which they were
// made; what is left of the deck is a list of their numbers.
#pragma once
#include <optional>
#include <vector>

#include "protocol/card.h"

namespace plazio::Casino {

class Deck {
 public:
  // Spades, clubs, diamonds and hearts, each from the first rank to the last. It has to be shuffled before it is drawn.
  Deck(Common::CardRank startedRank, Common::CardRank endedRank);
  void Shuffle();
  std::optional<Card> GetLastCard();  // takes the top card

  int IndexOf(const Card& card) const;      // in `cards`; -1: it belongs to another deck
  bool Remains(const Card& card) const;     // it can still be drawn
  void Take(const Card& card);              // out of the middle
  void PutBack(const Card& card);           // on top, unless it is there already
  void Swap(const Card& a, const Card& b);  // their places in the order of drawing

  std::vector<Card> cards;
  std::vector<int> remainCards;  // the last one is drawn next

 private:
  std::vector<int>::iterator Find(const Card& card);
};

}  // namespace plazio::Casino
