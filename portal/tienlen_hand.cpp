// A hand of Tien len: the deal, the turns and the money.
#include "portal/gold.h"
#include "portal/tienlen_table.h"

namespace plazio {

namespace {

constexpr int cardsInHand = 13;
constexpr int spade3 = 41;
using enum TienlenRoom;
constexpr MissionType missions[] = {MissionType::Win,       MissionType::OnePair,   MissionType::Triple,
                                    MissionType::Straight3, MissionType::Straight4, MissionType::Straight5};

double TimeToShow(const Tienlen::TurnResultToC& play) {  // seconds that screens need for it
  const int cards = play.throw_cards_size();
  return (cards ? 1 + 0.15 * cards : 1.5) + (play.rank_infos_size() ? 0.5 : 0) + (play.has_bomb_info() ? 2 : 0) +
         (play.mission_completer() >= 0 ? 1.3 : 0);
}

}  // namespace

void TienlenTable::Begin() {
  hands_.assign(SeatCount(), {});
  if (hasPlayed_ || !hall_.staged.deals.empty()) {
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
  for (int seat : InHand()) {
    hands_[seat].cards = CardData::ConvertCardList(
        written ? std::span<const int>(written->hands.at(dealt))
                : std::span(deck).subspan(static_cast<size_t>(dealt) * cardsInHand, cardsInHand));
    std::ranges::stable_sort(hands_[seat].cards, SortTienlenCard);
    ++dealt;
  }
  if (written) leader = written->leader;
  mission_ = written                 ? ParseMissionType(written->mission)
             : hall_.fate() % 4 == 0 ? missions[hall_.fate() % std::size(missions)]
                                     : MissionType::None;
  if (leader < 0) {  // who holds the lowest card
    leader = std::ranges::min(InHand(), SortTienlenCard, [this](int seat) { return hands_[seat].cards[0]; });
  }
  room_.boss = leader;
  lastPlayer_ = -1;
  TellDeal();
  FindWinAtOnce();
  const double time = dealTime + (IsForTwo() ? 2 : 0) + (IsForTwo() && mission_ != MissionType::None ? 2 : 0);
  Next(time, [this, leader] {
    if (!atOnce_) return Turn(leader);
    hands_[winner_].rank = 1;
    End();
  });
}

void TienlenTable::TellDeal() {  // to each one his own cards
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    Tienlen::StartGameToC message;
    message.set_room_owner_seat_index(room_.owner);
    message.set_boss_seat_index(room_.boss);
    message.set_seed_money(room_.stake);
    if (mission_ != MissionType::None) *message.mutable_mission_info() = DescribeMission();
    for (int seat : InHand()) {
      auto& info = *message.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(room_.seats[seat]->player.gold);
      for (const CardData& card : hands_[seat].cards) info.add_cards(seat == receiver ? card.GetServerData() : -1);
    }
    Tell(receiver, message);
  }
}

void TienlenTable::FindWinAtOnce() {  // the highest one, if anybody has been dealt any
  for (int seat : InHand()) {
    const auto win = WinsAtOnce(hands_[seat].cards);
    if (!win || (atOnce_ && atOnce_->code >= win->code)) continue;
    atOnce_ = win;
    winner_ = seat;
  }
}

Tienlen::MissionInfo TienlenTable::DescribeMission() const {
  Tienlen::MissionInfo info;
  info.set_mission_type(ParseToInt(mission_));
  info.set_multiple(MissionMultiple(mission_));
  return info;
}

Tienlen::NoticeTurnToC TienlenTable::Notice() const {
  Tienlen::NoticeTurnToC notice;
  notice.set_turn_seat_index(turn_);
  notice.set_timer_count(SecondsGone());
  return notice;
}

void TienlenTable::Turn(int seat) {
  state_ = State::Turn;
  turn_ = seat;
  BeginTurn(seat);
  if (room_.seats[seat]->IsBot()) Next(Think(1, 2), [this] { Act(ChoosePlay(hands_[turn_].cards, bottom_)); });
}

void TienlenTable::Pass() { Act(bottom_.empty() ? std::vector{hands_[turn_].cards.front()} : std::vector<CardData>()); }

void TienlenTable::Throw(int seat, const Tienlen::ThrowCardToS& thrown) {
  if (state_ != State::Turn || seat != turn_) return;
  if (thrown.istimeout() && !CanBeOver()) return;
  if (thrown.istimeout() || thrown.throw_cards().empty()) return Pass();
  std::vector<CardData> cards = CardData::ConvertCardList(thrown.throw_cards());
  std::ranges::stable_sort(cards, SortTienlenCard);
  const bool areHis = std::ranges::includes(hands_[seat].cards, cards, SortTienlenCard);
  if (!areHis || !CheckCard(bottom_, cards)) return Tell(seat, Notice());  // he may try again
  Act(std::move(cards));
}

void TienlenTable::Resume(int seat, const Tienlen::ResumedGameToS&) {
  const bool mayResume = !IsForTwo() && (state_ == State::Turn || state_ == State::Showing) && !isRoundOver_ &&
                         hands_[seat].passed && GetStraight4Pair(hands_[seat].cards);
  if (!mayResume) return;
  hands_[seat].passed = false;
  Tienlen::ResumedGameToC message;
  message.set_seat_index(seat);
  Tell(message);
}

void TienlenTable::Act(std::vector<CardData> cards) {
  state_ = State::Showing;
  Tienlen::TurnResultToC result;
  result.set_turn_seat_index(turn_);
  result.set_mission_completer(-1);
  Hand& hand = hands_[turn_];
  hand.passed = cards.empty();
  std::ranges::stable_sort(cards, SortTienlenCard);
  if (!cards.empty()) LayDown(cards, result);
  const bool isOver = hand.rank && (Type() != Ranking || CountIn() < 2);
  if (hand.rank && !isOver) {
    auto& rank = *result.add_rank_infos();
    rank.set_seat_index(turn_);
    rank.set_rank(hand.rank);
  }
  isRoundOver_ = isOver || Following(turn_, [this](int seat) { return CanAnswer(seat); }) < 0;
  result.set_isroundend(isRoundOver_);
  if (isRoundOver_) FireBomb(result);
  Tell(result);
  if (isRoundOver_) EndRound();  // at once: whoever comes back now is not told of it any more
  Next(TimeToShow(result), [this, isOver] { isOver ? End() : GoOn(); });
}

void TienlenTable::LayDown(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result) {
  Hand& hand = hands_[turn_];
  for (const CardData& card : cards) {
    result.add_throw_cards(card.GetServerData());
    std::erase(hand.cards, card);
  }
  if (IsCut(bottom_, cards)) Cut(result);
  if (Completes(mission_, cards)) {
    missionSeat_ = turn_;
    result.set_mission_completer(turn_);
  }
  bottom_ = cards;
  lastPlayer_ = turn_;
  if (!hand.cards.empty()) return;
  hand.rank = static_cast<int>(std::ranges::count_if(hands_, [](auto& other) { return other.rank > 0; })) + 1;
}

void TienlenTable::EndRound() {
  bottom_.clear();
  for (Hand& hand : hands_) {
    hand.passed = false;
    hand.lost.clear();
  }
}

void TienlenTable::GoOn() {
  int next = Following(turn_, [this](int seat) { return CanAnswer(seat); });
  if (isRoundOver_) {
    next = IsIn(lastPlayer_) ? lastPlayer_ : Following(lastPlayer_, [this](int seat) { return IsIn(seat); });
    lastPlayer_ = -1;
  }
  Turn(next);
}

// ---- bombs ---------------------------------------------------------------------------------------
void TienlenTable::Cut(Tienlen::TurnResultToC& result) {
  deeds_.push_back({turn_, Deed::TienlenBomb});
  bomb_ = {turn_, lastPlayer_, bomb_.price + TienlenPrice(bottom_)};
  for (const CardData& card : bottom_) {
    hands_[lastPlayer_].lost.push_back(card);
    result.add_add_bomb_cards(card.GetServerData());
  }
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Set));
  info.set_throw_seat_index(bomb_.by);
  info.set_bomb_seat_index(bomb_.on);
  info.set_multi(bomb_.price);
}

