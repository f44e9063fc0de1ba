// Finds the single changes that turn one order of cards into another.
#pragma once
#include <string>
#include <vector>

namespace plazio {

using CardIds = std::vector<std::string>;  // an order of cards begins with the leftmost

// `DISCARD_A_CARD` stands for any removal.
enum class CardChangeType { NONE, ADDED_NEW_CARD, DISCARD_A_CARD, CHANGED_POSITION };

// One card that is added, removed or moved.
struct CardChangeInfo {
  int dirIndex = -1;  // before the change; -1 for a new card
  int desIndex = -1;  // after the change; -1 for a removed card
  CardChangeType type = CardChangeType::NONE;
  std::string cardID;
  CardIds currentCardIDsState;  // the order just before this change; unused
};

// Returns the changes in the order in which they have to be made. `desCards` is the wanted order, `dirCards` the
// current one. A removal can be missing if the last wanted card is new, or if no card is wanted.
std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards);

}  // namespace plazio
