// A hand of Tien len: the deal, the turns and the payment.
#include "portal/gold.h"
#include "portal/tienlen_table.h"

namespace plazio {

namespace {

constexpr int cardsInHand = 13;
constexpr int threeOfSpadesNumber = 41;
using enum TienlenRoomType;
constexpr MissionType handMissions[] = {MissionType::Win,       MissionType::OnePair,   MissionType::Triple,
                                        MissionType::Straight3, MissionType::Straight4, MissionType::Straight5};

double SecondsToShow(const Tienlen::TurnResultToC& play) {  // for clients' animations
  const int cards = play.throw_cards_size();
  return (cards ? 1 + 0.15 * cards : 1.5) + (play.rank_infos_size() ? 0.5 : 0) + (play.has_bomb_info() ? 2 : 0) +
         (play.mission_completer() >= 0 ? 1.3 : 0);
}

}  // namespace

void TienlenTable::StartHand() {
  hands_.assign(SeatCount(), {});
  if (hasPlayedHand_ || !server_.testState.presetDeals.empty()) {
    DealCards(winnerSeat_ >= 0 && IsInHand(winnerSeat_) ? winnerSeat_ : -1);
  } else {
    StartLeaderPick();
  }
  hasPlayedHand_ = true;
}

void TienlenTable::DealCards(int leader) {
  state_ = State::Dealing;
  const std::vector<int> deck = ShuffledDeck();
  const std::optional<PresetDeal> written = TakePresetDeal();
  int dealt = 0;
  for (int seat : SeatsInHand()) {
    hands_[seat].cards = CardData::ConvertCardList(
        written ? std::span<const int>(written->hands.at(dealt))
                : std::span(deck).subspan(static_cast<size_t>(dealt) * cardsInHand, cardsInHand));
    std::ranges::stable_sort(hands_[seat].cards, SortTienlenCard);
    ++dealt;
  }
  if (written) leader = written->leaderSeat;
  handMission_ = written                           ? ParseMissionType(written->handMission)
                 : server_.secureRandom() % 4 == 0 ? handMissions[server_.secureRandom() % std::size(handMissions)]
                                                   : MissionType::None;
  if (leader < 0) {  // the player with the lowest card leads
    leader = std::ranges::min(SeatsInHand(), SortTienlenCard, [this](int seat) { return hands_[seat].cards[0]; });
  }
  room_.bossSeat = leader;
  lastPlaySeat_ = -1;
  TellDeal();
  FindOutrightWin();
  const double time = dealSeconds + (IsForTwo() ? 2 : 0) + (IsForTwo() && handMission_ != MissionType::None ? 2 : 0);
  ScheduleStep(time, [this, leader] {
    if (!outrightWin_) return StartTurn(leader);
    hands_[winnerSeat_].rank = 1;
    SettleHand();
  });
}

// Shows each player only their own cards.
void TienlenTable::TellDeal() {
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    Tienlen::StartGameToC message;
    message.set_room_owner_seat_index(room_.ownerSeat);
    message.set_boss_seat_index(room_.bossSeat);
    message.set_seed_money(room_.stake);
    if (handMission_ != MissionType::None) *message.mutable_mission_info() = ToHandMissionInfo();
    for (int seat : SeatsInHand()) {
      auto& info = *message.add_start_infos();
      info.set_seat_index(seat);
      info.set_game_money(room_.seats[seat]->player.gold);
      for (const CardData& card : hands_[seat].cards) info.add_cards(seat == receiver ? card.GetServerData() : -1);
    }
    TellOne(receiver, message);
  }
}

// The highest outright win of all players counts.
void TienlenTable::FindOutrightWin() {
  for (int seat : SeatsInHand()) {
    const auto win = BestOutrightWin(hands_[seat].cards);
    if (!win || (outrightWin_ && outrightWin_->code >= win->code)) continue;
    outrightWin_ = win;
    winnerSeat_ = seat;
  }
}

Tienlen::MissionInfo TienlenTable::ToHandMissionInfo() const {
  Tienlen::MissionInfo info;
  info.set_mission_type(ParseToInt(handMission_));
  info.set_multiple(MissionMultiple(handMission_));
  return info;
}

Tienlen::NoticeTurnToC TienlenTable::ToTurnNotice() const {
  Tienlen::NoticeTurnToC notice;
  notice.set_turn_seat_index(turnSeat_);
  notice.set_timer_count(ElapsedPhaseSeconds());
  return notice;
}

void TienlenTable::StartTurn(int seat) {
  state_ = State::Turn;
  turnSeat_ = seat;
  StartTimedTurn(seat);
  if (room_.seats[seat]->IsBot())
    ScheduleStep(BotThinkingSeconds(1, 2), [this] { PlayOrPass(ChoosePlay(hands_[turnSeat_].cards, cardsToBeat_)); });
}

void TienlenTable::PassOrPlayLowest() {
  PlayOrPass(cardsToBeat_.empty() ? std::vector{hands_[turnSeat_].cards.front()} : std::vector<CardData>());
}

