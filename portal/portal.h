// A local replacement for all servers of the apps, for tests and the program. It is used from a single thread.
#pragma once
#include "portal/server.h"

namespace plazio {

class Portal {
 public:
  explicit Portal(PortalOptions options = {}) : server(std::move(options)) {}

  // Handles received messages and due timers. Call it between the client's frames.
  void Poll() { server.Poll(); }
  void SkipTime(double seconds) { server.testState.skippedSeconds += seconds; }  // on the server's clock only
  std::string ConfigUrl() const { return server.WebUrl() + "/config"; }
  int GamePort() const { return server.sockets.GamePort(); }
  int HttpPort() const { return server.sockets.HttpPort(); }

  // Returns a new login token, as the platform gets it from a sign-in.
  std::string IssueLoginToken(int64_t account) {
    return server.accounts.IssueToken(account, Accounts::TokenKind::Login);
  }
  int64_t MakeAccount(const std::string& nickname = "");  // without a nickname, the player is asked for one

  void SetGold(int64_t account, int64_t gold);
  void MakeTopUpCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel);
  void Ban(int64_t account, const std::string& reason);
  void Disconnect(int64_t account);
  void InjectFault(Fault fault);  // see test_state.h
  // Does the same for a body such as {"switch":"drop","name":"RoomInfoReply","when":"before"}.
  HttpResponse HandleFaultRequest(const HttpRequest& request);
  // Sets the cards of the next hand: the protocol's card numbers for each seat in the hand, and the seat that leads. In
  // Tien len there is no pick before it.
  void AddPresetDeal(std::vector<std::vector<int>> hands, int leader, int mission = -1) {
    server.testState.presetDeals.push_back({std::move(hands), leader, mission});
  }
  void Push(int64_t account, const Message& message) { server.Push(account, message); }

  // Sent and received messages, such as "> LoginReq 2" and "< LoginRes 2".
  const std::vector<std::string>& Trace() const { return server.testState.trace; }
  std::vector<std::string>& Errors() { return server.testState.errors; }  // empty unless a test causes errors

  Server server;
};

}  // namespace plazio
