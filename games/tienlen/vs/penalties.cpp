#include "games/tienlen/vs/penalties.h"

#include "core/money.h"
#include "core/sound_manager.h"
#include "games/tienlen/rules_codes.h"
#include "protocol/numbers.h"

namespace plazio {

COMPONENT(TienlenVSResultMultiple)
COMPONENT(TienlenVSPenaltyManager)

// Unlike a minus sign, this can't overflow.
static int64_t Negate(int64_t amount) { return SaturatingMultiply(amount, -1); }

PenaltyData PenaltyData::FromMessage(const Tienlen::PenaltyInfo& info) {
  constexpr CardData threeOfSpades{CardShape::Spade, CardNumber::CARD_3};
  PenaltyData data{.cards = CardData::ConvertCardList(info.cards()), .multiple = info.penalty_score(), .position = {}};
  if (ParseTienlenJocbo(info.handstrength()) != TienlenJocbo::None) {
    data.type = Type::Jocbo;
  } else if (data.cards.empty()) {
    data.multiple = 1;  // a penalty without cards doesn't change the payment
  } else if (info.handstrength() == PenaltyCode::threeOfSpades && data.cards[0] == threeOfSpades) {
    data.type = Type::Spade3;
  } else {
    data.type = data.cards.size() == fullHandSize ? Type::NoCardPlayed : Type::Card;
  }
  return data;
}

Seconds TienlenVSResultMultiple::Show(int multiple, Vec2 from, Vec2 to) {
  static constexpr Seconds ShowTime = 0.2s, WaitTime = 0.3s, MoveTime = 0.3s;
  lbMultiple_->text = "x" + std::to_string(multiple);
  object.SetActive(true);
  object.position = from;
  bg_->alpha = 1;
  bg_->object.scale = {3, 3, 1};
  lbMultiple_->alpha = 1;
  lbMultiple_->object.scale = {3, 3, 1};
  lbMultiple_->object.position = {};
  SoundManager::PlaySound("NS_Combo_10");
  bg_->ScaleTo(1, ShowTime);
  lbMultiple_->ScaleTo(1, ShowTime).Then([this, offset = to - from] {
    bg_->FadeTo(0, ShowTime).After(WaitTime);
    bg_->ScaleTo(3, ShowTime).After(WaitTime).Then([this, offset] {
      SoundManager::PlaySound("lastcardmove");
      lbMultiple_->MoveTo(offset, MoveTime);
      lbMultiple_->FadeTo(0.3f, MoveTime).Then([this] { EndUse(); });
    });
  });
  return 2 * ShowTime + WaitTime + MoveTime;
}

void TienlenVSResultMultiple::EndUse() {
  bg_->StopObjectTweens();
  lbMultiple_->StopObjectTweens();
  RecycleMono::EndUse();
}

// ---- the payment --------------------------------------------------------------------------------
void TienlenVSPenaltyManager::ShowPayment(int64_t multiple, int64_t moneyChange) {
  lbMultiple_->text = std::to_string(multiple);
  lbLoserMoney_->text = ToCommaString(moneyChange);
}

void TienlenVSPenaltyManager::ShowInit(const PlayerUI& losePlayer) {
  moneyParent_->SetActive(true);
  moneyParent_->position = loseParent_.at(losePlayer.clientIndex)->position;
  sum_->StopObjectTweens();
  sum_->object.position = {};
  sum_->object.scale = {1, 1, 1};
  reason_->text = "";
  lbSeedMoney_->text = ToMoneyString(seedMoney_);
  multiple_ = 1;
  loserMoney_ = Negate(seedMoney_);
  ShowPayment(multiple_, loserMoney_);
}

Routine TienlenVSPenaltyManager::ShowAddMultipleEffect(PenaltyData data) {
  constexpr int steps = 10;
  auto& multiplier = addMultiplePool_.GetFreeObject<TienlenVSResultMultiple>(object);
  co_await multiplier.Show(data.multiple, data.position, PlayerUI::PositionOnTable(lbMultiple_->object));
  const int64_t oldMultiple = multiple_, newMultiple = SaturatingMultiply(multiple_, data.multiple);
  const int64_t oldMoney = loserMoney_, newMoney = SaturatingMultiply(seedMoney_, -newMultiple);
  SoundManager::PlaySound("growth");
  for (int i = 0; i < steps; ++i) {
    // The money is divided first, since a large amount times `i` could overflow.
    ShowPayment(oldMultiple + (newMultiple - oldMultiple) * i / steps, oldMoney + (newMoney - oldMoney) / steps * i);
    co_await 0.05s;
  }
  multiple_ = static_cast<int>(newMultiple);
  loserMoney_ = newMoney;
  ShowPayment(multiple_, loserMoney_);
}

void TienlenVSPenaltyManager::ShowWhyPaidLess(int64_t moneyChange, int64_t goldLeft) {
  reason_->text = WhyPaidLess(Negate(moneyChange), Negate(loserMoney_), goldLeft);
  if (reason_->text.empty()) return;
  loserMoney_ = moneyChange;
  ShowPayment(multiple_, loserMoney_);
  sum_->MoveTo({0, 13}, 0.2s);  // makes space for the reason
  sum_->ScaleTo(0.85f, 0.2s);
}

Routine TienlenVSPenaltyManager::ShowWinnerMoney(Ref<TienlenPlayerUI> winPlayer, int64_t money) {
  Object& text = winnerMoney_->object;
  text.SetParent(*winParent_.at(winPlayer->clientIndex));
  text.SetWorldPosition(lbLoserMoney_->object.WorldPosition());
  text.scale = {1, 1, 1};
  winnerMoney_->Show(money);
  winnerMoney_->MoveTo({}, 0.5s);
  winnerMoney_->ScaleTo(2, 0.25s).Then(
      [this] { winnerMoney_->ScaleTo(1, 0.25s).Then([this] { winnerMoney_->Animation(); }); });
  co_await 1.5s;
}

Routine TienlenVSPenaltyManager::StampSeatAndWait(Ref<TienlenPlayerUI> player, Ref<Widget> stamp, Seconds wait) {
  stamp->object.SetActive(true);
  stamp->object.position = stampPos_.at(player->clientIndex)->position;
  stamp->object.scale = {3, 3, 1};
  stamp->alpha = 1;
  stamp->ScaleTo(1, 0.1s);
  co_await wait;
}

Routine TienlenVSPenaltyManager::Show3SpadeEffect(Ref<TienlenPlayerUI> player) {
  co_await Start(StampSeatAndWait(player, spade3Effect_, 1s));
  spade3Effect_->FadeTo(0, 0.2s);
}

void TienlenVSPenaltyManager::Hide() {
  StopRoutines();
  addMultiplePool_.AllEndUse();
  moneyParent_->SetActive(false);
  winnerMoney_->EndUse();
  for (auto& stamp : {penalty13Effect_, spade3Effect_}) stamp->object.SetActive(false);
}

}  // namespace plazio