void TienlenTable::ThrowCards(int seat, const Tienlen::ThrowCardToS& thrown) {
  if (state_ != State::Turn || seat != turnSeat_) return;
  if (thrown.istimeout() && !IsTurnTimeOver()) return;
  if (thrown.istimeout() || thrown.throw_cards().empty()) return PassOrPlayLowest();
  std::vector<CardData> cards = CardData::ConvertCardList(thrown.throw_cards());
  std::ranges::stable_sort(cards, SortTienlenCard);
  const bool areHis = std::ranges::includes(hands_[seat].cards, cards, SortTienlenCard);
  if (!areHis || !CheckCard(cardsToBeat_, cards)) return TellOne(seat, ToTurnNotice());  // the player may try again
  PlayOrPass(std::move(cards));
}

void TienlenTable::ReturnToRound(int seat, const Tienlen::ResumedGameToS&) {
  const bool mayResume = !IsForTwo() && (state_ == State::Turn || state_ == State::Showing) && !isRoundOver_ &&
                         hands_[seat].hasPassed && GetStraight4Pair(hands_[seat].cards);
  if (!mayResume) return;
  hands_[seat].hasPassed = false;
  Tienlen::ResumedGameToC message;
  message.set_seat_index(seat);
  TellAll(message);
}

void TienlenTable::PlayOrPass(std::vector<CardData> cards) {
  state_ = State::Showing;
  Tienlen::TurnResultToC result;
  result.set_turn_seat_index(turnSeat_);
  result.set_mission_completer(-1);
  Hand& hand = hands_[turnSeat_];
  hand.hasPassed = cards.empty();
  std::ranges::stable_sort(cards, SortTienlenCard);
  if (!cards.empty()) MoveCardsToTable(cards, result);
  const bool isOver = hand.rank && (Type() != Ranking || CountPlayersWithCards() < 2);
  if (hand.rank && !isOver) {
    auto& rank = *result.add_rank_infos();
    rank.set_seat_index(turnSeat_);
    rank.set_rank(hand.rank);
  }
  isRoundOver_ = isOver || NextSeat(turnSeat_, [this](int seat) { return CanPlayInRound(seat); }) < 0;
  result.set_isroundend(isRoundOver_);
  if (isRoundOver_) ChargePendingBomb(result);
  TellAll(result);
  if (isRoundOver_) EndRound();  // at once, so that returning players don't see the old round
  ScheduleStep(SecondsToShow(result), [this, isOver] { isOver ? SettleHand() : ContinueHand(); });
}

void TienlenTable::MoveCardsToTable(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result) {
  Hand& hand = hands_[turnSeat_];
  for (const CardData& card : cards) {
    result.add_throw_cards(card.GetServerData());
    std::erase(hand.cards, card);
  }
  if (IsPaidBomb(cardsToBeat_, cards)) AddPendingBomb(result);
  if (CompletesMission(handMission_, cards)) {
    missionSeat_ = turnSeat_;
    result.set_mission_completer(turnSeat_);
  }
  cardsToBeat_ = cards;
  lastPlaySeat_ = turnSeat_;
  if (!hand.cards.empty()) return;
  hand.rank = static_cast<int>(std::ranges::count_if(hands_, [](auto& other) { return other.rank > 0; })) + 1;
}

void TienlenTable::EndRound() {
  cardsToBeat_.clear();
  for (Hand& hand : hands_) {
    hand.hasPassed = false;
    hand.bombedCards.clear();
  }
}

void TienlenTable::ContinueHand() {
  int next = NextSeat(turnSeat_, [this](int seat) { return CanPlayInRound(seat); });
  if (isRoundOver_) {
    next =
        HasCards(lastPlaySeat_) ? lastPlaySeat_ : NextSeat(lastPlaySeat_, [this](int seat) { return HasCards(seat); });
    lastPlaySeat_ = -1;
  }
  StartTurn(next);
}

// ---- bombs ---------------------------------------------------------------------------------------
void TienlenTable::AddPendingBomb(Tienlen::TurnResultToC& result) {
  reachedGoals_.push_back({turnSeat_, MissionGoal::TienlenBomb});
  pendingBomb_ = {turnSeat_, lastPlaySeat_, pendingBomb_.priceInStakes + PenaltyInStakes(cardsToBeat_)};
  for (const CardData& card : cardsToBeat_) {
    hands_[lastPlaySeat_].bombedCards.push_back(card);
    result.add_add_bomb_cards(card.GetServerData());
  }
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Set));
  info.set_throw_seat_index(pendingBomb_.throwerSeat);
  info.set_bomb_seat_index(pendingBomb_.payerSeat);
  info.set_multi(pendingBomb_.priceInStakes);
}

int64_t TienlenTable::GoldAfterBombs(int seat) const {
  int64_t gold = room_.seats[seat]->player.gold;
  for (const Debt& bomb : bombDebts_) gold += bomb.amount * ((bomb.toSeat == seat) - (bomb.fromSeat == seat));
  return gold;
}

