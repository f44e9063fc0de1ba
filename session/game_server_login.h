// The steps to the game server: connect, authenticate, log in. LoginSceneManager and ReconnectManager derive from this
// class and decide what follows each step.
#pragma once
#include "net/connector.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

class GameServerLogin {
 public:
  // Starts connecting to one of the configuration's servers. Returns false if the configuration has none.
  static bool StartConnecting();
  // Whether the server kept the player's seat at a table, where a hand may be in progress. Set at each login and reset
  // when the player enters a channel, because the server lets nobody with a seat into a channel.
  static inline PerRun<bool> hasKeptSeat;

 protected:
  static constexpr int maxLoginRetries = 4;  // after the server refused a login

  ~GameServerLogin() = default;
  static Connector& GetConnector() { return BrovikCoreInspector::Instance()->connector; }
  static void Authenticate();
  // If `isForceKickOut` is true, the player's session on another device ends, unless a hand is in progress there. Only
  // the all-in-one app uses `channelId`; an empty string means GetAIOChannelID(). A single-game app logs in to any of
  // its own channels.
  static void ReqLogin(bool isForceKickOut, std::string channelId = "");

  // Returns whether the server kept a seat in a game that this app does not have.
  static bool IsSeatInOtherApp(const Common::LoginResult& result);

  // Calls the virtual methods when the server replies.
  void ListenToServerWhileActive(Component& component);

  virtual void RcvConnect(bool isSuccessful) = 0;         // the next step is Authenticate()
  virtual void RcvAuthentication(bool isSuccessful) = 0;  // the next step is ReqLogin()
  virtual void OnDisconnect(const std::string& reason) = 0;
  // Called if any request fails or times out, not only those of the login.
  virtual void OnError(ErrorCode code, const std::string& failedRequest) = 0;
  virtual void OnJoinRoomError(ErrorCode) {}  // the room does not exist, or the player has a seat in some room
  // `result` is null if the login failed or the server's reply is unreadable.
  virtual void RcvLogin(LoginResultType type, const std::string& channelId, const Common::LoginResult* result) = 0;
};

}  // namespace plazio
