// The password of a safe, as the app and the pages weigh it: wrong ones count together.
#pragma once
#include "portal/hall.h"

namespace plazio {

bool HasSafePassword(Hall& hall, int64_t account);
// What a typed one is held against, beside the loop. None: he has no safe yet, or too many wrong ones have closed it.
std::string SafeHashToWeigh(Hall& hall, int64_t account);
bool CountSafeTry(Hall& hall, int64_t account, const std::string& hash, bool fits);  // true: it opens the safe

}  // namespace plazio
