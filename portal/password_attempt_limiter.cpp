#include "portal/password_attempt_limiter.h"

#include <algorithm>
#include <cmath>

namespace plazio {

bool PasswordAttemptLimiter::AllowAttempt(const std::string& address, const std::string& name, double now) {
  constexpr int free = 5;                                 // attempts without a pause
  constexpr double firstPause = 10, longestPause = 3600;  // seconds; each is twice as long as the one before
  if (!attempts_.contains({address, name})) {
    std::erase_if(attempts_, [&](auto& entry) { return now > entry.second.blockedUntil + longestPause; });
  }
  Attempts& tries = attempts_[{address, name}];
  if (now < tries.blockedUntil) return false;
  const double pause = ++tries.count < free ? 0 : firstPause * std::exp2(std::min(tries.count - free, 10));
  tries.blockedUntil = now + std::min(pause, longestPause);
  return true;
}

}  // namespace plazio
