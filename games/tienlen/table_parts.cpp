#include "games/tienlen/table_parts.h"

#include "core/money.h"
#include "core/sound_manager.h"

namespace plazio {

COMPONENT(TienlenTableUIManager)
COMPONENT(TienlenInputManager)
COMPONENT(TienlenBomb)
COMPONENT(TienlenBombSender)

// ---- the top ------------------------------------------------------------------------------------
void TienlenTableUIManager::SetSeedMoney(int64_t money) { seedMoney_->text = ToMoneyString(money); }

// ---- the start ----------------------------------------------------------------------------------
void TienlenInputManager::OnBtnGameStart() {
  InputManager::OnBtnGameStart();
  ShowStartButtonEffect(true);
}

void TienlenInputManager::ShowStartButtonEffect(bool isShow) {
  if (!isShow) return gameStartBtnEffect_->Stop();
  PlayStartSound();
  gameStartBtnEffect_->Play();
}

void TienlenInputManager::PlayStartSound() {
  constexpr double minPauseSeconds = 3;
  if (GameTime() >= startSoundMutedUntil_) SoundManager::PlaySound("e_start");
  startSoundMutedUntil_ = GameTime() + minPauseSeconds;
}

// ---- bombs --------------------------------------------------------------------------------------
void TienlenBomb::Show(int multiple) {
  object.SetActive(true);
  lbMultiple_->text = std::to_string(multiple);
  ShowSpriteFirst();
}

void TienlenBomb::ShowAnimation(int multiple, std::function<void()> callback) {
  Show(multiple);
  UIAnimationSprite::ShowAnimation([callback](UIAnimationSprite&) {
    if (callback) callback();
  });
}

void TienlenBomb::Hide() {
  UIAnimationSprite::Hide();
  StopObjectTweens();
  object.SetActive(false);
}

void TienlenBombSender::ShowAnimation() {
  Hide();
  object.SetActive(true);
  Start(Play());
}

Routine TienlenBombSender::Play() {
  sprite_->alpha = 0;
  co_await 0.5s;
  sprite_->alpha = 1;
  for (const std::string& picture : indexList_) {
    sprite_->picture = picture;
    co_await 0.5s;
  }
  co_await sprite_->FadeTo(0, 0.5s).With(Linear);
  Hide();
}

void TienlenBombSender::Hide() {
  StopRoutines();
  object.SetActive(false);
}

}  // namespace plazio
