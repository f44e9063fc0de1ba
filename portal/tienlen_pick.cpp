// Before a room's first hand each player takes a card; the best one leads.
#include "portal/tienlen_table.h"

namespace plazio {

constexpr double pickTime = 10;  // seconds

void TienlenTable::BeginPick() {
  state_ = State::Pick;
  phaseBegan_ = hall_.Now();
  const std::vector<int> deck = Shuffled();
  const int count = IsForTwo() ? 6 : 10;  // as many as their screens have places for
  pickCards_.assign(deck.begin(), deck.begin() + count);
  pickSeats_.assign(count, -1);
  Tell(DescribePick());
  Next(pickTime, [this] { EndPick(); });
  for (int seat : InHand()) {
    if (!room_.seats[seat]->IsBot()) continue;
    After(Think(1, 3), [this, seat] {
      const auto free = std::ranges::find(pickSeats_, -1) - pickSeats_.begin();
      if (state_ == State::Pick) PickCard(seat, static_cast<int>(free));
    });
  }
}

Tienlen::SelectTurnCardToC TienlenTable::DescribePick() const {
  Tienlen::SelectTurnCardToC message;
  for (int i = 0; i < int(pickCards_.size()); ++i) {
    auto& card = *message.add_suncardinfos();
    card.set_card_index(i);
    card.set_card(pickSeats_[i] < 0 ? -1 : pickCards_[i]);
    card.set_select_seat_index(pickSeats_[i]);
  }
  message.set_max_select_timer_count(int(pickTime));
  for (int seat : InHand()) message.add_seat_indexes(seat);
  message.set_timer_count(SecondsGone());
  return message;
}

void TienlenTable::TellPick(int seat, int card) {
  Tienlen::SelectCardToC message;
  auto& info = *message.mutable_selectinfo();
  info.set_card_index(card);
  info.set_card(pickCards_[card]);
  info.set_select_seat_index(seat);
  pickSeats_[card] = seat;
  Tell(message);
}

void TienlenTable::PickCard(int seat, int card) {
  if (state_ != State::Pick || !IsInHand(seat) || card < 0 || card >= int(pickCards_.size())) return;
  if (std::ranges::count(pickSeats_, seat)) return;
  if (pickSeats_[card] >= 0) {
    Tienlen::SelectCardToC taken;
    taken.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
    return Tell(seat, taken);
  }
  TellPick(seat, card);
  if (std::ranges::count_if(pickSeats_, [](int by) { return by >= 0; }) == CountIn()) Next(1, [this] { EndPick(); });
}

void TienlenTable::EndPick() {
  for (int seat : InHand()) {
    if (std::ranges::count(pickSeats_, seat)) continue;
    TellPick(seat, static_cast<int>(std::ranges::find(pickSeats_, -1) - pickSeats_.begin()));
  }
  Tienlen::SelectTurnCardResultToC result;
  int best = -1;
  for (int i = 0; i < int(pickCards_.size()); ++i) {
    if (pickSeats_[i] < 0) continue;
    auto& card = *result.add_selectsuncardinfos();
    card.set_card_index(i);
    card.set_card(pickCards_[i]);
    card.set_select_seat_index(pickSeats_[i]);
    if (best < 0 || SortTienlenCard(CardData(pickCards_[best]), CardData(pickCards_[i]))) best = i;
  }
  const int leader = pickSeats_[best];
  room_.boss = leader;
  result.set_boss_seat_index(leader);
  Tell(result);
  state_ = State::Picked;  // whoever comes back now has nothing to pick any more
  Next(dealTime, [this, leader] { DealCards(leader); });
}

}  // namespace plazio
