// A table of Tien len: the pick for the first player, the deal, the turns and the money.
#include "games/tienlen/rules_bot.h"
#include "portal/rooms.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

namespace {

constexpr int seatCount = 4, cardsInHand = 13;
constexpr double turnTime = 20, pickTime = 10, dealTime = 4, patience = 20, patienceWithBoss = 30;
enum RoomType { Ranking, Point, Winner };

int SumOf(const std::vector<CardData>& cards) {  // as each seat shows it: an ace counts 14, a two 15
  int sum = 0;
  for (const CardData& card : cards) sum += int(card.number) + (card.number <= CardNumber::CARD_2 ? 14 : 1);
  return sum;
}

class TienlenTable : public Table {
 public:
  TienlenTable(Rooms& rooms, Room& room) : rooms_(rooms), hall_(rooms.hall), room_(room) {}

  void Came(int seat) override;
  void Left() override { Invite(); }
  bool IsInHand(int seat) const override { return state_ != State::Waiting && hands_[seat].plays; }

  Tienlen::RoomInfoReply Describe(int seat) const;
  void Ready(int seat);
  void Start(int seat);
  void PickCard(int seat, int card);
  void Throw(int seat, const Tienlen::ThrowCardToS& thrown);
  void Resume(int seat);

 private:
  enum class State { Waiting, Pick, Dealing, Turn, Showing };
  struct Hand {
    std::vector<CardData> cards;
    bool plays = false, passed = false;
    int rank = 0;  // 0: he has cards
    bool IsIn() const { return plays && !rank; }
  };

  // Something to be done later, unless the table goes on before that, or ends.
  void Next(double seconds, std::function<void()> act);
  void After(double seconds, std::function<void()> act);  // whatever happens meanwhile, as long as there is the table
  double Think(double least, double most) { return std::uniform_real_distribution(least, most)(hall_.chance); }

  void FillWithBots();
  void Invite();
  void Begin();
  void BeginPick();
  void EndPick();
  void TellPick(int seat, int card);
  Tienlen::SelectTurnCardToC DescribePick() const;
  void DealCards(int leader);
  void Turn(int seat);
  Tienlen::NoticeTurnToC Notice() const;
  void Act(std::vector<CardData> cards);  // of the seat on turn; none: it passes
  bool CanAnswer(int seat) const { return hands_[seat].IsIn() && !hands_[seat].passed && seat != lastPlayer_; }
  int After(int seat, const std::function<bool(int)>& fits) const;
  int CountIn() const { return static_cast<int>(std::ranges::count_if(hands_, &Hand::IsIn)); }
  void End();
  std::vector<int> RankAll();  // the seats, the winner first
  std::array<int64_t, seatCount> Settle(const std::vector<int>& ranked);

