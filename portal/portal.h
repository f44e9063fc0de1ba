// The local stand-in for every server, as tests and the program use it: one object, no threads, no locks.
#pragma once
#include "portal/server.h"

namespace plazio {

class Portal {
 public:
  explicit Portal(PortalOptions options = {}) : server(std::move(options)) {}

  void Poll() { server.Poll(); }  // handles what is ready and what is due; call it between client frames
  void SkipTime(double seconds) { server.testState.skippedSeconds += seconds; }  // for its own clock only
  std::string ConfigUrl() const { return server.WebUrl() + "/config"; }
  int GamePort() const { return server.sockets.GamePort(); }
  int HttpPort() const { return server.sockets.HttpPort(); }

  // The login token that a signed-in platform has; the account is made for it.
  std::string IssueLoginToken(int64_t account) { return server.accounts.Issue(account, Accounts::TokenKind::Platform); }
  int64_t MakeAccount(const std::string& nickname = "");  // without a name he is asked for one

  void SetGold(int64_t account, int64_t gold);
  void MakeTopUpCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel);
  void Ban(int64_t account, const std::string& reason);
  void Disconnect(int64_t account);
  void Fail(Fault fault);  // see faults.h
  HttpResponse HandleFaultRequest(
      const HttpRequest& request);  // the same: {"switch":"drop","name":"RoomInfoReply","when":"before"}
  // Of the next hand that begins: wire numbers for each seat that plays, and who leads. It has no pick.
  void AddPresetDeal(std::vector<std::vector<int>> hands, int leader, int mission = -1) {
    server.testState.nextDeals.push_back({std::move(hands), leader, mission});
  }
  void Push(int64_t account, const Message& message) { server.Push(account, message); }

  const std::vector<std::string>& Trace() const { return server.testState.trace; }  // "> LoginReq 2", "< LoginRes 2"
  std::vector<std::string>& Errors() { return server.testState.errors; }            // none, unless a test wants some

  Server server;
};

}  // namespace plazio
