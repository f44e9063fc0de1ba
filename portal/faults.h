// What goes wrong when a test or a developer wants it to.
#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace plazio {

// what     name          how                                          number, seconds, text
// drop     a message     before, after or mid its answer; at once
// refuse                                                              no connection for so many seconds
// silent                                                              answers nothing for so many seconds, Pong
// included late                                                                answers so many seconds later split
// frames written so many bytes at a time batch                  a reply and its pushes go in one frame lz4 app bodies
// go compressed config                 slow (seconds), status (number), empty, garbage, no servers, bad server
// launching                                                           status code and message
// sdk      a call                                                     error code
// identity               capital, html or number
// auth                   false, or error (number)
// login                  code (login_code), error, ret (ret_code with the text as reason), or nothing
// name                                                                ret_code of a naming
struct Fault {
  std::string what;
  std::string name = {};  // of the message or call; empty: any
  std::string how = {};
  int number = 0;
  double seconds = 0;
  std::string text = {};
  int count = 1;  // how often
};

class Faults {
 public:
  void Add(Fault fault) { all_.push_back(std::move(fault)); }
  // The next one of this kind, if there is any for this name; it counts as used.
  std::optional<Fault> Take(std::string_view what, std::string_view name = "", std::string_view how = "") {
    auto fits = [&](const Fault& fault) {
      return fault.what == what && (fault.name.empty() || fault.name == name) && (how.empty() || fault.how == how);
    };
    auto found = std::ranges::find_if(all_, fits);
    if (found == all_.end()) return {};
    Fault fault = *found;
    if (--found->count <= 0) all_.erase(found);
    return fault;
  }

 private:
  std::vector<Fault> all_;
};

}  // namespace plazio
