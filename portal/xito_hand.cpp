// A hand of Xi to: the first cards, the betting rounds and the result. The seconds before most steps are the time that
// clients need for their animations.
#include "portal/xito_table.h"

namespace plazio {

Common::HandStrengthInfo XitoTable::HandStrengthOf(int seat) const {
  const XitoCombination hand = EvaluateXitoHand(game_.hands[seat].cards);
  Common::HandStrengthInfo info;
  info.set_handstrength_code(int(hand.jocbo));
  for (const CardData& card : hand.bestFiveCards) info.add_handstrength_cards(card.GetServerData());
  return info;
}

// ---- the first cards -----------------------------------------------------------------------------
void XitoTable::StartHand() {
  std::vector<int> deck = ShuffledDeck();
  if (const auto preset = TakePresetDeal()) {
    std::vector<int> presetCards;
    for (const auto& hand : preset->hands) presetCards.insert(presetCards.end(), hand.begin(), hand.end());
    std::erase_if(deck, [&](int card) { return std::ranges::count(presetCards, card) > 0; });
    // XitoGame deals each player's cards in one block from the beginning of the deck.
    deck.insert(deck.begin(), presetCards.begin(), presetCards.end());
  }
  game_ = {.mode = {room_.type}, .bets = {.stake = room_.stake}};
  state_ = State::Dealing;
  lastBets_ = {};
  for (int seat : SeatsInHand())
    game_.bets.seats[seat] = {.gold = room_.seats[seat]->player.gold, .isActivePlayer = true};
  game_.leaderSeat = room_.bossSeat;
  announcedLeaderSeat_ = room_.bossSeat;
  game_.StartHand(CardData::ConvertCardList(deck));
  Xito::StartGameToC start;
  start.set_room_owner_seat_index(room_.ownerSeat);
  start.set_boss_seat_index(room_.bossSeat);
  start.set_seed_money(room_.stake);
  start.set_pot_money(game_.bets.pot);
  for (int seat : game_.ActiveSeats()) {
    auto& info = *start.add_start_infos();
    info.set_seat_index(seat);
    info.set_game_money(game_.bets.seats[seat].gold);
  }
  TellAll(start);
  SetNextStep(0.1 * game_.bets.CountActivePlayers() * game_.mode.InitialCardCount() + 0.5,
              [this] { StartCardSelection(); });
}

void XitoTable::StartCardSelection() {
  state_ = State::CardSelection;
  clientTimerStartedAt_ = server_.Now();
  for (int seat = 0; seat < SeatCount(); ++seat) TellOne(seat, ToSelectableCards(seat));
  for (int seat : game_.ActiveSeats()) {
    if (!room_.seats[seat]->IsBot()) continue;
    RunAfter(RandomBotThinkingSeconds(1, 3), [this, seat, startedAt = clientTimerStartedAt_] {
      const bool isSameSelection = state_ == State::CardSelection && clientTimerStartedAt_ == startedAt;
      if (!isSameSelection) return;
      const XitoCardSelection choice = ChooseXitoCards(game_.hands[seat].cards, game_.mode);
      TryCardSelection(seat, choice.shown, choice.discarded);
    });
  }
  SetNextStep(cardSelectionSeconds, [this] {
    for (int seat : game_.ActiveSeats()) {
      if (game_.hands[seat].hasOpenedCard) continue;
      game_.SelectDefaultCards(seat);
      TellAll(ToSelectionDoneNotice(seat));
    }
    RevealSelectedCards();
  });
}

Xito::OpenCardToC XitoTable::ToSelectableCards(int seat) const {
  Xito::OpenCardToC open;
  if (!game_.hands[seat].hasOpenedCard) {
    for (const CardData& card : game_.hands[seat].cards) open.add_cards(card.GetServerData());
  }
  open.set_timer_count(ClientTimerElapsedSeconds());
  return open;
}

void XitoTable::SetDefaultDiscard(int seat, const Xito::RegisterDiscardCardToS& mark) {
  const CardData card(mark.card_number());
  XitoGame::Hand& hand = game_.hands[seat];
  const bool hasCard = std::ranges::count(hand.cards, card) > 0;
  const bool canMark = state_ == State::CardSelection && game_.mode.HasDiscard() && !hand.hasOpenedCard && hasCard;
  if (canMark) hand.defaultDiscard = mark.cancel() ? std::nullopt : std::optional(card);
  Xito::RegisterDiscardCardToC reply;
  reply.set_ret_code(canMark ? Xito::RET_OK : Xito::RET_FAIL);
  reply.set_current_register_card_number(mark.card_number());
  reply.set_cancel(mark.cancel());
  TellOne(seat, reply);
}

void XitoTable::SelectCard(int seat, const Xito::SelectCardToS& choice) {
  if (state_ != State::CardSelection) return;
  TryCardSelection(seat, CardData(choice.select_number()), CardData(choice.discard_number()));
}

void XitoTable::TryCardSelection(int seat, const CardData& shown, const CardData& discarded) {
  if (!game_.OpenCard(seat, shown, discarded)) {
    Xito::SelectCardToC refusal;
    refusal.set_ret_code(Xito::RET_FAIL);
    refusal.set_seat_index(seat);
    TellOne(seat, refusal);
    return SendCurrentStep(seat);  // the player can choose again
  }
  TellAll(ToSelectionDoneNotice(seat));
  if (game_.HaveAllOpenedCard()) RevealSelectedCards();
}

Xito::SelectCardToC XitoTable::ToSelectionDoneNotice(int seat) {
  Xito::SelectCardToC notice;
  notice.set_seat_index(seat);
  return notice;
}

void XitoTable::RevealSelectedCards() {
  state_ = State::Animating;
  game_.UpdateLeader();
  announcedLeaderSeat_ = game_.leaderSeat;
  Xito::OpenCardResultToC result;
  result.set_boss_seat_index(game_.leaderSeat);
  for (int seat : game_.ActiveSeats()) {
    auto& open = *result.add_open_card_infos();
    open.set_seat_index(seat);
    open.set_card_num(game_.hands[seat].cards.back().GetServerData());  // OpenCard put the shown card there
  }
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    Xito::OpenCardResultToC resultForSeat = result;
    if (IsActive(seat)) *resultForSeat.mutable_handstrength_info() = HandStrengthOf(seat);
    const auto& discarded = game_.hands[seat].discarded;
    if (discarded) resultForSeat.set_discarded_card(discarded->GetServerData());
    TellOne(seat, resultForSeat);
  }
  SetNextStep(1.2, [this] { StartRound(); });
}

