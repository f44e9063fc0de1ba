#include "games/maubinh/end_game_effect.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "table/money_animation.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MBEndGameEffect)

static std::string SignedMoney(int64_t amount) { return (amount > 0 ? "+" : "") + MakeStringMoney(amount); }

Object& MBEndGameEffect::ShowCopy(const TemplateRef& effect, Object& parent, Seconds time) {
  Object& copy = CopyTree(*effect.prototype, parent);
  copy.position = {};
  copy.SetActive(true);
  copy.DestroyAfter(time);
  return copy;
}

void MBEndGameEffect::ShowChiResult(Object& parent, int64_t amount, Seconds time) const {
  const TemplateRef* effect = &drawchiResult_;
  if (amount > 0) effect = &winchiResult_;
  if (amount < 0) effect = &losechiResult_;
  ShowCopy(*effect, parent, time);
}

void MBEndGameEffect::ShowMoneyResult(Object& parent, int64_t amount, Seconds time) const {
  const std::string text = SignedMoney(amount);
  Logger::Info(Format("{0}---ShowMoney==>{1}", MyInfo::Instance().NIckname(), text));
  auto& animation = *ShowCopy(moneyResult_, parent, time).Get<RoomMoneyAnimation>();
  animation.Show(text, /*isWon=*/amount > 0);
  animation.Animation();
}

void MBEndGameEffect::ShowWhyPaidLess(Object& parent, const std::string& reason, Seconds time) const {
  if (!reason.empty()) ShowCopy(whyLess_, parent, time).Get<Label>()->text = reason;
}

void MBEndGameEffect::ShowAceChi(Object& parent, int64_t amount, Seconds time) const {
  if (!amount) return;
  const char* textKey = amount > 0 ? "@Tuvo_AcesWon" : "@Tuvo_AcesLost";
  ShowCopy(ace_eff_, parent, time).GetInTree<Label>()->text = Translate(textKey) + " " + SignedMoney(amount);
}

Routine MBEndGameEffect::ShowEffect(Ref<Object> banner) {
  banner->SetActive(true);
  co_await 2s;
  banner->SetActive(false);
}

}  // namespace plazio
