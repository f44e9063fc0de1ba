// The messages between a rummy table and its players.
#include "portal/rummy_table.h"

namespace plazio {

namespace {

const TableRegistration<RummyTable> rummyRegistration(
    {.game = Common::KIMBO, .roomTypes = {0, 1, 2, 3}, .hasStartButton = false, .startDelaySeconds = 5},
    &RummyTable::HandleRoomStateRequest, &RummyTable::HandleStartRequest, &RummyTable::Draw, &RummyTable::Steal,
    &RummyTable::Discard, &RummyTable::LayDown, &RummyTable::LayOff, &RummyTable::CallRummy, &RummyTable::EditMeld);

template <class Field, class Records> void SetRepeated(Field& field, const Records& records) {
  field = {records.begin(), records.end()};
}
RummyCards ToRummyCards(const auto& field) { return {field.begin(), field.end()}; }

}  // namespace

// ---- the room -------------------------------------------------------------------------------------
Kimbo::RummyPlayerInfo RummyTable::ToPlayerInfo(int index) const {
  const Seat& seat = *room_.seats[index];
  Kimbo::RummyPlayerInfo info;
  info.set_playerid(seat.player.plazioId);
  info.set_userid(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_seatposition(index);
  info.set_nickname(seat.player.nickname);
  info.set_money(seat.player.gold);
  info.set_level(static_cast<float>(seat.player.level));
  info.set_sex(seat.player.sex);
  if (!seat.IsBot()) {
    info.set_avatarurl(PhotoUrl(server_, seat.player));
    info.set_vip_type(VipLevelOf(server_, seat.player.id));
  }
  info.set_isdisconnect(seat.isDisconnected);
  info.set_devicetype(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_isenableseatout(seat.leavesAfterHand);
  if (!IsInHand(index)) return info;
  const RummyGame::Hand& hand = game_.hands[index];
  info.set_playerstate(Kimbo::PLAY_GAME);
  info.set_handcardcount(static_cast<int>(hand.cards.size()));
  SetRepeated(*info.mutable_discardedcards(), hand.discards);
  SetRepeated(*info.mutable_laiddownmeld(), hand.laidDown);
  for (const RummyMeld& meld : hand.stolenMelds) *info.add_stolencards() = *meld.GetStolendCard();
  return info;
}

Kimbo::RummyRoomStateInfo RummyTable::ToRoomStateInfo() const {
  Kimbo::RummyRoomStateInfo info;
  info.set_drawcardduration(int(drawSeconds * 1000));
  info.set_discardcardduration(int(discardSeconds * 1000));
  info.set_stake(room_.stake);
  info.set_gamestate(IsPlaying() ? Kimbo::PLAYING : Kimbo::WAITING);
  info.set_missionmulti(IsPlaying() ? missionMultiplier_ : 1);
  info.set_missionseat(IsPlaying() ? missionSeat_ : -1);
  info.set_roomtype(room_.type);
  info.set_channeltype(room_.channel->type);
  info.set_channelno(room_.channel->index);
  info.set_roomid(room_.Id());
  info.set_roomno(room_.number);
  info.set_password(room_.password);
  info.set_remaindeckcard(IsPlaying() ? int(game_.drawPile.size()) : 52);
  info.set_ownerindex(room_.ownerSeat);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat]) *info.add_rummyplayerinfo() = ToPlayerInfo(seat);
  }
  return info;
}

Kimbo::RummyGetRoomStateRes RummyTable::ToRoomInfo(int seat) const {
  Kimbo::RummyGetRoomStateRes state;
  *state.mutable_roomstate() = ToRoomStateInfo();
  if (!IsInHand(seat)) return state;
  state.mutable_handinfo()->set_playerid(PlazioIdOf(seat));
  SetRepeated(*state.mutable_handinfo()->mutable_cards(), game_.hands[seat].cards);
  SetRepeated(*state.mutable_handinfo()->mutable_blockedmelds(), game_.hands[seat].stolenMelds);
  return state;
}

void RummyTable::SendInitialState(int seat) {
  MarkTableOpen(seat);
  seatsAwaitingTurnNotice_.insert(seat);
  Kimbo::RummyRoomStateNoti state;
  *state.mutable_roominfo() = ToRoomStateInfo();
  TellOne(seat, state);
}