  Rooms& rooms_;
  Hall& hall_;
  Room& room_;
  std::shared_ptr<int> steps_ = std::make_shared<int>(0);
  State state_ = State::Waiting;
  std::array<Hand, seatCount> hands_;
  std::vector<CardData> bottom_;  // to be beaten, ascending
  int turn_ = -1, lastPlayer_ = -1, winner_ = -1;
  bool isRoundOver_ = false, hasPlayed_ = false, isFilling_ = false;
  double turnBegan_ = 0, waitingSince_ = 0;  // for whoever is not ready yet
  std::vector<int> pickCards_, pickSeats_;   // ten cards, and who has taken each
};

void TienlenTable::Next(double seconds, std::function<void()> act) {
  hall_.After(seconds, [step = ++*steps_, steps = std::weak_ptr(steps_), act] {
    auto now = steps.lock();
    if (now && *now == step) act();
  });
}
void TienlenTable::After(double seconds, std::function<void()> act) {
  hall_.After(seconds, [steps = std::weak_ptr(steps_), act] {
    if (auto alive = steps.lock()) act();
  });
}

int TienlenTable::After(int seat, const std::function<bool(int)>& fits) const {  // the next one upwards
  for (int i = 1; i <= seatCount; ++i) {
    if (fits((seat + i) % seatCount)) return (seat + i) % seatCount;
  }
  return -1;
}

// ---- who is there ---------------------------------------------------------------------------------
static Tienlen::TienLenRoomPlayerInfo DescribePlayer(const Seat& seat, int index, bool plays) {
  Tienlen::TienLenRoomPlayerInfo info;
  info.set_seat_index(index);
  info.set_user_id(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_plazio_id(seat.player.plazioId);
  info.set_nickname(seat.player.nickname);
  info.set_level(static_cast<float>(seat.player.level));
  info.set_player_type(plays ? 1 : 2);
  info.set_game_money(seat.player.gold);
  info.set_is_exit_reserve(seat.leaves);
  info.set_sex(seat.player.sex);
  info.set_device_type(Common::DeviceInfo::DeviceType(1));
  info.set_is_disconnect(seat.droppedAt > 0);
  return info;
}

void TienlenTable::Came(int seat) {
  Tienlen::AddRoomPlayerInfoToC notice;
  hands_[seat] = {};
  if (winner_ == seat) winner_ = -1;  // that was somebody else
  *notice.mutable_room_player_info() = DescribePlayer(*room_.seats[seat], seat, state_ == State::Waiting);
  rooms_.Tell(room_, notice, seat);
  Seat& player = *room_.seats[seat];
  player.isReady = player.IsBot();
  if (!player.IsBot() && state_ == State::Waiting)
    waitingSince_ = hall_.Now();  // his phone has to open the table first
  Invite();
}

Tienlen::RoomInfoReply TienlenTable::Describe(int own) const {
  Tienlen::RoomInfoReply reply;
  Tienlen::TienLenRoomInfo& info = *reply.mutable_room_info();
  info.set_channel_type(room_.channel->type);
  info.set_channel_no(room_.channel->index);
  info.set_room_id(room_.Id());
  info.set_room_no(room_.number);
  info.set_password(room_.password);
  info.set_room_type(room_.type);
  info.set_mission_seat_index(-1);
  info.set_max_player_count(room_.size);
  info.set_player_count(room_.Count());
  info.set_room_state(state_ == State::Waiting ? Tienlen::ROOM_STATE_WAITING
                      : state_ == State::Pick  ? Tienlen::ROOM_STATE_SUN_SELECT
                                               : Tienlen::ROOM_STATE_THROW_CARD);
  info.set_seed_money(room_.stake);
  info.set_room_owner_seat_index(room_.owner);
  info.set_boss_seat_index(room_.boss);
  info.set_current_turn_index(state_ == State::Turn ? turn_ : -1);
  for (const CardData& card : bottom_) info.add_bottom_cards(card.GetServerData());
  info.set_bomb_seat_index(-1);
  for (int seat = 0; seat < seatCount; ++seat) {
    if (!room_.seats[seat]) continue;
    const Hand& hand = hands_[seat];
    auto& player = *reply.add_room_player_infos();
    player = DescribePlayer(*room_.seats[seat], seat, state_ == State::Waiting || hand.plays);
    player.set_is_pass(hand.passed);
    player.set_rank(hand.rank);
    for (const CardData& card : hand.cards) player.add_hand_cards(seat == own ? card.GetServerData() : -1);
  }
  reply.set_max_throw_timer_count(int(turnTime));
  return reply;
}

// ---- waiting --------------------------------------------------------------------------------------
void TienlenTable::Ready(int seat) {
  if (state_ == State::Turn) return rooms_.Tell(room_, seat, Notice());
  if (state_ == State::Pick) return rooms_.Tell(room_, seat, DescribePick());
  if (state_ != State::Waiting) return;
  room_.seats[seat]->isReady = true;
  FillWithBots();
  Invite();
}

void TienlenTable::FillWithBots() {
  const auto bots = std::ranges::count_if(room_.seats, [](auto& seat) { return seat && seat->IsBot(); });
  const bool isDue = room_.password.empty() && !room_.IsFull() && bots < hall_.options.botCount && room_.HasHuman();
  if (isFilling_ || !isDue || state_ != State::Waiting) return;
  isFilling_ = true;
  After(0.5, [this] {
    if (state_ == State::Waiting && !room_.IsFull() && room_.HasHuman()) rooms_.SitBot(room_);
    isFilling_ = false;
    FillWithBots();
    Invite();
  });
}

void TienlenTable::Invite() {
  if (state_ != State::Waiting) return;
  ++*steps_;
  int ready = 0;
  bool isHumanReady = false, isHumanMissing = false;
  for (const auto& seat : room_.seats) {
    if (!seat) continue;
    ready += seat->isReady;
    if (!seat->IsBot()) (seat->isReady ? isHumanReady : isHumanMissing) = true;
  }
  if (isFilling_ || ready < 2 || !isHumanReady) return;
  const Seat& boss = *room_.seats[room_.boss];
  const double untilPatienceEnds = std::max(0., waitingSince_ + patience - hall_.Now());
  if (boss.isReady && !boss.IsBot()) {
    rooms_.Tell(room_, room_.boss, Aiocommon::AIOBossCanStartGameNoti());
    Next(patienceWithBoss, [this] { Begin(); });
  } else {
    Next(isHumanMissing ? std::max(2., untilPatienceEnds) : 2, [this] { Begin(); });
  }
}

void TienlenTable::Start(int seat) {
  const auto ready = std::ranges::count_if(room_.seats, [](auto& other) { return other && other->isReady; });
  if (state_ == State::Waiting && seat == room_.boss && ready >= 2) Begin();
}

void TienlenTable::Begin() {
  for (int seat = 0; seat < seatCount; ++seat) {
    hands_[seat] = {};
    if (!room_.seats[seat] || !room_.seats[seat]->isReady) continue;
    hands_[seat].plays = true;
    Account& player = room_.seats[seat]->player;
    if (player.id) player = hall_.accounts.Find(player.id).value();
  }
  bottom_.clear();
  if (hasPlayed_ || !hall_.deals.empty()) {
    DealCards(winner_ >= 0 && hands_[winner_].plays ? winner_ : -1);
  } else {
    BeginPick();
  }
  hasPlayed_ = true;
}

// ---- the pick -------------------------------------------------------------------------------------
void TienlenTable::BeginPick() {
  state_ = State::Pick;
  turnBegan_ = hall_.Now();
  std::vector<int> deck(52);
  std::iota(deck.begin(), deck.end(), 0);
  std::ranges::shuffle(deck, hall_.chance);
  pickCards_.assign(deck.begin(), deck.begin() + 10);
  pickSeats_.assign(10, -1);
  rooms_.Tell(room_, DescribePick());
  Next(pickTime, [this] { EndPick(); });
  for (int seat = 0; seat < seatCount; ++seat) {
    if (!hands_[seat].plays || !room_.seats[seat]->IsBot()) continue;
    After(Think(1, 3), [this, seat] {
      const auto free = std::ranges::find(pickSeats_, -1) - pickSeats_.begin();
      if (state_ == State::Pick) PickCard(seat, static_cast<int>(free));
    });
  }
}

Tienlen::SelectTurnCardToC TienlenTable::DescribePick() const {
  Tienlen::SelectTurnCardToC message;
  for (int i = 0; i < 10; ++i) {
    auto& card = *message.add_suncardinfos();
    card.set_card_index(i);
    card.set_card(pickSeats_[i] < 0 ? -1 : pickCards_[i]);
    card.set_select_seat_index(pickSeats_[i]);
  }
  message.set_max_select_timer_count(int(pickTime));
  for (int seat = 0; seat < seatCount; ++seat) {
    if (hands_[seat].plays) message.add_seat_indexes(seat);
  }
  message.set_timer_count(static_cast<int>(hall_.Now() - turnBegan_));
  return message;
}

void TienlenTable::TellPick(int seat, int card) {
  Tienlen::SelectCardToC message;
  auto& info = *message.mutable_selectinfo();
  info.set_card_index(card);
  info.set_card(pickCards_[card]);
  info.set_select_seat_index(seat);
  pickSeats_[card] = seat;
  rooms_.Tell(room_, message);
}

void TienlenTable::PickCard(int seat, int card) {
  if (state_ != State::Pick || !hands_[seat].plays || card < 0 || card >= 10) return;
  if ((std::ranges::count(pickSeats_, seat) > 0)) return;
  if (pickSeats_[card] >= 0) {
    Tienlen::SelectCardToC taken;
    taken.set_ret_code(Tienlen::SelectCardToC::RET_FAIL);
    return rooms_.Tell(room_, seat, taken);
  }
  TellPick(seat, card);
  if (std::ranges::count_if(pickSeats_, [](int by) { return by >= 0; }) == CountIn()) Next(1, [this] { EndPick(); });
}

void TienlenTable::EndPick() {
  for (int seat = 0; seat < seatCount; ++seat) {
    if (!hands_[seat].plays || (std::ranges::count(pickSeats_, seat) > 0)) continue;
    TellPick(seat, static_cast<int>(std::ranges::find(pickSeats_, -1) - pickSeats_.begin()));
  }
  Tienlen::SelectTurnCardResultToC result;
  int best = -1;
  for (int i = 0; i < 10; ++i) {
    if (pickSeats_[i] < 0) continue;
    auto& card = *result.add_selectsuncardinfos();
    card.set_card_index(i);
    card.set_card(pickCards_[i]);
    card.set_select_seat_index(pickSeats_[i]);
    if (best < 0 || SortTienlenCard(CardData(pickCards_[best]), CardData(pickCards_[i]))) best = i;
  }
  const int leader = pickSeats_[best];
  result.set_boss_seat_index(leader);
  rooms_.Tell(room_, result);
  Next(dealTime, [this, leader] { DealCards(leader); });
}

// ---- a hand ---------------------------------------------------------------------------------------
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

  const double shown = (cards.empty() ? 1.5 : 1 + 0.15 * double(cards.size())) + (result.rank_infos_size() ? 0.5 : 0);
  Next(shown, [this, isOver] {
    if (isOver) return End();
    int next = After(turn_, [this](int seat) { return CanAnswer(seat); });
    if (isRoundOver_) {
      bottom_.clear();
      for (Hand& other : hands_) other.passed = false;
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
                   [this](int a, int b) { return SumOf(hands_[a].cards) < SumOf(hands_[b].cards); });
  return ranked;
}

std::array<int64_t, seatCount> TienlenTable::Settle(const std::vector<int>& ranked) {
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
      pay(ranked[i], ranked[0], room_.stake * (room_.type == Point ? SumOf(hands_[ranked[i]].cards) : 1));
    }
  }
  std::vector<std::pair<int64_t, int64_t>> accounts;
  for (int seat : ranked) {
    Account& player = room_.seats[seat]->player;
    player.gold += changes[seat];
    if (player.id) accounts.emplace_back(player.id, changes[seat]);
  }
  hall_.accounts.Settle(accounts);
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
    if (session && room_.seats[seat]->droppedAt) session->awayResult = changes[seat];
  }
  rooms_.Tell(room_, result);
  state_ = State::Waiting;
  waitingSince_ = hall_.Now();
  hands_ = {};
  bottom_.clear();
  turn_ = lastPlayer_ = -1;
  rooms_.EndHand(room_);
  Invite();
}

