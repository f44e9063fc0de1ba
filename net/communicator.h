// Owns a Connector's connection to the server and does the work of Connector::Update.
#pragma once
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "net/io_thread.h"
#include "net/log.h"
#include "net/packet_manager.h"
#include "net/socket.h"

namespace plazio {

class Connector;

class Communicator : public LogHooks {
 public:
  // Copies the connector's log hooks, so they must be added before.
  explicit Communicator(Connector& connector);

  bool IsConnected() const { return socket_ && socket_->IsConnected(); }
  // Returns false if there is no connection or no such user.
  bool IsLoggedIn(const std::string& serviceId, const std::string& subId) const;

  // The session receives the result as a Base.InternalConnect. An existing connection is kept and counts as a success.
  void Connect(const std::string& ip, int port);
  void WriteFrame(const std::string& frame) { socket_->Send(frame); }  // must only be called while connected
  void Disconnect(const std::string& reason);  // calls onDisconnect if the connection was established
  // Called when an established connection ends. A replacement should also call DefaultDisconnect. Otherwise, users stay
  // logged in, and the session's onDisconnectListeners are not called.
  std::function<void(const std::string& reason)> onDisconnect = [this](auto& reason) { DefaultDisconnect(reason); };
  // Marks all users as logged out and queues a Base.InternalSocketClose for the session.
  void DefaultDisconnect(const std::string& reason);
  void Clear();  // calls Disconnect, and drops all queued and pending requests

  // Returns whether an internal message belongs to the last Connect.
  bool IsFromLastConnect(const Base::Header& internalHeader) const { return internalHeader.seq() == lastConnectId_; }

  // The steps of Connector::Update, in this order.
  void Sender();        // sends the next request of each agent that is not waiting for a reply
  void Receiver();      // stores newly arrived bytes, and queues the result of a successful connect
  void Dispatcher();    // passes the received messages to the agents, then handles the end of the connection
  void TimeoutCheck();  // handles expired requests, pings and connection attempts; may close the connection
  void SendPing();      // only if a ping is due

  Connector& connector;
  std::vector<PacketManager*> requestSenders;  // in the order in which their agents were created
  // Whether the session is authenticated. Can still be true after a lost connection.
  bool isSessionAuthenticated = false;
  int lastRequestSeq = 0;  // sequence number; shared by all agents, and never reset

 private:
  void ForEachRequestSender(void (PacketManager::*step)());
  void QueueInternalMessage(const Message& message);  // to the session; nothing is sent
  void QueueConnectResult(bool result);
  void DispatchFrames();
  // Closes the socket and reports a disconnect or a failed connect. `error` is empty if the server closed it.
  void HandleSocketEnd(std::string error);

  IoThread ioThread_;
  std::optional<NexlowSocket> socket_;  // exists as soon as Connect starts an attempt
  Clock::time_point connectStartedAt_;
  // Each call of Connect decreases this id. Internal messages have the id as their sequence number. Ids are negative,
  // so that IsFromLastConnect is false for all messages from the server.
  int lastConnectId_ = -1;
  // Messages to the session. Clear keeps them, because they may report the loss of the connection.
  std::deque<NexlowPacket> internalMessages_;
  NexlowPacket reusableFrame_;  // the last frame, whose memory is used for the next one
  int expectPongCnt_ = 0;       // pings sent since the last byte was received
  Clock::time_point nextPingAt_ = Clock::time_point::min();
};

}  // namespace plazio
