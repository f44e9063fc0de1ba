// Finds the single changes that turn one order of cards into another.
#pragma once
#include <string>
#include <vector>

namespace plazio {

using CardIds = std::vector<std::string>;  // ids of a hand's cards, from left to right

// DISCARD_A_CARD: the card was removed, for any reason.
enum class CardChangeType { NONE, ADDED_NEW_CARD, DISCARD_A_CARD, CHANGED_POSITION };

// One card that is added to a hand, removed from it, or moved within it.
struct CardChangeInfo {
  // `dirIndex`: index before the change; -1 for a new card. `desIndex`: index after it; -1 for a removed card.
  int dirIndex = -1, desIndex = -1;
  CardChangeType type = CardChangeType::NONE;
  std::string cardID;           // the card that changes
  CardIds currentCardIDsState;  // the order just before this change; unused
};

// Returns the changes in the order in which they have to be made. `desCards` is the wanted order, `dirCards` the
// present one. A removal can be missing if the last wanted card is new, or if no card is wanted.
std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards);

}  // namespace plazio
