#include "session/network.h"

#include "protocol/PlazioGameProto.pb.h"
#include "toolkit/device_info.h"

namespace plazio {

UserAgent* BrovikNetworkSender::GetUserOrReconnect(const Message& message, const char* what) {
  if (*isTestMode) return nullptr;
  UserAgent* user = Util::GetUser();
  if (user && user->IsLogind()) return user;
  ShowMessageLog(Direction::Sent, WireName(message));
  // Without a reconnect manager there never was a connection: a developer views a single scene.
  const bool isLost = bool(restoreConnection);
  Logger::Log(message.GetTypeName() + what + " Error Server Not Connected", "",
              isLost ? LogType::Error : LogType::Warning);
  restoreConnection();
  return nullptr;
}

int BrovikNetworkSender::Send(const Message& message, SendMode travels) {
  if (travels == SendMode::Queued) return Request(message);
  if (UserAgent* user = GetUserOrReconnect(message, " Send")) user->Send(message);
  return 0;
}

int BrovikNetworkSender::Request(const Message& message, int timeout) {
  UserAgent* user = GetUserOrReconnect(message);
  return user ? user->Request(Packet(message, timeout)) : 0;
}

void CloseNexlowSocket(bool isShowPopup, const std::string& reason) {
  Connector& connector = BrovikCoreInspector::Instance()->connector;
  if (connector.IsConnected()) Logger::Error("CLOSE_SOCKET: " + reason);
  isShowDisconnectPopup = isShowPopup;  // also if the server has closed the connection and that event is still to come
  connector.CloseSocket();              // also stops a connection that is still being opened
}

void RequestEnterLobby(GameType game) {
  Common::EnterLobbyReq request;
  if (game != GameType::None && game != GameType::AIO) request.set_game_type(GetGameID(game));
  request.set_is_private_game(true);
  BrovikNetworkSender::Send(request);
}

Payload GetDevicePayload() { return Payload().Add(Packet("", PluginUtil::GetDeviceInfo())); }

}  // namespace plazio
