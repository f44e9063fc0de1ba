// A hand of Tien len: the deal, the turns and the payment.
#include "portal/gold.h"
#include "portal/tienlen_table.h"

namespace plazio {

namespace {

constexpr int threeOfSpadesNumber = 41;  // the lowest card; in a duel, it costs extra if left over
using enum TienlenRoomType;
constexpr MissionType possibleHandMissions[] = {MissionType::Win,           MissionType::PlayPair,
                                                MissionType::PlayTriple,    MissionType::PlayStraight3,
                                                MissionType::PlayStraight4, MissionType::PlayStraight5};

// Returns how long clients show a play or a pass.
double AnimationSeconds(const Tienlen::TurnResultToC& play) {
  const int cardCount = play.throw_cards_size();
  double seconds = cardCount ? 1 + 0.15 * cardCount : 1.5;
  if (play.rank_infos_size()) seconds += 0.5;
  if (play.has_bomb_info()) seconds += 2;
  if (play.mission_completer() >= 0) seconds += 1.3;
  return seconds;
}

}  // namespace

void TienlenTable::StartHand() {
  hands_.assign(SeatCount(), {});
  const bool isLeaderPreset = !server_.testState.presetDeals.empty();  // by a test
  if (hasStartedFirstHand_ || isLeaderPreset) {
    const bool winnerLeads = lastWinnerSeat_ >= 0 && IsInHand(lastWinnerSeat_);
    DealAndStartTurns(winnerLeads ? lastWinnerSeat_ : playerWithLowestCard);
  } else {
    StartLeaderPick();
  }
  hasStartedFirstHand_ = true;
}

void TienlenTable::DealAndStartTurns(int leaderSeat) {
  state_ = State::Dealing;
  const std::vector<int> deck = ShuffledDeck();
  const std::optional<PresetDeal> preset = TakePresetDeal();
  int dealtHands = 0;
  for (int seat : SeatsInHand()) {
    const size_t firstCard = static_cast<size_t>(dealtHands) * fullHandSize;
    const std::span<const int> cards = preset ? std::span<const int>(preset->hands.at(dealtHands))
                                              : std::span<const int>(deck).subspan(firstCard, fullHandSize);
    hands_[seat].cards = CardData::ConvertCardList(cards);
    std::ranges::stable_sort(hands_[seat].cards, SortTienlenCard);
    ++dealtHands;
  }
  handMission_ = MissionType::None;
  if (preset) {
    leaderSeat = preset->leaderSeat;
    handMission_ = ParseMissionType(preset->handMission);
  } else if (server_.secureRandom() % 4 == 0) {  // one hand in four has a mission
    handMission_ = possibleHandMissions[server_.secureRandom() % std::size(possibleHandMissions)];
  }
  if (leaderSeat == playerWithLowestCard) {
    leaderSeat = std::ranges::min(SeatsInHand(), SortTienlenCard, [this](int seat) { return hands_[seat].cards[0]; });
  }
  room_.bossSeat = leaderSeat;  // clients mark the leader as the boss
  lastPlaySeat_ = -1;
  TellDeal();
  SetOutrightWinner();
  double dealAnimationSeconds = 4;
  if (IsDuelVariant())
    dealAnimationSeconds += handMission_ == MissionType::None ? 2 : 4;  // clients show more in a duel
  SetNextStep(dealAnimationSeconds, [this, leaderSeat] {
    if (!outrightWin_) return StartTurn(leaderSeat);
    const int winnerSeat = lastWinnerSeat_;  // set by SetOutrightWinner
    hands_[winnerSeat].finishingRank = 1;    // not earlier, or returning players would see the result too soon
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
      for (const CardData& card : hands_[seat].cards)
        info.add_cards(seat == receiver ? card.GetServerData() : hiddenCardNumber);
    }
    TellOne(receiver, message);
  }
}

void TienlenTable::SetOutrightWinner() {
  for (int seat : SeatsInHand()) {
    const auto win = BestOutrightWin(hands_[seat].cards);
    if (!win || (outrightWin_ && outrightWin_->code >= win->code)) continue;  // a higher win has a higher code
    outrightWin_ = win;
    lastWinnerSeat_ = seat;
  }
}

Tienlen::MissionInfo TienlenTable::ToHandMissionInfo() const {
  Tienlen::MissionInfo info;
  info.set_mission_type(ParseToInt(handMission_));
  info.set_multiple(MissionMultiple(handMission_));
  return info;
}

Tienlen::NoticeTurnToC TienlenTable::ToCurrentTurnNotice() const {
  Tienlen::NoticeTurnToC notice;
  notice.set_turn_seat_index(turnSeat_);
  notice.set_timer_count(ClientTimerElapsedSeconds());
  return notice;
}

void TienlenTable::StartTurn(int seat) {
  state_ = State::Turn;
  turnSeat_ = seat;
  StartTimedTurn(seat);
  if (room_.seats[seat]->IsBot())
    SetNextStep(RandomBotThinkingSeconds(1, 2),
                [this] { PlayOrPass(ChoosePlay(hands_[turnSeat_].cards, cardsToBeat_)); });
}

void TienlenTable::PlayDefaultMove() {
  PlayOrPass(cardsToBeat_.empty() ? std::vector{hands_[turnSeat_].cards.front()} : std::vector<CardData>());
}

void TienlenTable::ThrowCards(int seat, const Tienlen::ThrowCardToS& thrown) {
  if (state_ != State::Turn || seat != turnSeat_) return;
  if (thrown.istimeout() && !IsTurnTimeNearlyOver()) return;
  if (thrown.istimeout() || thrown.throw_cards().empty()) return PlayDefaultMove();
  std::vector<CardData> cards = CardData::ConvertCardList(thrown.throw_cards());
  std::ranges::stable_sort(cards, SortTienlenCard);
  const bool hasCards = std::ranges::includes(hands_[seat].cards, cards, SortTienlenCard);
  if (!hasCards || !CheckCard(cardsToBeat_, cards))
    return TellOne(seat, ToCurrentTurnNotice());  // the player may try again
  PlayOrPass(std::move(cards));
}

void TienlenTable::ReturnAfterPass(int seat, const Tienlen::ResumedGameToS&) {
  const bool canReturn = !IsDuelVariant() && (state_ == State::Turn || state_ == State::Animating) && !isRoundOver_ &&
                         hands_[seat].hasPassed && GetStraight4Pair(hands_[seat].cards);
  if (!canReturn) return;
  hands_[seat].hasPassed = false;
  Tienlen::ResumedGameToC message;
  message.set_seat_index(seat);
  TellAll(message);
}

void TienlenTable::PlayOrPass(std::vector<CardData> cards) {
  state_ = State::Animating;
  Tienlen::TurnResultToC result;
  result.set_turn_seat_index(turnSeat_);
  result.set_mission_completer(-1);
  Hand& hand = hands_[turnSeat_];
  hand.hasPassed = cards.empty();
  std::ranges::stable_sort(cards, SortTienlenCard);
  if (!cards.empty()) ApplyPlay(cards, result);
  // In Ranking rooms, the others play on for their ranks.
  const bool isHandOver = hand.finishingRank && (Type() != Ranking || CountPlayersWithCards() < 2);
  if (hand.finishingRank && !isHandOver) {
    auto& rank = *result.add_rank_infos();
    rank.set_seat_index(turnSeat_);
    rank.set_rank(hand.finishingRank);
  }
  isRoundOver_ = isHandOver || NextSeatWhere(turnSeat_, [this](int seat) { return CanTakeNextTurn(seat); }) < 0;
  result.set_isroundend(isRoundOver_);
  if (isRoundOver_) AddPendingBombToDebts(result);
  TellAll(result);
  if (isRoundOver_) ClearRound();  // before the animations end, so that returning players don't see the old round
  SetNextStep(AnimationSeconds(result), [this, isHandOver] {
    if (isHandOver) {
      SettleHand();
    } else {
      StartNextTurn();
    }
  });
}

void TienlenTable::ApplyPlay(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result) {
  Hand& hand = hands_[turnSeat_];
  for (const CardData& card : cards) {
    result.add_throw_cards(card.GetServerData());
    std::erase(hand.cards, card);
  }
  if (IsPaidBomb(cardsToBeat_, cards)) RecordThrownBomb(result);
  if (CompletesMission(handMission_, cards)) {
    missionCompleterSeat_ = turnSeat_;
    result.set_mission_completer(turnSeat_);
  }
  cardsToBeat_ = cards;
  lastPlaySeat_ = turnSeat_;
  if (!hand.cards.empty()) return;
  const auto earlierFinishers = std::ranges::count_if(hands_, [](auto& other) { return other.finishingRank > 0; });
  hand.finishingRank = static_cast<int>(earlierFinishers) + 1;
}

void TienlenTable::ClearRound() {
  cardsToBeat_.clear();
  for (Hand& hand : hands_) {
    hand.hasPassed = false;
    hand.bombedCards.clear();
  }
}

void TienlenTable::StartNextTurn() {
  if (!isRoundOver_) return StartTurn(NextSeatWhere(turnSeat_, [this](int seat) { return CanTakeNextTurn(seat); }));
  // The last player who did not pass leads the next round. If they have no cards left, the next player leads.
  const int lastSeat = std::exchange(lastPlaySeat_, -1);
  StartTurn(HasCards(lastSeat) ? lastSeat : NextSeatWhere(lastSeat, [this](int seat) { return HasCards(seat); }));
}

// ---- bombs ---------------------------------------------------------------------------------------
void TienlenTable::RecordThrownBomb(Tienlen::TurnResultToC& result) {
  missionIncrements_.push_back({turnSeat_, MissionGoal::TienlenBomb});
  pendingBomb_ = {.throwerSeat = turnSeat_,
                  .payerSeat = lastPlaySeat_,
                  .allBombsPriceInStakes = pendingBomb_.allBombsPriceInStakes + PenaltyInStakes(cardsToBeat_)};
  for (const CardData& card : cardsToBeat_) {
    hands_[lastPlaySeat_].bombedCards.push_back(card);
    result.add_add_bomb_cards(card.GetServerData());
  }
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Set));
  info.set_throw_seat_index(pendingBomb_.throwerSeat);
  info.set_bomb_seat_index(pendingBomb_.payerSeat);
  info.set_multi(pendingBomb_.allBombsPriceInStakes);
}

