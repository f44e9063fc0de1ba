#include "games/xito/procedures.h"

#include "core/localizing.h"
#include "core/sound_manager.h"
#include "games/xito/network.h"
#include "protocol/numbers.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(XitoProcedureManager)

static constexpr Seconds throwCardInterval = 0.1s;  // between two cards of a deal

BetButtonCosts ToBetButtonCosts(const google::protobuf::RepeatedPtrField<Common::BettingInfo>& infos) {
  BetButtonCosts costs;
  for (const auto& info : infos) costs.emplace_back(ParseBettingType(info.betting_type()), info.betting_money());
  return costs;
}

// ---- the room -----------------------------------------------------------------------------------
void XitoProcedureManager::OnFrame() {
  GameProcedureManager::OnFrame();
  TopBar().ShowMinPlayersHint(roomType_ == RoomType::Poker5 && IsRoomStartable() &&
                              !Players().HasEnoughPlayers(roomType_));
}

Routine XitoProcedureManager::Proc_SetRoomInfo(Xito::RoomInfoReply info) {
  const Xito::XitoRoomInfo& room = info.room_info();
  ChipManager::Instance()->Initialize();
  const bool isSeated = SetUpTableOrLeaveIfNotSeated(info, ParseRoomType(room.room_type(), GameType::Xito));
  if (!isSeated) co_return;
  Players().SetRoomInfo(info);
  TopBar().ShowRoomTypeAndRules(ParseBettingRule(room.betting_rule()), Players().mode.HasDiscard());
  TopBar().SetRoomTotalMoney(room.pot_money());
  TopBar().SetRoomCallMoney(room.call_money());
  // The top bar's "turn" is the number of cards that each player has.
  int cardCount = 0;  // of each player in the hand; one fewer than InitialCardCount after the discard
  Players().ForEachPlayer(
      [&](XitoPlayerUI& seat) { cardCount = std::max(cardCount, static_cast<int>(seat.CardList().size())); });
  if (IsBeforeBets()) {
    TopBar().SetTurn(cardCount ? cardCount : Players().mode.InitialCardCount());
  } else {
    TopBar().SetTurn(roomState_, roomType_);
  }
  if (!IsRoomStartable()) RestoreCurrentHand(info);
  co_await NextFrame();
  RoomNetworkManager::SendGameReady();
}

bool XitoProcedureManager::IsBeforeBets() const {
  return roomState_ == Common::ROOM_STATE_START_GAME || roomState_ == Common::ROOM_STATE_OPEN_CARD;
}

void XitoProcedureManager::RestoreCurrentHand(const Xito::RoomInfoReply& info) {
  const Xito::XitoRoomInfo& room = info.room_info();
  TopBar().ShowMoneyTable(true);
  for (const auto& player : info.room_player_infos()) {
    if (XitoPlayerUI* seat = Seat(player.seat_index())) seat->Restore(player);
  }
  const bool mustDiscard = IsBeforeBets() && Players().mode.HasDiscard() &&
                           std::ssize(Players().User().CardList()) == Players().mode.InitialCardCount();
  if (mustDiscard) {
    // While the local player selects a card in the popup, their cards on the table are face-down.
    Players().User().SetCardAll(/*isDim=*/false, /*isSetDefault=*/true, /*isDiePos=*/false, /*isShowAnimation=*/false);
  }
  ChipManager::Instance()->ShowChipSet(room.pot_money(), /*isShowAnimation=*/false);
  const bool isBetting = roomState_ >= Common::ROOM_STATE_BET_FIRST && roomState_ <= Common::ROOM_STATE_BET_FOURTH;
  // If it is the local player's turn, the server sends PrepareBettingToC again.
  const bool isOwnTurn = room.current_betting_index() == Players().User().serverIndex;
  if (isBetting && !isOwnTurn) {
    Players().StartBetting(room.current_betting_index(), /*flowTime=*/0, /*offers=*/{}, /*isAutoBetting=*/false);
  }
  Players().User().ForUserUI().RefreshBettingButton(ToBetButtonCosts(info.betting_infos()), /*isAuto=*/false);
}

Routine XitoProcedureManager::Proc_KickOutUser() {
  TableManagerInst->SetExitButtonVisible(false);
  TableManagerInst->SetExitButtonVisible(true);
  co_await NextFrame();
}

