#include "table/cards.h"

#include <algorithm>

namespace plazio {
namespace {

// Returns the part of a picture's name that stands for this rank, such as "10" or "j".
std::string RankInPictureName(CardNumber number) {
  switch (number) {
    case CardNumber::CARD_A: return "a";
    case CardNumber::CARD_J: return "j";
    case CardNumber::CARD_Q: return "q";
    case CardNumber::CARD_K: return "k";
    default: return std::to_string(int(number) + 1);  // CARD_2 has the value 1
  }
}

// Returns the part of a suit symbol's picture name that stands for this suit, such as "dia".
std::string SuitInSymbolName(CardShape shape) {
  switch (shape) {
    case CardShape::Heart: return "heart";
    case CardShape::Dia: return "dia";
    case CardShape::Clover: return "clover";
    case CardShape::Spade: return "spade";
    default: return "none";
  }
}

size_t CardCountOfCombination(JocboType jocbo) {
  switch (jocbo) {
    case JocboType::Rotiple:
    case JocboType::Stiple:
    case JocboType::Fullhouse:
    case JocboType::Flush:
    case JocboType::Mountain:
    case JocboType::Straight: return 5;
    case JocboType::Fourcard:
    case JocboType::Twopair: return 4;
    case JocboType::Triple: return 3;
    case JocboType::Onepair: return 2;
    case JocboType::Top: return 1;
    default: return 0;
  }
}

}  // namespace

std::string CardData::RedRankSprite() const { return "card_num_red_" + RankInPictureName(number); }

std::string CardData::SuitSprite() const { return "card_" + SuitInSymbolName(type) + "_s"; }

std::string CardData::CentreSprite() const {
  const bool isCourtCard = number >= CardNumber::CARD_J;
  return "card_" + SuitInSymbolName(type) + (isCourtCard ? "_" + RankInPictureName(number) : "");
}

std::vector<CardData> CardData::GetPureJocboCardList(JocboType jocbo, std::span<const CardData> cards) {
  const auto combination = cards.first(std::min(cards.size(), CardCountOfCombination(jocbo)));
  return {combination.begin(), combination.end()};
}

}  // namespace plazio