// ---- messages -------------------------------------------------------------------------------------
template <class M>
void OnTable(Hall& hall, const std::shared_ptr<Rooms>& rooms,
             std::function<void(TienlenTable&, int seat, const M&)> act) {
  hall.On<M>(Needs::Name, [rooms, act](Call& call, const M& message) {
    auto player = rooms->Of(call.visit.account);
    if (player) act(dynamic_cast<TienlenTable&>(*player.room->table), player.seat, message);
  });
}

}  // namespace

std::unique_ptr<Table> MakeTienlenTable(Rooms& rooms, Room& room) {
  return std::make_unique<TienlenTable>(rooms, room);
}

void OfferTienlen(Hall& hall, std::shared_ptr<Rooms> rooms) {
  hall.On<Tienlen::RoomInfoRequest>(Needs::Name, [rooms](Call& call, auto&) {
    auto player = rooms->Of(call.visit.account);
    if (!player) {
      Base::ForceLeaveRoomRecv leave;
      leave.set_room_id(call.session().place.channelId);
      return call.hall.Push(call.visit, leave);
    }
    Seat& seat = *player;
    seat.isHere = true;
    if (std::exchange(seat.droppedAt, 0)) {
      Common::DisconnectRoomToC back;
      back.set_seat_index(player.seat);
      rooms->Tell(*player.room, back, player.seat);
    }
    call.Reply(dynamic_cast<TienlenTable&>(*player.room->table).Describe(player.seat));
  });
  OnTable<Aiocommon::AIOReadyGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Ready(seat); });
  OnTable<Tienlen::StartGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Start(seat); });
  OnTable<Tienlen::SelectCardToS>(hall, rooms,
                                  [](auto& table, int seat, auto& pick) { table.PickCard(seat, pick.card_index()); });
  OnTable<Tienlen::TienLenSelectCardToS>(
      hall, rooms, [](auto& table, int seat, auto& pick) { table.PickCard(seat, pick.card_index()); });
  OnTable<Tienlen::ThrowCardToS>(hall, rooms, [](auto& table, int seat, auto& thrown) { table.Throw(seat, thrown); });
  OnTable<Tienlen::ResumedGameToS>(hall, rooms, [](auto& table, int seat, auto&) { table.Resume(seat); });
  hall.On<Tienlen::TienLenTimeOutExitToS>(Needs::Name, [rooms](Call& call, auto& message) {
    if (auto player = rooms->Of(call.visit.account)) (*player).isAway = message.istimeoutexit();
  });
}

}  // namespace plazio
