// Wrong passwords make whoever sends them wait, longer each time: his address, for this name. The owner signs in from
// his own phone at once.
#pragma once
#include <map>
#include <string>

namespace plazio {

class PasswordAttemptLimiter {
 public:
  // Whether this try is weighed. Until it has proved right it counts as wrong, however many come at once.
  bool AllowAttempt(const std::string& address, const std::string& name, double now);
  void ClearAttempts(const std::string& address, const std::string& name) { attempts_.erase({address, name}); }

 private:
  struct Attempts {
    int count = 0;
    double blockedUntil = 0;
  };
  std::map<std::pair<std::string, std::string>, Attempts> attempts_;
};

}  // namespace plazio
