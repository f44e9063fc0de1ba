#include "games/tienlen/vs/procedures.h"

#include "core/sound_manager.h"
#include "protocol/numbers.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TienlenVSProcedureManager)

// ---- the room -----------------------------------------------------------------------------------
Routine TienlenVSProcedureManager::Proc_SetRoomInfo(Tienlen::RoomInfoReply info) {
  PenaltyManager->SetSeedMoney(info.room_info().seed_money());
  PenaltyManager->Hide();
  MascotManager::AllHide();
  co_await TienlenProcedureManager::Proc_SetRoomInfo(info);
  if (info.room_info().room_state() != Tienlen::ROOM_STATE_THROW_CARD) co_return;
  auto& cardEffects = VSEffects().VSTableCards();
  cardEffects.ShowCardCover();
  for (const auto& player : info.room_player_infos()) {  // my_bomb_cards are the player's cards that a bomb has beaten
    cardEffects.ShowCatchedCard(CardData::ConvertCardList(player.my_bomb_cards()),
                                Players().GetClientIndex(player.seat_index()));
  }
}

bool TienlenVSProcedureManager::Join(const PlayerCanvasUI::Data& player) {
  if (!TienlenProcedureManager::Join(player)) return false;
  if (player.seatIndex != Players().User().serverIndex) {
    RandomPlaySound(player.sex, {"10001", "10003", "10008", "10009", "10006-2"});  // "hello, I am joining"
  }
  return true;
}

Routine TienlenVSProcedureManager::Proc_RemovePlayer(int seat, int bossIndex, int hostIndex) {
  co_await TienlenProcedureManager::Proc_RemovePlayer(seat, bossIndex, hostIndex);
  SoundManager::PlaySound("NS_OUT");
}

// ---- a hand -------------------------------------------------------------------------------------
Routine TienlenVSProcedureManager::Proc_ResultSelectTurnCard(Tienlen::SelectTurnCardResultToC result) {
  MascotManager::Hide(MascotType::ChooseCard);
  co_await TienlenProcedureManager::Proc_ResultSelectTurnCard(result);
}

Routine TienlenVSProcedureManager::Proc_SetGameStart(Tienlen::StartGameToC start) {
  PenaltyManager->SetSeedMoney(start.seed_money());
  co_await TienlenProcedureManager::Proc_SetGameStart(start);
  VSEffects().VSTableCards().ShowCardCover();
  co_await MascotManager::WaitPlaying();
}

Routine TienlenVSProcedureManager::Proc_ResultTurn(Tienlen::TurnResultToC result) {
  const TienlenPlayerUI* other = VSPlayers().GetOtherPlayerUI(result.turn_seat_index());
  // After a reconnect, lastPlayerClientIndex can be outdated, but a bomb always beats the opponent's cards.
  if (other) VSEffects().VSTableCards().lastPlayerClientIndex = other->clientIndex;
  co_await TienlenProcedureManager::Proc_ResultTurn(result);
  co_await MascotManager::WaitPlaying();
}

Routine TienlenVSProcedureManager::Proc_TurnResume(Tienlen::ResumedGameToC) {
  Logger::Exception("Proc_TurnResume 1:1 not use");
  co_return;
}

// ---- the result ---------------------------------------------------------------------------------
Routine TienlenVSProcedureManager::Proc_ShowGameResult(Tienlen::GameResultToC message) {
  const TienlenResult result = SplitWinnersAndNonWinners(message);
  const bool isDraw = result.nonWinners.empty() || result.winners.empty();
  co_await 1s;
  SetGameResult(result.bossIndex);
  co_await ShowMissions(result);
  if (!isDraw) {
    const bool hasWon = result.winners[0].seat_index() == Players().User().serverIndex;
    Effects().ShowRankEffect(Players().GetClientIndex(result.winners[0].seat_index()), TienlenRank::Win);
    Effects().ShowRankEffect(Players().GetClientIndex(result.nonWinners[0].seat_index()), TienlenRank::Lose);
    UserAddUI::PlayResultSound(hasWon, /*isAllin=*/false);
    co_await 1s;
  }
  co_await RevealHands(result, isDraw);
  if (isDraw) {
    co_await 1s;
  } else {
    co_await ShowLoserPayment(result.winners[0], result.nonWinners[0]);
  }
  Effects().HideRankEffect();
  for (const auto& info : result.allByPlace) {
    if (TienlenPlayerUI* seat = Seat(info.seat_index())) seat->SetGameMoney(info.result_money());
  }
  co_await RefreshLevels(result.allByPlace, /*tracksMoneyChange=*/false);
  co_await EndGame();
  UpdateStartButtonInSingleGameApp();
  const TienlenPlayerUI* other = VSPlayers().GetOtherPlayerUI(Players().User().serverIndex);
  if (other && !other->player.isExitReserve) {
    RandomPlaySound(Players().User().player.sex, {"10005"});  // "shall we play again?"
  }
}

