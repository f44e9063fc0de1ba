// The hub behind Connector: it holds the connection and runs the steps of the pump.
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
  explicit Communicator(Connector& connector);  // takes over the log hooks that it has now

  bool IsConnected() const { return socket_ && socket_->IsConnected(); }
  bool IsLoggedIn(const std::string& serviceId, const std::string& subId) const;

  void Connect(const std::string& ip, int port);  // a Base.InternalConnect tells the outcome
  void Write(const std::string& frame) { socket_->Send(frame); }
  void Disconnect(const std::string& reason);
  // What is done about the end of a connection. The default: all users are logged out, and a Base.InternalSocketClose
  // tells it.
  std::function<void(const std::string& reason)> onDisconnect = [this](auto& reason) { DefaultDisconnect(reason); };
  void DefaultDisconnect(const std::string& reason);
  void Clear();  // no connection, nothing queued, nothing awaited

  // Of a record that the communicator made: whether Connect was not called again since.
  bool IsFromLastConnect(const Base::Header& record) const { return record.seq() == connectSeq_; }

  // The steps of the pump, in this order.
  void Sender();
  void Receiver();
  void Dispatcher();
  void TimeoutCheck();
  void SendPing();

  Connector& connector;
  std::vector<PacketManager*> packetManagers;  // in the order in which the agents were made
  bool isAuthenticated = false;
  int packetSeq = 0;  // of the last request, over all agents and connections

 private:
  void ForEachManager(void (PacketManager::*step)());
  void QueueInternalMessage(const Message& record);
  void QueueConnectResult(bool result);
  void DispatchFrames();
  void HandleSocketEnd(std::string error);  // of the socket; empty: the other side closed

  IoThread ioThread_;
  std::optional<NexlowSocket> socket_;
  Clock::time_point connectTime_;
  int connectSeq_ = -1;  // one lower with each Connect
  std::deque<NexlowPacket>
      internalMessages_;      // for the session; kept when queues are flushed, or a drop could go unnoticed
  NexlowPacket frameBuffer_;  // between frames: storage to be used again
  int unansweredPings_ = 0;   // pings since the last byte came
  Clock::time_point nextPing_ = Clock::time_point::min();
};

}  // namespace plazio
