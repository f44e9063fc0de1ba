// Reads cards from a string, for tests and templates.
#pragma once
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "table/cards.h"

namespace plazio {

// "4s 10h Ac" is the four of spades, the ten of hearts and the ace of clubs. Throws if a word is not a card.
inline std::vector<CardData> Cards(const std::string& text) {
  std::vector<CardData> cards;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    const std::string rank = word.substr(0, word.size() - 1);
    // Each rank takes two characters, so its CardNumber is half of its position. An odd position, such as npos, means
    // that there is no such rank.
    const size_t number = std::string("A 2 3 4 5 6 7 8 9 10J Q K ").find(rank);
    const size_t shape = std::string("hdcs").find(word.back());  // in the order of CardShape
    if (rank.empty() || number % 2 || shape > 3) throw std::invalid_argument("no card is called " + word);
    cards.emplace_back(CardShape(shape), CardNumber(number / 2));
  }
  return cards;
}

// Returns the numbers that these cards have in messages.
inline std::vector<int> CardNumbers(const std::string& text) {
  std::vector<int> numbers;
  for (const CardData& card : Cards(text)) numbers.push_back(card.GetServerData());
  return numbers;
}

}  // namespace plazio
