// A hand of Xi to: the first cards, the rounds of bets and the result.
#include "portal/xito_table.h"

namespace plazio {

Common::HandStrengthInfo XitoTable::StrengthOf(int seat) const {
  const XitoHand hand = RateXitoHand(game_.hands[seat].cards);
  Common::HandStrengthInfo info;
  info.set_handstrength_code(int(hand.jocbo));
  for (const CardData& card : hand.cards) info.add_handstrength_cards(card.GetServerData());
  return info;
}

// ---- the first cards -----------------------------------------------------------------------------
void XitoTable::Begin() {
  std::vector<int> deck = Shuffled();
  if (const auto written = WrittenDeal()) {
    std::vector<int> first;
    for (const auto& hand : written->hands) first.insert(first.end(), hand.begin(), hand.end());
    std::erase_if(deck, [&](int card) { return std::ranges::count(first, card) > 0; });
    deck.insert(deck.begin(), first.begin(), first.end());
  }
  game_ = {.mode = {room_.type}, .bets = {.stake = room_.stake}};
  state_ = State::Dealing;
  lastBets_ = {};
  for (int seat : InHand()) game_.bets.seats[seat] = {.gold = room_.seats[seat]->player.gold, .isIn = true};
  game_.leader = shownLeader_ = room_.boss;
  game_.Begin(CardData::ConvertCardList(deck));
  Xito::StartGameToC start;
  start.set_room_owner_seat_index(room_.owner);
  start.set_boss_seat_index(room_.boss);
  start.set_seed_money(room_.stake);
  start.set_pot_money(game_.bets.pot);
  for (int seat : game_.InOrder()) {
    auto& info = *start.add_start_infos();
    info.set_seat_index(seat);
    info.set_game_money(game_.bets.seats[seat].gold);
  }
  Tell(start);
  Next(0.1 * game_.bets.CountIn() * game_.mode.FirstCards() + 0.5, [this] { BeginOpening(); });
}

void XitoTable::BeginOpening() {
  state_ = State::Opening;
  phaseBegan_ = hall_.Now();
  for (int seat = 0; seat < SeatCount(); ++seat) Tell(seat, Choices(seat));
  for (int seat : game_.InOrder()) {
    if (!room_.seats[seat]->IsBot()) continue;
    After(Think(1, 3), [this, seat, began = phaseBegan_] {
      if (state_ != State::Opening || phaseBegan_ != began) return;
      const XitoChoice choice = ChooseXitoCard(game_.hands[seat].cards, game_.mode);
      Choose(seat, choice.shown, choice.discarded);
    });
  }
  Next(openTime, [this] {
    for (int seat : game_.InOrder()) {
      if (game_.hands[seat].hasOpened) continue;
      game_.OpenLast(seat);
      Tell(Chosen(seat));
    }
    EndOpening();
  });
}

Xito::OpenCardToC XitoTable::Choices(int seat) const {
  Xito::OpenCardToC open;
  if (!game_.hands[seat].hasOpened) {
    for (const CardData& card : game_.hands[seat].cards) open.add_cards(card.GetServerData());
  }
  open.set_timer_count(SecondsGone());
  return open;
}

void XitoTable::RegisterDiscard(int seat, const Xito::RegisterDiscardCardToS& mark) {
  const CardData card(mark.card_number());
  const bool isHis = std::ranges::count(game_.hands[seat].cards, card) > 0;
  const bool mayMark = state_ == State::Opening && game_.mode.HasDiscard() && !game_.hands[seat].hasOpened && isHis;
  if (mayMark) game_.hands[seat].marked = mark.cancel() ? std::nullopt : std::optional(card);
  Xito::RegisterDiscardCardToC answer;
  answer.set_ret_code(mayMark ? Xito::RET_OK : Xito::RET_FAIL);
  answer.set_current_register_card_number(mark.card_number());
  answer.set_cancel(mark.cancel());
  Tell(seat, answer);
}

void XitoTable::SelectCard(int seat, const Xito::SelectCardToS& choice) {
  if (state_ != State::Opening) return;
  Choose(seat, CardData(choice.select_number()), CardData(choice.discard_number()));
}

void XitoTable::Choose(int seat, const CardData& shown, const CardData& discarded) {
  if (!game_.Open(seat, shown, discarded)) {
    Xito::SelectCardToC refused;
    refused.set_ret_code(Xito::RET_FAIL);
    refused.set_seat_index(seat);
    Tell(seat, refused);
    return Remind(seat);  // he may try again
  }
  Tell(Chosen(seat));
  if (game_.HaveAllOpened()) EndOpening();
}

Xito::SelectCardToC XitoTable::Chosen(int seat) {
  Xito::SelectCardToC chosen;
  chosen.set_seat_index(seat);
  return chosen;
}

void XitoTable::EndOpening() {
  state_ = State::Showing;
  game_.Lead();
  shownLeader_ = game_.leader;
  Xito::OpenCardResultToC result;
  result.set_boss_seat_index(game_.leader);
  for (int seat : game_.InOrder()) {
    auto& open = *result.add_open_card_infos();
    open.set_seat_index(seat);
    open.set_card_num(game_.hands[seat].cards.back().GetServerData());
  }
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    Xito::OpenCardResultToC own = result;
    if (IsIn(seat)) *own.mutable_handstrength_info() = StrengthOf(seat);
    if (game_.hands[seat].discarded) own.set_discarded_card(game_.hands[seat].discarded->GetServerData());
    Tell(seat, own);
  }
  Next(1.2, [this] { DealRound(); });
}

