#include "games/maubinh/end_game_effect.h"

#include "core/money.h"
#include "core/text_marks.h"

namespace plazio {

COMPONENT(MBEndGameEffect)

Object& MBEndGameEffect::ShowCopy(const Template& effect, Object& parent, Seconds time) {
  Object& copy = CopyTree(*effect.prototype, parent);
  copy.position = {};
  copy.SetActive(true);
  copy.Destroy(time);
  return copy;
}

void MBEndGameEffect::ShowChiResult(Object& parent, int64_t amount, Seconds time) const {
  ShowCopy(amount > 0 ? winchiResult_ : amount < 0 ? losechiResult_ : drawchiResult_, parent, time);
}

void MBEndGameEffect::ShowMoneyResult(Object& parent, int64_t amount, Seconds time) const {
  SetTextSprite(*ShowCopy(moneyResult_, parent, time).GetBelow<Label>(), MakeStringMoney(amount), amount > 0);
}

Routine MBEndGameEffect::ShowEffect(Ref<Object> banner) {
  banner->SetActive(true);
  co_await 2s;
  banner->SetActive(false);
}

}  // namespace plazio
