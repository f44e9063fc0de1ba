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

std::vector<int> RoomFilter::RoomTypesOf(GameType game) {
  const RoomOptions& rooms = GameOf(game).roomOptions;
  std::vector<int> types;
  // The types from 2 on are the same, but with the other setting of the game's extra rule. They are options of their
  // own if that rule is part of a room's name.
  for (int half : {0, 2}) {
    if (half && !rooms.noExtraRuleTextKey) break;
    for (auto& kind : rooms.kinds) types.push_back(kind.type + half);
  }
  return types;
}

static bool MatchesPlayerCount(int option, size_t players, const RoomOptions& rooms) {
  if (rooms.seatChoices.empty()) Logger::Error("GameType is invalid");
  const size_t wanted = option + rooms.minPlayersInFilter - 1;
  return wanted == 1 ? players <= 1 : players == wanted;  // the option for one player includes empty rooms
}

bool RoomFilter::Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const {
  const bool isXito = game == GameType::Xito;
  if (stakeOption > 0 && (stakeOption > std::ssize(stakes) || room.seedMoney != stakes[stakeOption - 1])) return false;
  // Xi to: the types for five or seven cards exist with and without a discard, which has its own filter.
  if (roomTypeOption > 0 && (isXito ? room.roomType % 2 : room.roomType) != RoomTypesOf(game).at(roomTypeOption - 1))
    return false;
  if (playerCountOption > 0 &&
      !MatchesPlayerCount(playerCountOption, room.playerInfos.size(), GameOf(game).roomOptions))
    return false;
  return !isXito || discardOption == 0 || room.IsDiscardMode() == (discardOption == 2);
}

}  // namespace plazio
