// The end of a hand of Tien len: shows the cards, places and gold, then waits for the next hand.
#include "core/app_build.h"
#include "games/tienlen/procedures.h"
#include "games/tienlen/rules_payment.h"
#include "protocol/numbers.h"

namespace plazio {

void TienlenProcedureManager::SetGameResult(int bossIndex) {
  isFinishedRoundOnTable_ = false;
  GameProcedureManager::SetGameResult(bossIndex);
  MissionManager->SetGameResult();
}

void TienlenProcedureManager::SetGameResultEnd() {
  GameProcedureManager::SetGameResultEnd();
  MissionManager->SetGameResultEnd();
}

void TienlenProcedureManager::SendGameReady() {  // unused
  SendReadyForNextHand();
  roomState_ = Tienlen::ROOM_STATE_WAITING;
  UpdateStartButtonInSingleGameApp();
}

void TienlenProcedureManager::UpdateStartButtonInSingleGameApp() {
  if (!AppBuild::IsAllInOne()) UpdateStartButtonAndStatus();
}

Routine TienlenProcedureManager::Proc_ShowGameResult(Tienlen::GameResultToC message) {
  const TienlenResult result = SplitWinnersAndNonWinners(message);
  const bool isDraw = result.allByPlace.size() > 1 && result.nonWinners.empty();
  co_await 1s;
  SetGameResult(result.bossIndex);
  co_await RevealAllHands(result, isDraw);
  co_await ShowOutrightHandNames(result);
  co_await ShowMissions(result);
  co_await ShowBadgesUnlessDraw(result, isDraw);
  co_await ShowPaymentsAndBalances(result);
  Effects().HideRankEffect();
  co_await RefreshLevels(result.allByPlace);
  co_await EndGame();
}

Routine TienlenProcedureManager::RevealAllHands(TienlenResult result, bool isDraw) {
  const bool hasOneOutrightWinner =
      result.winners.size() == 1 && OutrightHandOf(result.winners[0]) != TienlenJocbo::None;
  TienlenPlayerUI* outrightWinner = hasOneOutrightWinner ? Seat(result.winners[0].seat_index()) : nullptr;
  if (outrightWinner) {
    const Tienlen::GameResultInfo& info = result.winners[0];
    co_await Players().ResultCardOpen(result.winners);
    co_await Effects().Start(Effects().ShowSpecialEffect(outrightWinner, info, OutrightHandOf(info)));
  }
  std::vector<Tienlen::GameResultInfo> handsToReveal;  // in this order, one after the other
  if (isDraw) {
    handsToReveal = HandsFromBossOn(result);
  } else {
    if (!outrightWinner) handsToReveal = result.winners;
    handsToReveal.insert(handsToReveal.end(), result.nonWinners.begin(), result.nonWinners.end());
  }
  for (const auto& info : handsToReveal) {
    const std::vector oneHand(1, info);
    co_await Players().ResultCardOpen(oneHand);
  }
  if (isDraw) Effects().ShowDrawGameEffect();
}

std::vector<Tienlen::GameResultInfo> TienlenProcedureManager::HandsFromBossOn(const TienlenResult& result) const {
  std::vector<Tienlen::GameResultInfo> hands;
  for (int seat : Players().GetOrderedServerListByBoss()) {
    const auto info = std::ranges::find(result.allByPlace, seat, &Tienlen::GameResultInfo::seat_index);
    if (info != result.allByPlace.end()) hands.push_back(*info);
  }
  return hands;
}

Routine TienlenProcedureManager::ShowOutrightHandNames(TienlenResult result) {
  Seconds longest = 0s;
  for (const auto& info : result.allByPlace) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat || OutrightHandOf(info) == TienlenJocbo::None) continue;
    longest = std::max(longest, Effects().ShowPlayerJocboEffect(*seat, OutrightHandOf(info)));
  }
  if (longest > 0s) co_await (longest / 2);  // the names stay visible during the next step
}

Routine TienlenProcedureManager::ShowMissions(TienlenResult result) {
  std::vector<TienlenPlayerUI*> successful;
  for (const auto& info : result.allByPlace) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (seat && info.is_mission_success()) successful.push_back(seat);
  }
  if (!successful.empty()) co_await MissionManager->ShowMissions(successful, /*isAnimation=*/true);
}

Routine TienlenProcedureManager::ShowBadgesUnlessDraw(TienlenResult result, bool isDraw) {
  const bool hasOnlyWinnersAndLosers = result.allByPlace.size() == 2 || roomType_ == RoomType::Winner;
  auto show = [this](const Tienlen::GameResultInfo& info, TienlenRank rank) {
    Effects().ShowRankEffect(Players().GetClientIndex(info.seat_index()), rank);
  };
  Effects().HideRankEffect();  // badges of players who finished before the others
  if (!isDraw && hasOnlyWinnersAndLosers) {
    for (const auto& info : result.winners) show(info, TienlenRank::Win);
    for (const auto& info : result.nonWinners) show(info, TienlenRank::Lose);
    const int own = Players().User().serverIndex;
    const auto includesPlayer = [own](const std::vector<Tienlen::GameResultInfo>& infos) {
      return std::ranges::count(infos, own, &Tienlen::GameResultInfo::seat_index) > 0;
    };
    if (includesPlayer(result.allByPlace)) {
      UserAddUI::PlayResultSound(includesPlayer(result.winners), /*isAllin=*/false);
    }
  } else if (!isDraw) {  // each player has a place
    for (const auto& info : result.allByPlace) show(info, ParseTienlenRank(info.rank()));
  }
  co_await 1s;
}

static void ShowPenaltyCards(const Tienlen::GameResultInfo& info, TienlenPlayerUI& seat) {
  std::vector<std::vector<CardData>> penalties;
  for (const auto& penalty : info.penalty_list()) {
    if (penalty.handstrength() == PenaltyCode::threeOfSpades) continue;  // only shown in two-player Tien len
    const bool isWholeHand = penalty.cards_size() == fullHandSize;       // shown as one face-down card
    penalties.push_back(isWholeHand ? std::vector{CardData::DefaultCard} : CardData::ConvertCardList(penalty.cards()));
  }
  std::ranges::stable_sort(penalties, {}, &std::vector<CardData>::size);
  seat.Result().ShowPenalty(std::move(penalties));
}

Routine TienlenProcedureManager::ShowPaymentsAndBalances(TienlenResult result) {
  TienlenRoomType protocolRoomType = TienlenRoomType::Winner;
  if (roomType_ == RoomType::Ranking) protocolRoomType = TienlenRoomType::Ranking;
  if (roomType_ == RoomType::Point) protocolRoomType = TienlenRoomType::Point;
  const int playerCount = static_cast<int>(result.allByPlace.size());
  for (const auto& info : result.allByPlace) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    if (roomType_ == RoomType::Point) seat->ShowCardSum();
    const int64_t change = info.room_change_money();  // negative if the player lost
    const int64_t paid = change < 0 ? SaturatingMultiply(change, -1) : 0;
    const int64_t stakes =
        StakesOwed(result.allByPlace[0], info, playerCount, protocolRoomType, MissionManager->Multiple());
    const int64_t owed = SaturatingMultiply(seedMoney_, stakes);
    seat->Result().ShowMoney(change, WhyPaidLess(paid, owed, info.result_money()));
    seat->SetGameMoney(info.result_money());
    ShowPenaltyCards(info, *seat);
  }
  co_await 1s;
}

}  // namespace plazio