int64_t TienlenTable::GoldOf(int seat) const {
  int64_t gold = room_.seats[seat]->player.gold;
  for (const Debt& bomb : fired_) gold += bomb.amount * ((bomb.to == seat) - (bomb.from == seat));
  return gold;
}

void TienlenTable::FireBomb(Tienlen::TurnResultToC& result) {
  if (!bomb_.price) return;
  fired_.push_back(Lost(bomb_.on, bomb_.by, std::min(GoldOf(bomb_.on), room_.stake * bomb_.price), fired_));
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Fire));
  info.set_throw_seat_index(bomb_.by);
  info.set_bomb_seat_index(bomb_.on);
  info.set_multi(bomb_.price);
  info.set_bomb_money(fired_.back().amount);
  bomb_ = {};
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

std::vector<Tienlen::PenaltyInfo> TienlenTable::PenaltiesOf(int seat) const {
  std::vector<Tienlen::PenaltyInfo> penalties;
  auto add = [&](const std::vector<CardData>& cards, int score, int code = 0) {
    Tienlen::PenaltyInfo& penalty = penalties.emplace_back();
    for (const CardData& card : cards) penalty.add_cards(card.GetServerData());
    penalty.set_penalty_score(score);
    penalty.set_handstrength(code);
  };
  const std::vector<CardData>& hand = hands_[seat].cards;
  if (atOnce_) {
    if (IsForTwo()) add(atOnce_->cards, atOnce_->Price(), atOnce_->code);
  } else if (Type() == Point || hand.empty()) {  // there every card is counted as it is
  } else {
    if (hand.size() == cardsInHand) add(hand, 2);  // who has played none pays for the rest as everybody does
    for (auto& set : TienlenLeftovers(hand)) add(set, TienlenPrice(set) + IsForTwo());
    const CardData lowest(spade3);
    if (IsForTwo() && std::ranges::count(hand, lowest)) add({lowest}, 2, 3);
  }
  return penalties;
}

