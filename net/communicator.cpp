#include "net/communicator.h"

#include "net/connector.h"

namespace plazio {

Communicator::Communicator(Connector& connector) : LogHooks(connector), connector(connector) {}

bool Communicator::IsLoggedIn(const std::string& serviceId, const std::string& subId) const {
  const UserAgent* user = connector.GetUser(serviceId, subId);
  return IsConnected() && user && user->IsLogind();
}

void Communicator::ForEachRequestSender(void (PacketManager::*step)()) {
  // Without iterators, because a step may add a request sender.
  for (size_t i = 0; i < requestSenders.size(); ++i) (requestSenders[i]->*step)();
}

void Communicator::QueueInternalMessage(const Message& message) {
  NexlowPacket packet(message);
  packet.header.set_seq(lastConnectId_);
  internalMessages_.push_back(std::move(packet));
}

void Communicator::QueueConnectResult(bool result) {
  Base::InternalConnect connect;
  connect.set_result(result);
  QueueInternalMessage(connect);
}

void Communicator::Connect(const std::string& ip, int port) {
  Log(NetLogLevel::LV4, "[ReqConnect] Called");
  Log(NetLogLevel::LV4, "[Brovik Server IP >> ", ip, "] [ Port >> ", port, "]");
  if (!IsConnected()) Clear();  // drops what is left of an earlier connection
  // The new id must not be set before Clear, because the messages that Clear queues belong to the earlier connection.
  --lastConnectId_;
  if (IsConnected()) {
    // Only Receiver updates wasEverConnected. If it is still false, the next Receiver call reports the connection.
    if (socket_->wasEverConnected) QueueConnectResult(true);
    return;
  }
  socket_.emplace(ioThread_.Context(), ip, port);
  connectStartedAt_ = connector.clock();
}

void Communicator::Disconnect(const std::string& reason) {
  const bool wasConnected = socket_ && socket_->wasEverConnected;
  socket_.reset();
  if (wasConnected) onDisconnect(reason);
}

void Communicator::DefaultDisconnect(const std::string& reason) {
  for (const auto& user : connector.GetUsers()) user->isLogin_ = false;
  Base::InternalSocketClose close;
  close.set_reason(reason);
  QueueInternalMessage(close);
}

void Communicator::Clear() {
  expectPongCnt_ = 0;
  isSessionAuthenticated = false;
  Log(NetLogLevel::LV1, "Clear");
  Log(NetLogLevel::LV1, "FlushNetworkQueue");
  ForEachRequestSender(&PacketManager::FlushQueue);
  Disconnect("Disconnected");
}

void Communicator::Sender() { ForEachRequestSender(&PacketManager::Sender); }

void Communicator::Receiver() {
  if (!socket_) return;
  const bool wasConnectedBefore = socket_->wasEverConnected;
  const bool hasReceivedBytes = socket_->Poll();
  if (hasReceivedBytes) expectPongCnt_ = 0;
  if (!wasConnectedBefore && socket_->wasEverConnected) QueueConnectResult(true);
}

void Communicator::Dispatcher() {
  // Messages that listeners add now are dispatched by the next Update. The queue can be empty before `count` is reached
  // if a listener calls Update itself.
  const size_t count = internalMessages_.size();
  for (size_t i = 0; i < count && !internalMessages_.empty(); ++i) {
    NexlowPacket message = std::move(internalMessages_.front());
    internalMessages_.pop_front();
    connector.GetSession()->OnDispatch(message);
  }
  DispatchFrames();
  // Frames that arrived before the connection ended are dispatched first, because they often contain the reason.
  if (socket_ && socket_->endReason) HandleSocketEnd(*socket_->endReason);
}

void Communicator::DispatchFrames() {
  ForEachRequestSender(&PacketManager::StopDroppingFrames);
  // A local variable, because a listener may call Update, which would overwrite the member.
  NexlowPacket frame = std::move(reusableFrame_);
  try {
    while (socket_ && socket_->parser.GetMessage(frame)) {  // a listener may close the connection, which resets socket_
      if (frame.packet.command == "Pong") {
        Log(NetLogLevel::LV4, "[Pong][Receive] Called");
      } else if (UserAgent* user = connector.GetUser(frame.header.service(), frame.header.subid())) {
        user->packetManager_.Receive(frame);
      } else {
        connector.GetSession()->packetManager_.Receive(frame);
      }
    }
  } catch (const FrameError& error) {
    socket_->endReason = error.what();
  }
  reusableFrame_ = std::move(frame);
}

void Communicator::HandleSocketEnd(std::string error) {
  if (!error.empty()) Log(LogLevel::Error, "Socket Exception", error);
  if (socket_->wasEverConnected) {
    Disconnect(error.empty() ? "Disconnected" : error);
  } else {
    socket_.reset();
    QueueConnectResult(false);
  }
}

void Communicator::TimeoutCheck() {
  ForEachRequestSender(&PacketManager::Timeout);
  const std::chrono::seconds connectLimit(connector.defaultReqestTimeout);
  if (socket_ && !socket_->wasEverConnected && connector.clock() - connectStartedAt_ > connectLimit)
    HandleSocketEnd("connect timed out");
  if (isSessionAuthenticated && expectPongCnt_ > connector.pingDisconnectCount) {
    Log(NetLogLevel::LV1, "Ping Timeout Disconnect");
    Clear();
  }
}

void Communicator::SendPing() {
  if (!isSessionAuthenticated || connector.pingInterval == 0) return;
  const Clock::time_point now = connector.clock();
  if (now < nextPingAt_) return;
  Log(NetLogLevel::LV4, "[Ping][Request] Called");
  connector.GetSession()->Send(Base::Ping());
  nextPingAt_ = now + std::chrono::seconds(connector.pingInterval);
  ++expectPongCnt_;
}

}  // namespace plazio
