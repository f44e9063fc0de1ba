#include "games/tienlen/result_info.h"

namespace plazio {

COMPONENT(TienlenPlayerUIResultInfo)

static constexpr size_t CardCountPerLine = 9;
static constexpr float CardSpaceX = 34, CardSpaceY = 48, rowGap = 12;  // the rows lie side by side

std::vector<TienlenPlayerUIResultInfo::CardSet> TienlenPlayerUIResultInfo::SplitIntoRows(
    std::vector<CardSet> cardSets) {
  for (size_t i = 0; i < cardSets.size(); ++i) {  // divides sets that are longer than a row
    if (cardSets[i].size() <= CardCountPerLine) continue;
    CardSet rest(cardSets[i].begin() + CardCountPerLine, cardSets[i].end());
    cardSets[i].resize(CardCountPerLine);
    cardSets.insert(cardSets.begin() + static_cast<long>(i) + 1, std::move(rest));
  }
  std::vector<CardSet> lines;
  while (!cardSets.empty()) {
    const size_t room = lines.empty() ? CardCountPerLine - 1 : CardCountPerLine;
    CardSet& line = lines.emplace_back();
    if (auto exact = std::ranges::find(cardSets, room, &CardSet::size); exact != cardSets.end()) {
      line = *exact;
      cardSets.erase(exact);
      continue;
    }
    std::erase_if(cardSets, [&](const CardSet& set) {
      if (line.size() + set.size() > room) return false;
      line.insert(line.end(), set.begin(), set.end());
      return true;
    });
  }
  return lines;
}

void TienlenPlayerUIResultInfo::ShowPenalty(std::vector<CardSet> cardSets) {
  std::erase_if(cardSets, [](const CardSet& set) { return set.empty(); });
  if (cardSets.empty()) return;
  constexpr float air = 10;
  std::vector<CardSet> lines = SplitIntoRows(std::move(cardSets));
  std::erase_if(lines, [](const CardSet& line) { return line.empty(); });
  float width = 2 * air - rowGap;
  for (const CardSet& line : lines) width += line.size() * CardSpaceX + rowGap;
  cardBg_->object.SetActive(true);
  cardBg_->size = {width, CardSpaceY + 14};
  float x = air + CardSpaceX / 2 - cardBg_->pivot.x * width;
  int depth = cardBg_->object.GetInParents<Panel>()->depth;
  for (const CardSet& line : lines) {
    for (const CardData& data : line) {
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
