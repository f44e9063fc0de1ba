#include "devtools/kit/pot_to_seat.h"

#include "core/money.h"

namespace plazio {

COMPONENT(XitoPotMoneyAnimItem)
COMPONENT(XitoPotMoneyAnimController)

void XitoPotMoneyAnimItem::UpdateMoneyText(int64_t money) {
  moneyAnim_->NormalActionUpdate = [this](int64_t value) { moneyText_->text = "+" + std::to_string(value); };
  moneyAnim_->FinalActionUpdate = [this](int64_t value) { moneyText_->text = "+" + ToMoneyString(value); };
  moneyText_->object.SetActive(true);
  moneyAnim_->UpdateMoneyValue(money);
  const float x = moneyText_->object.position.x;
  const float startY = 75, endY = 30;  // design pixels above the chips
  moneyText_->object.position = {x, startY};
  moneyText_->MoveTo({x, endY}, 1s);
  moneyText_->alpha = 0;
  moneyText_->FadeTo(1, 1s);
}

void XitoPotMoneyAnimController::MoveMoneyFromPotToSeat(int64_t money, int seatPos) {
  DismissAll();
  move_ = Start(AnimateMoneyToSeat(money, seatPos));
}

void XitoPotMoneyAnimController::DismissAll() {
  move_.Stop();
  if (item_) item_->object.DestroyNow();
}

Routine XitoPotMoneyAnimController::AnimateMoneyToSeat(int64_t money, int seatPos) {
  const int64_t remainingPot = chipInPotController_->currentMoney - money;
  item_ = CreateFromTemplate<XitoPotMoneyAnimItem>(object);
  item_->UpdateMoneyText(money);
  potViewTextController_->Show(remainingPot);
  co_await MoveChipsFromPotToItem(item_, money);
  chipInPotController_->UpdateChipInPot(remainingPot, /*doAnimation=*/false);
  item_->UpdateChip(money);
  co_await 1s;  // The chips lie still before they move to the seat.
  co_await item_->MoveToWorld(seats_.at(seatPos)->WorldPosition(), Seconds(timeItemMoveFromPotToSeat_));
  item_->object.DestroyNow();
}

Routine XitoPotMoneyAnimController::MoveChipsFromPotToItem(Ref<XitoPotMoneyAnimItem> item, int64_t money) {
  const int64_t potMoney = chipInPotController_->currentMoney;
  const auto chips = item->chipController->CreateHiddenChips(money);
  const double startedAt = GameTime();
  moneyOutOfPot_ = 0;
  size_t startedChips = 0;
  constexpr Vec3 centreOfItem{};
  while (startedChips < chips.size()) {
    const double elapsedSeconds = GameTime() - startedAt;
    // All chips leave within a second.
    const auto dueChips = static_cast<size_t>(elapsedSeconds * static_cast<double>(chips.size()));
    for (; startedChips < std::min(dueChips, chips.size()); ++startedChips) {
      XitoChipItem& chip = *chips[startedChips];
      moneyOutOfPot_ += chip.moneyOfChip;
      chip.object.SetActive(true);
      chip.object.SetWorldPosition(chipInPotController_->object.WorldPosition());
      chip.MoveTo(centreOfItem, 0.3s).Then([this, item, &chip] {
        item->UpdateChip(moneyOutOfPot_);
        chip.object.SetActive(false);  // the item now shows the chip's gold in its own stacks
      });
    }
    chipInPotController_->UpdateChipInPot(potMoney - moneyOutOfPot_, /*doAnimation=*/false);
    co_await NextFrame();
  }
}

}  // namespace plazio
