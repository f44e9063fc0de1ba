#include "games/tienlen/throw_effects.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "toolkit/logger.h"
#include "widgets/small_effects.h"

namespace plazio {

COMPONENT(TienlenThrowCardEffect)
COMPONENT(TienlenThrowCardEffect_Animator)
COMPONENT(TienlenThrowCardEffect_Card2)
COMPONENT(TienlenThrowCardEffect_Triple)
COMPONENT(TienlenSpeicalEffect)
COMPONENT(TienlenRankEffect)

// ---- behind a play ------------------------------------------------------------------------------
Seconds TienlenThrowCardEffect::Show() {
  CancelCalls(&TienlenThrowCardEffect::Animation);
  const Seconds delay(delayTime_);
  CallLater(delay, &TienlenThrowCardEffect::Animation);
  return delay + GetAnimationTime();
}

void TienlenThrowCardEffect::Hide() {
  CancelCalls(&TienlenThrowCardEffect::Animation);
  object.SetActive(false);
}

void TienlenThrowCardEffect::Animation() {
  ShowFromStart();
  PlaySound();
}

void TienlenThrowCardEffect::ShowFromStart() {
  object.SetActive(false);
  object.SetActive(true);
}

void TienlenThrowCardEffect::PlaySound() const {
  if (!soundName_.empty()) SoundManager::PlaySound(soundName_);
}

void TienlenThrowCardEffect_Animator::Animation() {
  TienlenThrowCardEffect::Animation();
  object.Get<Animator>()->Play(clipName_);
  if (jocbo == TienlenJocbo::FourCard && CameraShake::_instance) {
    CameraShake::_instance->Action(/*strength=*/1, 0.3s);
  }
}

void TienlenThrowCardEffect_Card2::Animation() {
  static constexpr Vec2 startPosList[] = {{-102, 103}, {101, 115}, {139, 38}, {101, -75}, {-106, -62}, {-155, 31}};
  static constexpr Vec2 targetPosList[] = {{-108, 109}, {107, 121}, {145, 38}, {107, -81}, {-112, -68}, {-161, 31}};
  TienlenThrowCardEffect::Animation();
  for (size_t i = 0; i < std::min(effectList_.size(), std::size(startPosList)); ++i) {
    Sprite& spark = *effectList_[i];
    spark.object.position = startPosList[i];
    spark.object.scale = {1, 1, 1};
    spark.alpha = 1;
    spark.MoveTo(targetPosList[i], 1s);
    spark.ScaleTo(1.2f, 1s);
    const bool isLast = i + 1 == effectList_.size();
    spark.FadeTo(0.5f, 1s).Then([this, &spark, isLast] {
      spark.ScaleTo(0.5f, 1s);
      spark.FadeTo(0.1f, 1s).Then([this, isLast] {
        if (isLast) Hide();
      });
    });
  }
}

Seconds TienlenThrowCardEffect_Triple::GetAnimationTime() const {
  if (smokeAnimation_.empty()) return 0s;
  return smokeAnimation_.size() * ShowDelay + Seconds(smokeAnimation_.back()->GetAnimationTime());
}

void TienlenThrowCardEffect_Triple::Animation() {
  ShowFromStart();
  for (auto& smoke : smokeAnimation_) smoke->Hide();
  Start(Burst());
}

Routine TienlenThrowCardEffect_Triple::Burst() {
  for (auto& smoke : smokeAnimation_) {
    smoke->ShowAnimation([](UIAnimationSprite& finished) { finished.Hide(); });
    smoke->_sprite->PunchScale({0.4f, 0.4f}, Seconds(smoke->GetAnimationTime()));
    PlaySound();
    co_await ShowDelay;
  }
  co_await Seconds(smokeAnimation_.back()->GetAnimationTime());
  Hide();
}

// ---- outright wins ------------------------------------------------------------------------------
const char* OutrightWinNameKey(TienlenJocbo jocbo) {
  switch (jocbo) {
    case TienlenJocbo::Pair6: return "@Tienlen_SixPairs";
    case TienlenJocbo::FourCard2: return "@Tienlen_FourTwos";
    case TienlenJocbo::Straight12: return "@Tienlen_Straight12";
    case TienlenJocbo::StraightPair5: return "@Tienlen_FivePairs";
    case TienlenJocbo::DragonStraight: return "@Tienlen_DragonStraight";
    default:
      Logger::Error("TienlenSpecialEffect.SmallEffectClipName jocbo type missing : " + ToString(jocbo));
      return "";
  }
}

Seconds TienlenSpeicalEffect::Show(TienlenJocbo jocbo) {
  if (jocbo < TienlenJocbo::Pair6) {  // outright wins begin with Pair6
    Logger::Error("TienlenThrowCardEffect_SpeicalText jocbo type missing : " + ToString(jocbo));
    return 0s;
  }
  Seconds delay = 0.4s;
  if (jocbo == TienlenJocbo::FourCard2) delay = 0s;
  if (jocbo == TienlenJocbo::StraightPair5) delay = 0.3s;
  if (jocbo == TienlenJocbo::DragonStraight) delay = 0.5s;
  ShowText(OutrightWinNameKey(jocbo), delay);
  playJocbo_ = jocbo;  // after ShowText, which resets playJocbo_
  return 5s;
}

Seconds TienlenSpeicalEffect::ShowText(const std::string& key, Seconds delay) {
  Hide();
  text_->text = Translate(key);
  playJocbo_ = TienlenJocbo::None;
  CallLater(delay, &TienlenSpeicalEffect::Animation);
  return delay + Animator::ClipDuration(animator_->clip);
}

void TienlenSpeicalEffect::Animation() {
  object.SetActive(true);
  animator_->Play();
  if (playJocbo_ != TienlenJocbo::None) PlaySound(playJocbo_);
}

void TienlenSpeicalEffect::PlaySound(TienlenJocbo) { SoundManager::PlaySound("e_Jackpot"); }

void TienlenSpeicalEffect::Hide() {
  CancelCalls(&TienlenSpeicalEffect::Animation);
  object.SetActive(false);
}

// ---- places -------------------------------------------------------------------------------------
void TienlenRankEffect::Show(TienlenRank rank) {
  object.SetActive(true);
  if (rankImage_) {
    rankImage_->picture = "Tienlen_Ranking_" + std::to_string(static_cast<int>(rank));
    rankEffectImage_->picture = rankImage_->picture + "_Effect";
  }
  if (lbResult_) lbResult_->text = Translate(rank == TienlenRank::Win ? "@Tienlen_Win" : "@Tienlen_Lose");
  if (glow_) glow_->object.SetActive(rank == TienlenRank::Rank1 || rank == TienlenRank::Win);
  object.GetInTree<Animator>()->Play();
}

}  // namespace plazio
