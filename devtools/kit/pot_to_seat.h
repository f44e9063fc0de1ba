// Gold that leaves the pot for a seat: chips gather, and then they go there.
#pragma once
#include "table/pot_money.h"

namespace plazio {

class XitoPotMoneyAnimItem : public Component {  // gold on its way
 public:
  void UpdateChip(int64_t money) { chipController->UpdateChipInPot(money, false); }
  void UpdateMoneyText(int64_t money);  // it rises and fades in
  Ref<XitoChipController> chipController;

 private:
  Ref<Label> moneyText_;
  Ref<XitoMoneyRunAnimation> moneyAnim_;
  FIELDS(XitoPotMoneyAnimItem, Component, chipController, moneyText_, moneyAnim_)
};

class XitoPotMoneyAnimController : public Singleton<XitoPotMoneyAnimController> {
 public:
  float timeItemMoveFromSeatToPot = 1;

  void SetSpeed(float potToSeat, float seatToPot) {  // seconds
    timeItemMoveFromPotToSeat_ = potToSeat;
    timeItemMoveFromSeatToPot = seatToPot;
  }
  void MoveMoneyFromPotToSeat(int64_t money, int seatPos);
  void DismissAll();

 private:
  Routine MovePotToSeat(int64_t money, int seatPos);
  Routine MoveChips(Ref<XitoPotMoneyAnimItem> item, int64_t money);
  Ref<XitoChipController> chipInPotController_;
  Ref<XitoPotViewController> potViewTextController_;
  std::vector<Ref<Object>> seats_;  // where an item goes to
  float timeItemMoveFromPotToSeat_ = 1;
  Ref<XitoPotMoneyAnimItem> item_;  // under way
  int64_t moved_ = 0;               // that has left the pot by now
  RunningRoutine move_;
  FIELDS(XitoPotMoneyAnimController, Component, chipInPotController_, potViewTextController_, seats_,
         timeItemMoveFromPotToSeat_)
};

}  // namespace plazio
