#include "games/tienlen/result_info.h"

namespace plazio {

COMPONENT(TienlenPlayerUIResultInfo)

static constexpr size_t CardCountPerLine = 9;
static constexpr float CardSpaceX = 34, CardSpaceY = 48;

std::vector<TienlenPlayerUIResultInfo::CardSet> TienlenPlayerUIResultInfo::LinesOf(std::vector<CardSet> cardSets) {
  for (size_t i = 0; i < cardSets.size(); ++i) {  // what fits nowhere is divided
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
  const std::vector<CardSet> lines = LinesOf(std::move(cardSets));
  const size_t longest = std::ranges::max(lines, {}, &CardSet::size).size();
  cardBg_->object.SetActive(true);
  cardBg_->size = {longest * CardSpaceX + 20, lines.size() * CardSpaceY + 14};
  const float middle = (0.5f - cardBg_->pivot.x) * cardBg_->size.x;
  int depth = cardBg_->object.GetAbove<Panel>()->depth;
  for (size_t k = 0; k < lines.size(); ++k) {
    for (size_t i = 0; i < lines[k].size(); ++i) {
      SmallCard& card = SmallCardManager::GetFreeCard(cardBg_->object);
      card.Show(lines[k][i], ++depth);
      card.object.position = {middle + (i - lines[k].size() / 2.f + 0.5f) * CardSpaceX,
                              (k + 0.5f) * CardSpaceY + 7 - cardBg_->size.y / 2};
      if (lines[k][i].IsDefaultCard()) {
        lbMultipleCard_->object.SetActive(true);
        lbMultipleCard_->object.position = cardBg_->object.position + card.object.position;
      }
      useCardList_.push_back(card);
    }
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
