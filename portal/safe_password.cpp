#include "portal/safe_password.h"

#include "portal/calendar.h"

namespace plazio {

bool HasSafePassword(Server& server, int64_t account) {
  return server.database.Number("SELECT 1 FROM safes WHERE account = ? AND password != ''", account);
}

// Too many wrong ones in a row, and for a while none is right.
constexpr int maxPasswordAttempts = 5;
constexpr int64_t lockMilliseconds = 600'000;  // ms

std::string SafePasswordHash(Server& server, int64_t account) {
  const int64_t now = UnixMilliseconds(server);
  // It was closed within the pause that has passed, or by a clock that stood ahead.
  auto open = server.database.Query(
      "SELECT password FROM safes WHERE account = ?1 AND NOT (?2 < closed_until AND closed_until <= ?2 + ?3)", account,
      now, lockMilliseconds);
  return open.executeStep() ? open.getColumn(0).getString() : "";
}

bool RecordSafePasswordAttempt(Server& server, int64_t account, const std::string& hash, bool fits) {
  const bool isRight = fits && SafePasswordHash(server, account) == hash;  // others may have been weighed meanwhile
  server.database.Run(
      "UPDATE safes SET wrong = CASE WHEN ?2 THEN 0 ELSE (wrong + 1) % ?3 END, "
      "closed_until = CASE WHEN ?2 OR wrong + 1 < ?3 THEN closed_until ELSE ?4 END WHERE account = ?1",
      account, isRight, maxPasswordAttempts, UnixMilliseconds(server) + lockMilliseconds);
  return isRight;
}

}  // namespace plazio