// ---- betting rounds ------------------------------------------------------------------------------
void XitoTable::StartRound() {
  game_.StartNextRound();
  lastBets_ = {};
  raisesInRound_ = {};
  const auto seats = game_.ActiveSeats();
  const bool isLast = game_.startedRounds == game_.mode.BettingRoundCount();
  const int roomState = Common::ROOM_STATE_BET_FIRST + game_.startedRounds - 1;  // each round has its own state
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    if (!room_.seats[receiver]) continue;
    const auto sendDeal = [&](auto& deal) {
      deal.set_room_state(roomState);
      if (IsActive(receiver)) *deal.mutable_handstrength_info() = HandStrengthOf(receiver);
      TellOne(receiver, deal);
    };
    if (isLast) {
      Xito::DealHiddenCardToC deal;
      for (int seat : seats) deal.add_seat_index_list(seat);
      deal.set_card_number(IsActive(receiver) ? game_.hands[receiver].cards.back().GetServerData() : hiddenCardNumber);
      sendDeal(deal);
    } else {
      Xito::DealCardToC deal;
      for (int seat : seats) {
        auto& info = *deal.add_deal_card_infos();
        info.set_seat_index(seat);
        info.set_card_num(game_.hands[seat].cards.back().GetServerData());
      }
      sendDeal(deal);
    }
  }
  SetNextStep(1.6 + 0.1 * static_cast<double>(seats.size()), [this] { ContinueOrSettleHand(); });
}

