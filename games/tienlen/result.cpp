#include "games/tienlen/result.h"

#include <algorithm>

#include "games/tienlen/rules_codes.h"
#include "toolkit/logger.h"

namespace plazio {

TienlenJocbo OutrightHandOf(const Tienlen::GameResultInfo& info) {
  return ParseTienlenJocbo(info.handstrength().handstrength());
}

TienlenResult SplitWinnersAndLosers(const Tienlen::GameResultToC& message) {
  TienlenResult result;
  if (message.game_result_infos().empty()) Logger::Error("GameResultToC.GameResultInfos.Count is 0");
  result.bossIndex = message.boss_seat_index();
  result.all.assign(message.game_result_infos().begin(), message.game_result_infos().end());
  std::ranges::stable_sort(result.all, {}, &Tienlen::GameResultInfo::rank);

  // A dragon straight beats all other hands that win outright. Any of these hands counts more than the places.
  auto holds = [&](TienlenJocbo jocbo) {
    return std::ranges::any_of(result.all, [&](const auto& info) { return OutrightHandOf(info) == jocbo; });
  };
  const bool isDragon = holds(TienlenJocbo::DragonStraight);
  std::vector<TienlenJocbo> hands;  // winning kinds of hands, without duplicates
  for (const auto& info : result.all) {
    const TienlenJocbo hand = OutrightHandOf(info);
    if (hand == TienlenJocbo::None || (isDragon && hand != TienlenJocbo::DragonStraight)) continue;
    if (!std::ranges::count(hands, hand)) hands.push_back(hand);
  }
  for (const auto& info : result.all) {
    const bool hasWon =
        hands.empty() ? info.rank() == result.all.front().rank() : std::ranges::count(hands, OutrightHandOf(info));
    (hasWon ? result.winners : result.losers).push_back(info);
  }
  std::ranges::stable_sort(result.winners, {}, [&](const auto& info) {  // players with the same hand stay together
    return std::ranges::find(hands, OutrightHandOf(info)) - hands.begin();
  });
  return result;
}

}  // namespace plazio
