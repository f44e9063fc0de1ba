#include "games/maubinh/chips.h"

#include "table/chips.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MBChipBotView)
COMPONENT(MBChipController)

void MBChipController::ThrowChip(int seatUI, Vec2 worldPosition, int64_t amount) {
  Logger::Info("MBChipController - pos seat ----> " + std::to_string(seatUI));
  MBChipBotView& pot = *Pots_.at(static_cast<size_t>(seatUI));
  pot.AddChipIntoPot(amount);
  pot.ShowAndMoveTo(worldPosition);
}

void MBChipBotView::AddChipIntoPot(int64_t money) {
  int64_t unit = 1;  // value of the first digit of `money`
  while (money / unit >= 10) unit *= 10;
  const Vec2 top = CreatChipItem(static_cast<int>(money / unit), unit, {});
  const int64_t nextUnit = unit / 10;  // value of the second digit; 0 if there is none
  if (nextUnit) CreatChipItem(static_cast<int>(money / nextUnit % 10), nextUnit, top);
}

Vec2 MBChipBotView::CreatChipItem(int count, int64_t chipValue, Vec2 top) {
  constexpr float firstStep = 5, step = 6;  // from `top` to the first chip, and between two chips
  Logger::Info(Format("CreatChipItem - {0} - {1}", count, chipValue));
  for (int i = 0; i < count; ++i) {
    top.y += i ? step : firstStep;
    RecycleMono& chip = chipPools_.GetFreeObject<RecycleMono>(object);
    chip.object.SetActive(false);
    chip.object.SetSiblingIndex(static_cast<int>(object.Children().size()) - 1);
    chip.object.position = top;
    chip.object.GetInTree<Sprite>()->picture = XitoChipSpriteHolder::GetSprite(chipValue);
    ChipItems_.push_back(chip);
  }
  return top;
}

void MBChipBotView::ShowAndMoveTo(Vec2 worldPosition) { Start(Throw(worldPosition)); }

Routine MBChipBotView::Throw(Vec2 worldPosition) {
  constexpr size_t maxSlowChips = 10;  // one chip appears every 0.1 s; if there are more, all appear within one second
  const auto chips = ChipItems_;
  const Seconds interval(chips.size() > maxSlowChips ? 1. / static_cast<double>(chips.size()) : 0.1);
  for (auto& chip : chips) {
    co_await interval;
    if (chip->isUsed) chip->object.SetActive(true);
  }
  co_await 1s;
  co_await Move(worldPosition, 2s);
}

Routine MBChipBotView::Move(Vec2 worldPosition, Seconds time) {
  co_await MoveToWorld(worldPosition, time);
  HideChip();
  object.position = startPosition_;
}

void MBChipBotView::HideChip() {
  for (auto& chip : std::exchange(ChipItems_, {})) chip->EndUse();
}

}  // namespace plazio
