// Finds the single changes that turn one order of cards into another.
#pragma once
#include <string>
#include <vector>

namespace plazio {

using CardIds = std::vector<std::string>;  // ids of a hand's cards, from left to right

// DISCARD_A_CARD: the card was removed, for any reason.
enum class CardChangeType { NONE, ADDED_NEW_CARD, DISCARD_A_CARD, CHANGED_POSITION };

struct CardChangeInfo {
  // Index before the change, -1 for a new card; index after the change, -1 for a removed card.
  int dirIndex = -1, desIndex = -1;
  CardChangeType type = CardChangeType::NONE;
  std::string cardID;
  CardIds currentCardIDsState;  // the order just before this change
};

// `desCards` is the wanted order, `dirCards` the present one.
std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards);

}  // namespace plazio
