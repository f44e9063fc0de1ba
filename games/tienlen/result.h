// Finds the winners of a hand of Tien len. The server's message contains places and special hands; several players may
// win.
#pragma once
#include <vector>

#include "games/tienlen/rules.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct TienlenResult {
  std::vector<Tienlen::GameResultInfo> winners, losers, all;  // sorted by place
  int bossIndex = 0;
};

TienlenResult SplitWinnersAndLosers(const Tienlen::GameResultToC& result);
TienlenJocbo OutrightHandOf(const Tienlen::GameResultInfo& info);  // the hand that wins outright; None if there is none

}  // namespace plazio
