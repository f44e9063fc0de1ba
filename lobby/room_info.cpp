#include "lobby/room_info.h"

#include "toolkit/logger.h"

namespace plazio {

RoomItemInfo ConvertRoomInfo(const Common::ChannelRoomInfo& info) {
  RoomItemInfo room{.roomID = info.room_id(),
                    .roomNo = info.room_no(),
                    .roomType = info.room_type(),
                    .seedMoney = info.seed_money(),
                    .isLocked = !info.password().empty(),
                    .maxPlayer = info.max_player_count()};
  for (auto& user : info.room_user_info()) {
    room.playerInfos.push_back({.nickname = user.nickname(),
                                .money = user.game_money(),
                                .vipType = user.vip_type(),
                                .photo = {user.sex(), user.photo_path()}});
  }
  return room;
}

std::vector<int> RoomFilter::SelectableRoomTypes(GameType game) {
  const RoomOptions& options = GameOf(game).roomOptions;
  std::vector<int> types;
  for (auto& kind : options.kinds) types.push_back(kind.type);
  // Each kind of room also exists with the other setting of the game's extra rule. Its type is higher by 2. The filter
  // offers these types only if the setting is part of a room's name.
  if (options.noExtraRuleTextKey) {
    for (auto& kind : options.kinds) types.push_back(kind.type + 2);
  }
  return types;
}

// `playerCountOption` is at least 1, see RoomFilter.
static bool MatchesPlayerCountOption(int playerCountOption, size_t playerCount, const RoomOptions& options) {
  if (options.seatChoices.empty()) Logger::Error("GameType is invalid");
  const size_t wantedCount = playerCountOption + options.minPlayersInFilter - 1;
  if (wantedCount == 1) return playerCount <= 1;  // the option for one player includes empty rooms
  return playerCount == wantedCount;
}

bool RoomFilter::Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const {
  const bool isXito = game == GameType::Xito;
  if (stakeOption > 0) {
    if (stakeOption > std::ssize(stakes) || room.seedMoney != stakes[stakeOption - 1]) return false;
  }
  if (roomTypeOption > 0) {
    // Xi to has four room types: five or seven cards, each with or without a discard. This option only selects the
    // number of cards. The discard has its own option.
    const int roomType = isXito ? room.roomType % 2 : room.roomType;
    if (roomType != SelectableRoomTypes(game).at(roomTypeOption - 1)) return false;
  }
  if (playerCountOption > 0) {
    const RoomOptions& options = GameOf(game).roomOptions;
    if (!MatchesPlayerCountOption(playerCountOption, room.playerInfos.size(), options)) return false;
  }
  if (!isXito || discardOption == 0) return true;
  return room.IsDiscardMode() == (discardOption == 2);
}

}  // namespace plazio
