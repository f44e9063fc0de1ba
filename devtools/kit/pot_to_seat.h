// Shows how gold moves from the pot to a seat. The chips leave the pot one by one and then move to the seat together.
// The app does not use this.
#pragma once
#include "table/pot_money.h"

namespace plazio {

class XitoPotMoneyAnimItem : public Component {  // the moving chips, and their amount
 public:
  void UpdateChip(int64_t money) { chipController->UpdateChipInPot(money, /*doAnimation=*/false); }
  void UpdateMoneyText(int64_t money);  // counts up to the amount while the text moves down and fades in
  Ref<XitoChipController> chipController;

 private:
  Ref<Label> moneyText_;
  Ref<XitoMoneyRunAnimation> moneyAnim_;
  FIELDS(XitoPotMoneyAnimItem, Component, chipController, moneyText_, moneyAnim_)
};

class XitoPotMoneyAnimController : public Singleton<XitoPotMoneyAnimController> {
 public:
  float timeItemMoveFromSeatToPot = 1;  // seconds; has no effect

  void SetSpeed(float potToSeatSeconds, float seatToPotSeconds) {
    timeItemMoveFromPotToSeat_ = potToSeatSeconds;
    timeItemMoveFromSeatToPot = seatToPotSeconds;
  }
  // Replaces a running animation. `seatPos` is an index of `seats_`.
  void MoveMoneyFromPotToSeat(int64_t money, int seatPos);
  void DismissAll();  // stops the animation and removes its chips

 private:
  Routine AnimateMoneyToSeat(int64_t money, int seatPos);
  // Moves the chips from the pot to the item, one by one, within a second.
  Routine MoveChipsFromPotToItem(Ref<XitoPotMoneyAnimItem> item, int64_t money);
  Ref<XitoChipController> chipInPotController_;
  Ref<XitoPotViewController> potViewTextController_;  // the pot's amount as a number
  std::vector<Ref<Object>> seats_;                    // positions to which the chips move
  float timeItemMoveFromPotToSeat_ = 1;               // seconds
  Ref<XitoPotMoneyAnimItem> item_;                    // the chips that are moving
  int64_t moneyOutOfPot_ = 0;                         // gold that already left the pot
  RunningRoutine move_;
  FIELDS(XitoPotMoneyAnimController, Component, chipInPotController_, potViewTextController_, seats_,
         timeItemMoveFromPotToSeat_)
};

}  // namespace plazio
