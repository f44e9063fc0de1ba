#include "portal/maubinh_table.h"

namespace plazio {

const TableRegistration<MauBinhTable> mauBinhRegistration({.game = Common::TUVO, .hasReadyMessage = false},
                                                          &MauBinhTable::UpdateArrangement, &MauBinhTable::SubmitCards);

static bool IsRearrangementOf(const MBCardArrangement& a, const MBCardArrangement& b) {
  return std::ranges::is_permutation(a.GetListCard(), b.GetListCard()) && a.bottomHand.size() == 5 &&
         a.middleHand.size() == 5;
}

// ---- the room -------------------------------------------------------------------------------------
MauBinhTable::State MauBinhTable::StateForClients() const {
  return state_ == Showing && !IsResultShown() ? Waiting : state_;
}

Common::MBRoomPlayerInfo MauBinhTable::ToPlayerInfo(int seat) const {
  constexpr int plays = 1, watches = 2;
  Common::MBRoomPlayerInfo info;
  FillPlayerInfo(info, seat);
  info.set_player_type(IsInHand(seat) ? plays : watches);
  info.set_is_submit(IsInHand(seat) && hands_[seat].isSubmitted);
  return info;
}

void MauBinhTable::AnnouncePlayer(int seat) {
  hands_[seat] = {};
  Common::AddRoomPlayerInfoToC notice;
  *notice.mutable_room_player_info() = ToPlayerInfo(seat);
  TellAll(notice, seat);
}

Common::RoomInfoReply MauBinhTable::ToRoomInfo(int own) const {
  Common::RoomInfoReply reply;
  Common::MBRoomInfo& info = *reply.mutable_room_info();
  FillRoomInfo(info);
  info.set_room_state(StateForClients());
  info.set_totaltime(int(arrangeSeconds * 1000));
  info.set_maxplayer(SeatCount());
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    Common::MBRoomPlayerInfo& player = *reply.add_room_player_infos() = ToPlayerInfo(seat);
    if (seat == own && IsInHand(seat)) *player.mutable_hand_cards() = hands_[seat].cards;
  }
  return reply;
}

void MauBinhTable::SendCurrentStep(int seat) {
  if (state_ != Arranging) return;
  Common::MBRemainTimeNoti notice;
  notice.set_remaintime(int(std::max(0., arrangingStartedAt_ + arrangeSeconds - server_.Now()) * 1000));
  TellOne(seat, notice);
}

// ---- a hand ---------------------------------------------------------------------------------------
void MauBinhTable::StartHand() {
  constexpr double cardTime = 0.025, flight = 0.3;
  constexpr size_t cardsInHand = 13;
  state_ = Dealing;
  ++handNumber_;
  const auto written = TakePresetDeal();
  const std::vector<int> deck = ShuffledDeck();
  Common::StartGameToC start;
  int players = 0;
  hands_.assign(SeatCount(), {});
  for (int seat : SeatsInHand()) {
    CardList cards;
    for (size_t i = 0; i < cardsInHand; ++i) {
      cards.push_back(CardOfDeck(written ? written->hands.at(players).at(i) : deck[players * cardsInHand + i]));
    }
    hands_[seat].cards = MBCardArrangement(cards);
    start.add_playingplayers(room_.seats[seat]->player.plazioId);
    ++players;
  }
  const CardList closed(cardsInHand, Card(Common::NONE_CARDRANK, Common::NONE_CARDSUIT, true));  // for spectators
  for (int seat = 0; seat < SeatCount(); ++seat) {
    *start.mutable_playercards() = IsInHand(seat) ? hands_[seat].cards : MBCardArrangement(closed);
    TellOne(seat, start);
  }
  ScheduleStep(players * cardsInHand * cardTime + flight, [this] { StartArranging(); });
}

void MauBinhTable::StartArranging() {
  state_ = Arranging;
  arrangingStartedAt_ = server_.Now();
  for (int seat = 0; seat < SeatCount(); ++seat) {
    SendCurrentStep(seat);
    if (!IsInHand(seat) || !room_.seats[seat]->IsBot()) continue;
    RunAfter(BotThinkingSeconds(3, 20), [this, seat, number = handNumber_] {
      if (number != handNumber_ || !IsArranging(seat)) return;
      hands_[seat].cards = ArrangeAsBot(hands_[seat].cards.GetListCard());
      FinishArranging(seat);
    });
  }
  RunAfter(arrangeSeconds - correctionSecondsBeforeEnd, [this, number = handNumber_] {
    if (number == handNumber_) CorrectFoulsOfDisconnected();
  });
  ScheduleStep(arrangeSeconds + graceSeconds, [this] { SettleHand(); });
}

