// A local replacement for all servers of the apps, for tests and for the program `portal`. All functions must be called
// on the same thread.
#pragma once
#include "portal/server.h"

namespace plazio {

class Portal {
 public:
  explicit Portal(PortalOptions options = {}) : server(std::move(options)) {}

  // Handles received messages and due timers. Call it between the client's frames.
  void Poll() { server.Poll(); }
  // Sets the server's clock forward. Timers that are due then run in the next Poll.
  void SkipTime(double seconds) { server.testState.skippedSeconds += seconds; }
  std::string ConfigUrl() const { return server.WebUrl() + "/config"; }
  int GamePort() const { return server.sockets.GamePort(); }
  int HttpPort() const { return server.sockets.HttpPort(); }

  // Returns a new login token, like those that the client gets when a player signs in.
  std::string IssueLoginToken(int64_t account) {
    return server.accounts.IssueToken(account, Accounts::TokenKind::Login);
  }
  // Returns the account's id. If the nickname is empty, the client asks the player for one.
  int64_t MakeAccount(const std::string& nickname = "");

  void SetGoldSilently(int64_t account, int64_t gold);  // without sending the client the new balance
  void MakeTopUpCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel);
  void BanFromNextLogin(int64_t account, const std::string& reason);  // a running session continues
  void Disconnect(int64_t account);
  void InjectFault(InjectedFault fault);  // test_state.h lists all faults
  // Injects the fault in the request's body, such as {"switch":"drop","name":"RoomInfoReply","when":"before"}.
  HttpResponse InjectRequestedFault(const HttpRequest& request);
  // Sets the cards of the next hand of Tien len, Mau binh or Xi to, at any table. Further calls set the cards of the
  // hands after it. `hands` has the protocol's card numbers for each player in the hand, in the order of their seats.
  // Only Tien len uses the other two. `leaderSeat` plays first, without the card pick that usually decides this; -1 is
  // the player with the lowest card. `handMission` is the protocol's number of the hand's extra task; -1 is none.
  void QueuePresetDeal(std::vector<std::vector<int>> hands, int leaderSeat, int handMission = -1) {
    server.testState.presetDeals.push_back({std::move(hands), leaderSeat, handMission});
  }
  void Push(int64_t account, const Message& message) { server.Push(account, message); }

  // Received and sent messages with their sequence numbers, such as "> LoginReq 2" and "< LoginRes 2".
  const std::vector<std::string>& Trace() const { return server.testState.messageTrace; }
  std::vector<std::string>& Errors() { return server.testState.errors; }  // what the server has logged

  Server server;
};

}  // namespace plazio
