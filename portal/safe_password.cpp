#include "portal/safe_password.h"

#include "portal/calendar.h"

namespace plazio {

bool HasSafePassword(Hall& hall, int64_t account) {
  return hall.database.Number("SELECT 1 FROM safes WHERE account = ? AND password != ''", account);
}

// Too many wrong ones in a row, and for a while none is right.
constexpr int mostTries = 5;
constexpr int64_t closedFor = 600'000;  // ms

std::string SafeHashToWeigh(Hall& hall, int64_t account) {
  const int64_t now = WallClock(hall);
  // It was closed within the pause that has passed, or by a clock that stood ahead.
  auto open = hall.database.Ask(
      "SELECT password FROM safes WHERE account = ?1 AND NOT (?2 < closed_until AND closed_until <= ?2 + ?3)", account,
      now, closedFor);
  return open.executeStep() ? open.getColumn(0).getString() : "";
}

bool CountSafeTry(Hall& hall, int64_t account, const std::string& hash, bool fits) {
  const bool isRight = fits && SafeHashToWeigh(hall, account) == hash;  // others may have been weighed meanwhile
  hall.database.Run(
      "UPDATE safes SET wrong = CASE WHEN ?2 THEN 0 ELSE (wrong + 1) % ?3 END, "
      "closed_until = CASE WHEN ?2 OR wrong + 1 < ?3 THEN closed_until ELSE ?4 END WHERE account = ?1",
      account, isRight, mostTries, WallClock(hall) + closedFor);
  return isRight;
}

}  // namespace plazio
