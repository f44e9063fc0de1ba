#include "portal/maubinh_table.h"

namespace plazio {

const TableRegistration<MauBinhTable> mauBinhRegistration({.game = Common::TUVO, .needsReadyMessage = false},
                                                          &MauBinhTable::UpdateArrangement, &MauBinhTable::SubmitCards);

// Returns whether the new arrangement has the same cards as the old one, and five cards in each of the larger rows.
static bool IsValidRearrangement(const MBCardArrangement& newCards, const MBCardArrangement& oldCards) {
  return std::ranges::is_permutation(newCards.GetListCard(), oldCards.GetListCard()) &&
         newCards.bottomHand.size() == 5 && newCards.middleHand.size() == 5;
}

// ---- the room -------------------------------------------------------------------------------------
MauBinhTable::State MauBinhTable::StateForClients() const {
  // state_ stays ShowingResult until the next hand starts.
  return state_ == ShowingResult && !IsResultVisible() ? Waiting : state_;
}

Common::MBRoomPlayerInfo MauBinhTable::ToPlayerInfo(int seat) const {
  constexpr int plays = 1, watches = 2;  // the values of the protocol
  Common::MBRoomPlayerInfo info;
  FillPlayerInfo(info, seat);
  // Between hands, FillPlayerInfo marks all players as playing. Mau binh's client expects this only during a hand.
  info.set_player_type(IsInHand(seat) ? plays : watches);
  info.set_is_submit(IsInHand(seat) && arrangements_[seat].isSubmitted);
  return info;
}

void MauBinhTable::ResetSeatAndAnnouncePlayer(int seat) {
  arrangements_[seat] = {};
  Common::AddRoomPlayerInfoToC notice;
  *notice.mutable_room_player_info() = ToPlayerInfo(seat);
  TellAll(notice, /*exceptSeat=*/seat);
}

Common::RoomInfoReply MauBinhTable::ToRoomInfo(int viewerSeat) const {
  Common::RoomInfoReply reply;
  Common::MBRoomInfo& info = *reply.mutable_room_info();
  FillRoomInfo(info);
  info.set_room_state(StateForClients());
  info.set_totaltime(int(shownArrangeSeconds * 1000));
  info.set_maxplayer(SeatCount());
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!room_.seats[seat]) continue;
    Common::MBRoomPlayerInfo& player = *reply.add_room_player_infos();
    player = ToPlayerInfo(seat);
    if (seat == viewerSeat && IsInHand(seat)) *player.mutable_hand_cards() = arrangements_[seat].cards;
  }
  return reply;
}

void MauBinhTable::SendCurrentStep(int seat) {
  if (state_ != Arranging) return;
  const double secondsLeft = arrangingStartedAt_ + shownArrangeSeconds - server_.Now();
  Common::MBRemainTimeNoti notice;
  notice.set_remaintime(int(std::max(0., secondsLeft) * 1000));
  TellOne(seat, notice);
}

// ---- a hand ---------------------------------------------------------------------------------------
void MauBinhTable::StartHand() {
  constexpr double secondsBetweenCards = 0.025, lastCardSeconds = 0.3;  // durations of the clients' animation
  constexpr size_t cardsInHand = 13;
  state_ = Dealing;
  ++handNumberForTimers_;
  const auto preset = TakePresetDeal();
  const std::vector<int> deck = ShuffledDeck();
  Common::StartGameToC start;
  size_t dealtPlayers = 0;
  arrangements_.assign(SeatCount(), {});
  for (int seat : SeatsInHand()) {
    CardList cards;
    for (size_t i = 0; i < cardsInHand; ++i) {
      const int cardNumber = preset ? preset->hands.at(dealtPlayers).at(i) : deck[dealtPlayers * cardsInHand + i];
      cards.push_back(CardFromSuitEnumOrder(cardNumber));
    }
    arrangements_[seat].cards = MBCardArrangement(cards);
    start.add_playingplayers(room_.seats[seat]->player.plazioId);
    ++dealtPlayers;
  }
  // Spectators get face-down cards.
  const CardList hiddenCards(cardsInHand, Card(Common::NONE_CARDRANK, Common::NONE_CARDSUIT, /*faceDown=*/true));
  for (int seat = 0; seat < SeatCount(); ++seat) {
    *start.mutable_playercards() = IsInHand(seat) ? arrangements_[seat].cards : MBCardArrangement(hiddenCards);
    TellOne(seat, start);
  }
  SetNextStep(dealtPlayers * cardsInHand * secondsBetweenCards + lastCardSeconds, [this] { StartArranging(); });
}

void MauBinhTable::StartArranging() {
  state_ = Arranging;
  arrangingStartedAt_ = server_.Now();
  for (int seat = 0; seat < SeatCount(); ++seat) {
    SendCurrentStep(seat);
    if (!IsInHand(seat) || !room_.seats[seat]->IsBot()) continue;
    RunAfter(RandomBotThinkingSeconds(3, 20), [this, seat, handNumber = handNumberForTimers_] {
      if (handNumber != handNumberForTimers_ || !IsArranging(seat)) return;
      arrangements_[seat].cards = ArrangeAsBot(arrangements_[seat].cards.GetListCard());
      FinishArranging(seat);
    });
  }
  RunAfter(foulCorrectionAfterSeconds, [this, handNumber = handNumberForTimers_] {
    if (handNumber == handNumberForTimers_) CorrectFoulsOfDisconnected();
  });
  SetNextStep(shownArrangeSeconds + clientTimerDelaySeconds, [this] { SettleHand(); });
}

