// How a rummy table handles its players' messages, and what it sends to them.
#include "portal/rummy_table.h"

#include "protocol/room_types.h"

namespace plazio {

namespace {

const TableRegistration<RummyTable> rummyRegistration(
    {.game = Common::KIMBO, .roomTypes = {0, 1, 2, 3}, .canBossDelayStart = false, .startDelaySeconds = 5},
    &RummyTable::HandleRoomStateRequest, &RummyTable::HandleStartRequest, &RummyTable::HandleDrawRequest,
    &RummyTable::HandleStealRequest, &RummyTable::HandleDiscardRequest, &RummyTable::HandleLayDownRequest,
    &RummyTable::HandleLayOffRequest, &RummyTable::HandleRummyDeclaration, &RummyTable::ReplaceStealPartners);

template <class Field, class Values> void SetRepeated(Field& field, const Values& values) {
  field = {values.begin(), values.end()};
}
RummyCards ToRummyCards(const auto& field) { return {field.begin(), field.end()}; }

}  // namespace

// ---- the room -------------------------------------------------------------------------------------
Kimbo::RummyPlayerInfo RummyTable::ToPlayerInfo(int seatIndex) const {
  const Seat& seat = *room_.seats[seatIndex];
  Kimbo::RummyPlayerInfo info;
  info.set_playerid(seat.player.plazioId);
  info.set_userid(seat.IsBot() ? seat.player.plazioId : std::to_string(seat.player.id));
  info.set_seatposition(seatIndex);
  info.set_nickname(seat.player.nickname);
  info.set_money(seat.player.gold);
  info.set_level(static_cast<float>(seat.player.level));
  info.set_sex(seat.player.sex);
  if (!seat.IsBot()) {
    info.set_avatarurl(PhotoUrl(server_, seat.player));
    info.set_vip_type(VipLevelOf(server_, seat.player.id));
  }
  info.set_isdisconnect(seat.mustReopenTable);
  info.set_devicetype(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_isenableseatout(seat.leavesAfterHand);
  if (!IsInHand(seatIndex)) return info;
  const RummyGame::Hand& hand = game_.hands[seatIndex];
  info.set_playerstate(Kimbo::PLAY_GAME);
  info.set_handcardcount(static_cast<int>(hand.cards.size()));
  SetRepeated(*info.mutable_discardedcards(), hand.discardPile);
  SetRepeated(*info.mutable_laiddownmeld(), hand.laidDown);
  for (const RummyMeld& meld : hand.stolenMelds) *info.add_stolencards() = *meld.GetStolendCard();
  return info;
}

Kimbo::RummyRoomStateInfo RummyTable::ToPublicRoomState() const {
  Kimbo::RummyRoomStateInfo info;
  info.set_drawcardduration(int(maxDrawSeconds * 1000));
  info.set_discardcardduration(int(maxDiscardSeconds * 1000));
  info.set_stake(room_.stake);
  info.set_gamestate(IsPlaying() ? Kimbo::PLAYING : Kimbo::WAITING);
  info.set_missionmulti(IsPlaying() ? missionMultiplier_ : 1);
  info.set_missionseat(IsPlaying() ? missionCompleterSeat_ : -1);
  info.set_roomtype(room_.type);
  info.set_channeltype(room_.channel->type);
  info.set_channelno(room_.channel->indexWithinType);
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

Kimbo::RummyGetRoomStateRes RummyTable::ToRoomInfo(int viewerSeat) const {
  Kimbo::RummyGetRoomStateRes state;
  *state.mutable_roomstate() = ToPublicRoomState();
  if (!IsInHand(viewerSeat)) return state;
  state.mutable_handinfo()->set_playerid(PlazioIdOf(viewerSeat));
  SetRepeated(*state.mutable_handinfo()->mutable_cards(), game_.hands[viewerSeat].cards);
  SetRepeated(*state.mutable_handinfo()->mutable_blockedmelds(), game_.hands[viewerSeat].stolenMelds);
  return state;
}

void RummyTable::PushTableState(int seat) {
  HandleTableOpened(seat);
  seatsAwaitingTurnNotice_.insert(seat);
  Kimbo::RummyRoomStateNoti state;
  *state.mutable_roominfo() = ToPublicRoomState();
  TellOne(seat, state);
}

void RummyTable::ResetSeatAndAnnouncePlayer(int seat) {
  if (lastWinnerSeat_ == seat) lastWinnerSeat_ = -1;  // the winner left; this is a new player
  Kimbo::RummyPlayerJoinNoti notice;
  *notice.mutable_rummyplayerinfo() = ToPlayerInfo(seat);
  TellAll(notice, /*exceptSeat=*/seat);
}

void RummyTable::HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&) {
  seatsAwaitingTurnNotice_.insert(seat);
  OpenTableAndSendState(seat);
}

// A player who did not just receive the room's state already knows whose turn it is.
void RummyTable::SendCurrentStep(int seat) {
  const bool wasAwaitingTurnNotice = seatsAwaitingTurnNotice_.erase(seat) > 0;
  if (wasAwaitingTurnNotice && game_.step != RummyGame::Step::Over) TellOne(seat, ToCurrentTurnNotice());
}

void RummyTable::HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&) {
  Kimbo::RummyStartGameRes reply;
  reply.set_result(RequestHandStart(seat) ? Kimbo::RummyStartGameRes::SUCCESS : Kimbo::RummyStartGameRes::ERROR);
  Reply(reply);
}

// ---- a hand ---------------------------------------------------------------------------------------
void RummyTable::StartHand() {
  const std::vector<int> seats = SeatsInHand();
  RummyCards deck;
  for (int card : ShuffledDeck()) deck.emplace_back(CardFromSuitEnumOrder(card));
  const auto roomType = static_cast<RummyRoomType>(room_.type);
  using enum RummyRoomType;
  missionMultiplier_ = roomType == MISSION_CHAIN || roomType == MISSION_UNCHAIN ? 2 : 1;
  missionCompleterSeat_ = -1;
  seatsAwaitingTurnNotice_.clear();
  missionIncrements_.clear();
  game_.allowsLayoffs = roomType == MISSION_CHAIN || roomType == UNMISSION_CHAIN;
  int starterSeat = lastWinnerSeat_;
  const bool canWinnerStart = lastWinnerSeat_ >= 0 && IsInHand(lastWinnerSeat_);
  if (!canWinnerStart) starterSeat = seats[server_.secureRandom() % seats.size()];
  game_.Deal(seats, starterSeat, deck);
  // Clients assume that all seated players are in the hand. So the table tells them that the others leave before the
  // start and join after it.
  std::vector<int> seatsNotInHand;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat] && !IsInHand(seat)) seatsNotInHand.push_back(seat);
  }
  for (int seat : seatsNotInHand) {
    Kimbo::RummyPlayerLeaveNoti leave;
    leave.set_seatposition(seat);
    TellAll(leave, /*exceptSeat=*/seat);
  }
  for (int seat : seats) {
    Kimbo::RummyGameStartedNoti start;
    SetRepeated(*start.mutable_mycards(), game_.hands[seat].cards);
    start.set_starterid(PlazioIdOf(game_.starterSeat));
    start.set_missionmulti(missionMultiplier_);
    TellOne(seat, start);
  }
  for (int seat : seatsNotInHand) {
    ResetSeatAndAnnouncePlayer(seat);  // may reset lastWinnerSeat_, but this hand sets it again
    // Replaces the start message, which only players in the hand get.
    if (room_.seats[seat]->hasTableOpen) PushTableState(seat);
  }
  StartTurnStep(dealAnimationSeconds);
}

