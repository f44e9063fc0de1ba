// The door to the game server: one connection, one session, the users on it.
//
// Everything here runs on one thread, and everything that happens is told from within Update.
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
  // Set these before Init; of the log hooks, those count that are there when it is called.
  int defaultReqestTimeout = 15;  // seconds; also what a connect may take
  int defaultRetryCount = 0;      // writes of a request after the first
  int pingInterval = 3;           // seconds; 0: no pings
  int pingDisconnectCount = 5;    // the connection is dropped when more pings than this are unanswered
  std::function<Clock::time_point()> clock = Clock::now;
  Event<UserAgent&> registerUser;  // a user agent was made

  void Init();
  void Update();  // once per frame; what a listener throws comes out here, and the next call goes on behind it

  bool IsConnected() const { return communicator_ && communicator_->IsConnected(); }
  bool IsAuthenticated() const { return IsConnected() && communicator_->isAuthenticated; }
  void CloseSocket();  // reported like any other disconnect
  // Once there is one: with onDisconnect, for an app that wants something else done about the end of a connection.
  Communicator* GetCommunicator() const { return communicator_.get(); }

  // The agents live as long as this does. Before Init there are none.
  SessionAgent* GetSession() const { return session_.get(); }
  UserAgent* CreateUser(const std::string& serviceId, const std::string& subId);  // the one that is there, or a new one
  UserAgent* GetUser(std::string_view serviceId, std::string_view subId) const;
  const std::vector<std::unique_ptr<UserAgent>>& GetUsers() const { return users_; }

 private:
  std::unique_ptr<Communicator> communicator_;
  std::unique_ptr<SessionAgent> session_;
  std::vector<std::unique_ptr<UserAgent>> users_;
};

}  // namespace plazio