// Disconnected players can't correct an illegal arrangement themselves. Players who disconnect later get no
// correction, because otherwise disconnecting in the last seconds would be an advantage.
void MauBinhTable::CorrectFoulsOfDisconnected() {
  for (int seat = 0; seat < SeatCount(); ++seat) {
    if (!IsArranging(seat)) continue;
    const Seat& player = *room_.seats[seat];
    const Session* session = server_.FindSession(player.player.id);
    // A phone that lost its network does not close the connection. It only stops sending pings.
    const bool isSilent = !session || server_.HasMissedPing(session->connectionId);
    if (!player.mustReopenTable && !isSilent) continue;
    MBCardArrangement& cards = arrangements_[seat].cards;
    if (!IsLegal(cards)) cards = CorrectFoul(cards);
  }
}

void MauBinhTable::UpdateArrangement(int seat, const Common::MBCardArangementUpdateReq& request) {
  Common::MBCardArangementUpdateRes reply;
  const MBCardArrangement cards = request.cardarrangement();
  if (IsArranging(seat) && IsValidRearrangement(cards, arrangements_[seat].cards)) {
    arrangements_[seat].cards = cards;
  } else {
    reply.set_result(Common::MBCardArangementUpdateRes::FAIL);
  }
  Reply(reply);
}

void MauBinhTable::SubmitCards(int seat, const Common::MBSubmitCardReq& request) {
  Common::MBSubmitCardRes reply;
  const MBCardArrangement cards = request.cardarrangement();
  const bool isAccepted = IsArranging(seat) && IsValidRearrangement(cards, arrangements_[seat].cards) && IsLegal(cards);
  if (!isAccepted) reply.set_result(Common::MBSubmitCardRes::FAIL);
  Reply(reply);
  if (!isAccepted) return;
  arrangements_[seat].cards = SortEachRow(cards);  // the client does the same
  FinishArranging(seat);
}

void MauBinhTable::FinishArranging(int seat) {
  arrangements_[seat].isSubmitted = true;
  Common::MBSubmitCardUpdateNoti notice;
  notice.set_plazioid(room_.seats[seat]->player.plazioId);
  TellAll(notice);
  for (int other = 0; other < SeatCount(); ++other) {
    if (IsArranging(other)) return;
  }
  SetNextStep(/*seconds=*/0, [this] { SettleHand(); });
}

// ---- the result -----------------------------------------------------------------------------------
void MauBinhTable::SettleHand() {
  const std::vector<int> seats = SeatsInHand();
  std::vector<MBCardArrangement> cards;
  for (int seat : seats) cards.push_back(arrangements_[seat].cards);  // even if the player did not submit them
  const MBRoomRules rules = RulesOf(TuvoRoomType(room_.type), room_.stake);
  const auto results = Settle(cards, rules);
  std::vector<Debt> debts;  // each pair of players settles separately
  for (size_t i = 0; i < seats.size(); ++i) {
    for (size_t j = 0; j < i; ++j) {
      const int64_t wonByI = Settle({cards[i], cards[j]}, rules)[0].changeamount();
      const int winner = wonByI > 0 ? seats[i] : seats[j];
      const int loser = wonByI > 0 ? seats[j] : seats[i];
      debts.push_back(DebtUpToWinnersGold(loser, winner, std::abs(wonByI)));
    }
  }
  std::vector<MissionIncrement> missionProgress;
  for (size_t i = 0; i < seats.size(); ++i) {
    // A player with an outright win still loses to a better outright win.
    const bool winsOutright = results[i].naturalranking() != Common::MB_NONE_RANKING && results[i].changeamount() > 0;
    if (winsOutright) missionProgress.push_back({seats[i], MissionGoal::MaubinhOutrightWin});
  }
  const GoldChanges won = SettleDebts(debts, missionProgress);

  Common::MBEndGameNoti notice;
  for (size_t i = 0; i < seats.size(); ++i) {
    const Account& player = room_.seats[seats[i]]->player;
    Common::MBPlayerResult& result = *notice.add_playerresult();
    result = results[i];
    result.set_plazioid(player.plazioId);
    result.set_changeamount(won[seats[i]]);
    result.set_remainstack(player.gold);
    result.set_level(static_cast<float>(player.level));
  }
  TellAll(notice);
  state_ = ShowingResult;
  const auto playersToCompare =
      std::ranges::count(results, Common::MB_NONE_RANKING, &Common::MBPlayerResult::naturalranking);
  EndHand(playersToCompare >= 2 ? resultSeconds : resultSecondsWithoutComparison);
}

}  // namespace plazio
