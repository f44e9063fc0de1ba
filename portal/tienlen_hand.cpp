// A hand of Tien len: the deal, the turns and the money.
#include "portal/gold.h"
#include "portal/tienlen_table.h"

namespace plazio {

namespace {

constexpr int cardsInHand = 13;
enum RoomType { Ranking, Point, Winner };

}  // namespace

void TienlenTable::Begin() {
  hands_.assign(SeatCount(), {});
  bottom_.clear();
  if (hasPlayed_ || !hall_.deals.empty()) {
    DealCards(winner_ >= 0 && IsInHand(winner_) ? winner_ : -1);
  } else {
    BeginPick();
  }
  hasPlayed_ = true;
}

void TienlenTable::DealCards(int leader) {
  state_ = State::Dealing;
  const std::vector<int> deck = Shuffled();
  const std::optional<Deal> written = WrittenDeal();
  int dealt = 0;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!IsInHand(seat)) continue;
    hands_[seat].cards = CardData::ConvertCardList(
        written ? std::span<const int>(written->hands.at(dealt))
                : std::span(deck).subspan(static_cast<size_t>(dealt) * cardsInHand, cardsInHand));
    std::ranges::stable_sort(hands_[seat].cards, SortTienlenCard);
    ++dealt;
  }
  if (written) leader = written->leader;
  if (leader < 0) {
    for (int seat = 0; seat < SeatCount(); ++seat) {
      if (!IsInHand(seat)) continue;
      if (leader < 0 || SortTienlenCard(hands_[seat].cards[0], hands_[leader].cards[0])) leader = seat;
    }
  }
  room_.boss = leader;
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    Tienlen::StartGameToC message;
    message.set_room_owner_seat_index(room_.owner);
    message.set_boss_seat_index(leader);
    message.set_seed_money(room_.stake);
    for (int seat = 0; seat < SeatCount(); ++seat) {
      if (!IsInHand(seat)) continue;
      auto& info = *message.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(room_.seats[seat]->player.gold);
      for (const CardData& card : hands_[seat].cards) info.add_cards(seat == receiver ? card.GetServerData() : -1);
    }
    Tell(receiver, message);
  }
  lastPlayer_ = -1;
  Next(dealTime, [this, leader] { Turn(leader); });
}

Tienlen::NoticeTurnToC TienlenTable::Notice() const {
  Tienlen::NoticeTurnToC notice;
  notice.set_turn_seat_index(turn_);
  notice.set_timer_count(static_cast<int>(hall_.Now() - turnBegan_));
  return notice;
}

void TienlenTable::Turn(int seat) {
  state_ = State::Turn;
  turn_ = seat;
  turnBegan_ = hall_.Now();
  Tell(Notice());
  if (room_.seats[seat]->IsBot()) {
    Next(Think(1, 2), [this] { Act(ChoosePlay(hands_[turn_].cards, bottom_)); });
  } else {
    Next(turnTime,
         [this] { Act(bottom_.empty() ? std::vector{hands_[turn_].cards.front()} : std::vector<CardData>()); });
  }
}

void TienlenTable::Throw(int seat, const Tienlen::ThrowCardToS& thrown) {
  if (state_ != State::Turn || seat != turn_) return;
  std::vector<CardData> cards = CardData::ConvertCardList(thrown.throw_cards());
  if (thrown.istimeout()) cards.clear();
  if (cards.empty()) return Act(bottom_.empty() ? std::vector{hands_[seat].cards.front()} : cards);
  std::ranges::stable_sort(cards, SortTienlenCard);
  const bool areHis = std::ranges::includes(hands_[seat].cards, cards, SortTienlenCard);
  if (!areHis || !CheckCard(bottom_, cards)) return Tell(seat, Notice());  // he may try again
  Act(std::move(cards));
}

void TienlenTable::Resume(int seat, const Tienlen::ResumedGameToS&) {
  const bool mayResume = (state_ == State::Turn || state_ == State::Showing) && !isRoundOver_ && hands_[seat].passed &&
                         GetStraight4Pair(hands_[seat].cards);
  if (!mayResume) return;
  hands_[seat].passed = false;
  Tienlen::ResumedGameToC message;
  message.set_seat_index(seat);
  Tell(message);
}