// ---- rounds --------------------------------------------------------------------------------------
void XitoTable::DealRound() {
  game_.DealRound();
  lastBets_ = {};
  raises_ = {};
  const auto seats = game_.InOrder();
  const bool isLast = game_.round == game_.mode.Rounds();
  const int state = Common::ROOM_STATE_BET_FIRST + game_.round - 1;
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    if (!room_.seats[receiver]) continue;
    const auto tell = [&](auto& deal) {
      deal.set_room_state(state);
      if (IsIn(receiver)) *deal.mutable_handstrength_info() = StrengthOf(receiver);
      Tell(receiver, deal);
    };
    if (isLast) {
      Xito::DealHiddenCardToC deal;
      for (int seat : seats) deal.add_seat_index_list(seat);
      deal.set_card_number(IsIn(receiver) ? game_.hands[receiver].cards.back().GetServerData() : -1);
      tell(deal);
    } else {
      Xito::DealCardToC deal;
      for (int seat : seats) {
        auto& info = *deal.add_deal_card_infos();
        info.set_seat_index(seat);
        info.set_card_num(game_.hands[seat].cards.back().GetServerData());
      }
      tell(deal);
    }
  }
  Next(1.6 + 0.1 * static_cast<double>(seats.size()), [this] { GoOn(); });
}

void XitoTable::GoOn() {
  if (game_.IsOver()) return End();
  if (game_.turn < 0) return DealRound();
  if (room_.betsItself && game_.round == 1) return BetByItself();
  state_ = State::Turn;
  shownLeader_ = game_.leader;
  BeginTurn(game_.turn);
  if (room_.seats[game_.turn]->IsBot()) Next(Think(1, 3), [this] { ActAsBot(); });
}

void XitoTable::TellTurn() {
  for (int seat = 0; seat < SeatCount(); ++seat) Tell(seat, Notice(seat));
}

void XitoTable::ActAsBot() {
  const std::string& name = room_.seats[game_.turn]->player.plazioId;  // a bot stays as he is
  const XitoBot temper = XitoBot::OfTemper(name.back());
  Act(ChooseXitoBet(XitoSight::Of(game_, game_.turn, raises_[game_.turn]), temper, hall_.chance));
}

Xito::PrepareBettingToC XitoTable::Notice(int seat) const {
  Xito::PrepareBettingToC notice;
  notice.set_seat_index(game_.turn);
  notice.set_boss_seat_index(game_.leader);
  notice.set_call_money(game_.bets.ToCall(game_.turn));
  notice.set_timer_count(SecondsGone());
  if (seat != game_.turn) return notice;
  for (auto& [bet, cost] : OfferBets(game_.bets, seat)) {
    auto& info = *notice.add_betting_infos();
    info.set_betting_type(int(bet));
    info.set_betting_money(cost);
  }
  return notice;
}

void XitoTable::Bet(int seat, const Xito::BettingToS& bet) {
  if (state_ != State::Turn || seat != game_.turn) return;
  if (!bet.is_timeout_die()) return Act(XitoBet(bet.selected_button()));
  if (CanBeOver()) RunOutOfTime();
}