int64_t TienlenTable::GoldAfterBombPayments(int seat) const {
  int64_t gold = room_.seats[seat]->player.gold;
  for (const Debt& bomb : bombDebts_) {
    if (bomb.toSeat == seat) gold += bomb.amount;
    if (bomb.fromSeat == seat) gold -= bomb.amount;
  }
  return gold;
}

void TienlenTable::AddPendingBombToDebts(Tienlen::TurnResultToC& result) {
  if (!pendingBomb_.allBombsPriceInStakes) return;
  const int64_t price = room_.stake * pendingBomb_.allBombsPriceInStakes;
  const int64_t payable = std::min(GoldAfterBombPayments(pendingBomb_.payerSeat), price);
  bombDebts_.push_back(DebtUpToWinnersGold(pendingBomb_.payerSeat, pendingBomb_.throwerSeat, payable, bombDebts_));
  Tienlen::BombInfo& info = *result.mutable_bomb_info();
  info.set_bomb_sate(int(BombState::Fire));
  info.set_throw_seat_index(pendingBomb_.throwerSeat);
  info.set_bomb_seat_index(pendingBomb_.payerSeat);
  info.set_multi(pendingBomb_.allBombsPriceInStakes);
  info.set_bomb_money(bombDebts_.back().amount);
  pendingBomb_ = {};
}

