#include "net/packet_manager.h"

#include <algorithm>
#include <ctime>
#include <iomanip>

#include "net/connector.h"

namespace plazio {
namespace {

struct CurrentTimeOfDay {};  // prints the current time, such as 21:40:07
std::ostream& operator<<(std::ostream& out, CurrentTimeOfDay) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return out << std::put_time(&local, "%T");
}

// Some callers pass the timeout in milliseconds, see Packet::reqTimeout.
std::string MakeFrame(const Packet& packet, int seq, int timeoutSecondsOrMs) {
  Base::Header header;
  header.set_msg_name(packet.command);
  header.set_service(packet.serviceId);
  header.set_subid(packet.subId);
  header.set_seq(seq);
  header.set_timeout(timeoutSecondsOrMs);
  header.set_uncompress_size(packet.unCompressSize);
  return EncodeFrame(std::move(header), packet.buf);
}

// A number above the default is in milliseconds. The result is then at least the default.
std::chrono::seconds ConvertTimeoutIfMs(int secondsOrMs, int defaultSeconds) {
  if (secondsOrMs <= defaultSeconds) return std::chrono::seconds(secondsOrMs);
  return std::chrono::seconds(std::max(defaultSeconds, secondsOrMs / 1000));
}

}  // namespace

PacketManager::PacketManager(Communicator& communicator, IAgent& agent) : communicator_(communicator), agent_(agent) {
  communicator.requestSenders.push_back(this);
}

bool PacketManager::CheckState(const Packet& packet) const {
  const std::string& name = packet.command;
  if (!communicator_.IsConnected()) {
    communicator_.Log(LogLevel::Warn, "Not Connected Brovik Server. Need Connection For Request : msgName=", name);
    return false;
  }
  // This client never sends a ReconnectReq.
  if (!communicator_.isSessionAuthenticated && name != "AuthenticationReq" && name != "ReconnectReq") {
    // Unlike other warnings, this one also reaches log hooks that were added after Init.
    communicator_.connector.Log(
        LogLevel::Warn, "Communicator.SendPacket Error : game message before Authenticate-done : sendMsg =", name);
    return false;
  }
  const bool isFromSession = packet.serviceId.empty();
  if (isFromSession || communicator_.IsLoggedIn(packet.serviceId, packet.subId) || name == "LoginReq") {
    return true;
  }
  communicator_.Log(LogLevel::Warn, "Communicator.SendPacket Error : game message before Login-done : sendMsg =", name);
  return false;
}

int PacketManager::Request(const Packet& packet) {
  if (!CheckState(packet)) return 0;
  const Connector& settings = communicator_.connector;
  const int timeout = packet.reqTimeout ? packet.reqTimeout : settings.defaultReqestTimeout;
  const int seq = ++communicator_.lastRequestSeq;
  sendQueue_.push_back({.msgName = packet.command,
                        .service = packet.serviceId,
                        .seq = seq,
                        .byteSend = MakeFrame(packet, seq, timeout),
                        .timeout = ConvertTimeoutIfMs(timeout, settings.defaultReqestTimeout),
                        .retryCount = packet.retryCount ? packet.retryCount : settings.defaultRetryCount});
  communicator_.Log(NetLogLevel::LV2, "[PacketManager][Request][", packet.command, "] [", CurrentTimeOfDay(), "]");
  return seq;
}

void PacketManager::Send(const Packet& packet) {
  if (!CheckState(packet)) return;
  communicator_.WriteFrame(MakeFrame(packet, /*seq=*/0, /*timeoutSecondsOrMs=*/0));  // nothing waits for a reply
  if (packet.command == "Ping") return;
  communicator_.Log(NetLogLevel::LV2, "[PacketManager][Send][", packet.command, "] [", CurrentTimeOfDay(), "]");
  communicator_.Log(NetLogLevel::LV1, "[SND] >> [service:", packet.serviceId, "] [seq:0] [msgName:", packet.command,
                    "]");
}

void PacketManager::FlushQueue() {
  sendRequest_.reset();
  sendQueue_.clear();
  isDroppingFrames_ = true;
}

void PacketManager::Transmit(RequestObject& request) {
  ++request.sendCount;
  request.sendTime = communicator_.connector.clock();
  communicator_.WriteFrame(request.byteSend);
}

void PacketManager::Sender() {
  if (sendRequest_ || sendQueue_.empty() || !communicator_.IsConnected()) return;
  RequestObject request = std::move(sendQueue_.front());
  sendQueue_.pop_front();
  if (!communicator_.isSessionAuthenticated && request.msgName != "AuthenticationReq") {
    communicator_.Disconnect("send " + request.msgName + " message but not authenticated");
    return;
  }
  sendRequest_ = std::move(request);
  Transmit(*sendRequest_);
  communicator_.Log(NetLogLevel::LV1, "[REQ] >> [service:", sendRequest_->service, "] [seq:", sendRequest_->seq,
                    "] [msg:", sendRequest_->msgName, "]");
}

void PacketManager::Receive(NexlowPacket& frame) {
  if (isDroppingFrames_) return;
  const std::string& name = frame.packet.command;
  const int seq = frame.header.seq();
  communicator_.Log(NetLogLevel::LV1, "[RCV] << [service:", frame.header.service(), "] [seq:", seq, "] [msg:", name,
                    "]");
  std::string requestName;  // empty if the frame is not a reply
  if (seq != 0) {
    if (!sendRequest_ || seq != sendRequest_->seq) {
      communicator_.Log(NetLogLevel::LV1, "[RCV] << this un-awaited packet will be ignored. msg:", name);
      return;
    }
    requestName = std::move(sendRequest_->msgName);
    sendRequest_.reset();
  }
  communicator_.Log(NetLogLevel::LV2, "[PacketManager][Dispatch] [", name, "]");
  try {
    agent_.OnDispatch(frame);
  } catch (const ParseError& error) {
    communicator_.Log(LogLevel::Error, name, " cannot be read: ", error.what());
    if (!requestName.empty()) agent_.OnTimeout(requestName, seq);
  }
}

void PacketManager::Timeout() {
  if (!sendRequest_) return;
  if (!communicator_.IsConnected()) {
    communicator_.Log(LogLevel::Error, "Not Connected Brovik Server. Need Connection For Request.");
    return;
  }
  RequestObject& request = *sendRequest_;
  if (communicator_.connector.clock() - request.sendTime < request.timeout) return;
  if (request.sendCount <= request.retryCount) {
    communicator_.Log(LogLevel::Warn, "[Timeout] ", request.msgName, ". retry ", request.sendCount);
    Transmit(request);
    return;
  }
  const std::string name = request.msgName;
  const int seq = request.seq;
  sendRequest_.reset();
  communicator_.Log(LogLevel::Warn, "[Timeout] ", name, " is Expired!");
  agent_.OnTimeout(name, seq);
}

}  // namespace plazio