bool TienlenTable::IsMissionDone(int winner) const {
  return mission_ == MissionType::Win || (mission_ != MissionType::None && missionSeat_ == winner);
}

void TienlenTable::End() {
  const std::vector<int> ranked = RankAll();
  const int players = static_cast<int>(ranked.size());
  Tienlen::GameResultToC result = DescribeResult(ranked);
  auto& places = *result.mutable_game_result_infos();
  std::vector<Debt> debts;
  for (int place = 1; place < players; ++place) {
    const int64_t owed = StakesOwed(places[0], places[place], players, Type(), MissionMultiple(mission_));
    const int to = hands_[ranked[place]].rank ? place - 1 : 0;  // whoever is out himself pays the one before him
    debts.push_back(Lost(ranked[place], ranked[to], room_.stake * owed, fired_));
  }
  std::vector<Done> deeds = deeds_;
  deeds.push_back({ranked[0], Deed::TienlenFirst});
  const std::vector<int64_t> won = Pay(debts, deeds, fired_);
  for (auto& info : places) {
    const int seat = info.seat_index();
    info.set_result_money(room_.seats[seat]->player.gold);
    info.set_change_money(won[seat]);
    info.set_room_change_money(won[seat]);
    info.set_level(static_cast<float>(room_.seats[seat]->player.level));
  }
  winner_ = room_.boss = ranked.front();
  Tell(result);
  Forget();
  EndHand(5);
}

Tienlen::GameResultToC TienlenTable::DescribeResult(const std::vector<int>& ranked) const {
  Tienlen::GameResultToC result;
  result.set_boss_seat_index(ranked.front());
  for (size_t i = 0; i < ranked.size(); ++i) {
    const int seat = ranked[i];
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    for (const CardData& card : hands_[seat].cards) info.add_hand_cards(card.GetServerData());
    info.set_rank(static_cast<int>(i) + 1);
    info.set_is_mission_success(i == 0 && IsMissionDone(seat));
    const bool isFined = i > 0 && (Type() != Ranking || i + 1 == ranked.size());
    if (!isFined) continue;
    for (const Tienlen::PenaltyInfo& penalty : PenaltiesOf(seat)) *info.add_penalty_list() = penalty;
  }
  if (atOnce_) {
    auto& strength = *result.mutable_game_result_infos(0)->mutable_handstrength();
    strength.set_handstrength(atOnce_->code);
    for (const CardData& card : atOnce_->cards) strength.add_handstrength_cards(card.GetServerData());
  }
  return result;
}

void TienlenTable::Forget() {
  state_ = State::Waiting;
  hands_.assign(SeatCount(), {});
  bottom_.clear();
  turn_ = lastPlayer_ = missionSeat_ = -1;
  mission_ = MissionType::None;
  bomb_ = {};
  fired_.clear();
  deeds_.clear();
  atOnce_.reset();
}

}  // namespace plazio
