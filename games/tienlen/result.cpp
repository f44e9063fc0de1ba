#include "games/tienlen/result.h"

#include <algorithm>

#include "games/tienlen/rules_codes.h"
#include "toolkit/logger.h"

namespace plazio {

TienlenJocbo OutrightHandOf(const Tienlen::GameResultInfo& info) {
  return ParseTienlenJocbo(info.handstrength().handstrength());
}

TienlenResult SplitWinnersAndNonWinners(const Tienlen::GameResultToC& message) {
  TienlenResult result;
  if (message.game_result_infos().empty()) Logger::Error("GameResultToC.GameResultInfos.Count is 0");
  result.bossIndex = message.boss_seat_index();
  result.allByPlace.assign(message.game_result_infos().begin(), message.game_result_infos().end());
  std::ranges::stable_sort(result.allByPlace, {}, &Tienlen::GameResultInfo::rank);

  // Players who win outright are the winners, whatever their places. A dragon straight beats all other outright wins.
  const bool hasDragonStraight =
      std::ranges::count(result.allByPlace, TienlenJocbo::DragonStraight, OutrightHandOf) > 0;
  std::vector<TienlenJocbo> winningHands;  // without duplicates
  for (const auto& info : result.allByPlace) {
    const TienlenJocbo hand = OutrightHandOf(info);
    if (hand == TienlenJocbo::None || (hasDragonStraight && hand != TienlenJocbo::DragonStraight)) continue;
    if (!std::ranges::count(winningHands, hand)) winningHands.push_back(hand);
  }
  for (const auto& info : result.allByPlace) {
    const bool hasWon = winningHands.empty() ? info.rank() == result.allByPlace.front().rank()
                                             : std::ranges::count(winningHands, OutrightHandOf(info)) > 0;
    if (hasWon) {
      result.winners.push_back(info);
    } else {
      result.nonWinners.push_back(info);
    }
  }
  // Puts winners with the same hand next to each other.
  std::ranges::stable_sort(result.winners, {}, [&](const auto& info) {
    return std::ranges::find(winningHands, OutrightHandOf(info)) - winningHands.begin();
  });
  return result;
}

}  // namespace plazio