// ---- a hand begins ------------------------------------------------------------------------------
Routine XitoProcedureManager::Proc_SetGameStart(Xito::StartGameToC start) {
  SoundManager::PlaySound("e_start");
  SetGameStart(start.seed_money());
  TopBar().SetGameStart(/*callMoney=*/0, start.pot_money());
  ChipManager::Instance()->SetGameStart();
  Players().ForEachPlayer([](XitoPlayerUI& seat) {  // players who get no cards wait for the next hand
    seat.SetState(PlayerState::WAITER);
    seat.ShowWait(true);
  });
  std::vector<int> dealtSeats;
  for (const auto& info : start.start_infos()) {
    XitoPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    seat->SetState(PlayerState::PLAYER);
    seat->ShowWait(false);
    seat->SetGameMoney(info.game_money());
    ChipManager::Instance()->ThrowBettingChip(start.seed_money(), seat->clientIndex, /*showAnimation=*/true);
    dealtSeats.push_back(info.seat_index());
  }
  Seconds flight = 0s;  // how long a card moves from the deck to its seat
  for (int card = 0; card < Players().mode.InitialCardCount(); ++card) {
    for (int index : dealtSeats) {
      if (XitoPlayerUI* seat = Seat(index)) flight = seat->ReceiveCard(CardData::DefaultCard);
      co_await throwCardInterval;
    }
  }
  TopBar().SetTurn(Players().mode.InitialCardCount());
  if (flight > 0s) co_await (flight - throwCardInterval);  // waits until the last card arrives
  Players().SetBoss(start.boss_seat_index());
}

// ---- the card that each player shows ------------------------------------------------------------
Routine XitoProcedureManager::Proc_StartOpenCard(Xito::OpenCardToC open) {
  roomState_ = Common::ROOM_STATE_OPEN_CARD;
  Players().StartOpenCard(ElapsedTurnSeconds(open.timer_count()), CardData::ConvertCardList(open.cards()));
  co_return;
}

Routine XitoProcedureManager::Pro_UpdateDiscardCard(Xito::RegisterDiscardCardToC mark) {
  PopupSelectCard* popup = Players().User().ForUserUI().SelectionPopup();
  if (mark.ret_code() != Xito::RET_OK) Logger::Error("RegisterDiscardCardToC result fail", LogCat::EngineConsole);
  if (!popup) co_return;
  if (mark.ret_code() == Xito::RET_OK) {
    popup->UpdateDiscardCard(mark.current_register_card_number(), mark.cancel());
  } else {
    popup->EndWaitForReply();
  }
}

// After a reconnect, the message about a discard may arrive twice or not at all. So the number of cards decides.
void XitoProcedureManager::ThrowDiscardCard(XitoPlayerUI& seat) {
  const XitoMode& mode = Players().mode;
  if (mode.HasDiscard() && std::ssize(seat.CardList()) == mode.InitialCardCount()) seat.ThrowDiscardCard();
}

Routine XitoProcedureManager::Proc_ShowOpenCardSelect(Xito::SelectCardToC choice) {
  if (choice.ret_code() != Xito::RET_OK) {
    Logger::Error("SelectCardToC result fail, Seat Index is " + std::to_string(choice.seat_index()),
                  LogCat::EngineConsole);
  } else if (XitoPlayerUI* seat = Seat(choice.seat_index())) {
    seat->StopTimer();
    ThrowDiscardCard(*seat);
    UpdateWaitForOthersText();
  }
  co_return;
}

void XitoProcedureManager::UpdateWaitForOthersText() {
  bool isWaiting = false;
  Players().ForEachPlayer([&](const XitoPlayerUI& seat) { isWaiting |= seat.GetRemainingTimer() > 0; });
  const bool hasSelected = !Players().User().ForUserUI().SelectionPopup();
  TableManagerInst->ShowStatus(isWaiting && hasSelected ? Translate("@Xito_WaitChoices") : "");
}

Routine XitoProcedureManager::Proc_ShowOpenCardResult(Xito::OpenCardResultToC result) {
  TableManagerInst->ShowStatus("");
  TopBar().SetTurn(Players().mode.InitialCardCount());
  if (Players().mode.HasDiscard()) TopBar().RegisterDisCard();
  Players().AllHideBoss();
  // Without a discard the field is 0, which is also a card's number.
  const CardData discarded = Players().mode.HasDiscard() ? CardData(result.discarded_card()) : CardData::DefaultCard;
  for (const auto& open : result.open_card_infos()) {
    XitoPlayerUI* seat = Seat(open.seat_index());
    if (!seat) continue;
    seat->StopTimer();
    ThrowDiscardCard(*seat);
    seat->CardOpenPlayer(CardData(open.card_num()), discarded);
  }
  co_await Players().CoOpenCardResult(result.boss_seat_index(), Jocbo::Of(result));
}

