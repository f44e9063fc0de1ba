// The client's connection to the game server, with its session and its users.
//
// Used from one thread only. All listeners are called from within Update.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "net/communicator.h"
#include "net/session_agent.h"
#include "net/user_agent.h"

namespace plazio {

class Connector : public LogHooks {
 public:
  // Settings. They can be changed at any time, but log hooks must be added before Init, which copies them.
  int defaultReqestTimeout = 15;  // seconds; also the limit for a connect
  int defaultRetryCount = 0;      // how often a request without a reply is sent again
  int pingInterval = 3;           // seconds; 0 turns pings off
  int pingDisconnectCount = 5;    // after more unanswered pings than this, the connection is closed
  std::function<Clock::time_point()> clock = Clock::now;
  Event<UserAgent&> registerUser;  // called for each new user agent

  void Init();  // creates the session; must be called once; until then, methods that return a pointer return null
  // Call this once per game frame. If a handler in one of the on…Listeners throws, the exception reaches the caller,
  // and the next call continues with the next message. In a batch (MultiMessage), an exception reaches the caller
  // only if it comes from the reply. Exceptions from the batch's other messages are logged.
  //
  // An unreadable message is only logged. If it is a reply, its request counts as timed out.
  void Update();

  // Changes as soon as the connection does, before the session's listeners are called.
  bool IsConnected() const { return communicator_ && communicator_->IsConnected(); }
  // Whether the session is authenticated. Users log in afterwards.
  bool IsAuthenticated() const { return IsConnected() && communicator_->isSessionAuthenticated; }
  // Closes the connection, or stops the attempt to connect. The next Update calls onDisconnectListeners, but only if
  // onConnectListeners were called for this connection.
  void CloseSocket();
  Communicator* GetCommunicator() const { return communicator_.get(); }  // apps can replace its onDisconnect

  // The agents live as long as the connector.
  SessionAgent* GetSession() const { return session_.get(); }
  // Returns the existing agent if there is one. The server accepts a login only if `subId` is the `deviceId` of
  // SessionAgent::Authenticate.
  UserAgent* CreateUser(const std::string& serviceId, const std::string& subId);
  UserAgent* GetUser(std::string_view serviceId, std::string_view subId) const;  // null if there is none
  // Includes users that are not logged in.
  const std::vector<std::unique_ptr<UserAgent>>& GetUsers() const { return users_; }

 private:
  std::unique_ptr<Communicator> communicator_;
  std::unique_ptr<SessionAgent> session_;
  std::vector<std::unique_ptr<UserAgent>> users_;
};

}  // namespace plazio
