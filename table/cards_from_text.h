// Reads cards from a string, for tests and templates.
#pragma once
#include <algorithm>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "table/cards.h"

namespace plazio {

// "4s 10h Ac" is the four of spades, the ten of hearts and the ace of clubs. Throws if a word is not a card.
inline std::vector<CardData> Cards(const std::string& text) {
  // In the order of CardNumber and CardShape.
  constexpr std::string_view ranks[] = {"A", "2", "3", "4", "5", "6", "7", "8", "9", "10", "J", "Q", "K"};
  constexpr std::string_view shapes = "hdcs";
  std::vector<CardData> cards;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    const auto number = std::ranges::find(ranks, word.substr(0, word.size() - 1)) - std::begin(ranks);
    const size_t shape = shapes.find(word.back());
    if (number == std::ssize(ranks) || shape == shapes.npos) throw std::invalid_argument("no card is called " + word);
    cards.emplace_back(CardShape(shape), CardNumber(number));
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
