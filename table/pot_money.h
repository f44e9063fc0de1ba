// The pot in figures that run to a new amount, and what leaves it for a seat.
#pragma once
#include "table/chip_display.h"
#include "toolkit/singleton.h"

namespace plazio {

class XitoMoneyRunAnimation : public Component {
 public:
  std::function<void(int64_t)> NormalActionUpdate, FinalActionUpdate;  // on the way, and at the end
  float duration = 1;                                                  // seconds

  void UpdateMoneyValue(int64_t nextValue);
  int64_t GetCurrentMoneyValue() const { return currentValue_; }  // where it began to run
  void Inc(int increasedValue) { UpdateMoneyValue(currentValue_ + increasedValue); }
  void start() { currentValue_ = -1; }  // it runs to the next value, even if that shows already

 private:
  int64_t currentValue_ = 0, nextValue_ = 0;
  Motion run_;
  FIELDS(XitoMoneyRunAnimation, Component, duration)
};

class XitoPotViewController : public Component {
 public:
  void Show(int64_t money);
  void Dismiss() { object.SetActive(false); }
  void OnCreated() override { Init(); }

 private:
  void Init();
  Ref<Label> potMoneyText_;
  Ref<XitoMoneyRunAnimation> moneyAnim_;
  FIELDS(XitoPotViewController, Component, potMoneyText_)
};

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
  Running move_;
  FIELDS(XitoPotMoneyAnimController, Component, chipInPotController_, potViewTextController_, seats_,
         timeItemMoveFromPotToSeat_)
};

}  // namespace plazio
