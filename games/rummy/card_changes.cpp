#include "games/rummy/card_changes.h"

#include <algorithm>

namespace plazio {

static int IndexOf(const CardIds& cards, const std::string& id) {
  const auto found = std::ranges::find(cards, id);
  return found == cards.end() ? -1 : int(found - cards.begin());
}

std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards) {
  std::vector<CardChangeInfo> changes;
  for (int wantedIndex = 0; wantedIndex < int(desCards.size()); ++wantedIndex) {
    const std::string& id = desCards[wantedIndex];
    // Unwanted cards stay until there are more cards than wanted.
    if (dirCards.size() > desCards.size()) {
      for (const std::string& other : CardIds(dirCards)) {  // a copy, because the loop removes cards
        if (IndexOf(desCards, other) >= 0) continue;
        const int index = IndexOf(dirCards, other);
        changes.push_back({.dirIndex = index,
                           .type = CardChangeType::DISCARD_A_CARD,
                           .cardID = other,
                           .currentCardIDsState = dirCards});
        dirCards.erase(dirCards.begin() + index);
      }
    }
    const int currentIndex = IndexOf(dirCards, id);
    if (currentIndex == wantedIndex) continue;
    const bool isNew = currentIndex < 0;
    changes.push_back({.dirIndex = currentIndex,
                       .desIndex = wantedIndex,
                       .type = isNew ? CardChangeType::ADDED_NEW_CARD : CardChangeType::CHANGED_POSITION,
                       .cardID = id,
                       .currentCardIDsState = dirCards});
    if (!isNew) dirCards.erase(dirCards.begin() + currentIndex);
    dirCards.insert(dirCards.begin() + std::min(size_t(wantedIndex), dirCards.size()), id);
  }
  return changes;
}

}  // namespace plazio
