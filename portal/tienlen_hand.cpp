// A hand of Tien len: the deal, the turns and the money.
#include "portal/tienlen_table.h"

namespace plazio {

namespace {

constexpr int cardsInHand = 13;
enum RoomType { Ranking, Point, Winner };

}  // namespace

void TienlenTable::DealCards(int leader) {
  state_ = State::Dealing;
  std::vector<int> deck(52);
  std::iota(deck.begin(), deck.end(), 0);
  std::ranges::shuffle(deck, hall_.chance);
  std::optional<Deal> written;
  if (!hall_.deals.empty()) {
    written = hall_.deals.front();
    hall_.deals.pop_front();
  }
  int dealt = 0;
  for (Hand& hand : hands_) {
    if (!hand.plays) continue;
    if (written) {
      hand.cards = CardData::ConvertCardList(written->hands.at(dealt));
    } else {
      hand.cards = CardData::ConvertCardList(std::span(deck).subspan(dealt * cardsInHand, cardsInHand));
    }
    std::ranges::stable_sort(hand.cards, SortTienlenCard);
    ++dealt;
  }
  if (written) leader = written->leader;
  if (leader < 0) {
    for (int seat = 0; seat < seatCount; ++seat) {
      if (!hands_[seat].plays) continue;
      if (leader < 0 || SortTienlenCard(hands_[seat].cards[0], hands_[leader].cards[0])) leader = seat;
    }
  }
  room_.boss = leader;
  for (int receiver = 0; receiver < seatCount; ++receiver) {
    Tienlen::StartGameToC message;
    message.set_room_owner_seat_index(room_.owner);
    message.set_boss_seat_index(leader);
    message.set_seed_money(room_.stake);
    for (int seat = 0; seat < seatCount; ++seat) {
      if (!hands_[seat].plays) continue;
      auto& info = *message.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(room_.seats[seat]->player.gold);
      for (const CardData& card : hands_[seat].cards) info.add_cards(seat == receiver ? card.GetServerData() : -1);
    }
    rooms_.Tell(room_, receiver, message);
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
  rooms_.Tell(room_, Notice());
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
  if (!areHis || !CheckCard(bottom_, cards)) return rooms_.Tell(room_, seat, Notice());  // he may try again
  Act(std::move(cards));
}

void TienlenTable::Resume(int seat) {
  const bool mayResume = (state_ == State::Turn || state_ == State::Showing) && !isRoundOver_ && hands_[seat].passed &&
                         GetStraight4Pair(hands_[seat].cards);
  if (!mayResume) return;
  hands_[seat].passed = false;
  Tienlen::ResumedGameToC message;
  message.set_seat_index(seat);
  rooms_.Tell(room_, message);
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
  isRoundOver_ = isOver || After(turn_, [this](int seat) { return CanAnswer(seat); }) < 0;
  result.set_isroundend(isRoundOver_);
  rooms_.Tell(room_, result);
  if (isRoundOver_) {  // at once: whoever comes back now is not told of it any more
    bottom_.clear();
    for (Hand& other : hands_) other.passed = false;
  }

  const double shown = (cards.empty() ? 1.5 : 1 + 0.15 * double(cards.size())) + (result.rank_infos_size() ? 0.5 : 0);
  Next(shown, [this, isOver] {
    if (isOver) return End();
    int next = After(turn_, [this](int seat) { return CanAnswer(seat); });
    if (isRoundOver_) {
      next = hands_[lastPlayer_].IsIn() ? lastPlayer_
                                        : After(lastPlayer_, [this](int seat) { return hands_[seat].IsIn(); });
      lastPlayer_ = -1;
    }
    Turn(next);
  });
}

// ---- the result -----------------------------------------------------------------------------------
std::vector<int> TienlenTable::RankAll() {
  std::vector<int> ranked;
  for (int rank = 1; rank <= seatCount; ++rank) {
    for (int seat = 0; seat < seatCount; ++seat) {
      if (hands_[seat].plays && hands_[seat].rank == rank) ranked.push_back(seat);
    }
  }
  const auto out = static_cast<long>(ranked.size());
  for (int i = 1; i < seatCount; ++i) {
    const int seat = (ranked.front() + i) % seatCount;
    if (hands_[seat].IsIn()) ranked.push_back(seat);
  }
  std::stable_sort(ranked.begin() + out, ranked.end(),
                   [this](int a, int b) { return TienlenCardSum(hands_[a].cards) < TienlenCardSum(hands_[b].cards); });
  return ranked;
}

auto TienlenTable::Settle(const std::vector<int>& ranked) -> std::array<int64_t, seatCount> {
  std::ranges::for_each(ranked, [this](int seat) { ReadGold(seat); });
  std::array<int64_t, seatCount> changes{};
  auto pay = [&](int from, int to, int64_t amount) {  // nobody pays more than he has
    amount = std::min(amount, room_.seats[from]->player.gold + changes[from]);
    changes[from] -= amount;
    changes[to] += amount;
  };
  if (room_.type == Ranking) {
    pay(ranked.back(), ranked[0], room_.stake * (ranked.size() == 4 ? 2 : 1));
    if (ranked.size() == 4) pay(ranked[2], ranked[1], room_.stake);
  } else {
    for (size_t i = 1; i < ranked.size(); ++i) {
      pay(ranked[i], ranked[0], room_.stake * (room_.type == Point ? TienlenCardSum(hands_[ranked[i]].cards) : 1));
    }
  }
  std::vector<Change> moved;
  for (int seat : ranked) moved.push_back({room_.seats[seat]->player.id, changes[seat]});
  if (!hall_.accounts.Move("hand " + room_.Id(), moved)) throw std::logic_error("somebody pays more than he has");
  for (int seat : ranked) room_.seats[seat]->player.gold += changes[seat];
  return changes;
}

void TienlenTable::End() {
  const std::vector<int> ranked = RankAll();
  const auto changes = Settle(ranked);
  winner_ = room_.boss = ranked.front();
  Tienlen::GameResultToC result;
  result.set_boss_seat_index(winner_);
  for (size_t i = 0; i < ranked.size(); ++i) {
    const int seat = ranked[i];
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    info.set_result_money(room_.seats[seat]->player.gold);
    info.set_change_money(changes[seat]);
    info.set_room_change_money(changes[seat]);
    info.set_level(static_cast<float>(room_.seats[seat]->player.level));
    for (const CardData& card : hands_[seat].cards) info.add_hand_cards(card.GetServerData());
    info.set_rank(static_cast<int>(i) + 1);
    Session* session = hall_.SessionOf(room_.seats[seat]->player.id);
    if (session && room_.seats[seat]->isDropped) session->awayResult = changes[seat];
  }
  rooms_.Tell(room_, result);
  state_ = State::Waiting;
  hands_ = {};
  bottom_.clear();
  turn_ = lastPlayer_ = -1;
  rooms_.EndHand(room_);
  Invite();
}

}  // namespace plazio
