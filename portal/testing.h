// A portal and real clients for tests. They run in one process and have the same clock.
#pragma once
#include <gtest/gtest.h>

#include "net/connector.h"
#include "portal/channels.h"
#include "portal/portal.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/send_mode.h"

namespace plazio {

using namespace std::chrono_literals;  // tests write 3s for three seconds

class TestClient;

// The result of a login as text, such as "login RetOk". The last word is the LoginResult's code. If the player returns
// to a room, the text also names the room: "relogin TIENLEN:FREE-1#3 RetReloginRoom". If the request was not valid, the
// last word is the login_code: "login LOGIN_FAIL_CONTENT".
using LoginResultText = std::string;

// Returns a socket that is connected to the port, from the address `clientAddress`. Returns a negative number if no
// file descriptor is free.
int OpenConnectedSocket(int port, const std::string& clientAddress = "127.0.0.1");

class PortalTest : public testing::Test {
 public:
  explicit PortalTest(const std::string& databaseFile = ":memory:");
  ~PortalTest() override { EXPECT_EQ(portal.Errors(), expectedErrors); }

  // Runs frames until the condition is true. Returns false after 10 s of real time. The test's clock does not advance.
  bool WaitUntil(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!condition()) {
      if (std::chrono::steady_clock::now() > deadline) return false;
      RunFrame();
    }
    return true;
  }
  void RunFrame();
  // Runs frames until the server handles all messages of the clients and the clients receive its messages.
  void DeliverAllMessages();
  // Sends the request over a real connection, from httpClientBindAddress. `target` is the URL without the server's
  // name.
  HttpResponse SendHttpRequest(const std::string& method, const std::string& target, const std::string& body = "",
                               const std::vector<std::pair<std::string, std::string>>& headers = {});
  // Opens the player's profile page as the app does. Returns a request header with the page's cookie.
  std::vector<std::pair<std::string, std::string>> FetchProfileCookieHeader(const std::string& bearerToken);
  // Used by SendHttpRequest. Tests can set another address of this machine, such as 127.0.0.2.
  std::string httpClientBindAddress = "127.0.0.1";
  // Moves the clock of the server and the clients. Due timers run in the next frame.
  void AdvanceClock(Seconds seconds) { now += std::chrono::microseconds(int64_t(seconds.count() * 1e6)); }
  // As if the machine's date had been a day ahead, and was corrected now.
  void SetServerDateBackOneDay() { portal.server.options.startUnixTime -= 24 * 3600; }
  // Does not change the balances; Portal::SetGoldSilently does.
  void ChangeAccountExceptBalances(int64_t id, const std::function<void(Account&)>& change);
  std::string PlazioIdOf(int64_t account) const { return portal.server.accounts.Find(account)->plazioId; }

  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  Portal portal;
  std::vector<TestClient*> clients;
  std::vector<std::string> expectedErrors;  // the test fails unless the server logs exactly these, in order
};

// A client without a user interface: only the app's network library. It records what happens in `pendingSessionEvents`.
// To simulate a restart of the app, create a new object.
class TestClient : public Connector {
 public:
  TestClient(PortalTest& test, std::string clientRunId, Common::GameType game = Common::TIENLEN)
      : clientRunId(std::move(clientRunId)), game(game), test_(test) {
    clock = [&test] { return test.now; };
    Init();
    session = GetSession();
    user = CreateUser(FindGame(game)->ownAppId, this->clientRunId);
    user->AddListener<Common::ChannelListToC>([this](auto&, auto) { isWaitingForDeliveryConfirmation_ = false; });
    session->onConnectListeners.Add([this](SessionAgent&, bool ok) { RecordEvent("connect", ok); });
    session->onAuthenticationListeners.Add([this](SessionAgent&, bool ok, const Payload&) { RecordEvent("auth", ok); });
    session->onDisconnectListeners.Add(
        [this](SessionAgent&, const std::string&) { pendingSessionEvents.push_back("lost"); });
    user->onLoginListeners.Add([this](UserAgent&, LoginResultType code, const std::string&, const std::string&,
                                      const Payload& payload) { RecordLoginEvent("login", code, payload); });
    user->onReloginListeners.Add([this](UserAgent&, LoginResultType code, const std::string&, const std::string&,
                                        const Payload& payload, bool, const std::string& room, const Payload&) {
      RecordLoginEvent(room.empty() ? "relogin" : "relogin " + room, code, payload);
    });
    user->onForceLogoutListeners.Add([this](UserAgent&, const Payload& payload) {
      // This event has no login code. With LOGIN_SUCCESS, none is added to the text.
      RecordLoginEvent("forced out", LoginResultType::LOGIN_SUCCESS, payload);
    });
    session->onErrorCommandListeners.Add([this](auto&, auto, auto) { pendingSessionEvents.push_back("error"); });
    user->onErrorCommandListeners.Add([this](auto&, auto, auto) { pendingSessionEvents.push_back("error"); });
    user->onErrorCustomCommandListeners.Add(
        [this](UserAgent&, ErrorCode, const std::string& name) { pendingSessionEvents.push_back("error " + name); });
    test.clients.push_back(this);
  }
  ~TestClient() { std::erase(test_.clients, this); }

