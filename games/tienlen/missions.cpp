#include "games/tienlen/missions.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(TienlenTableMissionManager)
COMPONENT(TienlenMissionEffect)
COMPONENT(TienlenMissionManager)

// ---- at the top ---------------------------------------------------------------------------------
std::string TienlenTableMissionManager::CardPatternOf(MissionType missionType) {
  switch (missionType) {
    case MissionType::PlayOneCard: return "A";
    case MissionType::PlayPair: return "AA";
    case MissionType::PlayTriple: return "AAA";
    case MissionType::PlayFourConsecutivePairs: return "AABBCCDD";
    case MissionType::PlayStraight3: return "ABC";
    case MissionType::PlayStraight4: return "ABCD";
    case MissionType::PlayStraight5: return "ABCDE";
    case MissionType::PlayStraight6: return "ABCDEF";
    case MissionType::PlayStraight7: return "ABCDEFG";
    default: return "";
  }
}

void TienlenTableMissionManager::Initialize() {
  StopRoutines();
  redHeart_->StopObjectTweens();
  whiteHeart_->StopObjectTweens();
  lbMissionMultiple_->StopObjectTweens();
  Hide();
}

void TienlenTableMissionManager::Hide() {
  heartParent_->SetActive(false);
  for (auto& card : missionCardList_) card->SetActive(false);
}

void TienlenTableMissionManager::Show(MissionType missionType, int multiple, bool showAnimation) {
  if (missionType == MissionType::None) return;
  Initialize();
  heartParent_->SetActive(true);
  lbMissionMultiple_->text = "x" + std::to_string(multiple);
  lbMissionMultiple_->object.SetActive(true);
  whiteHeart_->alpha = 0;
  redHeart_->alpha = 1;
  redHeart_->object.scale = lbMissionMultiple_->object.scale = {1, 1, 1};
  const std::string letters = CardPatternOf(missionType);
  if (showAnimation) {
    Start(AnimateMission(letters));
  } else {
    for (size_t i = 0; i < letters.size(); ++i) ShowCard(i, letters[i], letters.size());
  }
}

Routine TienlenTableMissionManager::AnimateMission(std::string letters) {
  lbMissionMultiple_->object.SetActive(false);
  redHeart_->object.scale = {0.5f, 0.5f, 1};
  redHeart_->ScaleTo(3, 0.8s);
  co_await redHeart_->FadeTo(0.1f, 0.8s);
  redHeart_->object.scale = {1, 1, 1};
  redHeart_->FadeTo(1, 0.3s);
  whiteHeart_->alpha = 1;
  co_await whiteHeart_->FadeTo(0, 0.3s);
  lbMissionMultiple_->object.SetActive(true);
  lbMissionMultiple_->object.scale = {2, 2, 1};
  co_await lbMissionMultiple_->ScaleTo(1, 0.3s);
  for (size_t i = 0; i < letters.size(); ++i) {
    ShowCard(i, letters[i], letters.size());
    co_await 0.2s;
  }
}

void TienlenTableMissionManager::ShowCard(size_t index, char letter, size_t count) {
  // Distance between two neighbouring cards, by the number of cards in the pattern.
  static constexpr float distances[] = {30, 30, 30, 30, 30, 27, 22, 18, 16};
  if (index == missionCardList_.size()) missionCardList_.push_back(CopyTree(*missionCard_.prototype, object));
  Object& card = *missionCardList_[index];
  card.position = missionCard_.prototype->position + Vec3{static_cast<float>(index) * distances[count], 0};
  Label& text = *card.GetInTree<Label>();
  text.text = letter;
  // Centred on the part that the next card leaves visible.
  text.object.position.x = (distances[count] - card.Get<Sprite>()->Extent().x) / 2;
  card.SetActive(true);
}

// ---- at a seat ----------------------------------------------------------------------------------
Seconds TienlenMissionEffect::Show(int multiple, bool isAnimation) {
  constexpr Seconds MoveTime = 0.5s, step = 0.2s;
  object.SetActive(true);
  object.position = effectParent_->object.position = {};
  effectParent_->object.scale = {1, 1, 1};
  missionWhiteHeart_->alpha = 0;
  lbMissionMultiple_->text = "x" + std::to_string(multiple);
  if (!isAnimation) return 0s;
  SoundManager::PlaySound("e_ms_move");
  if (moveStartPosition_) {
    effectParent_->object.SetWorldPosition(*moveStartPosition_);
    effectParent_->MoveTo({}, MoveTime);
  }
  effectParent_->ScaleTo(1.2f, step).After(MoveTime).Then([this, step] {
    effectParent_->ScaleTo(1, step).Then([this, step] {
      missionWhiteHeart_->alpha = 0.5f;
      missionWhiteHeart_->FadeTo(1, step).Then([this, step] { missionWhiteHeart_->FadeTo(0, step); });
    });
  });
  return MoveTime + 4 * step;
}

void TienlenMissionEffect::EndUse() {
  effectParent_->StopObjectTweens();
  missionWhiteHeart_->StopObjectTweens();
  moveStartPosition_.reset();
  RecycleMono::EndUse();
}

// ---- the mission of the hand --------------------------------------------------------------------
void TienlenMissionManager::SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer) {
  tableMissionManager_->Initialize();
  HideMission();
  SetGameStart(MissionType::None, /*multiple=*/0);
  if (!room.has_mission_info()) return;
  SetGameStart(ParseMissionType(room.mission_info().mission_type()), room.mission_info().multiple());
  tableMissionManager_->Show(missionType_, missionMultiple_, /*showAnimation=*/false);
  if (missionHavePlayer) ShowMission(*missionHavePlayer, /*isAnimation=*/false);
}

void TienlenMissionManager::SetGameStart(MissionType missionType, int multiple) {
  missionType_ = missionType;
  missionMultiple_ = multiple;
}

Routine TienlenMissionManager::CoMissionStart() {
  tableMissionManager_->Show(missionType_, missionMultiple_, /*showAnimation=*/true);
  co_await NextFrame();
}

void TienlenMissionManager::SetGameResultEnd() {
  tableMissionManager_->Initialize();
  HideMission();
}

TienlenMissionEffect& TienlenMissionManager::GetFreeMissionMark(const TienlenPlayerUI& player) {
  return missionEffectPool_.GetFreeObject<TienlenMissionEffect>(*missionPosition_.at(player.clientIndex));
}

Seconds TienlenMissionManager::ShowMission(TienlenPlayerUI& player, bool isAnimation) {
  HideMission();
  return GetFreeMissionMark(player).Show(missionMultiple_, isAnimation);
}

Seconds TienlenMissionManager::ShowMissions(const std::vector<TienlenPlayerUI*>& players, bool isAnimation) {
  Seconds time = 0s;
  for (const TienlenPlayerUI* player : players) time = GetFreeMissionMark(*player).Show(missionMultiple_, isAnimation);
  return time;
}

}  // namespace plazio
