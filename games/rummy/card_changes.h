// How one order of cards becomes another, card by card.
#pragma once
#include <string>
#include <vector>

namespace plazio {

using CardIds = std::vector<std::string>;  // of a hand, from left to right

enum class CardChangeType { NONE, ADDED_NEW_CARD, DISCARD_A_CARD, CHANGED_POSITION };

struct CardChangeInfo {
  int dirIndex = -1, desIndex = -1;  // before and after; -1 for a card that came, or that left
  CardChangeType type = CardChangeType::NONE;
  std::string cardID;
  CardIds currentCardIDsState;  // just before this change
};

std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards);  // wanted, present

}  // namespace plazio
