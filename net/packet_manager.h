// Sends the requests of one agent, one at a time. Each request waits until the previous request gets its reply or
// fails. Also passes the received frames to the agent.
#pragma once
#include <chrono>
#include <deque>
#include <optional>
#include <string>

#include "net/frame.h"

namespace plazio {

class Communicator;

using Clock = std::chrono::steady_clock;

// A SessionAgent or UserAgent. Its PacketManager calls these methods.
class IAgent {
 public:
  virtual void OnDispatch(NexlowPacket& frame) = 0;  // called for each received frame, except late replies
  // Called if a request times out after its last retry or gets an unreadable reply.
  virtual void OnTimeout(const std::string& msgName, int seq) = 0;

 protected:
  ~IAgent() = default;
};

class PacketManager {
 public:
  PacketManager(Communicator& communicator, IAgent& agent);

  // Request and Send drop a message that is not allowed yet, and log a warning. Every message needs a connection, most
  // need an authenticated session, and a user's messages need the user's login, except for the LoginReq itself.
  int Request(const Packet& packet);  // queues the request; returns its sequence number, or 0 if it was dropped
  void Send(const Packet& packet);    // sends immediately, before all queued requests; does not wait for a reply
  // Drops all pending and queued requests, and the received frames that the current Update has not dispatched yet.
  void FlushQueue();

  // Must be called in each Update before the first Receive, because after FlushQueue, Receive drops all frames.
  void StopDroppingFrames() { isDroppingFrames_ = false; }
  // Sends the next request unless one is pending. Before the session is authenticated, only an AuthenticationReq is
  // sent. Any other request is dropped, and the connection is closed.
  void Sender();
  // Passes the frame to the agent. Drops a reply to any request but the pending one. An unreadable reply counts as a
  // timeout.
  void Receive(NexlowPacket& frame);
  // Sends the pending request again if it timed out. After the last retry, calls the agent's OnTimeout instead.
  void Timeout();

 private:
  // A request that is queued or waits for its reply.
  struct RequestObject {
    std::string msgName;  // wire name
    std::string service;  // only for the log
    int seq;
    std::string byteSend;          // the encoded frame
    std::chrono::seconds timeout;  // limit for the reply, counted from each sending
    int retryCount;                // how often the request may be sent again
    int sendCount = 0;
    Clock::time_point sendTime{};  // of the last sending
  };

  bool CheckState(const Packet& packet) const;  // returns whether the message is allowed now; if not, logs a warning
  void Transmit(RequestObject& request);        // sends or repeats the request, and starts its timeout

  Communicator& communicator_;
  IAgent& agent_;
  std::deque<RequestObject> sendQueue_;       // not sent yet
  std::optional<RequestObject> sendRequest_;  // sent, and waiting for its reply
  bool isDroppingFrames_ = false;             // FlushQueue was called after the last StopDroppingFrames
};

}  // namespace plazio
