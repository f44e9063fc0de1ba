#include "games/tienlen/result_info.h"

namespace plazio {

COMPONENT(TienlenPlayerUIResultInfo)

static constexpr size_t CardCountPerLine = 9;
// Width and height that each card takes up, and the space between two rows. The rows lie side by side.
static constexpr float CardSpaceX = 34, CardSpaceY = 48, rowGap = 12;

std::vector<TienlenPlayerUIResultInfo::CardSet> TienlenPlayerUIResultInfo::SplitIntoRows(
    std::vector<CardSet> cardSets) {
  for (size_t i = 0; i < cardSets.size(); ++i) {  // divides sets that are longer than a row
    if (cardSets[i].size() <= CardCountPerLine) continue;
    CardSet rest(cardSets[i].begin() + CardCountPerLine, cardSets[i].end());
    cardSets[i].resize(CardCountPerLine);
    cardSets.insert(cardSets.begin() + static_cast<long>(i) + 1, std::move(rest));
  }
  std::vector<CardSet> rows;
  while (!cardSets.empty()) {
    const size_t capacity = rows.empty() ? CardCountPerLine - 1 : CardCountPerLine;
    CardSet& row = rows.emplace_back();
    if (auto exactFit = std::ranges::find(cardSets, capacity, &CardSet::size); exactFit != cardSets.end()) {
      row = *exactFit;
      cardSets.erase(exactFit);
      continue;
    }
    std::erase_if(cardSets, [&](const CardSet& set) {
      if (row.size() + set.size() > capacity) return false;
      row.insert(row.end(), set.begin(), set.end());
      return true;
    });
  }
  return rows;
}

void TienlenPlayerUIResultInfo::ShowPenalty(std::vector<CardSet> cardSets) {
  std::erase_if(cardSets, [](const CardSet& set) { return set.empty(); });
  if (cardSets.empty()) return;
  constexpr float padding = 10;
  std::vector<CardSet> rows = SplitIntoRows(std::move(cardSets));
  std::erase_if(rows, [](const CardSet& row) { return row.empty(); });
  float width = 2 * padding - rowGap;
  for (const CardSet& row : rows) width += row.size() * CardSpaceX + rowGap;
  cardBg_->object.SetActive(true);
  cardBg_->size = {width, CardSpaceY + 14};
  float x = padding + CardSpaceX / 2 - cardBg_->pivot.x * width;
  int depth = cardBg_->object.GetInParents<Panel>()->depth;
  for (const CardSet& row : rows) {
    for (const CardData& data : row) {
      SmallCard& card = SmallCardManager::GetFreeCard(cardBg_->object);
      card.Show(data, ++depth);
      card.object.position = {x, 0};
      x += CardSpaceX;
      if (data.IsDefaultCard()) {
        lbMultipleCard_->object.SetActive(true);
        lbMultipleCard_->object.position = cardBg_->object.position + card.object.position;
      }
      useCardList_.push_back(card);
    }
    x += rowGap;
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
