#include "portal/wrong_passwords.h"

#include <algorithm>
#include <cmath>

namespace plazio {

bool WrongPasswords::MayTry(const std::string& address, const std::string& name, double now) {
  constexpr int free = 5;                                 // tries before the first pause
  constexpr double firstPause = 10, longestPause = 3600;  // seconds; each is twice as long as the one before
  if (!tries_.contains({address, name})) {
    std::erase_if(tries_, [&](auto& entry) { return now > entry.second.until + longestPause; });
  }
  Tries& tries = tries_[{address, name}];
  if (now < tries.until) return false;
  const double pause = ++tries.count < free ? 0 : firstPause * std::exp2(std::min(tries.count - free, 10));
  tries.until = now + std::min(pause, longestPause);
  return true;
}

}  // namespace plazio
