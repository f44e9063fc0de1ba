// Who has won a game of Tien len. The server tells places and special hands; several may win at once.
#pragma once
#include <vector>

#include "games/tienlen/rules.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/names.h"

namespace plazio {

struct TienlenResult {
  std::vector<Tienlen::GameResultInfo> winners, losers, all;  // by their places
  int bossIndex = 0;
};

TienlenResult SplitResult(const Tienlen::GameResultToC& result);
TienlenJocbo OutrightHandOf(const Tienlen::GameResultInfo& info);  // that wins as it is dealt

}  // namespace plazio