Routine TienlenVSProcedureManager::RevealHands(TienlenResult result, bool isDraw) {
  if (isDraw) {
    co_await Players().ResultCardOpen(result.allByPlace);
    Effects().ShowDrawGameEffect();
  } else {
    co_await Players().ResultCardOpen(result.winners);
    co_await Players().ResultCardOpen(result.nonWinners);
    const TienlenJocbo hand = OutrightHandOf(result.winners[0]);
    TienlenPlayerUI* winner = Seat(result.winners[0].seat_index());
    if (winner && hand != TienlenJocbo::None) {
      co_await Effects().Start(Effects().ShowSpecialEffect(winner, result.winners[0], hand));
      if (hand == TienlenJocbo::DragonStraight) co_await MascotManager::Play(MascotType::DragonStraight);
    }
  }
  for (const auto& info : result.allByPlace) {
    const TienlenPlayerUI* seat = Seat(info.seat_index());
    if (seat && OutrightHandOf(info) != TienlenJocbo::None)
      RandomPlaySound(seat->player.sex, {"10213", "10214", "10067"});  // "see what I hold"
  }
  co_await ShowOutrightHandNames(result);
}

// Returns the penalties in the order in which they are counted.
std::vector<PenaltyData> TienlenVSProcedureManager::PenaltiesOf(const Tienlen::GameResultInfo& winner,
                                                                const Tienlen::GameResultInfo& loser) const {
  using Type = PenaltyData::Type;
  std::vector<PenaltyData> penalties;
  for (const auto& info : loser.penalty_list()) penalties.push_back(PenaltyData::FromMessage(info));
  std::ranges::stable_sort(penalties, {}, &PenaltyData::type);
  const bool paysForEachCard = std::ranges::none_of(
      penalties, [](auto& penalty) { return penalty.type == Type::NoCardPlayed || penalty.type == Type::Jocbo; });
  if (paysForEachCard) {
    const std::vector<CardData> cards = Seat(loser.seat_index())->Cards();
    // ShowPenalty multiplies `multiple` by the number of cards, and sets the position.
    penalties.push_back({.type = Type::EachUnplayedCard, .cards = cards, .multiple = 1, .position = {}});
  }
  if (winner.is_mission_success()) {
    const Vec2 position = VSMissions().MissionMultiplierPosition(*Seat(winner.seat_index()));
    penalties.push_back(
        {.type = Type::Mission, .cards = {}, .multiple = VSMissions().Multiple(), .position = position});
  }
  return penalties;
}

Routine TienlenVSProcedureManager::ShowLoserPayment(Tienlen::GameResultInfo winner, Tienlen::GameResultInfo loser) {
  using Type = PenaltyData::Type;
  const Ref<TienlenPlayerUI> winnerSeat = Seat(winner.seat_index()), loserSeat = Seat(loser.seat_index());
  if (!winnerSeat || !loserSeat) co_return;  // one of the players left
  MascotManager::PlayBesideSeat(MascotType::ResultStartWin, winnerSeat->clientIndex);
  MascotManager::PlayBesideSeat(MascotType::ResultStartLose, loserSeat->clientIndex);
  PenaltyManager->ShowInit(*loserSeat);

  int paymentMultiple = 1;
  for (PenaltyData& penalty : PenaltiesOf(winner, loser)) {
    if (penalty.IsForUnplayedCards()) co_await VSPlayers().ShowPenalty(loser.seat_index(), penalty);
    if (penalty.type == Type::NoCardPlayed) {
      co_await PenaltyManager->Start(PenaltyManager->Show13PenaltyEffect(loserSeat));
    }
    if (penalty.type == Type::Spade3) co_await PenaltyManager->Start(PenaltyManager->Show3SpadeEffect(loserSeat));
    if (penalty.type == Type::Jocbo) penalty.position = VSEffects().VSTableCards().GetFirstCardWorlPosition();
    co_await PenaltyManager->Start(PenaltyManager->ShowAddMultipleEffect(penalty));
    paymentMultiple = SaturatingMultiply(paymentMultiple, penalty.multiple);
  }
  PenaltyManager->ShowWhyPaidLess(loser.change_money(), loser.result_money());

  const bool hasWon = winnerSeat->IsUser();
  if (hasWon) {  // "I won, of course"
    RandomPlaySound(winnerSeat->player.sex, {"10020-01", "10021", "10023", "10024", "10025", "10027", "10029", "10030",
                                             "10031", "10032-01", "10033", "10034"});
  } else {  // "alas, I lost"
    RandomPlaySound(loserSeat->player.sex,
                    {"10010", "10011-12", "10012", "10013", "10014", "10015", "10016", "10017", "10040"});
  }
  co_await PenaltyManager->Start(PenaltyManager->ShowWinnerMoney(winnerSeat, winner.change_money()));
  MascotManager::Hide(MascotType::ResultStartWin);
  MascotManager::Hide(MascotType::ResultStartLose);
  const int strength = TienlenVSPenaltyManager::MascotReactionStrength(paymentMultiple);
  // In MascotType, the reactions of winner and loser alternate, from the weakest to the strongest.
  const auto reaction = [strength](MascotType first) { return MascotType(int(first) + 2 * (strength - 1)); };
  MascotManager::PlayBesideSeat(reaction(MascotType::PenaltyWin_1), winnerSeat->clientIndex);
  MascotManager::PlayBesideSeat(reaction(MascotType::PenaltyLose_1), loserSeat->clientIndex);
  SoundManager::PlaySound(std::to_string(strength) + (hasWon ? "win" : "Lose"));
  co_await 1s;
}

void TienlenVSProcedureManager::SetGameResultEnd() {
  TienlenProcedureManager::SetGameResultEnd();
  PenaltyManager->Hide();
  MascotManager::AllHide();
}

}  // namespace plazio