// Corrects illegal arrangements of disconnected players, who could not do it themselves. Later disconnections don't
// count: otherwise it would pay to disconnect in the last seconds.
void MauBinhTable::CorrectFoulsOfDisconnected() {
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!IsArranging(seat)) continue;
    const Seat& player = *room_.seats[seat];
    const Session* session = server_.SessionOf(player.player.id);
    // A phone that has lost its network does not close the connection.
    const bool isSilent = !session || server_.HasMissedPing(session->connectionId);
    if (!player.isDisconnected && !isSilent) continue;
    MBCardArrangement& cards = hands_[seat].cards;
    if (!IsLegal(cards)) cards = MakeLegal(cards);
  }
}

void MauBinhTable::UpdateArrangement(int seat, const Common::MBCardArangementUpdateReq& wish) {
  Common::MBCardArangementUpdateRes answer;
  const MBCardArrangement cards = wish.cardarrangement();
  if (IsArranging(seat) && IsRearrangementOf(cards, hands_[seat].cards)) {
    hands_[seat].cards = cards;
  } else {
    answer.set_result(Common::MBCardArangementUpdateRes::FAIL);
  }
  Reply(answer);
}

void MauBinhTable::SubmitCards(int seat, const Common::MBSubmitCardReq& wish) {
  Common::MBSubmitCardRes answer;
  const MBCardArrangement cards = wish.cardarrangement();
  const bool isAccepted = IsArranging(seat) && IsRearrangementOf(cards, hands_[seat].cards) && IsLegal(cards);
  if (!isAccepted) answer.set_result(Common::MBSubmitCardRes::FAIL);
  Reply(answer);
  if (!isAccepted) return;
  hands_[seat].cards = SortHands(cards);  // as the client does now
  FinishArranging(seat);
}

void MauBinhTable::FinishArranging(int seat) {
  hands_[seat].isSubmitted = true;
  Common::MBSubmitCardUpdateNoti notice;
  notice.set_plazioid(room_.seats[seat]->player.plazioId);
  TellAll(notice);
  for (int other = 0; other < SeatCount(); ++other) {
    if (IsArranging(other)) return;
  }
  ScheduleStep(0, [this] { SettleHand(); });
}

// ---- the result -----------------------------------------------------------------------------------
void MauBinhTable::SettleHand() {
  const std::vector<int> seats = SeatsInHand();
  std::vector<MBCardArrangement> players;
  for (int seat : seats) players.push_back(hands_[seat].cards);  // cards that were not submitted count as they lie
  const MBRoomRules rules = RulesOf(room_.type, room_.stake);
  const auto results = Settle(players, rules);
  std::vector<Debt> debts;  // each pair of players settles separately
  for (size_t i = 0; i < seats.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      const int64_t won = Settle({players[i], players[j]}, rules)[0].changeamount();
      debts.push_back(won > 0 ? LimitedDebt(seats[j], seats[i], won) : LimitedDebt(seats[i], seats[j], -won));
    }
  }
  std::vector<ReachedGoal> deeds;
  for (size_t i = 0; i < seats.size(); ++i) {
    const bool isOutright = results[i].naturalranking() != Common::MB_NONE_RANKING && results[i].changeamount() > 0;
    if (isOutright) deeds.push_back({seats[i], MissionGoal::MaubinhOutrightWin});
  }
  const std::vector<int64_t> won = PayAndRecordHand(debts, deeds);

  Common::MBEndGameNoti notice;
  for (size_t i = 0; i < seats.size(); ++i) {
    const Account& player = room_.seats[seats[i]]->player;
    Common::MBPlayerResult& result = *notice.add_playerresult() = results[i];
    result.set_plazioid(player.plazioId);
    result.set_changeamount(won[seats[i]]);
    result.set_remainstack(player.gold);
    result.set_level(static_cast<float>(player.level));
  }
  TellAll(notice);
  state_ = Showing;
  const auto compared = std::ranges::count(results, Common::MB_NONE_RANKING, &Common::MBPlayerResult::naturalranking);
  EndHand(compared >= 2 ? revealSeconds : outrightWinSeconds);
}

}  // namespace plazio
