// ProcedureManager with the seats and effects of one game:
//   class XitoProcedureManager : public GameProcedureManager<XitoPlayerManager, XitoEffectManager> { … };
#pragma once
#include "table/procedure_manager.h"

namespace plazio {

template <class PlayerManagerOfGame, class EffectManagerOfGame = EffectManager>
class GameProcedureManager : public ProcedureManager {
 public:
  PlayerManagerOfGame& Players() const { return dynamic_cast<PlayerManagerOfGame&>(*PlayerManagerInst); }
  EffectManagerOfGame& Effects() const { return dynamic_cast<EffectManagerOfGame&>(*EffectManagerInst); }

  // Seats a player who enters the room.
  template <class AddRoomPlayerInfoToC> Routine Proc_AddPlayer(AddRoomPlayerInfoToC message) {
    Join(PlayerCanvasUI::Data::FromMessage(message.room_player_info()));
    co_return;
  }

 protected:
  auto* Seat(int serverIndex) const { return Players().GetPlayerUI(serverIndex); }  // null if the seat is free

  // Accepts the room info message of any game. If it contains only other players, leaves the table and returns false.
  template <class RoomInfoReply> bool SetUpTableOrLeaveIfNotSeated(const RoomInfoReply& info, RoomType roomType) {
    const auto& room = info.room_info();
    int maxPlayerCount;
    if constexpr (requires { room.max_player_count(); }) {
      maxPlayerCount = room.max_player_count();
    } else {
      maxPlayerCount = room.maxplayer();
    }
    std::vector<PlayerCanvasUI::Data> players;
    for (const auto& player : info.room_player_infos()) players.push_back(PlayerCanvasUI::Data::FromMessage(player));
    return ProcedureManager::SetUpTableOrLeaveIfNotSeated({.channelType = ParseChannelType(room.channel_type()),
                                                           .roomType = roomType,
                                                           .number = room.room_no(),
                                                           .state = static_cast<int>(room.room_state()),
                                                           .maxPlayerCount = maxPlayerCount,
                                                           .ownerIndex = room.room_owner_seat_index(),
                                                           .bossIndex = room.boss_seat_index(),
                                                           .password = room.password(),
                                                           .seedMoney = room.seed_money()},
                                                          players);
  }

  // Updates the players' levels after a hand. If a player reaches a new level, shows an effect and waits. With
  // `tracksMoneyChange`, also tells analytics how much the local player won or lost.
  template <class Results> Routine RefreshLevels(const Results& results, bool tracksMoneyChange = true) {
    std::vector<SeatResult> seatResults;
    for (const auto& result : results)
      seatResults.push_back({result.seat_index(), result.change_money(), result.level()});
    if (tracksMoneyChange) TrackOwnMoneyChange(seatResults);
    return ProcedureManager::RefreshLevels(std::move(seatResults));
  }

 private:
  BOOST_DESCRIBE_CLASS(GameProcedureManager, (ProcedureManager), (), (), ())
};

}  // namespace plazio
