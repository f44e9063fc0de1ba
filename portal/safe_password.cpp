#include "portal/safe_password.h"

#include "portal/calendar.h"

namespace plazio {

bool HasSafePassword(Server& server, int64_t account) {
  return server.database.QueryNumber("SELECT 1 FROM safes WHERE account = ? AND password != ''", account);
}

constexpr int maxPasswordAttempts = 5;  // wrong ones in a row; then the safe is locked
constexpr int64_t lockMilliseconds = 600'000;

std::string SafePasswordHashUnlessLocked(Server& server, int64_t account) {
  const int64_t now = UnixMilliseconds(server);
  // A lock that ends later than lockMilliseconds from now was set while the clock was ahead, and is ignored.
  auto row = server.database.Query(
      "SELECT password FROM safes WHERE account = ?1 AND NOT (?2 < closed_until AND closed_until <= ?2 + ?3)", account,
      now, lockMilliseconds);
  return row.executeStep() ? row.getColumn(0).getString() : "";
}

bool RecordSafePasswordAttempt(Server& server, int64_t account, const std::string& hash, bool isMatch) {
  // The safe may have been locked, or its password changed, since the caller got the hash.
  const bool isCorrect = isMatch && SafePasswordHashUnlessLocked(server, account) == hash;
  // `wrong` counts the wrong attempts in a row. `closed_until` is when the lock ends.
  server.database.Run(
      "UPDATE safes SET wrong = CASE WHEN ?2 THEN 0 ELSE (wrong + 1) % ?3 END, "
      "closed_until = CASE WHEN ?2 OR wrong + 1 < ?3 THEN closed_until ELSE ?4 END WHERE account = ?1",
      account, isCorrect, maxPasswordAttempts, UnixMilliseconds(server) + lockMilliseconds);
  return isCorrect;
}

}  // namespace plazio
