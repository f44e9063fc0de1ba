#include "portal/safe_password.h"

#include "portal/calendar.h"

namespace plazio {

bool HasSafePassword(Server& server, int64_t account) {
  return server.database.QueryNumberOrZero("SELECT 1 FROM safes WHERE account = ? AND password != ''", account);
}

constexpr int maxWrongPasswordsInRow = 5;  // the last one locks the safe
constexpr int64_t safeLockMilliseconds = 600'000;

std::string SafePasswordHashUnlessLockedOut(Server& server, int64_t account) {
  const int64_t now = UnixMilliseconds(server);
  // A lock that ends later than safeLockMilliseconds from now was set while the clock was ahead, and is ignored.
  auto row = server.database.Query(
      "SELECT password FROM safes WHERE account = ?1 AND NOT (?2 < closed_until AND closed_until <= ?2 + ?3)", account,
      now, safeLockMilliseconds);
  return row.executeStep() ? row.getColumn(0).getString() : "";
}

bool RecordSafePasswordAttempt(Server& server, int64_t account, const std::string& hash, bool isMatch) {
  const bool isCorrect = isMatch && SafePasswordHashUnlessLockedOut(server, account) == hash;
  // `wrong` counts the wrong attempts in a row. `closed_until` is when the lock ends.
  server.database.Run(
      "UPDATE safes SET wrong = CASE WHEN ?2 THEN 0 ELSE (wrong + 1) % ?3 END, "
      "closed_until = CASE WHEN ?2 OR wrong + 1 < ?3 THEN closed_until ELSE ?4 END WHERE account = ?1",
      account, isCorrect, maxWrongPasswordsInRow, UnixMilliseconds(server) + safeLockMilliseconds);
  return isCorrect;
}

}  // namespace plazio
