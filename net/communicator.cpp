#include "net/communicator.h"

#include "net/connector.h"

namespace plazio {

Communicator::Communicator(Connector& connector) : LogHooks(connector), connector(connector) {}

bool Communicator::IsLoggedIn(const std::string& serviceId, const std::string& subId) const {
  const UserAgent* user = connector.GetUser(serviceId, subId);
  return IsConnected() && user && user->IsLogind();
}

void Communicator::EachManager(void (PacketManager::*step)()) {
  for (size_t i = 0; i < packetManagers.size(); ++i) (packetManagers[i]->*step)();  // a step may add an agent
}

void Communicator::Record(const Message& record) { records_.emplace_back(record).header.set_seq(connectSeq_); }

void Communicator::RecordConnect(bool result) {
  Base::InternalConnect connect;
  connect.set_result(result);
  Record(connect);
}

void Communicator::Connect(const std::string& ip, int port) {
  Log(NetLogLevel::LV4, "[ReqConnect] Called");
  Log(NetLogLevel::LV4, "[Brovik Server IP >> ", ip, "] [ Port >> ", port, "]");
  if (!IsConnected()) Clear();  // nothing of an earlier connection reaches into this one
  --connectSeq_;
  if (IsConnected()) {
    if (socket_->isConnectInit) RecordConnect(true);  // else the next Update tells it anyway
    return;
  }
  socket_.emplace(ioThread_.Context(), ip, port);
  connectTime_ = connector.clock();
}

void Communicator::Disconnect(const std::string& reason) {
  const bool wasConnected = socket_ && socket_->isConnectInit;
  socket_.reset();
  if (wasConnected) onDisconnect(reason);
}

void Communicator::DefaultDisconnect(const std::string& reason) {
  for (const auto& user : connector.GetUsers()) user->isLogin_ = false;
  Base::InternalSocketClose close;
  close.set_reason(reason);
  Record(close);
}

void Communicator::Clear() {
  expectPongCnt_ = 0;
  isAuthenticated = false;
  Log(NetLogLevel::LV1, "Clear");
  Log(NetLogLevel::LV1, "FlushNetworkQueue");
  EachManager(&PacketManager::FlushQueue);
  Disconnect("Disconnected");
}

void Communicator::Sender() { EachManager(&PacketManager::Sender); }

void Communicator::Receiver() {
  if (!socket_) return;
  const bool wasConnected = socket_->isConnectInit;
  if (socket_->Look()) expectPongCnt_ = 0;
  if (socket_->isConnectInit && !wasConnected) RecordConnect(true);
}

void Communicator::Dispatcher() {
  for (size_t now = records_.size(); now > 0 && !records_.empty(); --now) {
    NexlowPacket record = std::move(records_.front());
    records_.pop_front();
    connector.GetSession()->OnDispatch(record);
  }
  DispatchFrames();
  // Only now, so that what came before the end is heard first: it often says why.
  if (socket_ && socket_->end) End(*socket_->end);
}

void Communicator::DispatchFrames() {
  EachManager(&PacketManager::BeginDispatch);
  NexlowPacket frame = std::move(frame_);
  try {
    while (socket_ && socket_->received.GetMessage(frame)) {  // a listener may end the connection
      if (frame.packet.command == "Pong") {
        Log(NetLogLevel::LV4, "[Pong][Receive] Called");
      } else if (UserAgent* user = connector.GetUser(frame.header.service(), frame.header.subid())) {
        user->packetManager_.Receive(frame);
      } else {
        connector.GetSession()->packetManager_.Receive(frame);
      }
    }
  } catch (const FrameError& error) {
    socket_->end = error.what();
  }
  frame_ = std::move(frame);
}

void Communicator::End(std::string error) {
  if (!error.empty()) Log(LogLevel::Error, "Socket Exception", error);
  if (socket_->isConnectInit) {
    Disconnect(error.empty() ? "Disconnected" : error);
  } else {
    socket_.reset();
    RecordConnect(false);
  }
}

void Communicator::TimeoutCheck() {
  EachManager(&PacketManager::Timeout);
  const std::chrono::seconds connectLimit(connector.defaultReqestTimeout);
  if (socket_ && !socket_->isConnectInit && connector.clock() - connectTime_ > connectLimit) End("connect timed out");
  if (isAuthenticated && expectPongCnt_ > connector.pingDisconnectCount) {
    Log(NetLogLevel::LV1, "Ping Timeout Disconnect");
    Clear();
  }
}

void Communicator::SendPing() {
  if (!isAuthenticated || connector.pingInterval == 0) return;
  const Clock::time_point now = connector.clock();
  if (now < nextPing_) return;
  Log(NetLogLevel::LV4, "[Ping][Request] Called");
  connector.GetSession()->Send(Base::Ping());
  nextPing_ = now + std::chrono::seconds(connector.pingInterval);
  ++expectPongCnt_;
}

}  // namespace plazio
