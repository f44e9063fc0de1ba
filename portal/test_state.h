// What tests and developers can set up in the portal: simulated faults, the next cards, and the time.
#pragma once
#include <google/protobuf/message.h>

#include <algorithm>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace plazio {

enum class DropMoment { BeforeSending, WhileSending, AfterSending };  // when the connection closes
enum class BadConfiguration { Empty, WebPage, NoServers, UnreadableServer, EmptyChannelListResponse };
// The response to the first request of a guest's sign-in: a web page, a number as InitId, or "Success" instead of
// "success".
enum class UnusualGuestResponse { WebPage, NumberAsId, CapitalisedStatus };

// The simulated faults of one kind that have not happened yet. `Value` has the details. Each fault happens once.
template <class Value = std::monostate> class PendingFaults {
 public:
  // `name` is the message or SDK call that the fault affects. An empty name stands for the next one.
  void Add(Value value = {}, std::string name = "") { faults_.push_back({std::move(value), std::move(name)}); }
  // Removes the oldest fault that affects `name` and returns its details. Returns nothing if there is none.
  std::optional<Value> Take(std::string_view name = "") {
    return TakeFirst([&](const Fault& fault) { return fault.name.empty() || fault.name == name; });
  }
  // Removes a fault with these details. Returns whether there was one.
  bool TakeValue(const Value& value) {
    return TakeFirst([&](const Fault& fault) { return fault.value == value; }).has_value();
  }

 private:
  struct Fault {
    Value value;
    std::string name;
  };
  template <class Condition> std::optional<Value> TakeFirst(const Condition& isMatch) {
    const auto found = std::ranges::find_if(faults_, isMatch);
    if (found == faults_.end()) return {};
    std::optional<Value> value = std::move(found->value);
    faults_.erase(found);
    return value;
  }
  std::vector<Fault> faults_;
};

// The faults that tests have requested. Each field belongs to a function in portal.h, which describes the fault. A
// comment such as "by message" says what the `name` in PendingFaults::Add is.
struct SimulatedFaults {
  PendingFaults<> unnoticedDisconnects;
  PendingFaults<DropMoment> connectionDrops;                                               // by message
  PendingFaults<double> messageDelays;                                                     // seconds, by message
  PendingFaults<int> splitMessages;                                                        // bytes in each part
  PendingFaults<> compressedMessages;                                                      // by message
  PendingFaults<> repliesJoinedWithPushes;                                                 // by request
  PendingFaults<std::shared_ptr<const google::protobuf::Message>> repliesWithoutHandling;  // by request

  PendingFaults<double> configurationDelays;  // seconds
  PendingFaults<int> failedConfigurations;    // HTTP status
  PendingFaults<BadConfiguration> badConfigurations;

  PendingFaults<double> downloadDelays;  // seconds
  PendingFaults<int> cutDownloads;       // bytes that the client receives
  PendingFaults<> damagedDownloads, missingDownloads;

  struct CodeAndText {
    int code;  // a TavenrixLaunchingStatus, an SDK error code or a LoginResult::eRetCode
    std::string text;
  };
  PendingFaults<CodeAndText> launchStatuses;
  PendingFaults<CodeAndText> failedSdkCalls;  // by call
  PendingFaults<UnusualGuestResponse> unusualGuestResponses;
  PendingFaults<> refusedAuthentications;
  PendingFaults<int> failedAuthentications, failedLogins;  // a Base::ErrorCode
  PendingFaults<int> loginCodes;                           // a Base::ResultCodeLogin
  PendingFaults<CodeAndText> refusedLogins;
  PendingFaults<> missingLoginResults;
  PendingFaults<int> refusedNicknames;  // an UpdateUserInfoToC::eRetCode
};

// The cards of a hand, set by a test with Portal::QueuePresetDeal.
struct PresetDeal {
  std::vector<std::vector<int>> hands;  // card numbers of the protocol, for each player in the order of their seats
  int leaderSeat = 0;                   // only for Tien len; -1: the player with the lowest card leads
  int handMission = -1;                 // only for Tien len: the protocol value of the hand's extra task; -1: none
};

// What tests have changed about the server, and what the server has recorded for them.
struct ServerStateForTests {
  double skippedSeconds = 0;              // added to the server's clock
  double refuseConnectionsUntil = 0;      // a time of Server::Now, in seconds
  double unresponsiveUntil = 0;           // a time of Server::Now; before it, no message is handled or sent
  std::deque<PresetDeal> presetDeals;     // for the next hands; when empty, cards are shuffled
  std::vector<std::string> messageTrace;  // such as "> LoginReq 2": received, sequence number 2; "<" means sent
  std::vector<std::string> errors;        // messages of LogError
};

}  // namespace plazio
