#include "games/tienlen/effects.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "widgets/small_effects.h"

namespace plazio {

COMPONENT(TienlenEffectManager)

static const char* NameOfHand(TienlenJocbo hand) {
  switch (hand) {
    case TienlenJocbo::Pair6: return "@Tienlen_SixPairs";
    case TienlenJocbo::FourCard2: return "@Tienlen_FourTwos";
    case TienlenJocbo::Straight12: return "@Tienlen_Straight12";
    case TienlenJocbo::StraightPair5: return "@Tienlen_FivePairs";
    case TienlenJocbo::DragonStraight: return "@Tienlen_DragonStraight";
    default: return "";
  }
}

Vec2 TienlenEffectManager::PlaceAt(const PlayerUI& seat) const {  // beside him, on the felt
  const Vec2 place = seat.object.position.Flat();
  return seat.IsUser() ? Vec2{-300, -40} : place * 0.8f;
}

void TienlenEffectManager::SetBomb(PlayerUI& at, int multiple) {
  if (multiple <= 0) return;
  bomb_->object.SetActive(true);
  bomb_->object.position = PlaceAt(at);
  bomb_->object.scale = {1, 1, 1};
  multiple_->text = "x" + std::to_string(multiple);
}

Routine TienlenEffectManager::ThrowBombAnimation(PlayerUI& from, PlayerUI& to, int multiple) {
  if (multiple <= 0) co_return;
  SetBomb(from, multiple);
  const Vec2 target = PlaceAt(to);
  bomb_->object.position = {70, 25};  // on the play that brought it
  bomb_->object.scale = {3, 3, 1};
  co_await bomb_->ScaleTo(1, 0.15s);
  if (CameraShake::_instance) CameraShake::_instance->Action(0.1f, 0.3f);
  co_await 0.5s;
  co_await bomb_->MoveTo(target, 0.3s);
}

Routine TienlenEffectManager::FireBomb(PlayerUI& from, PlayerUI& to, int64_t money) {
  bomb_->object.SetActive(false);
  SoundManager::PlaySound("boom");
  boom_->object.SetActive(true);
  boom_->object.position = PlaceAt(to);
  boom_->object.scale = {0.4f, 0.4f, 1};
  boom_->alpha = 1;
  boom_->ScaleTo(1.3f, 0.5s).With(OutQuad);
  from.ShowMoney(money);
  to.ShowMoney(-money);
  co_await 0.5s;
  boom_->FadeTo(0, 0.3s);
  co_await 1s;
  boom_->object.SetActive(false);
  from.HideMoney();
  to.HideMoney();
}

Routine TienlenEffectManager::ShowSpecialEffect(TienlenJocbo hand) {
  if (!*NameOfHand(hand)) co_return;
  SoundManager::PlaySound("e_Jackpot");
  co_await ShowWords(NameOfHand(hand));
}

Routine TienlenEffectManager::ShowDrawGameEffect() { co_await ShowWords("@Tienlen_Draw"); }

Routine TienlenEffectManager::ShowWords(std::string key) {
  special_->object.SetActive(true);
  special_->text = Translate(key);
  special_->object.scale = {0.2f, 0.2f, 1};
  special_->ScaleTo(1, 0.5s).With(OutBack);
  co_await 2.5s;
  special_->object.SetActive(false);
}

void TienlenEffectManager::HideBomb() {
  bomb_->object.SetActive(false);
  boom_->object.SetActive(false);
  special_->object.SetActive(false);
}

}  // namespace plazio
