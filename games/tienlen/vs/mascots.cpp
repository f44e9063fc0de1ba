#include "games/tienlen/vs/mascots.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(MascotManager)
COMPONENT(MascotAnimation)

// ---- all reactions of the mascot ----------------------------------------------------------------
MascotAnimation* MascotManager::GetMascot(Type type) const {
  const auto found = std::ranges::find(mascotList_, type, [](auto& reaction) { return reaction->type; });
  if (found != mascotList_.end()) return found->Get();
  Logger::Exception("Can't find Mascot : " + ToString(type));
  return nullptr;
}

MascotAnimation* MascotManager::FindReaction(Type type) { return instance_ ? instance_->GetMascot(type) : nullptr; }

Seconds MascotManager::Play(Type type, Seconds hideTime) {
  MascotAnimation* reaction = FindReaction(type);
  return reaction ? reaction->ShowAnimation(hideTime) : 0s;
}

Seconds MascotManager::PlayBesideSeat(Type type, int playerClientPos) {
  MascotAnimation* reaction = FindReaction(type);
  return reaction ? reaction->ShowAnimation(playerClientPos) : 0s;
}

void MascotManager::Hide(Type type) {
  MascotAnimation* reaction = FindReaction(type);
  if (reaction) reaction->Hide();
}

void MascotManager::AllHide() {
  if (!instance_) return;
  for (auto& reaction : instance_->mascotList_) reaction->Hide();
}

Routine MascotManager::WaitPlaying() {
  do {
    co_await NextFrame();
  } while (instance_ &&
           std::ranges::any_of(instance_->mascotList_, [](auto& reaction) { return reaction->WillEndByItself(); }));
}

// ---- one reaction -------------------------------------------------------------------------------
Seconds MascotAnimation::ShowAnimation(Seconds hideTime) {
  CancelCalls(&MascotAnimation::Hide);
  if (!figure_) {
    figure_ = CopyTree(Templates::current->Get("Mascot"), object).GetInTree<Animator>();
    figure_->object.FindDescendant("face")->Get<Sprite>()->picture = "ani_emo" + face_ + "_1";
    Object& prop = *figure_->object.FindDescendant("prop");
    prop.SetActive(!prop_.empty());
    prop.Get<Sprite>()->picture = prop_;
  }
  figure_->object.SetActive(true);
  if (words_) words_->SetActive(true);
  figure_->Play(clip_);
  const auto clip = Templates::current->clips.FindOrLoad(clip_);  // null if it is missing, which Play has logged
  const Seconds time = hideTime > 0s ? hideTime : Animator::ClipDuration(clip_);
  endsByItself_ = hideTime > 0s || !clip || !clip->loop;
  if (endsByItself_) CallLater(time, &MascotAnimation::Hide);
  return time;
}

Seconds MascotAnimation::ShowAnimation(int playerClientPos) {
  const Seconds time = ShowAnimation();
  if (playerClientPos >= 0 && playerClientPos < static_cast<int>(playerPos_.size())) {
    FigureRoot().SetWorldPosition(playerPos_[playerClientPos]->WorldPosition());
  } else {
    Logger::Error("Mascot " + ToString(type) + " not support PlayerPos");
  }
  return time;
}

void MascotAnimation::Hide() {
  CancelCalls(&MascotAnimation::Hide);
  if (!figure_) return;
  figure_->Stop();
  figure_->object.SetActive(false);
  if (words_) words_->SetActive(false);
}

}  // namespace plazio