void TienlenTable::Act(std::vector<CardData> cards) {
  state_ = State::Showing;
  Hand& hand = hands_[turn_];
  Tienlen::TurnResultToC result;
  result.set_turn_seat_index(turn_);
  result.set_mission_completer(-1);
  std::ranges::stable_sort(cards, SortTienlenCard);
  for (const CardData& card : cards) {
    result.add_throw_cards(card.GetServerData());
    std::erase(hand.cards, card);
  }
  if (cards.empty()) {
    hand.passed = true;
  } else {
    bottom_ = cards;
    lastPlayer_ = turn_;
  }
  if (hand.cards.empty()) {
    hand.rank = static_cast<int>(std::ranges::count_if(hands_, [](auto& other) { return other.rank > 0; })) + 1;
  }
  const bool isOver = hand.rank && (room_.type != Ranking || CountIn() < 2);
  if (hand.rank && !isOver) {
    auto& rank = *result.add_rank_infos();
    rank.set_seat_index(turn_);
    rank.set_rank(hand.rank);
  }
  isRoundOver_ = isOver || Following(turn_, [this](int seat) { return CanAnswer(seat); }) < 0;
  result.set_isroundend(isRoundOver_);
  Tell(result);
  if (isRoundOver_) {  // at once: whoever comes back now is not told of it any more
    bottom_.clear();
    for (Hand& other : hands_) other.passed = false;
  }

  const double shown = (cards.empty() ? 1.5 : 1 + 0.15 * double(cards.size())) + (result.rank_infos_size() ? 0.5 : 0);
  Next(shown, [this, isOver] {
    if (isOver) return End();
    int next = Following(turn_, [this](int seat) { return CanAnswer(seat); });
    if (isRoundOver_) {
      next = IsIn(lastPlayer_) ? lastPlayer_ : Following(lastPlayer_, [this](int seat) { return IsIn(seat); });
      lastPlayer_ = -1;
    }
    Turn(next);
  });
}

// ---- the result -----------------------------------------------------------------------------------
int TienlenTable::CountIn() const {
  int count = 0;
  for (int seat = 0; seat < SeatCount(); ++seat) count += IsIn(seat);
  return count;
}

std::vector<int> TienlenTable::RankAll() const {
  std::vector<int> ranked;
  for (int rank = 1; rank <= SeatCount(); ++rank) {
    for (int seat = 0; seat < SeatCount(); ++seat) {
      if (IsInHand(seat) && hands_[seat].rank == rank) ranked.push_back(seat);
    }
  }
  const auto out = static_cast<long>(ranked.size());
  for (int i = 1; i < SeatCount(); ++i) {
    const int seat = (ranked.front() + i) % SeatCount();
    if (IsIn(seat)) ranked.push_back(seat);
  }
  std::stable_sort(ranked.begin() + out, ranked.end(),
                   [this](int a, int b) { return TienlenCardSum(hands_[a].cards) < TienlenCardSum(hands_[b].cards); });
  return ranked;
}

std::vector<Table::Payment> TienlenTable::Settle(const std::vector<int>& ranked) const {
  if (room_.type == Ranking) {
    const bool areFour = ranked.size() == 4;
    std::vector<Payment> payments{{ranked.back(), ranked[0], room_.stake * (areFour ? 2 : 1)}};
    if (areFour) payments.push_back({ranked[2], ranked[1], room_.stake});
    return payments;
  }
  std::vector<Payment> payments;
  for (size_t i = 1; i < ranked.size(); ++i) {
    const int multiple = room_.type == Point ? TienlenCardSum(hands_[ranked[i]].cards) : 1;
    payments.push_back({ranked[i], ranked[0], room_.stake * multiple});
  }
  return payments;
}

void TienlenTable::End() {
  const std::vector<int> ranked = RankAll();
  const std::vector<int64_t> won = Pay(Settle(ranked));
  winner_ = room_.boss = ranked.front();
  Tienlen::GameResultToC result;
  result.set_boss_seat_index(winner_);
  for (size_t i = 0; i < ranked.size(); ++i) {
    const int seat = ranked[i];
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_result_money(room_.seats[seat]->player.gold);
    info.set_change_money(won[seat]);
    info.set_room_change_money(won[seat]);
    info.set_level(static_cast<float>(room_.seats[seat]->player.level));
    for (const CardData& card : hands_[seat].cards) info.add_hand_cards(card.GetServerData());
    info.set_rank(static_cast<int>(i) + 1);
    if (i == 0) TellDeed(*room_.seats[seat], Deed::TienlenFirst);
  }
  Tell(result);
  state_ = State::Waiting;
  hands_.assign(SeatCount(), {});
  bottom_.clear();
  turn_ = lastPlayer_ = -1;
  EndHand();
}

}  // namespace plazio
