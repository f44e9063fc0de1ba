// What a player of rummy is told about his table, and what he may say there.
#include "portal/rummy_table.h"

namespace plazio {

namespace {

const Tables<RummyTable> rummyTables({.game = Common::KIMBO, .types = {0, 1, 2, 3}, .bossStarts = false, .pause = 5},
                                     &RummyTable::GetRoomState, &RummyTable::StartGame, &RummyTable::Draw,
                                     &RummyTable::Steal, &RummyTable::Discard, &RummyTable::LayDown,
                                     &RummyTable::LayOff, &RummyTable::CallRummy, &RummyTable::EditMeld);

template <class Field, class Records> void Fill(Field& field, const Records& records) {
  field = {records.begin(), records.end()};
}
RummyCards Read(const auto& field) { return {field.begin(), field.end()}; }

}  // namespace

// ---- the room -------------------------------------------------------------------------------------
Kimbo::RummyPlayerInfo RummyTable::DescribePlayer(int index) const {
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
    info.set_avatarurl(PhotoOf(hall_, seat.player));
    info.set_vip_type(VipLevelOf(hall_, seat.player.id));
  }
  info.set_isdisconnect(seat.isDropped);
  info.set_devicetype(Common::DeviceInfo::DEVICE_TYPE_MOBILE);
  info.set_isenableseatout(seat.leaves);
  if (!IsInHand(index)) return info;
  const RummyGame::Hand& hand = game_.hands[index];
  info.set_playerstate(Kimbo::PLAY_GAME);
  info.set_handcardcount(static_cast<int>(hand.cards.size()));
  Fill(*info.mutable_discardedcards(), hand.discards);
  Fill(*info.mutable_laiddownmeld(), hand.laidDown);
  for (const RummyMeld& meld : hand.stolenMelds) *info.add_stolencards() = *meld.GetStolendCard();
  return info;
}

Kimbo::RummyRoomStateInfo RummyTable::DescribeRoom() const {
  Kimbo::RummyRoomStateInfo info;
  info.set_drawcardduration(int(drawTime * 1000));
  info.set_discardcardduration(int(discardTime * 1000));
  info.set_stake(room_.stake);
  info.set_gamestate(IsPlaying() ? Kimbo::PLAYING : Kimbo::WAITING);
  info.set_missionmulti(IsPlaying() ? multi_ : 1);
  info.set_missionseat(IsPlaying() ? missionSeat_ : -1);
  info.set_roomtype(room_.type);
  info.set_channeltype(room_.channel->type);
  info.set_channelno(room_.channel->index);
  info.set_roomid(room_.Id());
  info.set_roomno(room_.number);
  info.set_password(room_.password);
  info.set_remaindeckcard(IsPlaying() ? int(game_.pile.size()) : 52);
  info.set_ownerindex(room_.owner);
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat]) *info.add_rummyplayerinfo() = DescribePlayer(seat);
  }
  return info;
}

Kimbo::RummyGetRoomStateRes RummyTable::Describe(int seat) const {
  Kimbo::RummyGetRoomStateRes state;
  *state.mutable_roomstate() = DescribeRoom();
  if (!IsInHand(seat)) return state;
  state.mutable_handinfo()->set_playerid(IdOf(seat));
  Fill(*state.mutable_handinfo()->mutable_cards(), game_.hands[seat].cards);
  Fill(*state.mutable_handinfo()->mutable_blockedmelds(), game_.hands[seat].stolenMelds);
  return state;
}

void RummyTable::Welcome(int seat) {
  Here(seat);
  returning_.insert(seat);
  Kimbo::RummyRoomStateNoti state;
  *state.mutable_roominfo() = DescribeRoom();
  Tell(seat, state);
}

void RummyTable::Introduce(int seat) {
  if (winner_ == seat) winner_ = -1;  // that was somebody else
  Kimbo::RummyPlayerJoinNoti notice;
  *notice.mutable_rummyplayerinfo() = DescribePlayer(seat);
  Tell(notice, seat);
}

void RummyTable::GetRoomState(int seat, const Kimbo::RummyGetRoomStateReq&) {
  returning_.insert(seat);
  Open(seat);
}

void RummyTable::Remind(int seat) {  // others say in the middle of a hand that they are ready for the next one
  if (returning_.erase(seat) && game_.step != RummyGame::Step::Over) Tell(seat, Notice());
}

void RummyTable::StartGame(int seat, const Kimbo::RummyStartGameReq&) {
  Kimbo::RummyStartGameRes answer;
  answer.set_result(Start(seat) ? Kimbo::RummyStartGameRes::SUCCESS : Kimbo::RummyStartGameRes::ERROR);
  Reply(answer);
}

