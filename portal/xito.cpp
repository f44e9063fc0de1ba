// Who sits at a table of Xi to, and what whoever comes or returns is shown of it.
#include "portal/xito_table.h"

namespace plazio {

const Tables<XitoTable> xitoTables(
    {.game = Common::XITO, .players = 5, .types = {0, 1, 2, 3}, .turn = 15, .shownTurn = 12}, &XitoTable::SelectCard,
    &XitoTable::RegisterDiscard, &XitoTable::Bet, &XitoTable::HasSeenBets);

void XitoTable::Introduce(int seat) {
  Xito::AddRoomPlayerInfoToC notice;
  DescribePlayer(*notice.mutable_room_player_info(), seat);
  Tell(notice, seat);
}

bool XitoTable::IsOpen(int seat, int card) const {
  return state_ > State::Opening && IsIn(seat) && !game_.mode.IsHidden(card);
}

Xito::RoomInfoReply XitoTable::Describe(int own) const {
  Xito::RoomInfoReply reply;
  Xito::XitoRoomInfo& info = *reply.mutable_room_info();
  DescribeRoom(info);
  info.set_max_player_count(SeatCount());
  info.set_betting_rule(room_.betsItself);
  info.set_room_state(state_ == State::Waiting   ? Common::ROOM_STATE_WAITING
                      : state_ == State::Dealing ? Common::ROOM_STATE_START_GAME
                      : game_.round == 0         ? Common::ROOM_STATE_OPEN_CARD
                                                 : Common::ROOM_STATE_BET_FIRST + game_.round - 1);
  info.set_pot_money(game_.bets.pot);
  info.set_current_betting_index(state_ == State::Turn ? game_.turn : -1);
  if (game_.turn >= 0) info.set_call_money(game_.bets.ToCall(game_.turn));
  if (state_ != State::Waiting) info.set_boss_seat_index(shownLeader_);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    auto& player = *reply.add_room_player_infos();
    DescribePlayer(player, seat);
    if (!IsInHand(seat)) continue;
    const auto& cards = game_.hands[seat].cards;
    player.set_game_money(game_.bets.seats[seat].gold);
    player.set_is_die(!IsIn(seat));
    player.set_betting_type(int(lastBets_[seat]));
    for (int card = 0; card < std::ssize(cards); ++card) {
      player.add_hand_cards(seat == own || IsOpen(seat, card) ? cards[card].GetServerData() : -1);
    }
    const bool isThrowing = state_ == State::Opening && seat != own && game_.hands[seat].discarded;
    if (isThrowing) player.add_hand_cards(-1);  // he will see it go, see Remind
    // Until he has chosen, what makes it may still go.
    if (seat == own && game_.hands[seat].hasOpened) *player.mutable_handstrength_info() = StrengthOf(seat);
  }
  reply.set_max_opencard_timer_count(openTime);
  reply.set_max_betting_timer_count(int(kind.turn));
  return reply;
}

void XitoTable::Remind(int seat) {
  if (state_ == State::Turn) return Tell(seat, Notice(seat));
  if (state_ != State::Opening) return;
  Tell(seat, Choices(seat));
  if (const auto& hand = game_.hands[seat]; hand.marked && !hand.hasOpened) {
    Xito::RegisterDiscardCardToC mark;
    mark.set_ret_code(Xito::RET_OK);
    mark.set_current_register_card_number(hand.marked->GetServerData());
    Tell(seat, mark);
  }
  for (int other : game_.InOrder()) {
    if (other != seat && game_.hands[other].hasOpened) Tell(seat, Chosen(other));
  }
}

}  // namespace plazio
