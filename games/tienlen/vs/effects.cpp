#include "games/tienlen/vs/effects.h"

#include "core/sound_manager.h"

namespace plazio {

COMPONENT(TienlenVSCardEffectManager)
COMPONENT(TienlenVSEffectManager)
COMPONENT(TienlenVSMissionManager)
COMPONENT(TienlenVSSpeicalEffect)
COMPONENT(TienlenVSTableUIManager)
COMPONENT(TienlenVSInputManager)
COMPONENT(TienlenVSUserAddUI)

// ---- cards --------------------------------------------------------------------------------------
void TienlenVSCardEffectManager::Initialize() {
  TienlenCardEffectManager::Initialize();
  cardCover_->SetActive(false);
}

void TienlenVSCardEffectManager::SetGameResult() {
  TienlenCardEffectManager::SetGameResult();
  cardCover_->SetActive(false);
}

Routine TienlenVSCardEffectManager::CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards) {
  const bool areTwos = std::ranges::all_of(cards, IsTwo);
  const int gender = player->player.sex;
  if (areTwos && cards.size() == 2) {
    RandomPlaySound(gender, {"10103"});  // "look, a pair of twos"
  } else if (areTwos && cards.size() == 1) {
    RandomPlaySound(gender, {"10051", "10090", "10067"});  // "look, a two", "see what I hold"
  } else if (cards.size() == 1) {
    SoundManager::PlaySound("e_card");
  }
  co_await TienlenCardEffectManager::CoThrowCard(player, cards);
}

void TienlenVSCardEffectManager::ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex) {
  if (clientIndex >= 0) TienlenCardEffectManager::ShowCatchedCard(cards, clientIndex);
}

Vec2 TienlenVSCardEffectManager::CatchedCardStartPos(int clientIndex) const {
  // If it is unknown who played the cards (-1), they move to the local player's row (0) and disappear there.
  const int knownClientIndex = std::max(clientIndex, 0);
  const Vec2 first = catchedCardPos_.at(knownClientIndex)->position.Flat();
  constexpr float cardDistance = 35;
  return first - Vec2{cardDistance * static_cast<float>(CountBeatenCards(knownClientIndex)), 0};
}

void TienlenVSCardEffectManager::PlayLastCardAnimation(int gender) {
  SoundManager::PlaySound("lastcard");
  RandomPlaySound(gender, {"10209", "10212"});  // "that was my last card"
  if (CameraShake::_instance) CameraShake::_instance->Action(/*strength=*/1, 0.3s);
}

// ---- bombs --------------------------------------------------------------------------------------
void TienlenVSEffectManager::SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                                         const std::vector<CardData>& tableCards) {
  TienlenEffectManager::SetRoomInfo(room, bombClientIndex, tableCards);
  const ChannelType channel = ParseChannelType(room.channel_type());
  VSTableCards().SetHasCardCover(channel == ChannelType::Open || channel == ChannelType::NoIpLimit ||
                                 channel == ChannelType::Max);
}

Routine TienlenVSEffectManager::ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) {
  RandomPlaySound(to->player.sex, {"10054"});  // "oh no, a bomb"
  MascotManager::PlayBesideSeat(MascotType::CreateBomb, from->clientIndex);
  MascotManager::PlayBesideSeat(MascotType::ReceiveBomb, to->clientIndex);
  co_await TienlenEffectManager::ThrowBombAnimation(from, to, multiple);
}

Routine TienlenVSEffectManager::FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) {
  MascotManager::PlayBesideSeat(MascotType::FireBombCreate, from->clientIndex);
  MascotManager::PlayBesideSeat(MascotType::FireBombReceive, to->clientIndex);
  co_await TienlenEffectManager::FireBomb(from, to, multiple);
}

Seconds TienlenVSEffectManager::ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money,
                                              int multiple) {
  constexpr Seconds MultiEffectTime = 0.1s;
  const Seconds time = TienlenEffectManager::ShowBombMoney(winnerClientIndex, loserClientIndex, money, multiple);
  const auto slideCopyIn = [&](Label& copy, Vec2 position, float startOffset) {
    copy.object.SetActive(true);
    copy.text = "x" + std::to_string(multiple);
    copy.alpha = 0;
    copy.object.position = position + Vec2{startOffset, 0};
    copy.FadeTo(1, MultiEffectTime);
    copy.MoveTo(position, MultiEffectTime).With(OutQuad);
  };
  slideCopyIn(*bombMultiUp_, {-60, 20}, /*startOffset=*/-200);
  slideCopyIn(*bombMultiDown_, {-60, 18}, /*startOffset=*/200);
  return time + MultiEffectTime;
}

void TienlenVSEffectManager::HideBomb() {
  TienlenEffectManager::HideBomb();
  bombMultiUp_->object.SetActive(false);
  bombMultiDown_->object.SetActive(false);
}

void TienlenVSSpeicalEffect::PlaySound(TienlenJocbo jocbo) {
  SoundManager::PlaySound(jocbo == TienlenJocbo::DragonStraight ? "13Straight" : "4win");
}

// ---- the mission --------------------------------------------------------------------------------
void TienlenVSMissionManager::SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer) {
  TienlenMissionManager::SetRoomInfo(room, missionHavePlayer);
  savedMissionPlayer_ = missionHavePlayer;
}

void TienlenVSMissionManager::SetGameStart(MissionType missionType, int multiple) {
  TienlenMissionManager::SetGameStart(missionType, multiple);
  savedMissionPlayer_ = nullptr;
}

void TienlenVSMissionManager::SetGameResultEnd() {
  TienlenMissionManager::SetGameResultEnd();
  savedMissionPlayer_ = nullptr;
}

Routine TienlenVSMissionManager::CoMissionStart() {
  SoundManager::PlaySound("Create Mission");
  co_await MascotManager::Play(MascotType::MissionStart);
  co_await TienlenMissionManager::CoMissionStart();
}

Seconds TienlenVSMissionManager::ShowMission(TienlenPlayerUI& player, bool isAnimation) {
  HideMission();
  const Ref<TienlenPlayerUI> lastHolder = std::exchange(savedMissionPlayer_, player);
  TienlenMissionEffect& mark = GetFreeMissionMark(player);
  if (isAnimation && lastHolder != &player) {
    const Object& start = lastHolder ? *missionPosition_.at(lastHolder->clientIndex) : *missionStart_;
    mark.SetStartPosition(start.WorldPosition());
    rider_->object.SetParent(mark.MovingPart());
    // There is no space above the upper seat.
    rider_->object.position = player.IsUser() ? Vec3{0, 58, 0} : Vec3{-64, -24, 0};
    rider_->ShowAnimation(1.3s);
  }
  return mark.Show(missionMultiple_, isAnimation);
}

// ---- the other parts ----------------------------------------------------------------------------
void TienlenVSTableUIManager::PlaySoundExitReserve(bool isReserve) {
  // The names are swapped: NS_OUT_CAN is for a player who will leave after the hand.
  SoundManager::PlaySound(isReserve ? "NS_OUT_CAN" : "NS_OUT_VOL");
}

void TienlenVSInputManager::ShowGameStartButton(bool isShow) {
  TienlenInputManager::ShowGameStartButton(isShow);
  if (isShow) {
    MascotManager::Play(MascotType::StartButton);
  } else {
    MascotManager::Hide(MascotType::StartButton);
  }
}

void TienlenVSInputManager::ShowStartButtonEffect(bool isShow) {
  if (isShow) MascotManager::Play(MascotType::StartButtonClick, 2s);
}

}  // namespace plazio
