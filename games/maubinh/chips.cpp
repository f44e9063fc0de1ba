#include "games/maubinh/chips.h"

#include "table/chips.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MBChipBotView)
COMPONENT(MBChipController)

void MBChipController::ThrowChip(int posSeat, Vec2 tarPos, int64_t chip) {
  Logger::Info("MBChipController - pos seat ----> " + std::to_string(posSeat));
  MBChipBotView& pot = *Pots_.at(static_cast<size_t>(posSeat));
  pot.AddChipIntoPot(chip);
  pot.ShowAndMoveTo(tarPos);
}

void MBChipBotView::AddChipIntoPot(int64_t money) {
  int64_t unit = 1;
  while (money / unit >= 10) unit *= 10;
  const Vec2 top = CreatChipItem(static_cast<int>(money / unit), unit, {});
  if (unit >= 10) CreatChipItem(static_cast<int>(money / (unit / 10) % 10), unit / 10, top);
}

Vec2 MBChipBotView::CreatChipItem(int numberChip, int64_t typeChip, Vec2 posShow) {
  constexpr float firstStep = 5, step = 6;
  Logger::Info(Format("CreatChipItem - {0} - {1}", numberChip, typeChip));
  for (int i = 0; i < numberChip; ++i) {
    posShow.y += i ? step : firstStep;
    RecycleMono& chip = chipPools_.GetFreeObject<RecycleMono>(object);
    chip.object.SetActive(false);
    chip.object.SetSiblingIndex(static_cast<int>(object.Children().size()) - 1);
    chip.object.position = posShow;
    chip.object.GetInChildren<Sprite>()->picture = XitoChipSpriteHolder::GetSprite(typeChip);
    ChipItems_.push_back(chip);
  }
  return posShow;
}

void MBChipBotView::ShowAndMoveTo(Vec2 posTaget) { Start(Throw(posTaget)); }

Routine MBChipBotView::Throw(Vec2 posTaget) {
  constexpr size_t maxSlowChips = 10;  // one chip appears every 0.1 s; if there are more, all appear within one second
  const auto chips = ChipItems_;
  const Seconds interval(chips.size() > maxSlowChips ? 1. / static_cast<double>(chips.size()) : 0.1);
  for (auto& chip : chips) {
    co_await interval;
    if (chip->isUsed) chip->object.SetActive(true);
  }
  co_await 1s;
  co_await Move(posTaget, 2s);
}

Routine MBChipBotView::Move(Vec2 targetPosition, Seconds time) {
  co_await MoveToWorld(targetPosition, time);
  HideChip();
  object.position = startPosition_;
}

void MBChipBotView::HideChip() {
  for (auto& chip : std::exchange(ChipItems_, {})) chip->EndUse();
}

}  // namespace plazio
