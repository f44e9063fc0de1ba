// The road to the game server: connect, authenticate, log in. Signing in and reconnecting go it, and say what follows.
#pragma once
#include "net/connector.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

class GameServerLogin {
 public:
  static bool Connect();  // to any server of the configuration; false when it has none
  // The last login has found him at a table, where a hand may run. Until a channel lets him in: with a seat none does.
  static inline PerRun<bool> hasKeptSeat;

 protected:
  ~GameServerLogin() = default;
  static Connector& GetConnector() { return BrovikCoreInspector::Instance()->connector; }
  static void Authenticate();
  // The build of all games logs in on this channel, or on that of all games; a game's own on any of its channels.
  static void ReqLogin(bool isForceKickOut, std::string channelId = "");

  // He sits at a game that this build does not have: it has no table to lead him back to.
  static bool IsSeatInOtherApp(const Common::LoginResult& result);

  void ListenToServer(Component& listener);  // until it goes inactive
  virtual void RcvConnect(bool result) = 0;
  virtual void RcvAuthentication(bool result) = 0;
  // Without a result: refused by the library, or not readable.
  virtual void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) = 0;
  virtual void OnDisconnect(const std::string& reason) = 0;
  virtual void OnError(ErrorCode code, const std::string& command) = 0;
  virtual void OnRoomError(ErrorCode) {}  // he sits there already, or the room does not exist
};

}  // namespace plazio