Kimbo::RummyPlayerNextTurnNoti RummyTable::ToCurrentTurnNotice() const {
  Kimbo::RummyPlayerNextTurnNoti notice;
  notice.set_playerid(PlazioIdOf(game_.turnSeat));
  notice.set_starterid(PlazioIdOf(game_.starterSeat));
  notice.set_playerstate(game_.step == RummyGame::Step::Draw ? Kimbo::DRAW_CARD : Kimbo::DISCARD);
  const double secondsLeft = clientTimerStartedAt_ + ShownTurnSeconds() - server_.Now();
  constexpr int minMilliseconds = 1;  // at 0, clients would stop the clock
  notice.set_remainturnduration(std::max(static_cast<int>(secondsLeft * 1000), minMilliseconds));
  return notice;
}

void RummyTable::StartTurnStep(double delaySeconds) {
  StartTimedTurn(game_.turnSeat, delaySeconds);
  if (room_.seats[game_.turnSeat]->IsBot())
    SetNextStep(delaySeconds + RandomBotThinkingSeconds(1, 2), [this] { PlayStepAutomatically(); });
}

void RummyTable::PlayStepAutomatically() {
  const bool isBot = room_.seats[game_.turnSeat]->IsBot();
  const RummyGame::Hand& hand = game_.hands[game_.turnSeat];
  // A player who can declare rummy does so even after time runs out.
  auto rummy = FindRummy(hand.cards, hand.stolenMelds, game_.allowsLayoffs);
  if (rummy && game_.DeclareRummy(*rummy)) return EndHandByRummy(*rummy);
  if (game_.step == RummyGame::Step::Draw) {
    const int discarderSeat = game_.lastTurnDiscardSeat;
    const auto stolen = isBot ? game_.Steal(ChooseStealPartners(game_)) : std::nullopt;
    if (!stolen) return DrawCard();
    return ContinueAfterSteal(*stolen, discarderSeat);
  }
  std::vector<RummyMeld> melds = ChooseMelds(game_);
  if (game_.LayDown(melds)) TellNewMelds(melds);
  RummyCards layoffs = ChooseLayoffs(game_);
  if (game_.LayOff(layoffs)) TellLaidOffCards(layoffs);
  if (hand.cards.empty()) {
    game_.EndTurn();
    return ContinueOrSettleHand();
  }
  Discard(*ChooseDiscard(hand.cards, hand.stolenMelds));
}

