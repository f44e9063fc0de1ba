// The end of a hand of Tien len: shows the cards, places and gold, then waits for the next hand.
#include "core/app_build.h"
#include "games/tienlen/procedures.h"
#include "games/tienlen/rules_payment.h"
#include "protocol/numbers.h"

namespace plazio {

void TienlenProcedureManager::SetGameResult(int bossIndex) {
  isRoundOver_ = false;
  GameProcedureManager::SetGameResult(bossIndex);
  MissionManager->SetGameResult();
}

void TienlenProcedureManager::SetGameResultEnd() {
  GameProcedureManager::SetGameResultEnd();
  MissionManager->SetGameResultEnd();
}

void TienlenProcedureManager::SendGameReady() {
  SendReady();
  roomState_ = Tienlen::ROOM_STATE_WAITING;
  ShowStartInSingleGameApp();
}

void TienlenProcedureManager::ShowStartInSingleGameApp() {
  if (!AppBuild::UseAssetBundle) ShowStartIfAllowed();
}

Routine TienlenProcedureManager::Proc_ShowGameResult(Tienlen::GameResultToC message) {
  const TienlenResult result = SplitWinnersAndLosers(message);
  const bool isDraw = result.all.size() > 1 && result.losers.empty();
  co_await 1s;
  SetGameResult(result.bossIndex);
  co_await RevealHands(result, isDraw);
  co_await ShowBadges(result, isDraw);
  co_await ShowMoney(result);
  Effects().HideRankEffect();
  co_await ShowLevelUps(result.all);
  co_await EndGame();
}

Routine TienlenProcedureManager::RevealHands(TienlenResult result, bool isDraw) {
  std::vector<Tienlen::GameResultInfo> faceDown;  // in the order in which the hands are revealed
  const bool isSpecial = result.winners.size() == 1 && OutrightHandOf(result.winners[0]) != TienlenJocbo::None;
  TienlenPlayerUI* winner = isSpecial ? Seat(result.winners[0].seat_index()) : nullptr;
  if (winner) {
    co_await Players().ResultCardOpen(result.winners);
    co_await Effects().Start(Effects().ShowSpecialEffect(winner, result.winners[0], OutrightHandOf(result.winners[0])));
  }
  if (isDraw) {
    for (int seat : Players().GetOrderedServerListByBoss()) {
      const auto info = std::ranges::find(result.all, seat, &Tienlen::GameResultInfo::seat_index);
      if (info != result.all.end()) faceDown.push_back(*info);
    }
  } else {
    if (!winner) faceDown = result.winners;
    faceDown.insert(faceDown.end(), result.losers.begin(), result.losers.end());
  }
  for (auto& info : faceDown) {
    std::vector<Tienlen::GameResultInfo> oneHand;
    oneHand.push_back(std::move(info));
    co_await Players().ResultCardOpen(oneHand);
  }
  if (isDraw) Effects().ShowDrawGameEffect();

  co_await ShowHandNames(result);
  co_await ShowMissions(result);
}

Routine TienlenProcedureManager::ShowHandNames(TienlenResult result) {
  Seconds longest = 0s;
  for (const auto& info : result.all) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat || OutrightHandOf(info) == TienlenJocbo::None) continue;
    longest = std::max(longest, Effects().ShowPlayerJocboEffect(*seat, OutrightHandOf(info)));
  }
  if (longest > 0s) co_await (longest / 2);
}

Routine TienlenProcedureManager::ShowMissions(TienlenResult result) {
  std::vector<TienlenPlayerUI*> successful;
  for (const auto& info : result.all) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (seat && info.is_mission_success()) successful.push_back(seat);
  }
  if (!successful.empty()) co_await MissionManager->ShowMissions(successful, true);
}

Routine TienlenProcedureManager::ShowBadges(TienlenResult result, bool isDraw) {
  const bool isWinnerShown = result.all.size() == 2 || roomType_ == RoomType::Winner;
  auto show = [this](const Tienlen::GameResultInfo& info, TienlenRank rank) {
    Effects().ShowRankEffect(Players().GetClientIndex(info.seat_index()), rank);
  };
  Effects().HideRankEffect();  // badges of players who had finished before the others
  if (!isDraw && isWinnerShown) {
    for (const auto& info : result.winners) show(info, TienlenRank::Win);
    for (const auto& info : result.losers) show(info, TienlenRank::Lose);
    const int own = Players().User().serverIndex;
    const auto includesPlayer = [own](const std::vector<Tienlen::GameResultInfo>& infos) {
      return std::ranges::count(infos, own, &Tienlen::GameResultInfo::seat_index) > 0;
    };
    if (includesPlayer(result.all)) UserAddUI::PlayResultSound(includesPlayer(result.winners), false);
  } else if (!isDraw) {
    for (const auto& info : result.all) show(info, ParseTienlenRank(info.rank()));
  }
  co_await 1s;
}

Routine TienlenProcedureManager::ShowMoney(TienlenResult result) {
  constexpr int noCards = 3;  // code of a penalty whose cards are not shown
  TienlenRoomType room = TienlenRoomType::Winner;
  if (roomType_ == RoomType::Ranking) room = TienlenRoomType::Ranking;
  if (roomType_ == RoomType::Point) room = TienlenRoomType::Point;
  const int players = static_cast<int>(result.all.size());
  for (const auto& info : result.all) {
    TienlenPlayerUI* seat = Seat(info.seat_index());
    if (!seat) continue;
    if (roomType_ == RoomType::Point) seat->ShowCardSum();
    const int64_t won = info.room_change_money(), paid = won < 0 ? SaturatingMultiply(won, -1) : 0;
    const int64_t stakes = StakesOwed(result.all[0], info, players, room, MissionManager->Multiple());
    seat->Result().ShowMoney(won, WhyPaidLess(paid, SaturatingMultiply(seedMoney_, stakes), info.result_money()));
    seat->SetGameMoney(info.result_money());
    std::vector<std::vector<CardData>> penalties;
    for (const auto& penalty : info.penalty_list()) {
      if (penalty.handstrength() == noCards) continue;
      const bool isWholeHand = penalty.cards_size() == 13;
      penalties.push_back(isWholeHand ? std::vector{CardData::DefaultCard}
                                      : CardData::ConvertCardList(penalty.cards()));
    }
    std::ranges::stable_sort(penalties, {}, &std::vector<CardData>::size);
    seat->Result().ShowPenalty(std::move(penalties));
  }
  co_await 1s;
}

}  // namespace plazio
