#include "games/tienlen/result_info.h"

namespace plazio {

COMPONENT(TienlenPlayerUIResultInfo)

static constexpr size_t CardCountPerLine = 9;  // largest number of cards in a group; one fewer in the first group
// Width and height that each card takes up, and the space between two groups. All groups lie in one row.
static constexpr float CardSpaceX = 34, CardSpaceY = 48, groupGap = 12;

std::vector<TienlenPlayerUIResultInfo::CardSet> TienlenPlayerUIResultInfo::PackIntoGroups(
    std::vector<CardSet> cardSets) {
  for (size_t i = 0; i < cardSets.size(); ++i) {  // divides sets that are larger than a group
    if (cardSets[i].size() <= CardCountPerLine) continue;
    CardSet rest(cardSets[i].begin() + CardCountPerLine, cardSets[i].end());
    cardSets[i].resize(CardCountPerLine);
    cardSets.insert(cardSets.begin() + static_cast<long>(i) + 1, std::move(rest));
  }
  std::vector<CardSet> groups;
  while (!cardSets.empty()) {
    const size_t capacity = groups.empty() ? CardCountPerLine - 1 : CardCountPerLine;
    CardSet& group = groups.emplace_back();
    if (auto exactFit = std::ranges::find(cardSets, capacity, &CardSet::size); exactFit != cardSets.end()) {
      group = *exactFit;
      cardSets.erase(exactFit);
      continue;
    }
    for (auto set = cardSets.begin(); set != cardSets.end();) {  // moves each set that still fits into the group
      if (group.size() + set->size() > capacity) {
        ++set;
        continue;
      }
      group.insert(group.end(), set->begin(), set->end());
      set = cardSets.erase(set);
    }
  }
  return groups;
}

void TienlenPlayerUIResultInfo::ShowPenalty(std::vector<CardSet> cardSets) {
  std::erase_if(cardSets, [](const CardSet& set) { return set.empty(); });
  if (cardSets.empty()) return;
  constexpr float padding = 10, verticalPadding = 7;
  std::vector<CardSet> groups = PackIntoGroups(std::move(cardSets));
  // If all sets have nine cards, none fits into the first group, which stays empty.
  std::erase_if(groups, [](const CardSet& group) { return group.empty(); });
  float width = 2 * padding - groupGap;
  for (const CardSet& group : groups) width += group.size() * CardSpaceX + groupGap;
  cardBg_->object.SetActive(true);
  cardBg_->size = {width, CardSpaceY + 2 * verticalPadding};
  float x = padding + CardSpaceX / 2 - cardBg_->pivot.x * width;
  int depth = cardBg_->object.GetInSelfOrAncestors<Panel>()->depth;
  for (const CardSet& group : groups) {
    for (const CardData& data : group) {
      SmallCard& card = SmallCardManager::GetFreeCard(cardBg_->object);
      card.Show(data, ++depth);
      card.object.position = {x, 0};
      x += CardSpaceX;
      if (data.IsDefaultCard()) {  // stands for all 13 cards, and is labelled "13"
        lbMultipleCard_->object.SetActive(true);
        lbMultipleCard_->object.position = cardBg_->object.position + card.object.position;
      }
      useCardList_.push_back(card);
    }
    x += groupGap;
  }
}

void TienlenPlayerUIResultInfo::Hide() {
  PlayerUIResultInfo::Hide();
  for (auto& card : std::exchange(useCardList_, {})) {
    if (card) card->EndUse();
  }
  lbMultipleCard_->object.SetActive(false);
  cardBg_->object.SetActive(false);
}

}  // namespace plazio
