// What a Xi to table sends to players who enter or return.
#include "portal/xito_table.h"

namespace plazio {

const TableRegistration<XitoTable> xitoRegistration(
    {.game = Common::XITO,
     .maxPlayers = 5,
     .roomTypes = {fiveCardRoom, sevenCardRoom, fiveCardRoomWithDiscard, sevenCardRoomWithDiscard},
     .minPlayers = [](int roomType) { return XitoMode{roomType}.HasSevenCards() ? 2 : 3; },
     .turnSeconds = 15,
     .shownTurnSeconds = 12},
    &XitoTable::SelectCard, &XitoTable::SetDefaultDiscard, &XitoTable::Bet, &XitoTable::HandleAutoBettingDone);

void XitoTable::ResetSeatAndAnnouncePlayer(int seat) {
  // Resets nothing, because StartHand() clears the data about all seats.
  Xito::AddRoomPlayerInfoToC notice;
  FillPlayerInfo(*notice.mutable_room_player_info(), seat);
  TellAll(notice, /*exceptSeat=*/seat);
}

bool XitoTable::IsCardVisibleToOthers(int seat, int cardIndex) const {
  const bool haveAllChosen = state_ == State::Animating || state_ == State::Turn;
  return haveAllChosen && IsActive(seat) && !game_.mode.IsFaceDown(cardIndex);
}

Xito::RoomInfoReply XitoTable::ToRoomInfo(int viewerSeat) const {
  Xito::RoomInfoReply reply;
  Xito::XitoRoomInfo& info = *reply.mutable_room_info();
  FillRoomInfo(info);
  info.set_max_player_count(SeatCount());
  info.set_betting_rule(room_.hasAutomaticFirstBets);
  const auto roomState = [&]() -> int {
    if (state_ == State::WaitingForHand) return Common::ROOM_STATE_WAITING;
    if (state_ == State::Dealing) return Common::ROOM_STATE_START_GAME;
    if (game_.startedRounds == 0) return Common::ROOM_STATE_OPEN_CARD;
    return Common::ROOM_STATE_BET_FIRST + game_.startedRounds - 1;
  };
  info.set_room_state(roomState());
  info.set_pot_money(game_.bets.pot);
  info.set_current_betting_index(state_ == State::Turn ? game_.turnSeat : -1);
  if (game_.turnSeat >= 0) info.set_call_money(game_.bets.AmountToCall(game_.turnSeat));
  // During a hand, clients read the round's leader from this field.
  if (state_ != State::WaitingForHand) info.set_boss_seat_index(announcedLeaderSeat_);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    auto& player = *reply.add_room_player_infos();
    FillPlayerInfo(player, seat);
    if (!IsInHand(seat)) continue;
    const auto& cards = game_.hands[seat].cards;
    player.set_game_money(game_.bets.seats[seat].gold);
    player.set_is_die(!IsActive(seat));
    player.set_betting_type(int(lastBets_[seat]));
    for (int i = 0; i < std::ssize(cards); ++i) {
      const bool isVisible = seat == viewerSeat || IsCardVisibleToOthers(seat, i);
      player.add_hand_cards(isVisible ? cards[i].GetServerData() : hiddenCardNumber);
    }
    // Adds the discarded card again, because the client removes it when SendCurrentStep reports the player's choice.
    const bool willClientRemoveCard =
        state_ == State::CardSelection && seat != viewerSeat && game_.hands[seat].discarded;
    if (willClientRemoveCard) player.add_hand_cards(hiddenCardNumber);
    // Until the player chooses, the discard could still change the strength of their cards.
    if (seat == viewerSeat && game_.hands[seat].hasOpenedCard)
      *player.mutable_handstrength_info() = HandStrengthOf(seat);
  }
  // Clients show 2 s less for the selection and 3 s less for a turn, because of the network's delay.
  reply.set_max_opencard_timer_count(cardSelectionSeconds);
  reply.set_max_betting_timer_count(int(kind.turnSeconds));
  return reply;
}

void XitoTable::SendCurrentStep(int seat) {
  if (state_ == State::Turn) return TellOne(seat, ToCurrentTurnNotice(seat));
  if (state_ != State::CardSelection) return;
  TellOne(seat, ToSelectableCards(seat));
  const auto& hand = game_.hands[seat];
  if (hand.defaultDiscard && !hand.hasOpenedCard) {
    Xito::RegisterDiscardCardToC mark;
    mark.set_ret_code(Xito::RET_OK);
    mark.set_current_register_card_number(hand.defaultDiscard->GetServerData());
    TellOne(seat, mark);
  }
  for (int other : game_.ActiveSeats()) {
    if (other != seat && game_.hands[other].hasOpenedCard) TellOne(seat, ToSelectionDoneNotice(other));
  }
}

}  // namespace plazio
