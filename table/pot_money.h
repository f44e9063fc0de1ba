// The amount of the pot, as a number that runs up or down to each new amount.
#pragma once
#include "table/chip_display.h"
#include "toolkit/singleton.h"

namespace plazio {

// Calculates the running number. NormalActionUpdate and FinalActionUpdate have to show it.
class XitoMoneyRunAnimation : public Component {
 public:
  std::function<void(int64_t)> NormalActionUpdate, FinalActionUpdate;  // show the number while it runs, and at the end
  float duration = 1;                                                  // seconds

  // Runs from the last target to this amount. If the last run began at this amount, returns to it immediately.
  void UpdateMoneyValue(int64_t nextValue);
  // Returns the amount at which the last run began, not the visible one.
  int64_t GetCurrentMoneyValue() const { return currentValue_; }

  // ---- not used by the app
  // Adds to GetCurrentMoneyValue, not to the visible amount.
  void Inc(int increasedValue) { UpdateMoneyValue(currentValue_ + increasedValue); }
  void start() { currentValue_ = -1; }  // the next update runs even to the same amount

 private:
  int64_t currentValue_ = 0, nextValue_ = 0;  // start and target of the last run
  Tween tween_;
  FIELDS(XitoMoneyRunAnimation, Component, duration)
};

// Shows the amount of the pot in rummy, although the name says Xito.
class XitoPotViewController : public Component {
 public:
  // Runs to this amount. Hides the pot if the amount is 0 and the last run also began at 0.
  void Show(int64_t money);
  void Dismiss() { object.SetActive(false); }  // keeps the amount: the next Show runs from it
  void OnCreated() override { Init(); }

 private:
  void Init();  // adds moneyAnim_
  Ref<Label> potMoneyText_;
  Ref<XitoMoneyRunAnimation> moneyAnim_;
  FIELDS(XitoPotViewController, Component, potMoneyText_)
};

}  // namespace plazio
