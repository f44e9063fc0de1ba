#include "lobby/room_info.h"

#include "toolkit/logger.h"

namespace plazio {

RoomItemInfo ConvertRoomInfo(const Common::ChannelRoomInfo& info) {
  RoomItemInfo room{info.room_id(),    info.room_no(),           info.room_type(),
                    info.seed_money(), !info.password().empty(), info.max_player_count()};
  for (auto& user : info.room_user_info()) {
    room.playerInfos.push_back(
        {user.nickname(), user.game_money(), user.vip_type(), ProfilePhotoInfo{user.sex(), user.photo_path()}});
  }
  return room;
}

namespace {

int WantedType(int option, GameType game) {
  switch (game) {
    case GameType::Xito: return option % 2;  // seven cards, then five
    case GameType::Tienlen:
    case GameType::TienlenVS: return 3 - option;  // winner, point, ranking
    default: return option - 1;
  }
}

bool HasPlayers(int option, size_t players, GameType game) {
  if (game == GameType::None || game == GameType::AIO) Logger::Error("GameType is invalid");
  const size_t wanted = game == GameType::Tienlen ? option + 1 : option;
  return wanted == 1 ? players <= 1 : players == wanted;  // an empty room is as good as one with a player
}

}  // namespace

bool RoomFilter::Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const {
  const bool isXito = game == GameType::Xito;
  if (seedMoney > 0 && (seedMoney > std::ssize(stakes) || room.seedMoney != stakes[seedMoney - 1])) return false;
  // With or without a discard, five cards are five cards.
  if (playType > 0 && (isXito ? room.roomType % 2 : room.roomType) != WantedType(playType, game)) return false;
  if (players > 0 && !HasPlayers(players, room.playerInfos.size(), game)) return false;
  return !isXito || discardMode == 0 || room.IsDiscardMode() == (discardMode == 2);
}

}  // namespace plazio