void RummyTable::AnnouncePlayer(int seat) {
  if (winnerSeat_ == seat) winnerSeat_ = -1;  // the winner has left; this is a new player
  Kimbo::RummyPlayerJoinNoti notice;
  *notice.mutable_rummyplayerinfo() = ToPlayerInfo(seat);
  TellAll(notice, seat);
}

void RummyTable::HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&) {
  seatsAwaitingTurnNotice_.insert(seat);
  HandleRoomRequest(seat);
}

// Players who already see the hand need no notice: they report during it that they are ready for the next one.
void RummyTable::SendCurrentStep(int seat) {
  if (seatsAwaitingTurnNotice_.erase(seat) && game_.step != RummyGame::Step::Over) TellOne(seat, ToTurnNotice());
}

void RummyTable::HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&) {
  Kimbo::RummyStartGameRes answer;
  answer.set_result(RequestHandStart(seat) ? Kimbo::RummyStartGameRes::SUCCESS : Kimbo::RummyStartGameRes::ERROR);
  Reply(answer);
}

// ---- a hand ---------------------------------------------------------------------------------------
void RummyTable::StartHand() {
  const std::vector<int> seats = SeatsInHand();
  RummyCards deck;
  for (int card : ShuffledDeck()) deck.emplace_back(CardOfDeck(card));
  constexpr bool hasMission[] = {true, true, false, false};
  missionMultiplier_ = hasMission[room_.type] ? 2 : 1;
  missionSeat_ = -1;
  seatsAwaitingTurnNotice_.clear();
  reachedGoals_.clear();
  game_.isChainable = room_.type % 2 == 0;
  game_.Deal(seats,
             winnerSeat_ >= 0 && IsInHand(winnerSeat_) ? winnerSeat_ : seats[server_.secureRandom() % seats.size()],
             deck);
  // Clients assume that all seated players are in the hand. So players who are not in it are reported as gone before
  // its start, and as new after it.
  std::vector<int> others;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat] && !IsInHand(seat)) others.push_back(seat);
  }
  for (int seat : others) {
    Kimbo::RummyPlayerLeaveNoti leave;
    leave.set_seatposition(seat);
    TellAll(leave, seat);
  }
  for (int seat : seats) {
    Kimbo::RummyGameStartedNoti start;
    SetRepeated(*start.mutable_mycards(), game_.hands[seat].cards);
    start.set_starterid(PlazioIdOf(game_.starterSeat));
    start.set_missionmulti(missionMultiplier_);
    TellOne(seat, start);
  }
  for (int seat : others) {
    AnnouncePlayer(seat);
    if (room_.seats[seat]->hasTableOpen) SendInitialState(seat);
  }
  StartTurnStep(dealSeconds);
}

Kimbo::RummyPlayerNextTurnNoti RummyTable::ToTurnNotice() const {
  Kimbo::RummyPlayerNextTurnNoti notice;
  notice.set_playerid(PlazioIdOf(game_.turnSeat));
  notice.set_starterid(PlazioIdOf(game_.starterSeat));
  notice.set_playerstate(game_.step == RummyGame::Step::Draw ? Kimbo::DRAW_CARD : Kimbo::DISCARD);
  notice.set_remainturnduration(
      static_cast<int>(std::max(phaseStartedAt_ + TurnSeconds() - server_.Now(), 0.001) * 1000));
  return notice;
}

void RummyTable::StartTurnStep(double delay) {
  StartTimedTurn(game_.turnSeat, delay);
  if (room_.seats[game_.turnSeat]->IsBot())
    ScheduleStep(delay + BotThinkingSeconds(1, 2), [this] { PlayAutomatically(); });
}

void RummyTable::PlayAutomatically() {
  const bool isBot = room_.seats[game_.turnSeat]->IsBot();
  const RummyGame::Hand& hand = game_.hands[game_.turnSeat];
  // A player who can win does so, even if their time is over.
  auto call = FindRummy(hand.cards, hand.stolenMelds, game_.isChainable);
  if (call && game_.DeclareRummy(*call)) return EndHandByRummy(*call);
  if (game_.step == RummyGame::Step::Draw) {
    const int owner = game_.lastDiscarderSeat;
    const auto taken = isBot ? game_.Steal(ChooseStealPartners(game_)) : std::nullopt;
    return taken ? AnnounceSteal(*taken, owner) : DrawCard();
  }
  std::vector<RummyMeld> melds = ChooseMelds(game_);
  if (game_.LayDown(melds)) TellMelds(melds);
  RummyCards layoffs = ChooseLayoffs(game_);
  if (game_.LayOff(layoffs)) TellLayoffs(layoffs);
  if (hand.cards.empty()) {
    game_.EndTurn();
    return ContinueHand();
  }
  DiscardCard(*ChooseDiscard(hand.cards, hand.stolenMelds));
}