void TienlenTable::ChargePendingBomb(Tienlen::TurnResultToC& result) {
  if (!pendingBomb_.priceInStakes) return;
  bombDebts_.push_back(LimitedDebt(
      pendingBomb_.payerSeat, pendingBomb_.throwerSeat,
      std::min(GoldAfterBombs(pendingBomb_.payerSeat), room_.stake * pendingBomb_.priceInStakes), bombDebts_));
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Fire));
  info.set_throw_seat_index(pendingBomb_.throwerSeat);
  info.set_bomb_seat_index(pendingBomb_.payerSeat);
  info.set_multi(pendingBomb_.priceInStakes);
  info.set_bomb_money(bombDebts_.back().amount);
  pendingBomb_ = {};
}

// ---- the result -----------------------------------------------------------------------------------
int TienlenTable::CountPlayersWithCards() const {
  int count = 0;
  for (int seat = 0; seat < SeatCount(); ++seat) count += HasCards(seat);
  return count;
}

std::vector<int> TienlenTable::RankSeats() const {
  std::vector<int> ranked;
  for (int rank = 1; rank <= SeatCount(); ++rank) {
    for (int seat = 0; seat < SeatCount(); ++seat) {
      if (IsInHand(seat) && hands_[seat].rank == rank) ranked.push_back(seat);
    }
  }
  const auto out = static_cast<long>(ranked.size());
  for (int i = 1; i < SeatCount(); ++i) {
    const int seat = (ranked.front() + i) % SeatCount();
    if (HasCards(seat)) ranked.push_back(seat);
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
  if (outrightWin_) {
    if (IsForTwo()) add(outrightWin_->cards, outrightWin_->PaymentInStakes(), outrightWin_->code);
  } else if (Type() == Point || hand.empty()) {  // in these rooms each card is paid for, without penalties
  } else {
    if (hand.size() == cardsInHand) add(hand, 2);  // has played no card; the other penalties apply, too
    for (auto& set : FindPenaltySets(hand)) add(set, PenaltyInStakes(set) + IsForTwo());
    const CardData lowest(threeOfSpadesNumber);
    if (IsForTwo() && std::ranges::count(hand, lowest)) add({lowest}, 2, 3);
  }
  return penalties;
}

bool TienlenTable::IsHandMissionDone(int winner) const {
  return handMission_ == MissionType::Win || (handMission_ != MissionType::None && missionSeat_ == winner);
}

void TienlenTable::SettleHand() {
  const std::vector<int> ranked = RankSeats();
  const int players = static_cast<int>(ranked.size());
  Tienlen::GameResultToC result = ToGameResult(ranked);
  auto& places = *result.mutable_game_result_infos();
  std::vector<Debt> debts;
  for (int place = 1; place < players; ++place) {
    const int64_t owed = StakesOwed(places[0], places[place], players, Type(), MissionMultiple(handMission_));
    // A player who has played all cards pays the one before them. The others pay the winner.
    const int to = hands_[ranked[place]].rank ? place - 1 : 0;
    debts.push_back(LimitedDebt(ranked[place], ranked[to], room_.stake * owed, bombDebts_));
  }
  std::vector<ReachedGoal> deeds = reachedGoals_;
  deeds.push_back({ranked[0], MissionGoal::TienlenFirstPlace});
  const std::vector<int64_t> won = PayAndRecordHand(debts, deeds, bombDebts_);
  for (auto& info : places) {
    const int seat = info.seat_index();
    info.set_result_money(room_.seats[seat]->player.gold);
    info.set_change_money(won[seat]);
    info.set_room_change_money(won[seat]);
    info.set_level(static_cast<float>(room_.seats[seat]->player.level));
  }
  winnerSeat_ = room_.bossSeat = ranked.front();
  TellAll(result);
  ResetHand();
  EndHand(5);
}

Tienlen::GameResultToC TienlenTable::ToGameResult(const std::vector<int>& ranked) const {
  Tienlen::GameResultToC result;
  result.set_boss_seat_index(ranked.front());
  for (size_t i = 0; i < ranked.size(); ++i) {
    const int seat = ranked[i];
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    for (const CardData& card : hands_[seat].cards) info.add_hand_cards(card.GetServerData());
    info.set_rank(static_cast<int>(i) + 1);
    info.set_is_mission_success(i == 0 && IsHandMissionDone(seat));
    const bool isFined = i > 0 && (Type() != Ranking || i + 1 == ranked.size());
    if (!isFined) continue;
    for (const Tienlen::PenaltyInfo& penalty : PenaltiesOf(seat)) *info.add_penalty_list() = penalty;
  }
  if (outrightWin_) {
    auto& strength = *result.mutable_game_result_infos(0)->mutable_handstrength();
    strength.set_handstrength(outrightWin_->code);
    for (const CardData& card : outrightWin_->cards) strength.add_handstrength_cards(card.GetServerData());
  }
  return result;
}

void TienlenTable::ResetHand() {
  state_ = State::Waiting;
  hands_.assign(SeatCount(), {});
  cardsToBeat_.clear();
  turnSeat_ = lastPlaySeat_ = missionSeat_ = -1;
  handMission_ = MissionType::None;
  pendingBomb_ = {};
  bombDebts_.clear();
  reachedGoals_.clear();
  outrightWin_.reset();
}

}  // namespace plazio
