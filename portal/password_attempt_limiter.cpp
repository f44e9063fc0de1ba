#include "portal/password_attempt_limiter.h"

#include <algorithm>
#include <cmath>

namespace plazio {

bool PasswordAttemptLimiter::AllowAttempt(const std::string& address, const std::string& name, double now) {
  constexpr int attemptsBeforePause = 5;
  constexpr double firstPauseSeconds = 10, maxPauseSeconds = 3600;  // each pause is twice as long as the one before
  // Before adding an entry, removes the entries whose pause ended more than an hour ago.
  if (!attemptsByAddressAndName_.contains({address, name})) {
    std::erase_if(attemptsByAddressAndName_,
                  [&](auto& entry) { return now > entry.second.blockedUntil + maxPauseSeconds; });
  }
  Attempts& attempts = attemptsByAddressAndName_[{address, name}];
  if (now < attempts.blockedUntil) return false;
  ++attempts.count;
  if (attempts.count < attemptsBeforePause) {
    attempts.blockedUntil = now;  // no pause yet; the entry is kept for an hour from now
  } else {
    const int doublings = attempts.count - attemptsBeforePause;
    attempts.blockedUntil = now + std::min(firstPauseSeconds * std::exp2(doublings), maxPauseSeconds);
  }
  return true;
}

}  // namespace plazio