template <class M> void RummyTable::ReplyToAction(int seat, bool isGranted) {
  M answer;
  answer.set_result(isGranted ? M::SUCCESS : M::ERROR);
  Reply(answer);
  if (!isGranted && IsPlaying() && game_.step != RummyGame::Step::Over) TellOne(seat, ToTurnNotice());
}

void RummyTable::DrawCard() {
  const int seat = game_.turnSeat;
  const RummyCard card = *game_.Draw();
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    Kimbo::RummyPlayerDrawCardNoti notice;
    notice.set_playerid(PlazioIdOf(seat));
    *notice.mutable_newcarddraw() = receiver == seat ? card : RummyCard::Hidden();
    TellOne(receiver, notice);
  }
  StartTurnStep();
}

void RummyTable::Draw(int seat, const Kimbo::RummyUserDrawCardReq&) {
  const bool isGranted = IsOnTurn(seat) && game_.step == RummyGame::Step::Draw;
  ReplyToAction<Kimbo::RummyUserDrawCardRes>(seat, isGranted);
  if (isGranted) DrawCard();
}

void RummyTable::Steal(int seat, const Kimbo::RummyUserStealCardReq& wish) {
  const int owner = game_.lastDiscarderSeat;
  const auto stolen = IsOnTurn(seat) ? game_.Steal(ToRummyCards(wish.listcardtobemeld())) : std::nullopt;
  ReplyToAction<Kimbo::RummyUserStealCardRes>(seat, stolen.has_value());
  if (stolen) AnnounceSteal(*stolen, owner);
}

void RummyTable::AnnounceSteal(const RummyCard& card, int owner) {
  missionSeat_ = game_.turnSeat;
  reachedGoals_.push_back({game_.turnSeat, MissionGoal::RummyStealCard});
  Kimbo::RummyPlayerStealCardNoti notice;
  notice.set_stolencardownerid(PlazioIdOf(owner));
  *notice.mutable_stolencard() = RummyCard(card.card);
  notice.set_thiefid(PlazioIdOf(game_.turnSeat));
  notice.set_starterid(PlazioIdOf(game_.starterSeat));
  TellAll(notice);
  StartTurnStep();
}

void RummyTable::DiscardCard(const RummyCard& card) {
  const int seat = game_.turnSeat;
  game_.Discard(card);
  Kimbo::RummyPlayerDiscardNoti notice;
  notice.set_playerdiscardid(PlazioIdOf(seat));
  *notice.mutable_discardedcard() = RummyCard(card.card);
  TellAll(notice);
  ContinueHand();
}

void RummyTable::ContinueHand() {
  if (game_.step != RummyGame::Step::Over) return StartTurnStep();
  ScheduleStep(0, [this] { SettleHand(); });  // a separate step, which is repeated if it fails
}

void RummyTable::Discard(int seat, const Kimbo::RummyUserDiscardReq& wish) {
  const bool isGranted = IsOnTurn(seat) && game_.CanDiscard(wish.card());
  ReplyToAction<Kimbo::RummyUserDiscardRes>(seat, isGranted);
  if (isGranted) DiscardCard(RummyCard(wish.card()));
}

// ---- melds ----------------------------------------------------------------------------------------
void RummyTable::TellMelds(const std::vector<RummyMeld>& melds) {
  Kimbo::RummyPlayerLayDownNoti notice;
  notice.set_playerlaydownid(PlazioIdOf(game_.turnSeat));
  SetRepeated(*notice.mutable_rummymelds(), melds);
  TellAll(notice);
}

void RummyTable::LayDown(int seat, const Kimbo::RummyUserLayDownReq& wish) {
  std::vector<RummyMeld> melds(wish.melds().begin(), wish.melds().end());
  const bool isGranted = IsOnTurn(seat) && game_.LayDown(melds);
  ReplyToAction<Kimbo::RummyUserLayDownRes>(seat, isGranted);
  if (!isGranted) return;
  TellMelds(melds);
  EndTurnIfNoCards(seat);
}

