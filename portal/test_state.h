// What tests and developers can set up: faults, the next cards, and the time.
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
// kind       name       variant                             other fields
// drop       a message  before, after or mid                closes the connection then; without a name: all at once
// unnoticed                                                 the end of a connection, as when a phone's battery is empty
// refuse                                                    seconds in which no client can connect
// silent                                                    seconds in which the server ignores everything, even pings
// late       a message                                      seconds until it is sent
// split                                                     number of bytes that are sent at a time
// answer     a request                                      answer: is sent, and the request is not handled
// batch      a request                                      sends its reply and the pushes after it in one message
// lz4        a message                                      compresses its body
// config                slow, status, empty, garbage,       seconds for slow, number for status
//                       no servers, bad server, no channels
// bundle                slow, cut, other bytes, gone        seconds for slow; number of bytes before a cut
// launching                                                 number: the status code; text: its message
// sdk        a call                                         number: the error code
// identity              capital, html, number
// auth                  false, error                        number: the error code
// login                 code, error, ret, nothing           number: login_code, error code or ret_code; text: reason
// name                                                      number: the ret_code for a new nickname
// clang-format on
struct Fault {
  std::string kind;
  std::string name = {};  // of the message or call; empty: any
  std::string variant = {};
  int number = 0;
  double seconds = 0;
  std::string text = {};
  int count = 1;  // how often it happens
  std::shared_ptr<const google::protobuf::Message> reply = {};
};

// The kinds that can be ordered by an HTTP request. "answer" is missing, because it needs a message.
constexpr std::string_view faultKinds[] = {"drop",     "unnoticed", "refuse", "silent", "late",      "split",
                                           "batch",    "lz4",       "config", "bundle", "launching", "sdk",
                                           "identity", "auth",      "login",  "name"};

class InjectedFaults {
 public:
  void Add(Fault fault) { faults_.push_back(std::move(fault)); }
  // Returns the next fault of this kind that fits, if there is one, and uses it up.
  std::optional<Fault> Take(std::string_view what, std::string_view name = "", std::string_view how = "") {
    auto fits = [&](const Fault& fault) {
      return fault.kind == what && (fault.name.empty() || fault.name == name) && (how.empty() || fault.variant == how);
    };
    auto found = std::ranges::find_if(faults_, fits);
    if (found == faults_.end()) return {};
    Fault fault = *found;
    if (--found->count <= 0) faults_.erase(found);
    return fault;
  }

 private:
  std::vector<Fault> faults_;
};

// The cards of a hand, set by a test: the protocol's card numbers for each seat that plays, and the seat that leads.
struct PresetDeal {
  std::vector<std::vector<int>> hands;
  int leaderSeat = 0;
  int handMission = -1;  // the protocol's number, in games that have missions
};

struct TestState {
  double skippedSeconds = 0;
  double refuseConnectionsUntil = 0, ignoreMessagesUntil = 0;
  std::deque<PresetDeal> presetDeals;      // empty: the cards are shuffled
  std::vector<std::string> trace, errors;  // received and sent messages; what has failed
};

}  // namespace plazio
