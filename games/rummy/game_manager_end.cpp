// The end of a hand of rummy: gold, the result, and the preparation of the next hand.
#include "core/grades.h"
#include "core/my_info.h"
#include "core/sound_manager.h"
#include "games/rummy/constants.h"
#include "games/rummy/deck.h"
#include "games/rummy/game_manager.h"
#include "games/rummy/instances.h"
#include "games/rummy/network.h"
#include "games/rummy/results.h"
#include "games/rummy/table.h"
#include "protocol/numbers.h"
#include "session/tracking.h"

namespace plazio {

void RummyGameManager::ShowMoney(const std::string& playerId, int64_t changeAmount, int64_t remainMoney,
                                 bool isResult) {
  RummySeatController* seat = Table().GetSeatOnTable(playerId);
  if (!seat) return;  // the player left
  Table().GetPlayerInfo(playerId)->set_money(remainMoney);
  seat->GetPlayerUI().SetGameMoney(remainMoney);
  if (!changeAmount) return;
  RummyAnimationsManager::Instance()->ShowMoneyText(seat->GetMoneyPosition(), changeAmount,
                                                    /*isAutoDisappear=*/!isResult, /*isHaveWinMark=*/isResult);
}

Routine RummyGameManager::DoMoneyChanged(Kimbo::RummyMoneyChangeNoti data) {
  for (auto& change : data.moneychangeplayers()) {
    ShowMoney(change.playerid(), change.changeamount(), change.remainmoney(), /*isResult=*/false);
  }
  co_return;
}

// ---- the result ---------------------------------------------------------------------------------
static std::string FirstPlayerWith(const std::vector<Kimbo::RummyPlayerResult>& results,
                                   Kimbo::RummyPlayerResultType type) {
  const auto found = std::ranges::find(results, type, [](auto& result) { return result.resulttype(); });
  return found == results.end() ? "" : found->playerid();
}
std::string RummyGameManager::GetPlayerHaveRummy(const Results& results) {
  return FirstPlayerWith(results, Kimbo::RUMMY);
}
std::string RummyGameManager::GetPlayerHavePerfectRummy(const Results& results) {
  return FirstPlayerWith(results, Kimbo::PERFECT_RUMMY);
}

static void TrackOwnResult(const Kimbo::RummyPlayerResult& own) {
  FacebookTrackingManager::LogAchievedLevelEvent(own.playerid(), WholeLevel(own.level()));
  const int64_t change = own.changeamount();
  const char* outcome = "Draw";
  if (change > 0) outcome = "Win";
  if (change < 0) outcome = "Lose";
  FacebookTrackingManager::LogChangeMoney(own.playerid(), outcome, change);
}

void RummyGameManager::PlayOwnResultSounds(const Kimbo::RummyPlayerResult& own) {
  const bool isWin = own.changeamount() > 0;
  const std::string voice = RandomVoice(own.playerid(), isWin ? std::vector<std::string>{"052", "081", "082"}
                                                              : std::vector<std::string>{"091", "092", "111", "112"});
  SoundManager::QueueSimultaneousSounds({voice, isWin ? "1006" : "1007"});  // "I won" or "I lost", with music
}

Routine RummyGameManager::DoGameEnd(Kimbo::RummyGameEndNoti data) {
  Results results(data.playerresults().begin(), data.playerresults().end());
  std::ranges::stable_sort(results, {}, [](auto& result) { return result.rank(); });
  Seconds resultDelay = 0s;
  const std::string perfectDeclarer = GetPlayerHavePerfectRummy(results);
  const std::string declarer = perfectDeclarer.empty() ? GetPlayerHaveRummy(results) : perfectDeclarer;
  if (!declarer.empty()) {
    constexpr float untilNextHand = -1;
    RummyAnimationsManager& effects = *RummyAnimationsManager::Instance();
    if (declarer == perfectDeclarer) {
      effects.ShowPerfectRummyAnimate(untilNextHand);
    } else {
      effects.ShowRummyAnimate(untilNextHand);
    }
    SoundManager::QueueSimultaneousSounds(
        {"kimbo_u", "1024", RandomVoice(declarer, {"051"})});  // "these cards win at once"
    resultDelay = RummyConstant::TIME_DELAY_WHEN_RUMMY;
  }
  userState_ = Kimbo::PLAY_GAME;  // not the local player's turn, so Refresh disables the buttons
  ClearStealableDiscard();
  RummyDeckController::Share()->SetGlowEffect(false);  // the deck still glows if rummy was declared before drawing
  Refresh();
  Table().ShowAllCards(data);
  Table().ResetAllTimer();
  Table().UpdateSeatTurnMark(/*playerId=*/"");
  for (auto& result : results) {
    ShowMoney(result.playerid(), result.changeamount(), result.remainmoney(), /*isResult=*/true);
    if (result.resulttype() == Kimbo::BURNED) {
      Table().UpdateHandcardState(result.playerid(), RummyPlayerHandCardState::BURNED);
    }
    if (!IsUser(result.playerid())) continue;
    PlayOwnResultSounds(result);
    Table().GetUserSeat().GainExperience(result.level());
    TrackOwnResult(result);
  }
  moveChipsRoutine_ = Start(MoveChips(results));
  CancelCalls(&RummyGameManager::ClearTableAndReportReady);
  resultEndsAt_ = GameTime() + (resultDelay + RummyConstant::TIME_SHOW_GAME_RESULT_POPUP).count();
  CallLater(resultDelay, &RummyGameManager::ShowRankingAndSetStarter, results);
  CallLater(resultDelay + RummyConstant::TIME_SHOW_GAME_RESULT_POPUP, &RummyGameManager::ClearTableAndReportReady);
  co_return;
}

void RummyGameManager::ShowRankingAndSetStarter(Results results) {
  RummyGameResultController::Share()->InitGameResult(results);
  // The results are sorted by rank. The winner starts the next hand.
  if (!results.empty()) starterID_ = results[0].playerid();
}

Routine RummyGameManager::MoveChips(Results results) {
  constexpr Seconds moveTime = 1s;
  const auto winner = std::ranges::find_if(results, [](auto& result) { return result.changeamount() > 0; });
  std::map<int, int64_t> payments;
  for (auto& result : results) {
    const int seat = Table().GetServerSeatPos(result.playerid());
    // A minus sign could overflow, because the server may send any amount.
    if (seat >= 0 && result.changeamount() < 0) payments[seat] = SaturatingMultiply(result.changeamount(), -1);
  }
  const int winnerSeat = winner == results.end() ? -1 : Table().GetServerSeatPos(winner->playerid());
  RummyChipController& chips = *RummyChipController::Share();
  chips.MoveChipFromSeatsToPot(payments, moveTime);
  co_await (moveTime + 0.1s);  // the chips arrive after half of `moveTime` and stay in the pot for a moment
  if (winnerSeat >= 0) chips.MoveChipFromPotToSeat(winnerSeat, moveTime);
}

// ---- the next hand ------------------------------------------------------------------------------
void RummyGameManager::CancelEndOfHandSteps() {
  CancelCalls(&RummyGameManager::ShowRankingAndSetStarter);
  CancelCalls(&RummyGameManager::ClearTableAndReportReady);
  CancelCalls(&RummyGameManager::SendGameReady);
  moveChipsRoutine_.Stop();
  resultEndsAt_ = 0;
}

void RummyGameManager::HideResult() {
  RummyGameResultController::Share()->Dismiss();
  RummyChipController::Share()->Dismis();
  RummyAnimationsManager::Instance()->ResetAllAnimations();
}

void RummyGameManager::ResetGame() {
  CancelEndOfHandSteps();
  isAbleToStart_ = true;
  numberOfPlayingUser_ = 0;
  userState_ = Kimbo::WAIT;
  currentTurnPlayerID_.clear();
  currentDiscardCard_ = nullptr;
  laydownedMelds_.clear();
  stolenCards_.clear();
  HideResult();
  Table().ClearTable();
  remainDeckCards_ = 52;
  RummyDeckController::Share()->UpdateRemainCards(remainDeckCards_);
  CallLater(1s, &RummyGameManager::SendGameReady);
}

void RummyGameManager::ClearTableAndReportReady() {
  ResetGame();
  Refresh();
}

void RummyGameManager::SendGameReady() { RummyNetwork::SendReadyToPlay(); }

}  // namespace plazio
