#include "table/pot_money.h"

#include "core/money.h"
#include "protocol/numbers.h"

namespace plazio {

COMPONENT(XitoMoneyRunAnimation)
COMPONENT(XitoPotViewController)

void XitoMoneyRunAnimation::UpdateMoneyValue(int64_t nextValue) {
  tween_.Stop();  // otherwise its end would show the old amount
  const bool didLastRunBeginAtThisValue = currentValue_ == nextValue;
  if (didLastRunBeginAtThisValue) return FinalActionUpdate(nextValue);
  currentValue_ = nextValue_;
  nextValue_ = nextValue;
  auto showProgress = [this, from = currentValue_, nextValue](float progress) {
    NormalActionUpdate(SaturatingCast<int64_t>(std::lerp(double(from), double(nextValue), double(progress))));
  };
  tween_ = StartTween(*this, this, showProgress, Seconds(duration)).Then([this, nextValue] {
    FinalActionUpdate(nextValue);
  });
}

void XitoPotViewController::Init() {
  moneyAnim_ = object.Add<XitoMoneyRunAnimation>();
  moneyAnim_->NormalActionUpdate = [this](int64_t value) { potMoneyText_->text = std::to_string(value); };
  moneyAnim_->FinalActionUpdate = [this](int64_t value) { potMoneyText_->text = ToMoneyString(value); };
}

void XitoPotViewController::Show(int64_t money) {
  if (!moneyAnim_) Init();  // before the object is first active, OnCreated was not called
  object.SetActive(moneyAnim_->GetCurrentMoneyValue() > 0 || money > 0);
  moneyAnim_->UpdateMoneyValue(money);
}

}  // namespace plazio
