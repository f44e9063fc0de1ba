// What tests and developers can set up in the portal: simulated faults, the next cards, and the time.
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

// A simulated fault. It happens once, or `times` times.
// clang-format off
// kind       affects    variant              what happens
// drop       a message  before, mid, after   The connection closes before, while or after the message is sent.
//                                            Without a message, all connections close at once.
// unnoticed                                  A connection closes, and the server does not notice it, as when a phone's
//                                            battery is empty.
// refuse                                     For `seconds`, no client can connect.
// silent                                     For `seconds`, the server handles and sends no messages, not even pings.
// late       a message                       The message is sent `seconds` later.
// split                                      The next message is sent in parts of `number` bytes.
// answer     a request                       `reply` is sent, and the request is not handled.
// batch      a request                       Its reply and the messages after that are sent as one message.
// lz4        a message                       The message's body is compressed.
// config                slow                 The configuration comes `seconds` later.
//                       status               The response to its request has the HTTP status `number`.
//                       empty, garbage, no servers, bad server, no channels
// bundle                slow                 A game's package comes `seconds` later.
//                       cut                  The download ends after `number` bytes.
//                       other bytes, gone    The package is damaged, or missing.
// launching                                  The SDK's launch status is `number`, with `text` as its message.
// sdk        a call                          The call fails with the error code `number`.
// identity              capital, html, number  The response to a guest's sign-up has an unusual form.
// auth                  false, error         Authentication is refused, or fails with the error code `number`.
// login                 code                 The login_code is `number`.
//                       error                The login fails with the error code `number`.
//                       ret                  The LoginResult has the ret_code `number` and the reason `text`.
//                       nothing              The reply has no LoginResult.
// name                                       A new nickname is refused with the ret_code `number`.
// clang-format on
struct InjectedFault {
  std::string kind;
  std::string messageOrCall = {};  // its name; empty: the next one of any name
  std::string variant = {};
  int number = 0;         // an error code, an HTTP status or a number of bytes, as the list above says
  double seconds = 0;     // how long the fault lasts, or delays something
  std::string text = {};  // a message or reason that the client gets
  int times = 1;          // how often it happens
  std::shared_ptr<const google::protobuf::Message> reply = {};  // only for the kind "answer"
};

// The kinds that an HTTP request can set. "answer" is missing, because it needs a protocol message.
constexpr std::string_view faultKindsSettableByHttp[] = {
    "drop",   "unnoticed", "refuse",    "silent", "late",     "split", "batch", "lz4",
    "config", "bundle",    "launching", "sdk",    "identity", "auth",  "login", "name"};

class InjectedFaults {
 public:
  void Add(InjectedFault fault) { faults_.push_back(std::move(fault)); }
  // Returns the first fault that matches, and counts it as having happened. Returns nothing if there is none. An empty
  // `variant` matches all.
  std::optional<InjectedFault> Take(std::string_view kind, std::string_view name = "", std::string_view variant = "") {
    const auto isMatch = [&](const InjectedFault& fault) {
      return fault.kind == kind && (fault.messageOrCall.empty() || fault.messageOrCall == name) &&
             (variant.empty() || fault.variant == variant);
    };
    auto found = std::ranges::find_if(faults_, isMatch);
    if (found == faults_.end()) return {};
    InjectedFault fault = *found;
    if (--found->times <= 0) faults_.erase(found);
    return fault;
  }

 private:
  std::vector<InjectedFault> faults_;
};

// The cards of a hand, set by a test with Portal::QueuePresetDeal.
struct PresetDeal {
  std::vector<std::vector<int>> hands;  // card numbers of the protocol, for each player in the order of their seats
  int leaderSeat = 0;                   // only for Tien len; -1: the player with the lowest card leads
  int handMission = -1;                 // only for Tien len: the protocol's number of the hand's extra task; -1: none
};

// What tests have changed about the server, and what the server has recorded for them.
struct ServerStateForTests {
  double skippedSeconds = 0;              // added to the server's clock
  double refuseConnectionsUntil = 0;      // a time of Server::Now, in seconds
  double silentUntil = 0;                 // the same; until then, the server handles and sends no messages
  std::deque<PresetDeal> presetDeals;     // for the next hands; when empty, cards are shuffled
  std::vector<std::string> messageTrace;  // with sequence numbers: "> LoginReq 2" received, "< LoginRes 2" sent
  std::vector<std::string> errors;        // messages of LogError
};

}  // namespace plazio
