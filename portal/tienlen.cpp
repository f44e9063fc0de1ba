// What a player of Tien len is told about his table, and what he may say there.
#include "portal/tienlen_table.h"

namespace plazio {

static Tables<TienlenTable> Offer(TableKind kind) {
  kind.turn = 20;
  kind.shownTurn = 15;
  return Tables<TienlenTable>(kind, &TienlenTable::Pick<Tienlen::SelectCardToS>,
                              &TienlenTable::Pick<Tienlen::TienLenSelectCardToS>, &TienlenTable::Throw,
                              &TienlenTable::Resume);
}
const auto tienlenTables = Offer({.game = Common::TIENLEN}),
           tablesForTwo = Offer({.game = Common::TIENLEN_1_1, .players = 2, .types = {3}});

void TienlenTable::Introduce(int seat) {
  Tienlen::AddRoomPlayerInfoToC notice;
  hands_[seat] = {};
  if (winner_ == seat) winner_ = -1;  // that was somebody else
  DescribePlayer(*notice.mutable_room_player_info(), seat);
  Tell(notice, seat);
}

Tienlen::RoomInfoReply TienlenTable::Describe(int own) const {
  Tienlen::RoomInfoReply reply;
  Tienlen::TienLenRoomInfo& info = *reply.mutable_room_info();
  DescribeRoom(info);
  info.set_max_player_count(SeatCount());
  info.set_mission_seat_index(missionSeat_);
  if (mission_ != MissionType::None) *info.mutable_mission_info() = DescribeMission();
  info.set_room_state(state_ == State::Waiting  ? Tienlen::ROOM_STATE_WAITING
                      : state_ <= State::Picked ? Tienlen::ROOM_STATE_SUN_SELECT
                                                : Tienlen::ROOM_STATE_THROW_CARD);
  info.set_current_turn_index(state_ == State::Turn ? turn_ : -1);
  for (const CardData& card : bottom_) info.add_bottom_cards(card.GetServerData());
  info.set_bomb_seat_index(bomb_.on);
  info.set_bomb_multi(bomb_.price);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    const Hand& hand = hands_[seat];
    auto& player = *reply.add_room_player_infos();
    DescribePlayer(player, seat);
    player.set_game_money(GoldOf(seat));
    player.set_is_pass(hand.passed);
    player.set_rank(hand.rank);
    for (const CardData& card : hand.cards) player.add_hand_cards(seat == own ? card.GetServerData() : -1);
    for (const CardData& card : hand.lost) {
      player.add_my_bomb_cards(card.GetServerData());
      info.add_bomb_cards(card.GetServerData());
    }
  }
  reply.set_max_throw_timer_count(int(kind.turn));
  return reply;
}

void TienlenTable::Remind(int seat) {
  if (state_ == State::Turn) return Tell(seat, Notice());
  if (state_ != State::Pick && state_ != State::Picked) return;
  Tienlen::SelectTurnCardToC pick = DescribePick();  // a count of 0 would begin it anew on his screen
  pick.set_timer_count(std::max(1, pick.timer_count()));
  Tell(seat, pick);
}

}  // namespace plazio