  // Connect, Authenticate, ConnectAndAuthenticate and ConnectAndLogin fail the test if the server refuses.
  void Connect(const std::string& host = "127.0.0.1") {
    session->Connect(host, test_.portal.GamePort());
    ExpectNextEvent("connect ok");
  }
  void Authenticate(int64_t account, const std::string& token) {
    session->Authenticate(clientRunId, std::to_string(account), token);
    ExpectNextEvent("auth ok");
  }
  // Does not log the player in.
  void ConnectAndAuthenticate(int64_t account) {
    Connect();
    Authenticate(account, test_.portal.IssueLoginToken(account));
  }
  LoginResultText Login(Common::GameType game, const std::string& channel, bool endOtherSession = false) {
    Common::UserLoginInfo info;
    info.set_game_type(game);
    info.set_kick_out_duplicate(endOtherSession);
    user->Login(Payload().Add(info), channel, /*lobbyId=*/"");
    return WaitForEvent();
  }
  LoginResultText Login(bool endOtherSession = false) {
    return Login(game, FindGame(game)->channelPrefix + ":FREE-1", endOtherSession);
  }
  void ConnectAndLogin(int64_t account) {
    ConnectAndAuthenticate(account);
    EXPECT_EQ(Login(), "login RetOk");
  }

  // Removes the next event and returns it. Returns "nothing" if none comes within 10 s.
  std::string WaitForEvent() {
    if (!test_.WaitUntil([this] { return !pendingSessionEvents.empty(); })) return "nothing";
    std::string event = pendingSessionEvents.front();
    pendingSessionEvents.erase(pendingSessionEvents.begin());
    return event;
  }
  void ExpectNextEvent(const std::string& event) { EXPECT_EQ(WaitForEvent(), event); }
  // Sends the message as the app does, either immediately or as a request that waits for earlier ones.
  void SendAsAppDoes(const Message& message) {
    if (DefaultSendMode(message) == SendMode::AfterPreviousReply) {
      user->Request(message);
    } else {
      user->Send(message);
    }
  }
  // Sends the request and waits for the next message of type M.
  template <class M> M Ask(const Message& request) {
    std::optional<M> received;
    const engine::ScopedSubscription subscription =
        user->AddListener<M>([&](UserAgent&, M reply) { received = reply; });
    SendAsAppDoes(request);
    EXPECT_TRUE(test_.WaitUntil([&] { return received.has_value(); })) << "no " << WireName<M>();
    return received.value_or(M());
  }

  // Requests the list of channels. When it arrives, the server has handled all earlier messages. Does nothing before
  // the login.
  void RequestDeliveryConfirmation() {
    isWaitingForDeliveryConfirmation_ = user->IsLogind();
    if (isWaitingForDeliveryConfirmation_) user->Send(Common::ChannelListToS());
  }
  bool IsWaitingForDeliveryConfirmation() const { return isWaitingForDeliveryConfirmation_ && user->IsLogind(); }

  SessionAgent* session = nullptr;
  UserAgent* user = nullptr;
  // Sent as the device's id. A different clientRunId stands for another device, or for the same device after a restart
  // of the app.
  std::string clientRunId;
  const Common::GameType game;
  std::vector<std::string> pendingSessionEvents;  // such as "connect ok" or "lost"; WaitForEvent removes them

 protected:
  PortalTest& test_;

 private:
  void RecordEvent(const char* what, bool ok) {
    pendingSessionEvents.push_back(std::string(what) + (ok ? " ok" : " refused"));
  }
  void RecordLoginEvent(std::string event, LoginResultType code, const Payload& payload) {
    const auto result = payload.Read<Common::LoginResult>();
    if (code != LoginResultType::LOGIN_SUCCESS || !result) event += ' ' + Base::ResultCodeLogin_Name(int(code));
    if (result) event += ' ' + PascalCaseEnumName(result->ret_code());
    pendingSessionEvents.push_back(event);
  }
  bool isWaitingForDeliveryConfirmation_ = false;
};

}  // namespace plazio
