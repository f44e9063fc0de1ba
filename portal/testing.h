// For tests: a portal and real clients in one process, with the same clock.
#pragma once
#include <gtest/gtest.h>

#include "net/connector.h"
#include "portal/channels.h"
#include "portal/portal.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/send_mode.h"

namespace plazio {

class TestClient;
int OpenSocket(int port, const std::string& from = "127.0.0.1");  // below 0: no file descriptor is free

class PortalTest : public testing::Test {
 public:
  explicit PortalTest(const std::string& database = ":memory:");
  ~PortalTest() override { EXPECT_EQ(portal.Errors(), expectedErrors); }

  // Runs frames until the condition holds. Returns false if that takes more than 10 s of real time, which sockets need.
  bool WaitUntil(const std::function<bool()>& holds) {
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (!holds()) {
      if (std::chrono::steady_clock::now() > limit) return false;
      RunFrame();
    }
    return true;
  }
  void RunFrame();
  // Runs frames until the server has handled everything that clients have sent, and they have received its messages.
  void DeliverAllMessages();
  // Uses a real connection.
  HttpResponse SendHttpRequest(const std::string& method, const std::string& target, const std::string& body = "",
                               const std::vector<std::pair<std::string, std::string>>& headers = {});
  // Returns a header with the cookie that a browser has after the app has opened the player's profile page.
  std::vector<std::pair<std::string, std::string>> ProfileCookie(const std::string& bearer);
  std::string clientAddress = "127.0.0.1";  // any address of this machine, such as 127.0.0.2
  void Advance(double seconds) { now += std::chrono::microseconds(int64_t(seconds * 1e6)); }

  std::chrono::steady_clock::time_point now = std::chrono::steady_clock::now();
  Portal portal;
  std::vector<TestClient*> clients;
  std::vector<std::string> expectedErrors;
};

// A client. Each object is one run of the app.
class TestClient : public Connector {
 public:
  TestClient(PortalTest& test, std::string run, Common::GameType game = Common::TIENLEN)
      : runId(std::move(run)), game(game), test_(test) {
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
  // Returns the result codes of the library and the portal, such as "login 0 RetOk".
  std::string Login(Common::GameType game, const std::string& channel, bool kickOut = false) {
    Common::UserLoginInfo info;
    info.set_game_type(game);
    info.set_kick_out_duplicate(kickOut);
    user->Login(Payload().Add(info), channel, "");
    return WaitForEvent();
  }
  std::string Login(bool kickOut = false) { return Login(game, FindGame(game)->channelPrefix + ":FREE-1", kickOut); }
  void SignIn(int64_t account) {
    Connect();
    Authenticate(account, test_.portal.IssueLoginToken(account));
    EXPECT_EQ(Login(), "login 0 RetOk");
  }

  std::string WaitForEvent() {  // the next event, or "nothing" after a while
    if (!test_.WaitUntil([this] { return !events.empty(); })) return "nothing";
    std::string event = events.front();
    events.erase(events.begin());
    return event;
  }
  void ExpectEvent(const std::string& event) { EXPECT_EQ(WaitForEvent(), event); }
  void SendLikeApp(const Message& message) {  // queued or at once, as the app does
    SendModeOf(message) == SendMode::Queued ? void(user->Request(message)) : user->Send(message);
  }
  template <class M> M Ask(const Message& request) {
    std::optional<M> answer;
    auto listening = user->AddListener<M>([&](UserAgent&, M reply) { answer = reply; });
    SendLikeApp(request);
    EXPECT_TRUE(test_.WaitUntil([&] { return answer.has_value(); })) << "no " << WireName<M>();
    listening.end();
    return answer.value_or(M());
  }

  void RequestEcho() {  // the echo comes after everything that was sent before
    isWaitingForEcho_ = user->IsLogind();
    if (isWaitingForEcho_) user->Send(Common::ChannelListToS());
  }
  bool IsWaitingForEcho() const { return isWaitingForEcho_ && user->IsLogind(); }

  SessionAgent* session = nullptr;
  UserAgent* user = nullptr;
  std::string runId;
  const Common::GameType game;
  std::vector<std::string> events;

 protected:
  PortalTest& test_;

 private:
  void RecordEvent(const char* what, bool ok) { events.push_back(std::string(what) + (ok ? " 1" : " 0")); }
  void RecordLoginEvent(const std::string& what, LoginResultType code, const Payload& payload) {
    const auto result = payload.Read<Common::LoginResult>();
    events.push_back(what + ' ' + std::to_string(int(code)) + (result ? ' ' + EnumValueName(result->ret_code()) : ""));
  }
  bool isWaitingForEcho_ = false;
};

}  // namespace plazio
