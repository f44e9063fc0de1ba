#include "table/player_manager.h"

#include "table/room_network_manager.h"
#include "toolkit/logger.h"

namespace plazio {

// ---- the room -----------------------------------------------------------------------------------
void PlayerManager::SetRoomType(int playerMaxCount, RoomType roomType) {
  StopRoutines();
  bossServerIndex_ = -1;
  playerSeatIndex_ = GetSeatOrder(playerMaxCount);
  for (auto& seat : playersUI_) {
    seat->SetLocationInfo(roomType);
    seat->Reset();
  }
}

bool PlayerManager::JoinPlayer(const PlayerCanvasUI::Data& player, bool isRoomStateWait) {
  PlayerCanvasUI* seat = SeatUIEvenIfFree(player.seatIndex);
  const bool canSit = seat && (seat->serverIndex < 0 || seat->serverIndex == player.seatIndex);
  if (canSit) {
    const bool isHandInProgress = !isRoomStateWait;
    seat->SitDown(player, /*enableShowWait=*/isHandInProgress);
  } else {
    Logger::Warning("A player has no free seat: seat " + std::to_string(player.seatIndex));
  }
  return canSit;
}

PlayerCanvasUI* PlayerManager::SeatUIEvenIfFree(int serverIndex) const {
  if (serverIndex < 0) return nullptr;
  const int seatCount = static_cast<int>(playerSeatIndex_.size());
  // `% seatCount`, because an index from the server could be too large for this room.
  const int ownSeat = std::max(User().serverIndex, 0) % seatCount;
  // The distance from the local player's seat to this seat, in the server's order.
  const int seatsAfterOwn = (serverIndex % seatCount + seatCount - ownSeat) % seatCount;
  return playersUI_.at(playerSeatIndex_[seatsAfterOwn]).Get();
}

void PlayerManager::LeavePlayer(int serverIndex) {
  PlayerCanvasUI* seat = GetPlayerUI(serverIndex);
  if (!seat) return Logger::Exception(std::to_string(serverIndex) + " player is null!!! Is Already exit?");
  seat->Reset();
}

// ---- who sits where -----------------------------------------------------------------------------
PlayerCanvasUI* PlayerManager::GetPlayerUI(int serverIndex) const {
  if (serverIndex < 0) return nullptr;
  auto seat = std::ranges::find(playersUI_, serverIndex, [](auto& other) { return other->serverIndex; });
  return seat == playersUI_.end() ? nullptr : seat->Get();
}

PlayerCanvasUI* PlayerManager::GetPlayerUI(const std::string& plazioId) const {
  PlayerCanvasUI* found = nullptr;
  ForEachPlayer([&](PlayerCanvasUI& seat) {
    if (seat.player.plazioId == plazioId) found = &seat;
  });
  return found;
}

int PlayerManager::GetClientIndex(int serverIndex) const {
  const PlayerCanvasUI* seat = GetPlayerUI(serverIndex);
  return seat ? seat->clientIndex : -1;
}

int PlayerManager::GetServerIndex(int clientIndex) const {
  int found = -1;
  ForEachPlayer([&](PlayerCanvasUI& seat) {
    if (seat.clientIndex == clientIndex) found = seat.serverIndex;
  });
  return found;
}

int PlayerManager::PlayerCount() const {
  int count = 0;
  ForEachPlayer([&](PlayerCanvasUI&) { ++count; });
  return count;
}

bool PlayerManager::IsAvailableGameStart(RoomType roomType) const {
  const bool isBoss = bossServerIndex_ >= 0 && bossServerIndex_ == User().serverIndex;  // both can be -1
  return isBoss && HasEnoughPlayers(roomType);
}

// ---- marks and phases ---------------------------------------------------------------------------
void PlayerManager::SetHostData(int serverIndex) {
  ForEachPlayer([&](PlayerCanvasUI& seat) { seat.SetPlayerIsHost(seat.serverIndex == serverIndex); });
}

void PlayerManager::SetBoss(int serverIndex) {
  if (serverIndex < 0) return;
  bossServerIndex_ = serverIndex;
  AllHideBoss();
  if (PlayerCanvasUI* boss = GetPlayerUI(serverIndex)) return boss->SetPlayerIsBoss(true);
  Logger::Exception(std::to_string(serverIndex) + " player is null!!! Is Already exit?-boss");
}

void PlayerManager::StartTurn(int serverIndex, float maxTime, float flowTime) {
  // The timer shows at least this time, even if the message came late. The server decides when the turn ends.
  constexpr float minShownSeconds = 2;
  flowTime = std::min(flowTime, std::max(0.f, maxTime - minShownSeconds));
  ForEachPlayer([&](PlayerCanvasUI& seat) {
    if (seat.serverIndex != serverIndex) return seat.StopTimer();
    seat.ShowTurnMark(true);
    seat.StartTimer(maxTime, flowTime, [this, isUser = seat.IsUser()] {
      const auto* network = RoomNetworkManager::Instance();
      // The server starts the turn again when a player is no longer AFK.
      const bool getsNewTurn = network && network->WasJustAfk();
      if (isUser && !getsNewTurn) SendMoveOnTimeOut();
    });
  });
}

void PlayerManager::SetGameStart() {
  ForEachPlayer([](PlayerCanvasUI& seat) { seat.SetGameStart(); });
}

void PlayerManager::SetGameResult() {
  AllStopTimer();
  AllHideTurnNotice();
  ForEachPlayer([](PlayerCanvasUI& seat) { seat.SetGameResult(); });
}

void PlayerManager::SetGameResultEnd() {
  ForEachPlayer([](PlayerCanvasUI& seat) { seat.SetGameResultEnd(); });
}

}  // namespace plazio
