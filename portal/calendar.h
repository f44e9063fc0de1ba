// The date, for all that counts by days. It follows the portal's clock, so that a test can wait for tomorrow.
#pragma once
#include "portal/hall.h"

namespace plazio {

inline int64_t WallClock(const Hall& hall) {  // ms since 1970
  using namespace std::chrono;
  static const double start = duration<double>(system_clock::now().time_since_epoch()).count() -
                              duration<double>(steady_clock::now().time_since_epoch()).count();
  return static_cast<int64_t>((start + hall.Now()) * 1000);
}

inline int Today(const Hall& hall) {  // the number of the day in Vietnam
  return static_cast<int>((WallClock(hall) / 1000 + 7 * 3600) / 86400);
}

}  // namespace plazio
