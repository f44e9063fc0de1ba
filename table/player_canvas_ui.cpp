#include "table/player_canvas_ui.h"

#include "core/grades.h"
#include "core/money.h"
#include "core/sound_manager.h"
#include "core/text_marks.h"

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
  ShowTurnNotice(false);
}

void PlayerCanvasUI::SitDown(const Data& data, bool) {
  player = data;
  serverIndex = data.seatIndex;
  group_->SetActive(true);
  nickname_->text = Typed(data.nickname);
  avatar_->SetAvatarInfo(data.sex, data.photoPath);
  SetGameMoney(data.gameMoney);
  ShowLevel();
  ExitReservePlayer(data.isExitReserve);
  ShowDisconnect(data.isDisconnect);
  SetPlayerIsHost(false);
  Show(mobileMark_, data.isMobile);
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
  static const char* const names[] = {"", "Die", "Check", "Chip", "Quarter", "Half", "Call", "Double", "Full", "Allin"};
  if (betting == BettingType::None) return;
  SoundManager::PlaySound(std::string("bet_") + names[int(betting)] + (IsWoman(player.sex) ? "_W" : "_M"));
}

// ---- levels -------------------------------------------------------------------------------------
void PlayerCanvasUI::ShowLevel() {
  if (lbLevel_) lbLevel_->text = std::to_string(static_cast<int>(player.level));
  if (levelIcon_) levelIcon_->picture = "Img_GradeB_" + std::to_string(ConvertLevelToGrade(player.level));
}

bool PlayerCanvasUI::RefreshLevel(float newLevel, bool isShowAnimation) {
  if (progressBar_) progressBar_->ShowLevelGauge(player.level, newLevel, isShowAnimation);
  if (static_cast<int>(newLevel) <= static_cast<int>(player.level)) return false;
  player.level = newLevel;
  ShowLevel();
  return true;
}

}  // namespace plazio