// ---- a hand ---------------------------------------------------------------------------------------
void RummyTable::Begin() {
  const std::vector<int> seats = InHand();
  RummyCards deck;
  for (int card : Shuffled()) deck.emplace_back(CardOfDeck(card));
  constexpr bool hasMission[] = {true, true, false, false};
  multi_ = hasMission[room_.type] ? 2 : 1;
  missionSeat_ = -1;
  returning_.clear();
  deeds_.clear();
  game_.isChainable = room_.type % 2 == 0;
  game_.Deal(seats, winner_ >= 0 && IsInHand(winner_) ? winner_ : seats[hall_.fate() % seats.size()], deck);
  // Clients take all who sit there for players of the hand, so whoever misses its start comes back to them after it.
  std::vector<int> others;
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (room_.seats[seat] && !IsInHand(seat)) others.push_back(seat);
  }
  for (int seat : others) {
    Kimbo::RummyPlayerLeaveNoti leave;
    leave.set_seatposition(seat);
    Tell(leave, seat);
  }
  for (int seat : seats) {
    Kimbo::RummyGameStartedNoti start;
    Fill(*start.mutable_mycards(), game_.hands[seat].cards);
    start.set_starterid(IdOf(game_.starter));
    start.set_missionmulti(multi_);
    Tell(seat, start);
  }
  for (int seat : others) {
    Introduce(seat);
    if (room_.seats[seat]->isHere) Welcome(seat);
  }
  Turn(dealTime);
}

Kimbo::RummyPlayerNextTurnNoti RummyTable::Notice() const {
  Kimbo::RummyPlayerNextTurnNoti notice;
  notice.set_playerid(IdOf(game_.turn));
  notice.set_starterid(IdOf(game_.starter));
  notice.set_playerstate(game_.step == RummyGame::Step::Draw ? Kimbo::DRAW_CARD : Kimbo::DISCARD);
  notice.set_remainturnduration(static_cast<int>(std::max(phaseBegan_ + TurnTime() - hall_.Now(), 0.001) * 1000));
  return notice;
}

void RummyTable::Turn(double delay) {
  BeginTurn(game_.turn, delay);
  if (room_.seats[game_.turn]->IsBot()) Next(delay + Think(1, 2), [this] { PlayFor(); });
}

void RummyTable::PlayFor() {
  const bool isBot = room_.seats[game_.turn]->IsBot();
  const RummyGame::Hand& hand = game_.hands[game_.turn];
  auto call = FindRummy(hand.cards, hand.stolenMelds, game_.isChainable);  // he has won, also when his time is up
  if (call && game_.Rummy(*call)) return EndByRummy(*call);
  if (game_.step == RummyGame::Step::Draw) {
    const int owner = game_.lastDiscarder;
    const auto taken = isBot ? game_.Steal(ChoosePartners(game_)) : std::nullopt;
    return taken ? HasTaken(*taken, owner) : TakeCard();
  }
  std::vector<RummyMeld> melds = ChooseMelds(game_);
  if (game_.LayDown(melds)) TellMelds(melds);
  RummyCards layoffs = ChooseLayoffs(game_);
  if (game_.LayOff(layoffs)) TellLayoffs(layoffs);
  if (hand.cards.empty()) {
    game_.EndTurn();
    return GoOn();
  }
  Throw(*ChooseDiscard(hand.cards, hand.stolenMelds));
}

template <class M> void RummyTable::Answer(int seat, bool isGranted) {
  M answer;
  answer.set_result(isGranted ? M::SUCCESS : M::ERROR);
  Reply(answer);
  if (!isGranted && IsPlaying() && game_.step != RummyGame::Step::Over) Tell(seat, Notice());
}

void RummyTable::TakeCard() {
  const int seat = game_.turn;
  const RummyCard card = *game_.Draw();
  for (int receiver = 0; receiver < SeatCount(); ++receiver) {
    Kimbo::RummyPlayerDrawCardNoti notice;
    notice.set_playerid(IdOf(seat));
    *notice.mutable_newcarddraw() = receiver == seat ? card : RummyCard::Hidden();
    Tell(receiver, notice);
  }
  Turn();
}

void RummyTable::Draw(int seat, const Kimbo::RummyUserDrawCardReq&) {
  const bool isGranted = IsOnTurn(seat) && game_.step == RummyGame::Step::Draw;
  Answer<Kimbo::RummyUserDrawCardRes>(seat, isGranted);
  if (isGranted) TakeCard();
}

void RummyTable::Steal(int seat, const Kimbo::RummyUserStealCardReq& wish) {
  const int owner = game_.lastDiscarder;
  const auto stolen = IsOnTurn(seat) ? game_.Steal(Read(wish.listcardtobemeld())) : std::nullopt;
  Answer<Kimbo::RummyUserStealCardRes>(seat, stolen.has_value());
  if (stolen) HasTaken(*stolen, owner);
}

void RummyTable::HasTaken(const RummyCard& card, int owner) {
  missionSeat_ = game_.turn;
  deeds_.push_back({game_.turn, Deed::RummyTake});
  Kimbo::RummyPlayerStealCardNoti notice;
  notice.set_stolencardownerid(IdOf(owner));
  *notice.mutable_stolencard() = RummyCard(card.card);
  notice.set_thiefid(IdOf(game_.turn));
  notice.set_starterid(IdOf(game_.starter));
  Tell(notice);
  Turn();
}