// ---- cards --------------------------------------------------------------------------------------
Routine XitoProcedureManager::Proc_DealCard(Xito::DealCardToC deal) {
  SeatCards cards;
  for (const auto& info : deal.deal_card_infos()) cards.emplace_back(info.seat_index(), CardData(info.card_num()));
  co_await DealNextRound(deal.room_state(), std::move(cards), Jocbo::Of(deal));
}

Routine XitoProcedureManager::Proc_DealHiddenCard(Xito::DealHiddenCardToC deal) {
  SeatCards cards;
  for (int seat : deal.seat_index_list()) {
    const bool isOwn = seat == Players().User().serverIndex;
    cards.emplace_back(seat, isOwn ? CardData(deal.card_number()) : CardData::DefaultCard);
  }
  // The combination appears when the local player turns over the card, even during the deal.
  const Jocbo jocbo = Jocbo::Of(deal);
  if (Players().User().IsPlaying() && jocbo.jocbo != JocboType::None) Players().User().ForUserUI().ReserveJocbo(jocbo);
  co_await DealNextRound(deal.room_state(), std::move(cards), {});
}

Routine XitoProcedureManager::DealNextRound(int roomState, SeatCards cards, Jocbo ownJocbo) {
  roomState_ = roomState;
  TopBar().AddTurn();
  TopBar().SetRoomCallMoney(0);
  Players().AllHideTurnNotice();
  Players().AllHideBettingInfo();
  co_await 0.3s;
  ChipManager::Instance()->RefreshChip(/*isShowAnimation=*/true);
  for (auto& [index, card] : cards) {
    if (XitoPlayerUI* seat = Seat(index)) seat->ReceiveCard(card);
    co_await throwCardInterval;
  }
  if (!cards.empty()) co_await 0.3s;  // until the last card has arrived
  if (Players().User().IsPlaying() && ownJocbo.jocbo != JocboType::None) {
    co_await Players().User().ShowJocbo(ownJocbo, /*isShowStr=*/true);
  }
  co_await 0.5s;
}

// ---- bets ---------------------------------------------------------------------------------------
Routine XitoProcedureManager::Proc_BettingStart(Xito::PrepareBettingToC turn) {
  Players().SetBoss(turn.boss_seat_index());  // during a hand, the boss is the player who bets first
  Players().StartBetting(turn.seat_index(), ElapsedTurnSeconds(turn.timer_count()),
                         ToBetButtonCosts(turn.betting_infos()), turn.is_auto_betting());
  co_await 0.2s;
}

Routine XitoProcedureManager::Proc_BettingResult(Xito::BettingResultToC bet) {
  const BettingType kind = DisplayedBettingType(bet.betting_type(), bet.game_money());
  const int64_t money = SaturatingAdd(bet.call_money(), bet.betting_money());
  TopBar().SetRoomTotalMoney(bet.pot_money());
  TopBar().SetRoomCallMoney(bet.next_call_money());
  XitoPlayerUI* seat = Seat(bet.seat_index());
  if (!seat) co_return;
  if (bet.afk_monitor() && seat->IsUser()) Logger::Info("The server checks whether the player is AFK");
  seat->StopTimer();
  seat->SetGameMoney(bet.game_money());
  seat->ShowTurnMark(false);
  seat->ShowBettingResult(kind, /*isPlayAnimation=*/true);
  if (kind == BettingType::Die) {
    seat->SetDie(/*isShowAnimation=*/true);
  } else if (money > 0) {
    ChipManager::Instance()->ThrowBettingChip(money, seat->clientIndex, /*showAnimation=*/true);
  }
  co_await 0.2s;
}

Routine XitoProcedureManager::Proc_AutoBetting(Xito::AutoBettingToC round) {
  for (const auto& info : round.autobetting_info()) {
    Xito::PrepareBettingToC turn;
    turn.set_is_auto_betting(true);
    turn.set_seat_index(info.seat_index());
    turn.set_boss_seat_index(round.boss_seat_index());
    co_await Proc_BettingStart(std::move(turn));
    Xito::BettingResultToC bet;
    bet.set_seat_index(info.seat_index());
    bet.set_betting_type(info.betting_type());
    bet.set_betting_money(info.betting_money());
    bet.set_call_money(info.call_money());
    bet.set_game_money(info.game_money());
    bet.set_pot_money(info.pot_money());
    bet.set_next_call_money(info.next_call_money());
    co_await Proc_BettingResult(std::move(bet));
  }
  XitoNetworkManager::SendAutoBettingDone();
}

}  // namespace plazio
