#include "games/rummy/card_changes.h"

#include <algorithm>

namespace plazio {

static int IndexOf(const CardIds& cards, const std::string& id) {
  const auto found = std::ranges::find(cards, id);
  return found == cards.end() ? -1 : int(found - cards.begin());
}

std::vector<CardChangeInfo> GetCardChangeList(const CardIds& desCards, CardIds dirCards) {
  std::vector<CardChangeInfo> changes;
  const auto put = [&](const std::string& id, int at) {
    dirCards.insert(dirCards.begin() + std::min(size_t(at), dirCards.size()), id);
  };
  for (int wanted = 0; wanted < int(desCards.size()); ++wanted) {
    const std::string& id = desCards[wanted];
    if (dirCards.size() > desCards.size()) {
      for (const std::string& other : CardIds(dirCards)) {
        if (IndexOf(desCards, other) >= 0) continue;
        const int at = IndexOf(dirCards, other);
        changes.push_back({at, -1, CardChangeType::DISCARD_A_CARD, other, dirCards});
        dirCards.erase(dirCards.begin() + at);
      }
    }
    const int present = IndexOf(dirCards, id);
    if (present == wanted) continue;
    changes.push_back({present, wanted, present < 0 ? CardChangeType::ADDED_NEW_CARD : CardChangeType::CHANGED_POSITION,
                       id, dirCards});
    if (present >= 0) dirCards.erase(dirCards.begin() + present);
    put(id, wanted);
  }
  return changes;
}

}  // namespace plazio