void RummyTable::Throw(const RummyCard& card) {
  const int seat = game_.turn;
  game_.Discard(card);
  Kimbo::RummyPlayerDiscardNoti notice;
  notice.set_playerdiscardid(IdOf(seat));
  *notice.mutable_discardedcard() = RummyCard(card.card);
  Tell(notice);
  GoOn();
}

void RummyTable::GoOn() {
  if (game_.step != RummyGame::Step::Over) return Turn();
  Next(0, [this] { End(); });  // a step of its own: it may have to be tried again
}

void RummyTable::Discard(int seat, const Kimbo::RummyUserDiscardReq& wish) {
  const bool isGranted = IsOnTurn(seat) && game_.MayDiscard(wish.card());
  Answer<Kimbo::RummyUserDiscardRes>(seat, isGranted);
  if (isGranted) Throw(RummyCard(wish.card()));
}

// ---- melds ----------------------------------------------------------------------------------------
void RummyTable::TellMelds(const std::vector<RummyMeld>& melds) {
  Kimbo::RummyPlayerLayDownNoti notice;
  notice.set_playerlaydownid(IdOf(game_.turn));
  Fill(*notice.mutable_rummymelds(), melds);
  Tell(notice);
}

void RummyTable::LayDown(int seat, const Kimbo::RummyUserLayDownReq& wish) {
  std::vector<RummyMeld> melds(wish.melds().begin(), wish.melds().end());
  const bool isGranted = IsOnTurn(seat) && game_.LayDown(melds);
  Answer<Kimbo::RummyUserLayDownRes>(seat, isGranted);
  if (!isGranted) return;
  TellMelds(melds);
  FinishEmptyHand(seat);
}

void RummyTable::LayOff(int seat, const Kimbo::RummyUserLayOffReq& wish) {
  RummyCards cards = Read(wish.cards());
  const bool isGranted = IsOnTurn(seat) && game_.LayOff(cards);
  Answer<Kimbo::RummyUserLayOffRes>(seat, isGranted);
  if (!isGranted) return;
  TellLayoffs(cards);
  FinishEmptyHand(seat);
}

void RummyTable::TellLayoffs(const RummyCards& cards) {
  Kimbo::RummyPlayerLayOffNoti notice;
  Fill(*notice.mutable_cards(), cards);
  Tell(notice);
}

void RummyTable::FinishEmptyHand(int seat) {  // he has nothing to discard
  if (!IsOnTurn(seat) || !game_.hands[seat].cards.empty()) return;
  game_.EndTurn();
  GoOn();
}

void RummyTable::CallRummy(int seat, const Kimbo::RummyUserRummyReq& wish) {
  RummyCall call{{wish.rummycheck().begin(), wish.rummycheck().end()}, Read(wish.cardslayoff())};
  const bool isGranted = IsOnTurn(seat) && game_.Rummy(call);
  Answer<Kimbo::RummyUserRummyRes>(seat, isGranted);
  if (isGranted) EndByRummy(call);
}

void RummyTable::EndByRummy(const RummyCall& call) {
  Kimbo::RummyPlayerRummyNoti notice;
  notice.set_playerid(IdOf(game_.turn));
  Fill(*notice.mutable_rummymelds(), call.melds);
  Fill(*notice.mutable_cardslayoff(), call.layoffs);
  Tell(notice);
  GoOn();
}

void RummyTable::EditMeld(int seat, const Kimbo::RummyEditMeldReq& wish) {
  const auto stolen = IsOnTurn(seat) ? game_.EditMeld(Read(wish.cards())) : std::nullopt;
  Kimbo::RummyEditMeldRes answer;
  answer.set_result(stolen ? Kimbo::RummyEditMeldRes::SUCCESS : Kimbo::RummyEditMeldRes::ERROR);
  if (stolen) *answer.mutable_cardchange() = *stolen;
  Reply(answer);
}

// ---- the end --------------------------------------------------------------------------------------
void RummyTable::End() {
  constexpr double shown = 5, shownAfterRummy = 7;  // seconds
  constexpr int fewPoints = 10;                     // that a mission speaks of: fewer than these
  const auto results = game_.Settle(missionSeat_, multi_);
  std::vector<Debt> debts;
  std::vector<Done> deeds = deeds_;
  for (const auto& result : results) {
    if (result.price) debts.push_back(Lost(result.seat, results[0].seat, result.price * room_.stake));
    const int points = RummyMeld(Kimbo::NONE, game_.hands[result.seat].cards).GetPoints();
    if (result.type != Kimbo::BURNED && points < fewPoints) deeds.push_back({result.seat, Deed::RummyFewPoints});
  }
  if (results[0].type != Kimbo::BURNED) deeds.push_back({results[0].seat, Deed::RummyFirst});
  const std::vector<int64_t> won = Pay(debts, deeds);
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
    Fill(*entry.mutable_remaincard(), game_.hands[result.seat].cards);
    Fill(*entry.mutable_melds(), game_.hands[result.seat].laidDown);
  }
  Tell(notice);
  winner_ = room_.boss = results[0].seat;
  EndHand(game_.rummy >= 0 ? shownAfterRummy : shown);
}

}  // namespace plazio
