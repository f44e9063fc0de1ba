#include "games/maubinh/seat.h"

#include "core/my_info.h"
#include "core/sound_manager.h"

namespace plazio {

COMPONENT(MBBounderRect)
COMPONENT(MBSeatController)

BounderRect::Box MBBounderRect::SetPadding() {
  EnablePadding(true);
  const Box box = BounderRect::SetPadding();
  const Vec2 size{box.Size().x * 1.06f, box.Size().y * 1.08f};  // space for the frame's border
  bounder_->size = size;
  return {box.Middle() - size * 0.5f, box.Middle() + size * 0.5f};
}

void MBBounderRect::SetSpritePadding(MBEndGameType type) {
  if (type == MBEndGameType::NONE) return EnablePadding(false);
  static_cast<Sprite&>(*bounder_).picture = type == MBEndGameType::WIN ? spriteWin_ : spriteLose_;
}

// ---- the player ---------------------------------------------------------------------------------
void MBSeatController::OnCreated() {
  view->isOpponentArranging = [this] { return IsOpponentArranging(); };
}

void MBSeatController::OnFrame() {
  if (arrangingMark_) arrangingMark_->SetActive(IsOpponentArranging());
}

bool MBSeatController::IsMySeat() const { return PlayerInfo && PlayerInfo->user_id() == MyInfo::Instance().UserID(); }

void MBSeatController::UpdatePlayerToSeat(const Common::MBRoomPlayerInfo& info) {
  PlayerInfo = info;
  object.SetActive(true);
  playerUI->SitDown(PlayerCanvasUI::Data::FromMessage(info), /*enableShowWait=*/false);
}

void MBSeatController::RemovePlayer() {
  PlayerInfo.reset();
  ClearCards();
  view->ShowArranged(false);
  object.SetActive(false);
}

void MBSeatController::UpdatePlayerState(bool isPlaying) {
  PlayerInfo->set_player_type(isPlaying ? playingPlayerType : watchingPlayerType);
  PlayerInfo->set_is_submit(false);
  view->ShowArranged(false);
}

void MBSeatController::CardIsSubmited() {
  PlayerInfo->set_is_submit(true);
  view->ShowArranged(true);
}

void MBSeatController::ExitReservePlayer(bool isReserve) {
  playerUI->ExitReservePlayer(isReserve);
  if (IsMySeat()) SoundManager::PlaySound(isReserve ? "e_OutVol" : "e_OutCan");
}

}  // namespace plazio