// ---- the result -----------------------------------------------------------------------------------
int TienlenTable::CountPlayersWithCards() const {
  int count = 0;
  for (int seat = 0; seat < SeatCount(); ++seat) count += HasCards(seat);
  return count;
}

// Players without cards come first, in the order in which they finished. The others follow by the value of their
// remaining cards. If the values are equal, the player who sits first after the winner ranks higher.
std::vector<int> TienlenTable::RankSeats() const {
  std::vector<int> ranked;
  for (int rank = 1; rank <= SeatCount(); ++rank) {
    for (int seat = 0; seat < SeatCount(); ++seat) {
      if (IsInHand(seat) && hands_[seat].finishingRank == rank) ranked.push_back(seat);
    }
  }
  const auto playersWithoutCards = static_cast<long>(ranked.size());
  for (int i = 1; i < SeatCount(); ++i) {
    const int seat = (ranked.front() + i) % SeatCount();
    if (HasCards(seat)) ranked.push_back(seat);
  }
  std::stable_sort(ranked.begin() + playersWithoutCards, ranked.end(), [this](int a, int b) {
    return PointsOfUnplayedCards(hands_[a].cards) < PointsOfUnplayedCards(hands_[b].cards);
  });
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
    if (IsDuelVariant()) add(outrightWin_->cards, outrightWin_->StakesPerLoser(), outrightWin_->code);
    return penalties;
  }
  if (Type() == Point || hand.empty()) return penalties;    // in Point rooms, players pay for each card instead
  if (hand.size() == fullHandSize) add(hand, /*score=*/2);  // the player played no card
  // In a duel, penalties are factors. Those for sets are one higher there, since a factor of 1 would change nothing.
  const int addition = IsDuelVariant() ? 1 : 0;
  for (auto& set : FindPenaltySets(hand)) add(set, PenaltyInStakes(set) + addition);
  const CardData threeOfSpades(threeOfSpadesNumber);
  if (IsDuelVariant() && std::ranges::count(hand, threeOfSpades))
    add({threeOfSpades}, /*score=*/2, PenaltyCode::threeOfSpades);
  return penalties;
}

