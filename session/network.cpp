#include "session/network.h"

#include "protocol/PlazioGameProto.pb.h"
#include "toolkit/device_info.h"

namespace plazio {

UserAgent* BrovikNetworkSender::GetUserOrReconnect(const Message& message, const char* callName) {
  if (*isTestMode) return nullptr;
  UserAgent* user = Util::GetUser();
  if (user && user->IsLogind()) return user;
  ShowMessageLog(Direction::Sent, WireName(message));  // although the message is dropped
  // Without a reconnect manager, there never was a connection, because a developer views a single scene.
  const bool hasReconnectManager = bool(restoreConnection);
  Logger::Log(message.GetTypeName() + callName + " Error Server Not Connected", /*category=*/"",
              hasReconnectManager ? LogType::Error : LogType::Warning);
  restoreConnection();
  return nullptr;
}

int BrovikNetworkSender::Send(const Message& message, SendMode sendMode) {
  if (sendMode == SendMode::AfterPreviousReply) return Request(message);
  if (UserAgent* user = GetUserOrReconnect(message, /*callName=*/" Send")) user->Send(message);
  return 0;
}

int BrovikNetworkSender::Request(const Message& message, int timeoutMilliseconds) {
  UserAgent* user = GetUserOrReconnect(message);
  return user ? user->Request(Packet(message, timeoutMilliseconds)) : 0;
}

void CloseNexlowSocket(bool isShowPopup, const std::string& reason) {
  Connector& connector = BrovikCoreInspector::Instance()->connector;
  if (connector.IsConnected()) Logger::Error("CLOSE_SOCKET: " + reason);
  // Set even without a connection, because the event of an earlier disconnect may still arrive.
  isShowDisconnectPopup = isShowPopup;
  connector.CloseSocket();  // also stops a connection that is still being opened
}

void RequestEnterLobby(GameType game) {
  Common::EnterLobbyReq request;
  if (game != GameType::None && game != GameType::AIO) request.set_game_type(GetGameID(game));
  request.set_is_private_game(true);  // all clients send this
  BrovikNetworkSender::Send(request);
}

Payload GetDevicePayload() { return Payload().Add(Packet(/*command=*/"", PluginUtil::GetDeviceInfo())); }

}  // namespace plazio
