#include "table/player_canvas_ui.h"

#include <cmath>

#include "core/grades.h"
#include "core/money.h"
#include "core/sound_manager.h"
#include "core/text_markup.h"
#include "protocol/numbers.h"
#include "table/last_seconds_ticker.h"
#include "table/room_network_manager.h"
#include "widgets/vip_icon.h"

namespace plazio {

COMPONENT(PlayerCanvasUI)

void PlayerCanvasUI::Reset() {
  StopRoutines();
  serverIndex = -1;
  player = {};
  group_->SetActive(false);
  ExitReservePlayer(false);
  SetPlayerIsHost(false);
  SetPlayerIsBoss(false);
  ShowTurnMark(false);
  ShowWait(false);
  StopTimer();
}

Vec2 PlayerCanvasUI::PositionOnTable(const Object& part) {
  return Stage::current->SceneRoot().ToWorld().Inverse() * part.WorldPosition();
}

void PlayerCanvasUI::SitDown(const Data& data, bool enableShowWait) {
  player = data;
  serverIndex = data.seatIndex;
  isSeatUpToDate = true;
  group_->SetActive(true);
  nickname_->text = data.nickname.EscapedForMarkup();
  avatar_->SetAvatarInfo(data.sex, data.photoPath);
  SetGameMoney(data.gameMoney);
  ShowLevel();
  ExitReservePlayer(data.isExitReserve);
  ShowDisconnect(data.isDisconnect);
  SetPlayerIsHost(false);
  Show(mobileMark_, data.isMobile);
  ShowWait(enableShowWait && data.state == PlayerState::WAITER);
  LobbyVIP::SetImgVip(spriteVip_.Get(), data.vipType);
}

void PlayerCanvasUI::ShowDisconnect(bool isShow) {
  avatar_->SetAlpha(isShow ? 0.5f : 1);
  Show(disconnect_, isShow);
}

void PlayerCanvasUI::OnFrame() {  // the marks of all waiting players blink together
  if (waiting_ && waiting_->IsActive()) waiting_->alpha = 0.75f + 0.25f * static_cast<float>(std::cos(GameTime() * 3));
}

void PlayerCanvasUI::SetGameMoney(int64_t money) {
  player.gameMoney = money;
  gold_->text = ToMoneyString(money);
}

void PlayerCanvasUI::ExitReservePlayer(bool isReserve) {
  player.isExitReserve = isReserve;
  Show(exitReserve_, isReserve);
}

void PlayerCanvasUI::PlayBettingSound(BettingType betting) const {
  // In BettingType's order.
  static const char* const names[] = {"", "Die", "Check", "Chip", "Quarter", "Half", "Call", "Double", "Full", "Allin"};
  if (betting == BettingType::None) return;
  SoundManager::PlaySound(std::string("bet_") + names[int(betting)] + (IsWoman(player.sex) ? "_W" : "_M"));
}

// ---- turn timer ---------------------------------------------------------------------------------
void PlayerCanvasUI::StartTimer(float maxTime, float flowTime, std::function<void()> endCallback) {
  if (IsUser()) {
    ClosesOnTurn::CloseAll();
    if (auto* network = RoomNetworkManager::Instance()) network->StartCheckInputTime();
  }
  timer_.Stop();
  timerEndsAt_ = GameTime() + maxTime - flowTime;
  timer_ = Start(RunTimer(maxTime, flowTime, std::move(endCallback)));
}

float PlayerCanvasUI::GetRemainingTimer() const { return std::max(0.f, static_cast<float>(timerEndsAt_ - GameTime())); }

void PlayerCanvasUI::StopTimer() {
  timer_.Stop();
  timerEndsAt_ = 0;
  Show(timerGauge_, false);
  const bool wasPlayersTurn = std::exchange(isPlayersTurn_, false);
  if (wasPlayersTurn && turnPlate_) turnPlate_->Hide();  // at other times, the plate says what the table waits for
}

void PlayerCanvasUI::ShowTurnMark(bool isPlayersTurn) {
  Show(turnNotice_, isPlayersTurn);
  isPlayersTurn_ = isPlayersTurn;
  if (!isPlayersTurn && turnPlate_) turnPlate_->Hide();  // unlike StopTimer, also hides what the table waits for
}

Routine PlayerCanvasUI::RunTimer(float maxTime, float flowTime, std::function<void()> endCallback) {
  const double start = GameTime() - flowTime;
  LastSecondsTicker ticker;
  int shownSeconds = 0;
  timerGauge_->object.SetActive(true);
  for (double passed = flowTime; passed < maxTime; passed = GameTime() - start) {
    const int left = SaturatingCast(std::ceil(maxTime - passed));
    timerGauge_->amount = static_cast<float>(1 - passed / maxTime);
    timerGauge_->picture = left > LastSecondsTicker::tickingSeconds ? "turn-arc" : "turn-arc-late";
    if (turnPlate_ && isPlayersTurn_ && shownSeconds != left) {
      shownSeconds = left;
      turnPlate_->ShowTurn(left);
    }
    ticker.Update(left, IsUser());
    co_await NextFrame();
  }
  timerGauge_->object.SetActive(false);
  if (turnPlate_) turnPlate_->Hide();
  if (endCallback) endCallback();
}

// ---- levels -------------------------------------------------------------------------------------
void PlayerCanvasUI::ShowLevel() {
  if (lbLevel_) lbLevel_->text = std::to_string(WholeLevel(player.level));
  if (levelIcon_) levelIcon_->picture = GetLevelIcon(player.level);
}

bool PlayerCanvasUI::RefreshLevel(float newLevel, bool isShowAnimation) {
  if (progressBar_) progressBar_->ShowLevelGauge(player.level, newLevel, isShowAnimation);
  if (WholeLevel(newLevel) <= WholeLevel(player.level)) return false;
  player.level = newLevel;
  ShowLevel();
  return true;
}

}  // namespace plazio
