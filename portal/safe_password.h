// Checks the password of a player's safe. Wrong attempts in the app and on the web pages are counted together.
#pragma once
#include "portal/server.h"

namespace plazio {

bool HasSafePassword(Server& server, int64_t account);
// Returns the hash that a typed password is compared with. Empty if the player has no safe password yet, or while the
// safe is locked after too many failed attempts.
std::string SafePasswordHashUnlessLockedOut(Server& server, int64_t account);
// Counts an attempt to enter the password. Returns whether it was correct. Too many wrong attempts in a row lock the
// safe. `isMatch` says whether the typed password matches `hash`. A match does not count if the safe was locked or its
// password changed since the caller got the hash.
bool RecordSafePasswordAttempt(Server& server, int64_t account, const std::string& hash, bool isMatch);

}  // namespace plazio