template <class M> void RummyTable::ReplyWithResult(int seat, bool isAllowed) {
  M reply;
  reply.set_result(isAllowed ? M::SUCCESS : M::ERROR);
  Reply(reply);
  if (!isAllowed && IsPlaying() && game_.step != RummyGame::Step::Over) TellOne(seat, ToCurrentTurnNotice());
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

void RummyTable::HandleDrawRequest(int seat, const Kimbo::RummyUserDrawCardReq&) {
  const bool isAllowed = IsPlayersTurn(seat) && game_.step == RummyGame::Step::Draw;
  ReplyWithResult<Kimbo::RummyUserDrawCardRes>(seat, isAllowed);
  if (isAllowed) DrawCard();
}

void RummyTable::HandleStealRequest(int seat, const Kimbo::RummyUserStealCardReq& request) {
  const int discarderSeat = game_.lastTurnDiscardSeat;
  const auto stolen = IsPlayersTurn(seat) ? game_.Steal(ToRummyCards(request.listcardtobemeld())) : std::nullopt;
  ReplyWithResult<Kimbo::RummyUserStealCardRes>(seat, stolen.has_value());
  if (stolen) ContinueAfterSteal(*stolen, discarderSeat);
}

void RummyTable::ContinueAfterSteal(const RummyCard& card, int discarderSeat) {
  missionCompleterSeat_ = game_.turnSeat;
  missionIncrements_.push_back({game_.turnSeat, MissionGoal::RummyTakeDiscard});
  Kimbo::RummyPlayerStealCardNoti notice;
  notice.set_stolencardownerid(PlazioIdOf(discarderSeat));
  *notice.mutable_stolencard() = RummyCard(card.card);  // not marked as stolen
  notice.set_thiefid(PlazioIdOf(game_.turnSeat));
  notice.set_starterid(PlazioIdOf(game_.starterSeat));
  TellAll(notice);
  StartTurnStep();
}

void RummyTable::Discard(const RummyCard& card) {
  const int seat = game_.turnSeat;
  game_.Discard(card);
  Kimbo::RummyPlayerDiscardNoti notice;
  notice.set_playerdiscardid(PlazioIdOf(seat));
  *notice.mutable_discardedcard() = RummyCard(card.card);  // not marked as stolen
  TellAll(notice);
  ContinueOrSettleHand();
}

void RummyTable::ContinueOrSettleHand() {
  if (game_.step != RummyGame::Step::Over) return StartTurnStep();
  SetNextStep(/*seconds=*/0, [this] { SettleHand(); });  // a separate step, which is repeated if it fails
}

void RummyTable::HandleDiscardRequest(int seat, const Kimbo::RummyUserDiscardReq& request) {
  const bool isAllowed = IsPlayersTurn(seat) && game_.CanDiscard(request.card());
  ReplyWithResult<Kimbo::RummyUserDiscardRes>(seat, isAllowed);
  if (isAllowed) Discard(RummyCard(request.card()));
}

// ---- melds ----------------------------------------------------------------------------------------
void RummyTable::TellNewMelds(const std::vector<RummyMeld>& melds) {
  Kimbo::RummyPlayerLayDownNoti notice;
  notice.set_playerlaydownid(PlazioIdOf(game_.turnSeat));
  SetRepeated(*notice.mutable_rummymelds(), melds);
  TellAll(notice);
}

void RummyTable::HandleLayDownRequest(int seat, const Kimbo::RummyUserLayDownReq& request) {
  std::vector<RummyMeld> melds(request.melds().begin(), request.melds().end());
  const bool isAllowed = IsPlayersTurn(seat) && game_.LayDown(melds);
  ReplyWithResult<Kimbo::RummyUserLayDownRes>(seat, isAllowed);
  if (!isAllowed) return;
  TellNewMelds(melds);
  EndTurnIfNoCards(seat);
}

void RummyTable::HandleLayOffRequest(int seat, const Kimbo::RummyUserLayOffReq& request) {
  RummyCards cards = ToRummyCards(request.cards());
  const bool isAllowed = IsPlayersTurn(seat) && game_.LayOff(cards);
  ReplyWithResult<Kimbo::RummyUserLayOffRes>(seat, isAllowed);
  if (!isAllowed) return;
  TellLaidOffCards(cards);
  EndTurnIfNoCards(seat);
}

void RummyTable::TellLaidOffCards(const RummyCards& cards) {
  Kimbo::RummyPlayerLayOffNoti notice;
  SetRepeated(*notice.mutable_cards(), cards);
  TellAll(notice);
}

void RummyTable::EndTurnIfNoCards(int seat) {
  if (!IsPlayersTurn(seat) || !game_.hands[seat].cards.empty()) return;
  game_.EndTurn();
  ContinueOrSettleHand();
}

void RummyTable::HandleRummyDeclaration(int seat, const Kimbo::RummyUserRummyReq& request) {
  RummyDeclaration rummy{{request.rummycheck().begin(), request.rummycheck().end()},
                         ToRummyCards(request.cardslayoff())};
  const bool isAllowed = IsPlayersTurn(seat) && game_.DeclareRummy(rummy);
  ReplyWithResult<Kimbo::RummyUserRummyRes>(seat, isAllowed);
  if (isAllowed) EndHandByRummy(rummy);
}

void RummyTable::EndHandByRummy(const RummyDeclaration& rummy) {
  Kimbo::RummyPlayerRummyNoti notice;
  notice.set_playerid(PlazioIdOf(game_.turnSeat));
  SetRepeated(*notice.mutable_rummymelds(), rummy.melds);
  SetRepeated(*notice.mutable_cardslayoff(), rummy.layoffs);
  TellAll(notice);
  ContinueOrSettleHand();
}

void RummyTable::ReplaceStealPartners(int seat, const Kimbo::RummyEditMeldReq& request) {
  const auto stolen = IsPlayersTurn(seat) ? game_.EditMeld(ToRummyCards(request.cards())) : std::nullopt;
  Kimbo::RummyEditMeldRes reply;
  reply.set_result(stolen ? Kimbo::RummyEditMeldRes::SUCCESS : Kimbo::RummyEditMeldRes::ERROR);
  if (stolen) *reply.mutable_cardchange() = *stolen;
  Reply(reply);
}

// ---- the end --------------------------------------------------------------------------------------
void RummyTable::SettleHand() {
  constexpr double resultSeconds = 5, resultSecondsAfterRummy = 7;
  constexpr int missionPoints = 10;  // one of the lobby's missions is to end a hand with fewer points
  const auto results = game_.CalculateResults(missionCompleterSeat_, missionMultiplier_);
  const int winnerSeat = results[0].seat;  // the results are in the order of the ranks
  std::vector<Debt> debts;
  std::vector<MissionIncrement> missionProgress = missionIncrements_;
  for (const auto& result : results) {
    if (result.stakesPaidToWinner) {
      debts.push_back(DebtUpToWinnersGold(result.seat, winnerSeat, result.stakesPaidToWinner * room_.stake));
    }
    const RummyCards& cardsInHand = game_.hands[result.seat].cards;
    const int pointsInHand = RummyMeld(Kimbo::NONE, cardsInHand).GetPoints();  // adds up the cards' points
    if (result.type != Kimbo::BURNED && pointsInHand < missionPoints)
      missionProgress.push_back({result.seat, MissionGoal::RummyFewPoints});
  }
  if (results[0].type != Kimbo::BURNED) missionProgress.push_back({winnerSeat, MissionGoal::RummyFirstPlace});
  const GoldChanges goldChanges = SettleDebts(debts, missionProgress);
  Kimbo::RummyGameEndNoti notice;
  for (const auto& result : results) {
    auto& entry = *notice.add_playerresults();
    const Seat& seat = *room_.seats[result.seat];
    entry.set_playerid(seat.player.plazioId);
    entry.set_changeamount(goldChanges[result.seat]);
    entry.set_remainmoney(seat.player.gold);
    entry.set_level(static_cast<float>(seat.player.level));
    entry.set_rank(notice.playerresults_size());
    entry.set_resulttype(result.type);
    SetRepeated(*entry.mutable_remaincard(), game_.hands[result.seat].cards);
    SetRepeated(*entry.mutable_melds(), game_.hands[result.seat].laidDown);
  }
  TellAll(notice);
  lastWinnerSeat_ = winnerSeat;
  room_.bossSeat = winnerSeat;
  EndHand(game_.rummySeat >= 0 ? resultSecondsAfterRummy : resultSeconds);
}

}  // namespace plazio