void RummyTable::LayOff(int seat, const Kimbo::RummyUserLayOffReq& wish) {
  RummyCards cards = ToRummyCards(wish.cards());
  const bool isGranted = IsOnTurn(seat) && game_.LayOff(cards);
  ReplyToAction<Kimbo::RummyUserLayOffRes>(seat, isGranted);
  if (!isGranted) return;
  TellLayoffs(cards);
  EndTurnIfNoCards(seat);
}

void RummyTable::TellLayoffs(const RummyCards& cards) {
  Kimbo::RummyPlayerLayOffNoti notice;
  SetRepeated(*notice.mutable_cards(), cards);
  TellAll(notice);
}

void RummyTable::EndTurnIfNoCards(int seat) {
  if (!IsOnTurn(seat) || !game_.hands[seat].cards.empty()) return;
  game_.EndTurn();
  ContinueHand();
}

void RummyTable::CallRummy(int seat, const Kimbo::RummyUserRummyReq& wish) {
  RummyDeclaration call{{wish.rummycheck().begin(), wish.rummycheck().end()}, ToRummyCards(wish.cardslayoff())};
  const bool isGranted = IsOnTurn(seat) && game_.DeclareRummy(call);
  ReplyToAction<Kimbo::RummyUserRummyRes>(seat, isGranted);
  if (isGranted) EndHandByRummy(call);
}

void RummyTable::EndHandByRummy(const RummyDeclaration& call) {
  Kimbo::RummyPlayerRummyNoti notice;
  notice.set_playerid(PlazioIdOf(game_.turnSeat));
  SetRepeated(*notice.mutable_rummymelds(), call.melds);
  SetRepeated(*notice.mutable_cardslayoff(), call.layoffs);
  TellAll(notice);
  ContinueHand();
}

void RummyTable::EditMeld(int seat, const Kimbo::RummyEditMeldReq& wish) {
  const auto stolen = IsOnTurn(seat) ? game_.EditMeld(ToRummyCards(wish.cards())) : std::nullopt;
  Kimbo::RummyEditMeldRes answer;
  answer.set_result(stolen ? Kimbo::RummyEditMeldRes::SUCCESS : Kimbo::RummyEditMeldRes::ERROR);
  if (stolen) *answer.mutable_cardchange() = *stolen;
  Reply(answer);
}

// ---- the end --------------------------------------------------------------------------------------
void RummyTable::SettleHand() {
  constexpr double shown = 5, shownAfterRummy = 7;  // seconds
  constexpr int fewPoints = 10;                     // a mission asks for fewer points than this
  const auto results = game_.Settle(missionSeat_, missionMultiplier_);
  std::vector<Debt> debts;
  std::vector<ReachedGoal> deeds = reachedGoals_;
  for (const auto& result : results) {
    if (result.paidStakes) debts.push_back(LimitedDebt(result.seat, results[0].seat, result.paidStakes * room_.stake));
    const int points = RummyMeld(Kimbo::NONE, game_.hands[result.seat].cards).GetPoints();
    if (result.type != Kimbo::BURNED && points < fewPoints) deeds.push_back({result.seat, MissionGoal::RummyFewPoints});
  }
  if (results[0].type != Kimbo::BURNED) deeds.push_back({results[0].seat, MissionGoal::RummyFirstPlace});
  const std::vector<int64_t> won = PayAndRecordHand(debts, deeds);
  Kimbo::RummyGameEndNoti notice;
  for (const auto& result : results) {
    auto& entry = *notice.add_playerresults();
    const Seat& seat = *room_.seats[result.seat];
    entry.set_playerid(seat.player.plazioId);
    entry.set_changeamount(won[result.seat]);
    entry.set_remainmoney(seat.player.gold);
    entry.set_level(static_cast<float>(seat.player.level));
    entry.set_rank(notice.playerresults_size());
    entry.set_resulttype(result.type);
    SetRepeated(*entry.mutable_remaincard(), game_.hands[result.seat].cards);
    SetRepeated(*entry.mutable_melds(), game_.hands[result.seat].laidDown);
  }
  TellAll(notice);
  winnerSeat_ = room_.bossSeat = results[0].seat;
  EndHand(game_.rummySeat >= 0 ? shownAfterRummy : shown);
}

}  // namespace plazio
