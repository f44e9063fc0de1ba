// The road of one agent: requests go out one at a time, each after the reply to the one before.
#pragma once
#include <chrono>
#include <deque>
#include <optional>
#include <string>

#include "net/frame.h"

namespace plazio {

class Communicator;

using Clock = std::chrono::steady_clock;

class IAgent {
 public:
  virtual void OnDispatch(NexlowPacket& frame) = 0;
  virtual void OnTimeout(const std::string& msgName, int seq) = 0;

 protected:
  ~IAgent() = default;
};

class PacketManager {
 public:
  PacketManager(Communicator& communicator, IAgent& agent);

  // Both drop what may not go yet (before the connection, the authentication, the login) with no more than a warning.
  int Request(const Packet& packet);  // queued; its number, 0 when it was dropped
  void Send(const Packet& packet);    // at once, past the queue; nothing is awaited
  void FlushQueue();  // forgets the awaited reply, all requests that wait, and the frames that are there already

  void BeginDispatch() { isFlushed_ = false; }  // what comes from now on is new
  void Sender();                                // writes the next request, unless a reply is awaited
  // Hands it to the agent, unless it answers what is not awaited. An answer that cannot be read is none.
  void Receive(NexlowPacket& frame);
  void Timeout();  // writes an unanswered request again, or gives it up

 private:
  struct RequestObject {
    std::string msgName;
    std::string service;
    int seq;
    std::string byteSend;
    std::chrono::seconds timeout;  // after each write
    int retryCount;                // writes allowed after the first
    int sendCount = 0;
    Clock::time_point sendTime{};
  };

  bool CheckState(const Packet& packet) const;
  void Write(RequestObject& request);

  Communicator& communicator_;
  IAgent& agent_;
  std::deque<RequestObject> sendQueue_;
  std::optional<RequestObject> pendingRequest_;  // written, its reply awaited
  bool isFlushed_ = false;                       // since the dispatch of what is there has begun
};

}  // namespace plazio
