// The password of a safe, as the app and the pages weigh it: wrong ones count together.
#pragma once
#include "portal/server.h"

namespace plazio {

bool HasSafePassword(Server& server, int64_t account);
// What a typed one is held against, beside the loop. None: he has no safe yet, or too many wrong ones have closed it.
std::string SafePasswordHash(Server& server, int64_t account);
bool RecordSafePasswordAttempt(Server& server, int64_t account, const std::string& hash,
                               bool fits);  // true: it opens the safe

}  // namespace plazio
