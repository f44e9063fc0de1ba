#include "devtools/tables/casino_deck.h"

#include <algorithm>
#include <numeric>

#include "toolkit/random.h"

namespace plazio::Casino {

Deck::Deck(Common::CardRank firstRank, Common::CardRank lastRank) {
  const int lowestRank = std::max<int>(firstRank, Common::ACE);  // `firstRank` may be NONE_CARDRANK
  for (int suit = Common::SPADES; suit <= Common::HEART; ++suit) {
    for (int rank = lowestRank; rank <= lastRank; ++rank) {
      cards.emplace_back(Common::CardRank(rank), Common::CardSuit(suit));
    }
  }
}

void Deck::Shuffle() {
  remainCards.resize(cards.size());
  std::iota(remainCards.begin(), remainCards.end(), 0);
  plazio::Shuffle(remainCards);
}

std::optional<Card> Deck::GetLastCard() {
  if (remainCards.empty()) return {};
  const int top = remainCards.back();
  remainCards.pop_back();
  return cards[top];
}

int Deck::IndexInCards(const Card& card) const {
  const auto found = std::ranges::find(cards, card);
  return found == cards.end() ? -1 : static_cast<int>(found - cards.begin());
}

std::vector<int>::iterator Deck::FindRemaining(const Card& card) {
  return std::ranges::find(remainCards, IndexInCards(card));
}

bool Deck::CanBeDrawn(const Card& card) const { return std::ranges::count(remainCards, IndexInCards(card)); }

void Deck::RemoveCard(const Card& card) {
  if (const auto found = FindRemaining(card); found != remainCards.end()) remainCards.erase(found);
}

void Deck::PutBackOnTop(const Card& card) {
  if (const int index = IndexInCards(card); index >= 0 && !CanBeDrawn(card)) remainCards.push_back(index);
}

void Deck::Swap(const Card& a, const Card& b) {
  const auto first = FindRemaining(a), second = FindRemaining(b);
  if (first != remainCards.end() && second != remainCards.end()) std::iter_swap(first, second);
}

}  // namespace plazio::Casino
