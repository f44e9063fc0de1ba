// The local stand-in for every server, as tests and the program use it: one object, no threads, no locks.
#pragma once
#include "portal/hall.h"

namespace plazio {

class Portal {
 public:
  explicit Portal(PortalOptions options = {}) : hall(std::move(options)) {}

  void Poll() { hall.Poll(); }  // handles what is ready and what is due; call it between client frames
  void Advance(double seconds) { hall.staged.ahead += seconds; }  // for its own clock only
  std::string ConfigUrl() const { return hall.WebUrl() + "/config"; }
  int GamePort() const { return hall.doors.GamePort(); }
  int HttpPort() const { return hall.doors.HttpPort(); }

  // The login token that a signed-in platform has; the account is made for it.
  std::string Token(int64_t account) { return hall.accounts.Issue(account, Accounts::Token::Platform); }
  int64_t MakeAccount(const std::string& nickname = "");  // without a name he is asked for one

  void SetGold(int64_t account, int64_t gold);
  void MakeCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel);
  void Ban(int64_t account, const std::string& reason);
  void DropLine(int64_t account);
  void Fail(Fault fault);                          // see faults.h
  HttpAnswer Control(const HttpRequest& request);  // the same: {"switch":"drop","name":"RoomInfoReply","when":"before"}
  // Of the next hand that begins: wire numbers for each seat that plays, and who leads. It has no pick.
  void DealCards(std::vector<std::vector<int>> hands, int leader, int mission = -1) {
    hall.staged.deals.push_back({std::move(hands), leader, mission});
  }
  void Push(int64_t account, const Message& message) { hall.Push(account, message); }

  const std::vector<std::string>& Trace() const { return hall.staged.trace; }  // "> LoginReq 2", "< LoginRes 2"
  std::vector<std::string>& Errors() { return hall.staged.errors; }            // none, unless a test wants some

  Hall hall;
};

}  // namespace plazio
