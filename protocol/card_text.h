// For tests: protocol cards as short text, such as "4s 10h Ac 2d".
#pragma once
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "protocol/card.h"

namespace plazio {

inline std::vector<Card> ReadCards(const std::string& text) {
  std::vector<Card> cards;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    const size_t rank = std::string("  A 2 3 4 5 6 7 8 9 10J Q K ").find(word.substr(0, word.size() - 1));
    const size_t suit = std::string(" scdh").find(word.back());
    if (word.size() < 2 || rank % 2 || suit > 4) throw std::invalid_argument("no card is called " + word);
    cards.emplace_back(Common::CardRank(rank / 2), Common::CardSuit(suit));
  }
  return cards;
}

inline std::string CardsToText(const std::vector<Card>& cards) {
  std::string text;
  for (const Card& card : cards) {
    const int rank = card.cardRank;
    text += text.empty() ? "" : " ";
    text += rank == 1 ? "A" : rank <= 10 ? std::to_string(rank) : std::string(1, "JQK"[rank - 11]);
    text += " scdh"[card.cardSuit];
  }
  return text;
}

}  // namespace plazio