template <class M> bool XitoTable::Place(XitoBet bet, M& result) {
  const int seat = game_.turn;
  const auto paid = game_.Bet(bet);
  if (!paid) return false;
  lastBets_[seat] = bet;
  raises_[seat] += paid->raise > 0;
  result.set_seat_index(seat);
  result.set_betting_type(int(bet));
  result.set_call_money(paid->call);
  result.set_betting_money(paid->raise);
  result.set_total_betting_money(game_.bets.seats[seat].paid);
  result.set_pot_money(game_.bets.pot);
  result.set_game_money(game_.bets.seats[seat].gold);
  result.set_next_call_money(game_.turn < 0 ? 0 : game_.bets.ToCall(game_.turn));
  return true;
}

void XitoTable::Act(XitoBet bet) {
  Xito::BettingResultToC result;
  if (!Place(bet, result)) return Tell(game_.turn, Notice(game_.turn));  // his buttons come back
  state_ = State::Showing;
  Tell(result);
  Next(game_.turn < 0 ? 1.2 : 0.5, [this] { GoOn(); });
}

void XitoTable::RunOutOfTime() { Act(game_.bets.ToCall(game_.turn) > 0 ? XitoBet::Die : XitoBet::Check); }

void XitoTable::BetByItself() {
  constexpr double perBet = 0.5, patience = 3;  // seconds, for screens that say nothing
  Xito::AutoBettingToC round;
  round.set_boss_seat_index(shownLeader_ = game_.leader);
  while (game_.turn >= 0) Place(AutomaticBet(game_.bets, game_.turn), *round.add_autobetting_info());
  watching_.clear();
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat] && room_.seats[seat]->isHere) watching_.insert(seat);
  }
  Tell(round);
  Next(perBet * round.autobetting_info_size() + patience, [this] {
    watching_.clear();
    GoOn();
  });
}

void XitoTable::HasSeenBets(int seat, const Xito::AutoBettingDoneToS&) {
  if (watching_.erase(seat) && watching_.empty()) Next(0.5, [this] { GoOn(); });
}

// ---- the result ----------------------------------------------------------------------------------
std::vector<int64_t> XitoTable::Settle(const std::vector<int>& best) {
  const auto shares = SharePot(game_.bets, best);
  std::vector<int64_t> changes;
  std::vector<Done> deeds;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    changes.push_back(shares[seat] - game_.bets.seats[seat].paid);
    if (!IsInHand(seat)) continue;
    if (!game_.mode.IsSeven()) deeds.push_back({seat, Deed::XitoFiveCards});
    if (game_.mode.IsSeven() && changes[seat] > 0) deeds.push_back({seat, Deed::XitoWinSevenCards});
    if (game_.bets.seats[seat].gold == 0) deeds.push_back({seat, Deed::XitoAllIn});
  }
  std::vector<Debt> debts;
  for (int to = 0, from = 0; to < SeatCount(); ++to) {
    while (changes[to] > 0) {
      if (changes[from] >= 0) {
        ++from;
        continue;
      }
      const int64_t amount = std::min(changes[to], -changes[from]);
      debts.push_back({from, to, amount});
      changes[to] -= amount;
      changes[from] += amount;
    }
  }
  return Pay(debts, deeds);
}

void XitoTable::End() {
  const std::vector<int> best = game_.BestFirst();
  const auto won = Settle(best);
  const bool isGiveUp = best.size() == 1;
  Xito::GameResultToC result;
  result.set_winner_index(best.front());
  result.set_pot_money(game_.bets.pot);
  result.set_is_give_up(isGiveUp);
  for (int seat : InHand()) {
    const Account& player = room_.seats[seat]->player;
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_is_die(!IsIn(seat));
    info.set_result_money(player.gold);
    info.set_change_money(won[seat]);
    info.set_room_change_money(won[seat]);
    info.set_level(static_cast<float>(player.level));
    if (isGiveUp || !IsIn(seat)) continue;  // he keeps his cards to himself
    for (const CardData& card : game_.hands[seat].cards) info.add_cards(card.GetServerData());
    *info.mutable_handstrength_info() = StrengthOf(seat);
  }
  Tell(result);
  room_.boss = best.front();
  state_ = State::Waiting;
  game_ = {};
  EndHand(5);
}

}  // namespace plazio
