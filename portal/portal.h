// A local replacement for all servers of the apps. Adds to Server what tests and the program `portal` need to control
// it, such as simulated faults. All functions must be called on the same thread.
#pragma once
#include "portal/server.h"

namespace plazio {

using Seconds = std::chrono::duration<double>;

class Portal {
 public:
  explicit Portal(PortalOptions options = {}) : server(std::move(options)) {}

  // Handles received messages and due timers. Call it between the client's frames.
  void Poll() { server.Poll(); }
  // Sets the server's clock forward. Due timers run in the next Poll.
  void SkipTime(Seconds seconds) { server.testState.skippedSeconds += seconds.count(); }
  std::string ConfigUrl() const { return server.WebUrl() + "/config"; }
  int GamePort() const { return server.sockets.GamePort(); }
  int HttpPort() const { return server.sockets.HttpPort(); }

  // Returns a new login token, like those that the client gets when a player signs in.
  std::string IssueLoginToken(int64_t account) {
    return server.accounts.IssueToken(account, Accounts::TokenKind::Login);
  }
  // Returns the account's id. If the nickname is empty, the client asks the player for one.
  int64_t MakeAccount(const std::string& nickname = "");

  int64_t GoldOf(int64_t account) const { return server.accounts.Find(account)->gold; }
  // Sends no message to the player. Throws if it would take gold from a player in a hand.
  void SetGoldSilently(int64_t account, int64_t gold);
  void MakeTopUpCard(const std::string& kind, const std::string& serial, const std::string& code, int64_t zirbel);
  void Ban(int64_t account, const std::string& reason);  // a running session continues
  void Disconnect(int64_t account);
  // Sets the cards of the next hand of Tien len, Mau binh or Xi to, at any table. Each later call sets the cards of one
  // more hand. `hands` has the protocol's card numbers for each player in the hand, in the order of their seats. Only
  // Tien len uses `leaderSeat` and `handMission`. `leaderSeat` plays first, without the usual card pick; -1 is the
  // player with the lowest card. `handMission` is the protocol value of the hand's extra task; -1 is none.
  void QueuePresetDeal(std::vector<std::vector<int>> hands, int leaderSeat = 0, int handMission = -1) {
    server.testState.presetDeals.push_back({std::move(hands), leaderSeat, handMission});
  }
  void Push(int64_t account, const Message& message) { server.Push(account, message); }

  // ---- simulated faults ------------------------------------------------------------------------------
  // Each call causes one fault, at the next opportunity. `message` and `request` are names of messages, such as
  // "LoginRes". The functions throw std::invalid_argument if no message has this name. An empty name stands for the
  // next message of any name.
  void DisconnectAllPlayers();               // immediately; clients without a session stay connected
  void RefuseConnections(Seconds duration);  // starts now; open connections stay, and HTTP still works
  void StopResponding(Seconds duration);     // starts now; handles and sends no messages or pings; HTTP still works
  // The server does not notice that the next connection closes, as when a phone's battery is empty.
  void MissNextDisconnect() { Faults().unnoticedDisconnects.Add(); }
  void DropConnection(DropMoment moment, const std::string& message);  // before, while or after the message is sent
  void DropConnectionBeforeSending(const std::string& message) { DropConnection(DropMoment::BeforeSending, message); }
  void DropConnectionAfterSending(const std::string& message) { DropConnection(DropMoment::AfterSending, message); }
  void DelayNextMessage(const std::string& message, Seconds delay);  // later messages overtake it
  void SplitNextMessage(int bytesInPart) { Faults().splitMessages.Add(bytesInPart); }
  void CompressNextMessage(const std::string& message = "");  // has no effect on the messages of Base, such as LoginRes
  // The reply and all other messages that the request causes are sent as one message.
  void BatchNextReply(const std::string& request = "");
  // Sends `reply` to the next request with this name, instead of handling the request.
  void ReplyToNextWithoutHandling(const std::string& request, std::shared_ptr<const Message> reply);

  void DelayNextConfiguration(Seconds delay) { Faults().configurationDelays.Add(delay.count()); }
  void FailNextConfiguration(int httpStatus) { Faults().failedConfigurations.Add(httpStatus); }
  void BreakNextConfiguration(BadConfiguration kind) { Faults().badConfigurations.Add(kind); }

  // A download is a game's package or the version list.
  void DelayNextDownload(Seconds delay) { Faults().downloadDelays.Add(delay.count()); }
  void CutNextDownloadAfter(int bytes) { Faults().cutDownloads.Add(bytes); }  // then closes the connection
  void DamageNextDownload() { Faults().damagedDownloads.Add(); }              // changes a byte
  void FailNextDownload() { Faults().missingDownloads.Add(); }                // HTTP status 404

  // The app reads the launch status when it starts. `status` is a TavenrixLaunchingStatus.
  void SetNextLaunchStatus(int status, const std::string& text = "") { Faults().launchStatuses.Add({status, text}); }
  // `call` is the end of the call's URL, such as "login/last".
  void FailNextSdkCall(const std::string& call, int errorCode, const std::string& text = "");
  void SendUnusualGuestResponse(UnusualGuestResponse kind) { Faults().unusualGuestResponses.Add(kind); }
  void RefuseNextAuthentication() { Faults().refusedAuthentications.Add(); }  // as if the login token were wrong
  void FailNextAuthentication(int errorCode) { Faults().failedAuthentications.Add(errorCode); }  // a Base::ErrorCode
  // A reply to a login can report a failure in its header, in its login_code, or in the LoginResult.
  void FailNextLogin(int errorCode) { Faults().failedLogins.Add(errorCode); }   // a Base::ErrorCode
  void SetNextLoginCode(int loginCode) { Faults().loginCodes.Add(loginCode); }  // a Base::ResultCodeLogin
  // `retCode` is a LoginResult::eRetCode.
  void RefuseNextLogin(int retCode, const std::string& reason = "") { Faults().refusedLogins.Add({retCode, reason}); }
  // Leaves the next LoginResult out of its reply.
  void OmitResultFromNextLogin() { Faults().missingLoginResults.Add(); }
  void RefuseNextNickname(int retCode) { Faults().refusedNicknames.Add(retCode); }  // an UpdateUserInfoToC::eRetCode

  // Causes the fault in the body of an HTTP request, such as {"switch":"drop","name":"RoomInfoReply","when":"before"}.
  // portal.cpp lists all faults.
  HttpResponse CauseRequestedFault(const HttpRequest& request);

  // Received and sent messages with their sequence numbers, such as "> LoginReq 2" and "< LoginRes 2".
  const std::vector<std::string>& Trace() const { return server.testState.messageTrace; }
  std::vector<std::string>& Errors() { return server.testState.errors; }  // what the server logged

  Server server;

 private:
  SimulatedFaults& Faults() { return server.simulatedFaults; }
};

}  // namespace plazio
