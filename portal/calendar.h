// The date, for all that counts by days.
#pragma once
#include "portal/hall.h"

namespace plazio {

inline int64_t WallClock(const Hall& hall) { return hall.UnixTime() * 1000; }  // ms since 1970
inline int Today(const Hall& hall) { return hall.Today(); }                    // the number of the day in Vietnam

}  // namespace plazio
