// Finds the winners of a hand of Tien len from the players' places and outright wins. Several players may win.
#pragma once
#include <vector>

#include "games/tienlen/rules.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct TienlenResult {
  std::vector<Tienlen::GameResultInfo> winners, nonWinners, allByPlace;  // in a draw, all players are winners
  int bossIndex = 0;  // seat index of the player who may start the next hand
};

TienlenResult SplitWinnersAndNonWinners(const Tienlen::GameResultToC& result);
TienlenJocbo OutrightHandOf(const Tienlen::GameResultInfo& info);  // None if the player didn't win outright

}  // namespace plazio
