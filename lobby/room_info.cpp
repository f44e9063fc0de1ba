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
  // If the game has an extra rule, each kind of room has two types, which differ by 2. The filter offers both only if
  // the rule is part of a room's name.
  const bool isExtraRuleInName = options.noExtraRulePrefixTextKey != nullptr;
  if (isExtraRuleInName) {
    for (auto& kind : options.kinds) types.push_back(kind.type + 2);
  }
  return types;
}

// `playerCountOption` is at least 1, see RoomFilter.
static bool MatchesPlayerCountOption(int playerCountOption, size_t playersInRoom, GameType game) {
  if (!IsCardGame(game)) Logger::Error("GameType is invalid");
  const size_t wantedCount = playerCountOption + GameOf(game).roomOptions.firstPlayerCountInFilter - 1;
  if (wantedCount == 1) return playersInRoom <= 1;  // the option for one player includes empty rooms
  return playersInRoom == wantedCount;
}

bool RoomFilter::Passes(const RoomItemInfo& room, GameType game, const std::vector<int64_t>& stakes) const {
  const bool isXito = game == GameType::Xito;
  if (stakeOption > 0) {
    if (stakeOption > std::ssize(stakes) || room.seedMoney != stakes[stakeOption - 1]) return false;
  }
  if (roomTypeOption > 0) {
    // In Xi to, this option only selects the number of cards, because the discard has its own option. A discard adds 2
    // to the type.
    const int roomType = isXito ? room.roomType % 2 : room.roomType;
    if (roomType != SelectableRoomTypes(game).at(roomTypeOption - 1)) return false;
  }
  if (playerCountOption > 0) {
    if (!MatchesPlayerCountOption(playerCountOption, room.playerInfos.size(), game)) return false;
  }
  if (!isXito || discardOption == 0) return true;
  const bool wantsDiscard = discardOption == 2;
  return room.IsDiscardMode() == wantsDiscard;
}

}  // namespace plazio