bool TienlenTable::IsHandMissionDone(int winnerSeat) const {
  if (handMission_ == MissionType::None) return false;
  return handMission_ == MissionType::Win || missionCompleterSeat_ == winnerSeat;
}

void TienlenTable::SettleHand() {
  const std::vector<int> rankedSeats = RankSeats();
  const int playerCount = static_cast<int>(rankedSeats.size());
  Tienlen::GameResultToC result = ToGameResultWithoutGold(rankedSeats);
  auto& infos = *result.mutable_game_result_infos();
  std::vector<Debt> debts;
  for (int i = 1; i < playerCount; ++i) {
    const int64_t owedStakes = StakesOwed(infos[0], infos[i], playerCount, Type(), MissionMultiple(handMission_));
    // A player without cards pays the one who finished before them. The others pay the winner.
    const int receiver = hands_[rankedSeats[i]].finishingRank ? i - 1 : 0;
    const int64_t owedGold = room_.stake * owedStakes;
    debts.push_back(DebtUpToWinnersGold(rankedSeats[i], rankedSeats[receiver], owedGold, bombDebts_));
  }
  std::vector<MissionIncrement> missionProgress = missionIncrements_;
  missionProgress.push_back({rankedSeats[0], MissionGoal::TienlenFirstPlace});
  const GoldChanges won = SettleDebts(debts, missionProgress, bombDebts_);
  for (auto& info : infos) {
    const int seat = info.seat_index();
    info.set_result_money(room_.seats[seat]->player.gold);
    info.set_change_money(won[seat]);
    info.set_room_change_money(won[seat]);
    info.set_level(static_cast<float>(room_.seats[seat]->player.level));
  }
  lastWinnerSeat_ = rankedSeats.front();
  room_.bossSeat = lastWinnerSeat_;
  TellAll(result);
  ResetHand();
  constexpr double resultSeconds = 5;
  EndHand(resultSeconds);
}

Tienlen::GameResultToC TienlenTable::ToGameResultWithoutGold(const std::vector<int>& rankedSeats) const {
  Tienlen::GameResultToC result;
  result.set_boss_seat_index(rankedSeats.front());
  for (size_t i = 0; i < rankedSeats.size(); ++i) {
    const int seat = rankedSeats[i];
    auto& info = *result.add_game_result_infos();
    info.set_seat_index(seat);
    for (const CardData& card : hands_[seat].cards) info.add_hand_cards(card.GetServerData());
    info.set_rank(static_cast<int>(i) + 1);
    info.set_is_mission_success(i == 0 && IsHandMissionDone(seat));
    const bool isLast = i + 1 == rankedSeats.size();
    const bool paysPenalties = i > 0 && (Type() != Ranking || isLast);
    if (!paysPenalties) continue;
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
  state_ = State::WaitingForHand;
  hands_.assign(SeatCount(), {});
  cardsToBeat_.clear();
  turnSeat_ = -1;
  lastPlaySeat_ = -1;
  missionCompleterSeat_ = -1;
  handMission_ = MissionType::None;
  pendingBomb_ = {};
  bombDebts_.clear();
  missionIncrements_.clear();
  outrightWin_.reset();
}

}  // namespace plazio
