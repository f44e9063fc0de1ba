#include "lobby/all_in_one/select_game_type.h"

#include "core/game_mode.h"
#include "lobby/lobby_scene.h"

namespace plazio {

COMPONENT(AIOSelectGameType)

void AIOSelectGameType::OnCreated() {
  gameTypeButtonsTienlen_->RegisterCallback([this](int index) { ChangeGameTypeTienLen(index); });
  ResetRadioButton();
}

void AIOSelectGameType::OnActive() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  gameTypeButtonsTienlen_->object.SetActive(BaseGameOf(game) == GameType::Tienlen);
}

void AIOSelectGameType::ResetRadioButton() {
  const GameType game = GameModeManager::GetCurrentGameMode();
  if (BaseGameOf(game) != GameType::Tienlen) return;
  const int roomType = *tienlenGametype_ ? *tienlenGametype_ : GameOf(game).roomOptions.defaultRoomType;
  gameTypeButtonsTienlen_->OnBtnClick(roomType - 1);  // there is no button for Ranking, the first room type
}

void AIOSelectGameType::SelectDefaultMode() {
  tienlenGametype_ = 0;
  ResetRadioButton();
}

void AIOSelectGameType::ChangeGameTypeTienLen(int index) {
  tienlenGametype_ = index + 1;
  const GameType lobbyGame = *tienlenGametype_ == int(TienlenRoomType::Duel) ? GameType::TienlenVS : GameType::Tienlen;
  if (GameModeManager::GetCurrentGameMode() != lobbyGame) LobbySceneManager::Instance()->ReqChangeTienlenGameType();
}

void AIOSelectGameType::ChangeGameTypeTienLenVS(int value) {
  if (value == 0) LobbySceneManager::Instance()->ReqChangeTienlenGameType();
}

int AIOSelectGameType::GetGametype(GameType game) {
  return BaseGameOf(game) == GameType::Tienlen ? *tienlenGametype_ : GameOf(game).roomOptions.aioRoomTypeToJoin;
}

}  // namespace plazio
