#include "table/player_manager.h"

#include "toolkit/logger.h"

namespace plazio {

// ---- the room -----------------------------------------------------------------------------------
void PlayerManager::SetRoomType(int playerMaxCount, RoomType roomType) {
  StopRoutines();
  bossServerIndex_ = -1;
  playerSeatIndex_ = GetSeatOrder(playerMaxCount);
  for (auto& seat : playersUI_) {
    auto layout = std::ranges::find_if(cardSpaceList_, [&](const CardSpaceInfo& space) {
      return space.index == seat->clientIndex && space.roomType == roomType;
    });
    if (layout == cardSpaceList_.end()) {
      Logger::Error("[PlayerManager] MakePlayerUI cardSpaceData is null. index : " + std::to_string(seat->clientIndex));
    } else {
      seat->SetLocationInfo(*layout, roomType);
    }
    seat->Reset();
  }
}

PlayerUI* PlayerManager::JoinPlayer(const PlayerUI::Data& player, bool isRoomStateWait) {
  const int count = static_cast<int>(playerSeatIndex_.size());
  const int way = player.seatIndex - std::max(User().serverIndex, 0);
  PlayerUI& seat = *playersUI_.at(playerSeatIndex_[(way % count + count) % count]);
  const bool isTaken = seat.serverIndex >= 0 && seat.serverIndex != player.seatIndex;
  if (player.seatIndex < 0 || isTaken) {
    Logger::Warning("a player without a place: seat " + std::to_string(player.seatIndex));
    return nullptr;
  }
  seat.SitDown(player, !isRoomStateWait);
  return &seat;
}

void PlayerManager::LeavePlayer(int serverIndex) {
  PlayerUI* seat = GetPlayerUI(serverIndex);
  if (!seat) return Logger::Exception(std::to_string(serverIndex) + " player is null!!! Is Already exit?");
  seat->Reset();
}

// ---- who sits where -----------------------------------------------------------------------------
PlayerUI* PlayerManager::GetPlayerUI(int serverIndex) const {
  if (serverIndex < 0) return nullptr;
  auto seat = std::ranges::find(playersUI_, serverIndex, [](auto& other) { return other->serverIndex; });
  return seat == playersUI_.end() ? nullptr : seat->Get();
}

int PlayerManager::GetClientIndex(int serverIndex) const {
  const PlayerUI* seat = GetPlayerUI(serverIndex);
  return seat ? seat->clientIndex : -1;
}

int PlayerManager::GetServerIndex(int clientIndex) const {
  int found = -1;
  Each([&](PlayerUI& seat) {
    if (seat.clientIndex == clientIndex) found = seat.serverIndex;
  });
  return found;
}

int PlayerManager::JoinedCount() const {
  int count = 0;
  Each([&](PlayerUI&) { ++count; });
  return count;
}

bool PlayerManager::IsAvailableGameStart(RoomType roomType) const {
  const int fewest = roomType == RoomType::Poker5 ? 3 : 2;
  return IsJoinedPlayer(bossServerIndex_) && bossServerIndex_ == User().serverIndex && JoinedCount() >= fewest;
}

// ---- marks and phases ---------------------------------------------------------------------------
void PlayerManager::SetHostData(int hostIndex) {
  Each([&](PlayerUI& seat) { seat.SetPlayerIsHost(seat.serverIndex == hostIndex); });
}

void PlayerManager::SetBoss(int bossIndex) {
  if (bossIndex < 0) return;
  bossServerIndex_ = bossIndex;
  AllHideBoss();
  if (PlayerUI* boss = GetPlayerUI(bossIndex)) return boss->SetPlayerIsBoss(true);
  Logger::Exception(std::to_string(bossIndex) + " player is null!!! Is Already exit?-boss");
}

void PlayerManager::SetGameStart() {
  Each([](PlayerUI& seat) { seat.SetGameStart(); });
}

void PlayerManager::SetGameResult() {
  AllStopTimer();
  AllHideTurnNotice();
  Each([](PlayerUI& seat) { seat.SetGameResult(); });
}

void PlayerManager::SetGameResultEnd() {
  Each([](PlayerUI& seat) { seat.SetGameResultEnd(); });
}

}  // namespace plazio