void XitoTable::ContinueOrSettleHand() {
  if (game_.IsOver()) return SettleHand();
  const bool isRoundOver = game_.turnSeat < 0;
  if (isRoundOver) return StartRound();
  if (room_.hasAutomaticFirstBets && game_.startedRounds == 1) return PlaceAutomaticFirstRoundBets();
  state_ = State::Turn;
  announcedLeaderSeat_ = game_.leaderSeat;
  StartTimedTurn(game_.turnSeat);
  if (room_.seats[game_.turnSeat]->IsBot()) SetNextStep(RandomBotThinkingSeconds(1, 3), [this] { BetAsBot(); });
}

void XitoTable::TellTurn() {
  for (int seat = 0; seat < SeatCount(); ++seat) TellOne(seat, ToCurrentTurnNotice(seat));
}

void XitoTable::BetAsBot() {
  const std::string& plazioId = room_.seats[game_.turnSeat]->player.plazioId;
  const XitoBotStyle style = XitoBotStyle::FromPreset(plazioId.back());  // so a bot always plays in the same style
  PlaceBet(ChooseXitoBet(XitoBotView::FromGame(game_, game_.turnSeat, raisesInRound_[game_.turnSeat]), style,
                         server_.botRandom));
}

Xito::PrepareBettingToC XitoTable::ToCurrentTurnNotice(int receiverSeat) const {
  Xito::PrepareBettingToC notice;
  notice.set_seat_index(game_.turnSeat);
  notice.set_boss_seat_index(game_.leaderSeat);
  notice.set_call_money(game_.bets.AmountToCall(game_.turnSeat));
  notice.set_timer_count(ClientTimerElapsedSeconds());
  if (receiverSeat != game_.turnSeat) return notice;
  for (auto& [bet, cost] : GetBetCosts(game_.bets, receiverSeat)) {
    auto& info = *notice.add_betting_infos();
    info.set_betting_type(int(bet));
    info.set_betting_money(cost);
  }
  return notice;
}

void XitoTable::Bet(int seat, const Xito::BettingToS& bet) {
  if (state_ != State::Turn || seat != game_.turnSeat) return;
  const bool hasClientTimedOut = bet.is_timeout_die();
  if (!hasClientTimedOut) return PlaceBet(XitoBet(bet.selected_button()));
  if (IsTurnTimeNearlyOver()) OnTurnTimeout();
}

template <class M> bool XitoTable::TryBet(XitoBet bet, M& result) {
  const int seat = game_.turnSeat;
  const auto paid = game_.Bet(bet);
  if (!paid) return false;
  lastBets_[seat] = bet;
  if (paid->raise > 0) ++raisesInRound_[seat];
  result.set_seat_index(seat);
  result.set_betting_type(int(bet));
  result.set_call_money(paid->call);
  result.set_betting_money(paid->raise);
  result.set_total_betting_money(game_.bets.seats[seat].paidInHand);
  result.set_pot_money(game_.bets.pot);
  result.set_game_money(game_.bets.seats[seat].gold);
  const bool isRoundOver = game_.turnSeat < 0;
  result.set_next_call_money(isRoundOver ? 0 : game_.bets.AmountToCall(game_.turnSeat));
  return true;
}

void XitoTable::PlaceBet(XitoBet bet) {
  Xito::BettingResultToC result;
  if (!TryBet(bet, result))
    return TellOne(game_.turnSeat, ToCurrentTurnNotice(game_.turnSeat));  // shows the buttons again
  state_ = State::Animating;
  TellAll(result);
  const bool isRoundOver = game_.turnSeat < 0;
  SetNextStep(isRoundOver ? 1.2 : 0.5, [this] { ContinueOrSettleHand(); });
}

// Folds only if staying in the hand costs gold.
void XitoTable::OnTurnTimeout() {
  PlaceBet(game_.bets.AmountToCall(game_.turnSeat) > 0 ? XitoBet::Die : XitoBet::Check);
}

