// What tests and developers arrange: what goes wrong, which cards come, how late it is.
#pragma once
#include <google/protobuf/message.h>

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace plazio {

// clang-format off
// what       name       how                                 further
// drop       a message  before, after or mid its answer     without a name: every line at once
// unnoticed                                                 the end of a line, as when a phone's battery is empty
// refuse                                                    seconds without a new connection
// silent                                                    seconds without any answer, Pong included
// late       a message                                      seconds until it goes out
// split                                                     number of bytes that are written at a time
// answer     a request                                      answer: what is said to it, and nothing else happens
// batch      a request                                      its reply and the pushes after it go in one frame
// lz4        a message                                      the body goes compressed
// config                slow, status, empty, garbage,       seconds for slow, number for status
//                       no servers, bad server, no channels
// bundle                slow, cut, other bytes, gone        seconds for slow; number: the bytes that come before a cut
// launching                                                 number: the status code; text: its message
// sdk        a call                                         number: the error code
// identity              capital, html, number
// auth                  false, error                        number: the error code
// login                 code, error, ret, nothing           number: login_code, error code or ret_code; text: the reason
// name                                                      number: the ret_code of a naming
// clang-format on
struct Fault {
  std::string kind;
  std::string name = {};  // of the message or call; empty: any
  std::string variant = {};
  int number = 0;
  double seconds = 0;
  std::string text = {};
  int count = 1;  // how often
  std::shared_ptr<const google::protobuf::Message> answer = {};
};

// Those that words can describe.
constexpr std::string_view faultKinds[] = {"drop",     "unnoticed", "refuse", "silent", "late",      "split",
                                           "batch",    "lz4",       "config", "bundle", "launching", "sdk",
                                           "identity", "auth",      "login",  "name"};

class InjectedFaults {
 public:
  void Add(Fault fault) { all_.push_back(std::move(fault)); }
  // The next one of this kind, if there is any for this name; it counts as used.
  std::optional<Fault> Take(std::string_view what, std::string_view name = "", std::string_view how = "") {
    auto fits = [&](const Fault& fault) {
      return fault.kind == what && (fault.name.empty() || fault.name == name) && (how.empty() || fault.variant == how);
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

struct PresetDeal {  // that a test has written: wire numbers for each seat that plays, and who begins
  std::vector<std::vector<int>> hands;
  int leader = 0;
  int handMission = -1;  // its wire number, where the game has them
};

struct TestState {
  double skippedSeconds = 0;  // seconds that were skipped
  double refuseConnectionsUntil = 0, ignoreMessagesUntil = 0;
  std::deque<PresetDeal> nextDeals;        // the next ones; without any the cards are shuffled
  std::vector<std::string> trace, errors;  // what the portal has heard and said, and what has failed
};

}  // namespace plazio
