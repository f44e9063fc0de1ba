// Slows down the guessing of passwords. After several wrong passwords for a user name, the client's IP address has to
// wait before its next attempt for that name, longer each time. The owner can still sign in from another address.
#pragma once
#include <map>
#include <string>

namespace plazio {

class PasswordAttemptLimiter {
 public:
  // Returns whether the password may be checked now. `name` is the user name after FoldCase. `now` is in seconds. The
  // attempt counts as wrong until ClearAttempts is called, so sending many attempts together doesn't help.
  bool AllowAttempt(const std::string& address, const std::string& name, double now);
  // Call it after a correct password.
  void ClearAttempts(const std::string& address, const std::string& name) {
    attemptsByAddressAndName_.erase({address, name});
  }

 private:
  struct Attempts {
    int count = 0;            // since the last correct password
    double blockedUntil = 0;  // seconds, like `now`
  };
  std::map<std::pair<std::string, std::string>, Attempts> attemptsByAddressAndName_;
};

}  // namespace plazio