void XitoTable::PlaceAutomaticFirstRoundBets() {
  constexpr double secondsPerBet = 0.5, extraSeconds = 3;
  announcedLeaderSeat_ = game_.leaderSeat;
  Xito::AutoBettingToC round;
  round.set_boss_seat_index(game_.leaderSeat);
  while (game_.turnSeat >= 0) {
    const XitoBet bet = ChooseAutomaticFirstRoundBet(game_.bets, game_.turnSeat);
    TryBet(bet, *round.add_autobetting_info());  // never fails, because this bet is always possible
  }
  seatsWatchingAutoBets_.clear();
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat] && room_.seats[seat]->hasTableOpen) seatsWatchingAutoBets_.insert(seat);
  }
  TellAll(round);
  // The hand continues earlier if all clients report that they finished showing the bets. Some never do.
  SetNextStep(secondsPerBet * round.autobetting_info_size() + extraSeconds, [this] {
    seatsWatchingAutoBets_.clear();
    ContinueOrSettleHand();
  });
}

void XitoTable::HandleAutoBettingDone(int seat, const Xito::AutoBettingDoneToS&) {
  const bool wasWatching = seatsWatchingAutoBets_.erase(seat) > 0;
  if (wasWatching && seatsWatchingAutoBets_.empty()) SetNextStep(0.5, [this] { ContinueOrSettleHand(); });
}

// ---- the result ----------------------------------------------------------------------------------
Table::GoldChanges XitoTable::PayPot(const std::vector<int>& rankedSeats) {
  const auto shares = SharePot(game_.bets, rankedSeats);
  GoldChanges changes;
  std::vector<MissionIncrement> missionProgress;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    changes.push_back(shares[seat] - game_.bets.seats[seat].paidInHand);
    if (!IsInHand(seat)) continue;
    if (!game_.mode.HasSevenCards()) missionProgress.push_back({seat, MissionGoal::XitoPlayInFiveCardRoom});
    if (game_.mode.HasSevenCards() && changes[seat] > 0)
      missionProgress.push_back({seat, MissionGoal::XitoWinInSevenCardRoom});
    if (game_.bets.seats[seat].gold == 0) missionProgress.push_back({seat, MissionGoal::XitoAllIn});
  }
  // Turns the changes into debts: each loser pays the winners until the whole loss is paid.
  std::vector<Debt> debts;
  int loser = 0;
  for (int winner = 0; winner < SeatCount(); ++winner) {
    while (changes[winner] > 0) {
      if (changes[loser] >= 0) {
        ++loser;
        continue;
      }
      const int64_t amount = std::min(changes[winner], -changes[loser]);
      debts.push_back({.fromSeat = loser, .toSeat = winner, .amount = amount});
      changes[winner] -= amount;
      changes[loser] += amount;
    }
  }
  return SettleDebts(debts, missionProgress);
}

void XitoTable::SettleHand() {
  const std::vector<int> rankedSeats = game_.RankSeats();
  const GoldChanges goldChanges = PayPot(rankedSeats);
  const bool haveOthersFolded = rankedSeats.size() == 1;
  Xito::GameResultToC result;
  result.set_winner_index(rankedSeats.front());
  result.set_pot_money(game_.bets.pot);
  result.set_is_give_up(haveOthersFolded);
  for (int seat : SeatsInHand()) {
    const Account& player = room_.seats[seat]->player;
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_is_die(!IsActive(seat));
    info.set_result_money(player.gold);
    info.set_change_money(goldChanges[seat]);
    info.set_room_change_money(goldChanges[seat]);
    info.set_level(static_cast<float>(player.level));
    if (haveOthersFolded || !IsActive(seat)) continue;  // these cards stay hidden
    for (const CardData& card : game_.hands[seat].cards) info.add_cards(card.GetServerData());
    *info.mutable_handstrength_info() = HandStrengthOf(seat);
  }
  TellAll(result);
  room_.bossSeat = rankedSeats.front();
  state_ = State::WaitingForHand;
  game_ = {};
  constexpr double resultSeconds = 5;
  EndHand(resultSeconds);
}

}  // namespace plazio
