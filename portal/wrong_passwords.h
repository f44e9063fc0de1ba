// Wrong passwords make whoever sends them wait, longer each time: his address, for this name. The owner signs in from
// his own phone at once.
#pragma once
#include <map>
#include <string>

namespace plazio {

class WrongPasswords {
 public:
  // Whether this try is weighed. Until it has proved right it counts as wrong, however many come at once.
  bool MayTry(const std::string& address, const std::string& name, double now);
  void WasRight(const std::string& address, const std::string& name) { tries_.erase({address, name}); }

 private:
  struct Tries {
    int count = 0;
    double until = 0;
  };
  std::map<std::pair<std::string, std::string>, Tries> tries_;
};

}  // namespace plazio
