// The steps to the game server: connect, authenticate, log in. LoginSceneManager and ReconnectManager derive from this
// class and decide what follows each step.
#pragma once
#include "net/connector.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

class GameServerLogin {
 public:
  static bool Connect();  // to any server of the configuration; false: the configuration has none
  // The last login has found the player seated at a table, where a hand may be running. Stays true until the player
  // enters a channel, because the server lets nobody with a seat into one.
  static inline PerRun<bool> hasKeptSeat;

 protected:
  ~GameServerLogin() = default;
  static Connector& GetConnector() { return BrovikCoreInspector::Instance()->connector; }
  static void Authenticate();
  // The all-in-one app logs in to `channelId`; empty: to the channel for all games. A single-game app ignores it and
  // logs in to any of its own channels.
  static void ReqLogin(bool isForceKickOut, std::string channelId = "");

  // Whether the player's seat is in a game that this app does not have, so that it cannot open the table.
  static bool IsSeatInOtherApp(const Common::LoginResult& result);

  void ListenToServer(Component& listener);  // until the listener goes inactive
  virtual void RcvConnect(bool result) = 0;
  virtual void RcvAuthentication(bool result) = 0;
  // result: null if the login has failed or the server's reply is unreadable.
  virtual void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) = 0;
  virtual void OnDisconnect(const std::string& reason) = 0;
  virtual void OnError(ErrorCode code, const std::string& command) = 0;
  virtual void OnRoomError(ErrorCode) {}  // the player is in the room already, or it does not exist
};

}  // namespace plazio
