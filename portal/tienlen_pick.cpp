// Before a room's first hand, each player picks a card. The player with the highest card leads.
#include "portal/tienlen_table.h"

namespace plazio {

constexpr double leaderPickSeconds = 10;

void TienlenTable::StartLeaderPick() {
  state_ = State::LeaderPick;
  clientTimerStartedAt_ = server_.Now();
  const std::vector<int> deck = ShuffledDeck();
  const int count = IsDuelVariant() ? 6 : 10;  // as many as clients can show
  allLeaderPickCards_.assign(deck.begin(), deck.begin() + count);
  pickerSeatByCardIndex_.assign(count, -1);
  TellAll(ToLeaderPickInfo());
  SetNextStep(leaderPickSeconds, [this] { EndLeaderPick(); });
  for (int seat : SeatsInHand()) {
    if (!room_.seats[seat]->IsBot()) continue;
    RunAfter(RandomBotThinkingSeconds(1, 3), [this, seat] {
      if (state_ == State::LeaderPick) TryLeaderPick(seat, FirstUnpickedCardIndex());
    });
  }
}

int TienlenTable::FirstUnpickedCardIndex() const {
  return static_cast<int>(std::ranges::find(pickerSeatByCardIndex_, -1) - pickerSeatByCardIndex_.begin());
}

Tienlen::SelectTurnCardToC TienlenTable::ToLeaderPickInfo() const {
  Tienlen::SelectTurnCardToC message;
  for (int i = 0; i < int(allLeaderPickCards_.size()); ++i) {
    auto& card = *message.add_suncardinfos();
    card.set_card_index(i);
    card.set_card(pickerSeatByCardIndex_[i] < 0 ? hiddenCardNumber : allLeaderPickCards_[i]);
    card.set_select_seat_index(pickerSeatByCardIndex_[i]);
  }
  message.set_max_select_timer_count(int(leaderPickSeconds));
  for (int seat : SeatsInHand()) message.add_seat_indexes(seat);
  message.set_timer_count(ClientTimerElapsedSeconds());
  return message;
}

void TienlenTable::ApplyLeaderPick(int seat, int cardIndex) {
  Tienlen::SelectCardToC message;
  auto& info = *message.mutable_selectinfo();
  info.set_card_index(cardIndex);
  info.set_card(allLeaderPickCards_[cardIndex]);
  info.set_select_seat_index(seat);
  pickerSeatByCardIndex_[cardIndex] = seat;
  TellAll(message);
}

void TienlenTable::TryLeaderPick(int seat, int cardIndex) {
  if (state_ != State::LeaderPick || !IsInHand(seat) || cardIndex < 0 || cardIndex >= int(allLeaderPickCards_.size()))
    return;
  if (std::ranges::count(pickerSeatByCardIndex_, seat)) return;  // the player already picked a card
  if (pickerSeatByCardIndex_[cardIndex] >= 0) {                  // another player picked this one
    Tienlen::SelectCardToC refusal;
    refusal.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
    return TellOne(seat, refusal);
  }
  ApplyLeaderPick(seat, cardIndex);
  const auto pickCount = std::ranges::count_if(pickerSeatByCardIndex_, [](int pickerSeat) { return pickerSeat >= 0; });
  constexpr double lastPickVisibleSeconds = 1;
  if (pickCount == std::ssize(SeatsInHand())) SetNextStep(lastPickVisibleSeconds, [this] { EndLeaderPick(); });
}

void TienlenTable::EndLeaderPick() {
  for (int seat : SeatsInHand()) {  // picks for players who were too late
    const bool hasPicked = std::ranges::count(pickerSeatByCardIndex_, seat) > 0;
    if (!hasPicked) ApplyLeaderPick(seat, FirstUnpickedCardIndex());
  }
  Tienlen::SelectTurnCardResultToC result;
  int best = -1;
  for (int i = 0; i < int(allLeaderPickCards_.size()); ++i) {
    if (pickerSeatByCardIndex_[i] < 0) continue;
    auto& card = *result.add_selectsuncardinfos();
    card.set_card_index(i);
    card.set_card(allLeaderPickCards_[i]);
    card.set_select_seat_index(pickerSeatByCardIndex_[i]);
    const bool isHighest =
        best < 0 || SortTienlenCard(CardData(allLeaderPickCards_[best]), CardData(allLeaderPickCards_[i]));
    if (isHighest) best = i;
  }
  const int leader = pickerSeatByCardIndex_[best];
  room_.bossSeat = leader;  // clients mark the leader as the boss
  result.set_boss_seat_index(leader);
  TellAll(result);
  state_ = State::ShowingLeader;  // players who return now can't pick any more
  constexpr double leaderVisibleSeconds = 4;
  SetNextStep(leaderVisibleSeconds, [this, leader] { DealAndStartTurns(leader); });
}

}  // namespace plazio
