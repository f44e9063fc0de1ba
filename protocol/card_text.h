// For tests and automatic players: protocol cards as short text, such as "4s 10h Ac 2d".
#pragma once
#include <algorithm>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/card.h"

namespace plazio {

// Indexed by Common::CardRank. Index 0 means no rank.
inline constexpr std::string_view cardRankTexts[] = {"",  "A", "2", "3",  "4", "5", "6",
                                                     "7", "8", "9", "10", "J", "Q", "K"};
inline constexpr std::string_view cardSuitLetters = " scdh";  // indexed by Common::CardSuit; index 0 means no suit

// Throws std::invalid_argument if a word is not a card.
inline std::vector<Card> ReadCards(const std::string& text) {
  std::vector<Card> cards;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    const std::string rankText = word.substr(0, word.size() - 1);
    const auto rank = std::ranges::find(cardRankTexts, rankText) - std::begin(cardRankTexts);
    const size_t suit = cardSuitLetters.find(word.back());
    const bool isCard = word.size() >= 2 && rank < std::ssize(cardRankTexts) && suit != std::string_view::npos;
    if (!isCard) throw std::invalid_argument("no card is called " + word);
    cards.emplace_back(Common::CardRank(rank), Common::CardSuit(suit));
  }
  return cards;
}

inline std::string CardsToText(const std::vector<Card>& cards) {
  std::string text;
  for (const Card& card : cards) {
    if (!text.empty()) text += ' ';
    text += cardRankTexts[card.cardRank];
    text += cardSuitLetters[card.cardSuit];
  }
  return text;
}

}  // namespace plazio
