// A portal and real clients for tests. They run in one process and have the same clock.
#pragma once
#include <gtest/gtest.h>

#include "net/connector.h"
#include "portal/channels.h"
#include "portal/portal.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/send_mode.h"

namespace plazio {

class TestClient;
// Returns a socket that is connected to the port, from the address `clientAddress`. Returns a negative number if no
// file descriptor is free.
int OpenSocket(int port, const std::string& clientAddress = "127.0.0.1");

class PortalTest : public testing::Test {
 public:
  explicit PortalTest(const std::string& databaseFile = ":memory:");
  ~PortalTest() override { EXPECT_EQ(portal.Errors(), expectedErrors); }

  // Runs frames until the condition is true. Only real time passes, which sockets need, and not the time of the test's
  // clock. Returns false after 10 s.
  bool WaitUntil(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > deadline) return false;
      RunFrame();
    }
    return true;
  }
  void RunFrame();
  // Runs frames until the server has handled all messages of the clients, and the clients have received its messages.
  void DeliverAllMessages();
  // Sends the request over a real connection, from clientAddress. `target` is the URL without the server's name.
  HttpResponse SendHttpRequest(const std::string& method, const std::string& target, const std::string& body = "",
                               const std::vector<std::pair<std::string, std::string>>& headers = {});
  // Opens the player's profile page as the app does. Returns the request header with the cookie that the page has set.
  std::vector<std::pair<std::string, std::string>> FetchProfileCookie(const std::string& bearerToken);
  std::string clientAddress = "127.0.0.1";  // tests can set another address of this machine, such as 127.0.0.2
  void AdvanceClock(double seconds) { now += std::chrono::microseconds(int64_t(seconds * 1e6)); }

  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  Portal portal;
  std::vector<TestClient*> clients;
  std::vector<std::string> expectedErrors;  // the test fails unless the server logs exactly these, in order
};

// The client's network library without its app. It records what happens as `events`. Each object is one run of the app.
class TestClient : public Connector {
 public:
  TestClient(PortalTest& test, std::string runId, Common::GameType game = Common::TIENLEN)
      : runId(std::move(runId)), game(game), test_(test) {
    clock = [&test] { return test.now; };
    Init();
    session = GetSession();
    user = CreateUser(FindGame(game)->service, this->runId);
    user->AddListener<Common::ChannelListToC>([this](auto&, auto) { isWaitingForEcho_ = false; });
    session->onConnectListeners.Add([this](SessionAgent&, bool ok) { RecordEvent("connect", ok); });
    session->onAuthenticationListeners.Add([this](SessionAgent&, bool ok, const Payload&) { RecordEvent("auth", ok); });
    session->onDisconnectListeners.Add([this](SessionAgent&, const std::string&) { events.push_back("lost"); });
    user->onLoginListeners.Add([this](UserAgent&, LoginResultType code, const std::string&, const std::string&,
                                      const Payload& payload) { RecordLoginEvent("login", code, payload); });
    user->onReloginListeners.Add([this](UserAgent&, LoginResultType code, const std::string&, const std::string&,
                                        const Payload& payload, bool, const std::string& room,
                                        const Payload&) { RecordLoginEvent("relogin" + room, code, payload); });
    user->onForceLogoutListeners.Add([this](UserAgent&, const Payload& payload) {
      RecordLoginEvent("forced out", LoginResultType::LOGIN_SUCCESS, payload);
    });
    session->onErrorCommandListeners.Add([this](auto&, auto, auto) { events.push_back("error"); });
    user->onErrorCommandListeners.Add([this](auto&, auto, auto) { events.push_back("error"); });
    user->onErrorCustomCommandListeners.Add(
        [this](UserAgent&, ErrorCode, const std::string& name) { events.push_back("error " + name); });
    test.clients.push_back(this);
  }
  ~TestClient() { std::erase(test_.clients, this); }

  void Connect(const std::string& host = "127.0.0.1") {
    session->Connect(host, test_.portal.GamePort());
    ExpectEvent("connect 1");
  }
  void Authenticate(int64_t account, const std::string& token) {
    session->Authenticate(runId, std::to_string(account), token);
    ExpectEvent("auth 1");
  }
  // Returns the login_code and, if there is one, the LoginResult's code, such as "login 0 RetOk".
  std::string Login(Common::GameType game, const std::string& channel, bool endOtherSession = false) {
    Common::UserLoginInfo info;
    info.set_game_type(game);
    info.set_kick_out_duplicate(endOtherSession);
    user->Login(Payload().Add(info), channel, "");
    return WaitForEvent();
  }
  std::string Login(bool endOtherSession = false) {
    return Login(game, FindGame(game)->channelPrefix + ":FREE-1", endOtherSession);
  }
  void SignIn(int64_t account) {  // connects, authenticates and logs in
    Connect();
    Authenticate(account, test_.portal.IssueLoginToken(account));
    EXPECT_EQ(Login(), "login 0 RetOk");
  }

  // Removes the next event and returns it. Returns "nothing" if none comes within 10 s.
  std::string WaitForEvent() {
    if (!test_.WaitUntil([this] { return !events.empty(); })) return "nothing";
    std::string event = events.front();
    events.erase(events.begin());
    return event;
  }
  void ExpectEvent(const std::string& event) { EXPECT_EQ(WaitForEvent(), event); }
  // Sends the message as the app does: as a request that waits for earlier ones, or at once.
  void SendAsApp(const Message& message) {
    if (DefaultSendMode(message) == SendMode::Queued) {
      user->Request(message);
    } else {
      user->Send(message);
    }
  }
  // Sends the request and waits for the next message of type M.
  template <class M> M Ask(const Message& request) {
    std::optional<M> received;
    auto subscription = user->AddListener<M>([&](UserAgent&, M reply) { received = reply; });
    SendAsApp(request);
    EXPECT_TRUE(test_.WaitUntil([&] { return received.has_value(); })) << "no " << WireName<M>();
    subscription.end();
    return received.value_or(M());
  }

  // The server returns the echo after it has handled all earlier messages.
  void RequestEcho() {
    isWaitingForEcho_ = user->IsLogind();
    if (isWaitingForEcho_) user->Send(Common::ChannelListToS());
  }
  bool IsWaitingForEcho() const { return isWaitingForEcho_ && user->IsLogind(); }

  SessionAgent* session = nullptr;
  UserAgent* user = nullptr;
  std::string runId;
  const Common::GameType game;
  std::vector<std::string> events;  // such as "connect 1" or "lost"; WaitForEvent removes them

 protected:
  PortalTest& test_;

 private:
  void RecordEvent(const char* what, bool ok) { events.push_back(std::string(what) + (ok ? " 1" : " 0")); }
  void RecordLoginEvent(const std::string& what, LoginResultType code, const Payload& payload) {
    const auto result = payload.Read<Common::LoginResult>();
    events.push_back(what + ' ' + std::to_string(int(code)) +
                     (result ? ' ' + CamelCaseEnumName(result->ret_code()) : ""));
  }
  bool isWaitingForEcho_ = false;
};

}  // namespace plazio
