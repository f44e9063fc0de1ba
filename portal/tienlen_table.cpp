// What a Tien len table sends to players who enter or return.
#include "portal/tienlen_table.h"

namespace plazio {

static TableRegistration<TienlenTable> RegisterTables(TableKind kind) {
  kind.turnSeconds = 20;
  kind.shownTurnSeconds = 15;
  return TableRegistration<TienlenTable>(kind, &TienlenTable::HandleLeaderPick<Tienlen::SelectCardToS>,
                                         &TienlenTable::HandleLeaderPick<Tienlen::TienLenSelectCardToS>,
                                         &TienlenTable::ThrowCards, &TienlenTable::ReturnAfterPass);
}
const auto tienlenRegistration = RegisterTables({.game = Common::TIENLEN});
const auto duelRegistration =
    RegisterTables({.game = Common::TIENLEN_1_1, .maxPlayers = 2, .roomTypes = {int(TienlenRoomType::Duel)}});

void TienlenTable::ResetSeatAndAnnouncePlayer(int seat) {
  Tienlen::AddRoomPlayerInfoToC notice;
  hands_[seat] = {};
  if (lastWinnerSeat_ == seat) lastWinnerSeat_ = -1;  // the winner left; this is a new player
  FillPlayerInfo(*notice.mutable_room_player_info(), seat);
  TellAll(notice, /*exceptSeat=*/seat);
}

Tienlen::RoomInfoReply TienlenTable::ToRoomInfo(int viewerSeat) const {
  Tienlen::RoomInfoReply reply;
  Tienlen::TienLenRoomInfo& info = *reply.mutable_room_info();
  FillRoomInfo(info);
  info.set_max_player_count(SeatCount());
  info.set_mission_seat_index(missionCompleterSeat_);
  if (handMission_ != MissionType::None) *info.mutable_mission_info() = ToHandMissionInfo();
  if (state_ == State::WaitingForHand) {
    info.set_room_state(Tienlen::ROOM_STATE_WAITING);
  } else {
    const bool isPicking = state_ == State::LeaderPick || state_ == State::ShowingLeader;
    info.set_room_state(isPicking ? Tienlen::ROOM_STATE_SUN_SELECT : Tienlen::ROOM_STATE_THROW_CARD);
  }
  info.set_current_turn_index(state_ == State::Turn ? turnSeat_ : -1);
  for (const CardData& card : cardsToBeat_) info.add_bottom_cards(card.GetServerData());
  info.set_bomb_seat_index(pendingBomb_.payerSeat);
  info.set_bomb_multi(pendingBomb_.allBombsPriceInStakes);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    const Hand& hand = hands_[seat];
    auto& player = *reply.add_room_player_infos();
    FillPlayerInfo(player, seat);
    player.set_game_money(GoldAfterBombPayments(seat));
    player.set_is_pass(hand.hasPassed);
    player.set_rank(hand.finishingRank);
    for (const CardData& card : hand.cards)
      player.add_hand_cards(seat == viewerSeat ? card.GetServerData() : hiddenCardNumber);
    for (const CardData& card : hand.bombedCards) {
      player.add_my_bomb_cards(card.GetServerData());
      info.add_bomb_cards(card.GetServerData());
    }
  }
  reply.set_max_throw_timer_count(int(kind.turnSeconds));  // clients show 5 s less: kind.shownTurnSeconds
  return reply;
}

void TienlenTable::SendCurrentStep(int seat) {
  if (state_ == State::Turn) return TellOne(seat, ToCurrentTurnNotice());
  if (state_ != State::LeaderPick && state_ != State::ShowingLeader) return;
  Tienlen::SelectTurnCardToC pick = ToLeaderPickInfo();
  pick.set_timer_count(std::max(1, pick.timer_count()));  // for clients, 0 is the start of a new pick
  TellOne(seat, pick);
}

}  // namespace plazio
