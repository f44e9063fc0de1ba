// Helpers for tests: a game server whose messages the test sends itself. The app's own network code connects to it.
#pragma once
#include <SDL_keycode.h>

#include "core/remote_config.h"
#include "core/testing.h"
#include "net/testing.h"
#include "platform/simulated/tavenrix.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "session/tavenrix_manager.h"
#include "toolkit/config_loader.h"
#include "toolkit/util.h"

namespace plazio {

struct SignedInTavenrix : SimulatedTavenrix {  // a platform SDK at which the player is already signed in
  explicit SignedInTavenrix(std::string token) : SimulatedTavenrix(/*address=*/""), token(std::move(token)) {
    TavenrixManager::LastAuthProvider.Set("plazio");
  }
  std::string GetAuthProviderAccessToken() const override { return token; }
  const std::string token;
};

inline void PressBackKey(SceneTest& test) {
  test.input.KeyDown(SDLK_ESCAPE);
  test.stage.Step();
  test.input.KeyUp(SDLK_ESCAPE);
  test.stage.Step();
}

// Loads the configuration from the URL in BrovikCoreInspector::localServer.
inline void LoadConfig(StageTest& test) {
  bool isLoaded = false;
  ConfigLoader::Instance()->LoadStart([&](ConfigLoaderResult) { isLoaded = true; });
  test.RunUntil([&] { return isLoaded; });
  QuenvarConfigData::Instance().LoadData();
}

// Returns a reply of the network library whose payload contains this result.
template <class Reply, class Result> Reply WithPayload(const Result& result) {
  Reply reply;
  *reply.mutable_payload() = ToPayloadEntries(std::vector<Packet>{result});
  return reply;
}

// Returns the header with which the server sends a message that is not a reply.
inline Base::Header PushHeader() {
  Base::Header header;
  header.set_service(Util::GetUser()->GetServiceId());
  header.set_subid(Util::GetUser()->GetSubId());
  return header;
}

class ScriptedServer {
 public:
  explicit ScriptedServer(SceneTest& test) : test_(test) {}

  // Runs a frame and returns the client's next message, which must be of this type. Skips messages that the client
  // sends automatically.
  template <class M> M ExpectNextMessage() {
    test_.stage.Step();
    const std::string expectedName = WireName<M>();
    const Packet* packet;
    do {
      packet = &server_.Read().packet;
    } while (packet->command != expectedName && IsAutomaticMessage(packet->command));
    EXPECT_EQ(packet->command, expectedName);
    return Parse<M>(packet->buf);
  }
  // Replies to the message that was read last and waits until the client handles the reply.
  template <class M> void Reply(const M& message) {
    WaitForDelivery<M>([&] { server_.Reply(message); });
  }
  // Sends a message that is not a reply and waits until the client handles it.
  template <class M> void Push(const M& message) {
    WaitForDelivery<M>([&] { PushWithoutWaiting(message); });
  }
  void PushWithoutWaiting(const Message& message) { server_.Write(message, PushHeader()); }
  // Runs frames until the condition holds. The stage's clock advances by 1 ms per frame.
  void RunUntil(const std::function<bool()>& condition) {
    constexpr int maxFrames = 10000;
    for (int frame = 0; frame < maxFrames && !condition(); ++frame) {
      // Gives web servers real time to respond. Otherwise the stage's clock would reach the timeout first.
      Web::WaitUntilAnyRequestEnds(1s);
      std::this_thread::yield();
      test_.stage.Step(1ms);
    }
    EXPECT_TRUE(condition());
  }

  // Connects the client and logs it in. Afterwards, no request times out, because the connector's clock stands still.
  void LogIn() {
    Connector& connector = BrovikCoreInspector::Instance()->connector;
    // Closes an earlier connection. The client may not have noticed yet that its server was stopped.
    connector.CloseSocket();
    connector.clock = [now = connector.clock()] { return now; };
    SessionAgent& session = *connector.GetSession();
    session.Connect("127.0.0.1", server_.Port());
    server_.Accept();
    RunUntilWithClockStopped([&] { return connector.IsConnected(); });
    bool isAuthenticated = false;
    const ScopedSubscription subscription = session.onAuthenticationListeners.Add(
        [&](SessionAgent&, bool isSuccessful, const Payload&) { isAuthenticated = isSuccessful; });
    session.Authenticate("device", "account", "token");
    ExpectNextMessage<Base::AuthenticationReq>();
    server_.Reply(Base::AuthenticationRes());
    RunUntilWithClockStopped([&] { return isAuthenticated; });
    User().Login(/*payload=*/{}, /*channelId=*/"", /*lobbyId=*/"");
    ExpectNextMessage<Base::LoginReq>();
    server_.Reply(Base::LoginRes());
    RunUntilWithClockStopped([] { return User().IsLogind(); });
  }

 protected:
  SceneTest& test_;

 private:
  static UserAgent& User() { return *Util::GetUser(); }
  static bool IsAutomaticMessage(const std::string& name) {
    return name == WireName<Base::Ping>() || name == WireName<Common::ChannelUserListToS>() ||
           name == WireName<Aiocommon::AIOReadyGameToS>();
  }
  // Runs frames until the condition holds, for at most 30 s. The stage's clock stands still in this time, so the load
  // of the machine does not change the timing of a test.
  void RunUntilWithClockStopped(const std::function<bool()>& condition) {
    const auto deadline = std::chrono::steady_clock::now() + 30s;
    while (!condition() && std::chrono::steady_clock::now() < deadline) {
      std::this_thread::yield();
      test_.stage.Step(0s);
    }
    EXPECT_TRUE(condition());
  }
  // Calls `send` and waits until the client receives a message of type M.
  template <class M> void WaitForDelivery(const std::function<void()>& send) {
    bool isReceived = false;
    const ScopedSubscription subscription = User().AddListener<M>([&](UserAgent&, const M&) { isReceived = true; });
    send();
    RunUntilWithClockStopped([&] { return isReceived; });
  }

  FakeServer server_;
};

}  // namespace plazio
