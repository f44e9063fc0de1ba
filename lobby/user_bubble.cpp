#include "lobby/user_bubble.h"

#include "core/game_mode.h"
#include "core/grades.h"
#include "lobby/lobby_friends.h"
#include "lobby/room_info.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(LobbyUserBubble)

void LobbyUserBubble::OnActive() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  if (!IsCardGame(game)) Logger::Error("GameType is invalid");
  backImage_->picture = game == GameType::TienlenVS ? "Img_User_Bubble_Pink" : "Img_User_Bubble";
  if (state_ == State::None) return;
  // The animation stopped when the bubble became inactive. A bubble that was disappearing stays hidden.
  const bool appears = info_ && state_ != State::ScaleOut;
  SetState(appears ? State::ScaleIn : State::None);
}

void LobbyUserBubble::SetInfo(const UserBubbleInfo& bubbleInfo) {
  info_ = bubbleInfo;
  profilePhoto_->SetInfo(bubbleInfo.photoInfo);
  nicknameText_->text = bubbleInfo.nickname.EscapedForMarkup();
  levelIcon_->picture = GetLevelIcon(bubbleInfo.level);
  levelText_->text = std::to_string(WholeLevel(bubbleInfo.level));
  LobbyVIP::SetImgVip(VipSprite_.Get(), bubbleInfo.vipType);
}

void LobbyUserBubble::OnBtnProfile() {
  if (!isPlaying_ && info_) LobbyFriends::showPlayerInfo(info_->plazioID, profilePhoto_.Get());
}

void LobbyUserBubble::SetState(State next) {
  if (next == State::ScaleOut && !IsActive()) next = State::None;  // a hidden bubble needs no animation
  state_ = next;
  StopRoutines();
  root_->StopObjectTweens();
  switch (next) {
    case State::None:
      info_.reset();
      isPlaying_ = false;
      root_->alpha = 1;
      root_->object.position = {};
      root_->object.scale = {1, 1, 1};
      root_->object.SetActive(false);
      break;
    case State::ScaleIn:
      if (IsActive()) Start(PopIn());  // otherwise OnActive() starts it
      break;
    case State::Idle: Start(FloatUpAndDown()); break;
    case State::ScaleOut: Start(Shrink()); break;
  }
}

Routine LobbyUserBubble::PopIn() {
  isPlaying_ = true;
  co_await Seconds(RandomBetween(0.1f, 1.f));  // so that the bubbles do not all appear together
  root_->object.position = {};
  root_->object.SetActive(true);
  root_->alpha = 0.1f;
  root_->object.scale = {0.1f, 0.1f, 1};
  root_->FadeTo(1, 0.2s);
  co_await root_->ScaleTo(1.2f, 0.2s);
  co_await root_->ScaleTo(1.f, 0.1s);
  isPlaying_ = false;
  SetState(State::Idle);
}

Routine LobbyUserBubble::FloatUpAndDown() {
  const Vec3 up{0, unscaledFloatDistance, 0}, down{0, -unscaledFloatDistance, 0};
  co_await root_->MoveTo(up, 0.5s);
  while (true) {
    co_await 0.1s;
    co_await root_->MoveTo(down, 1s);
    co_await 0.1s;
    co_await root_->MoveTo(up, 1s);
  }
}

Routine LobbyUserBubble::Shrink() {
  isPlaying_ = true;
  co_await root_->ScaleTo(1.2f, 0.1s);
  root_->FadeTo(0.1f, 0.3s);
  co_await root_->ScaleTo(0.1f, 0.2s);
  isPlaying_ = false;
  SetState(State::None);
}

}  // namespace plazio
