// Helpers for tests: a game server whose replies the test writes, and to which the app's own client signs in.
#pragma once
#include "core/testing.h"
#include "net/testing.h"
#include "platform/simulated/tavenrix.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "session/tavenrix_manager.h"
#include "toolkit/util.h"

namespace plazio {

struct SignedInTavenrix : SimulatedTavenrix {  // a player who is signed in at the platform's SDK
  explicit SignedInTavenrix(std::string token) : SimulatedTavenrix(""), token(std::move(token)) {
    TavenrixManager::LastAuthProvider.Set("plazio");
  }
  std::string GetAuthProviderAccessToken() const override { return token; }
  const std::string token;
};

class ScriptedServer {
 public:
  explicit ScriptedServer(SceneTest& test) : test_(test) {}

  // Returns the client's next message, which must be of this type. Skips those that the client sends automatically.
  template <class M> M ExpectMessage() {
    test_.stage.Step();
    const std::string wanted = WireName<M>();
    const NexlowPacket* frame;
    do {
      frame = &server_.Read();
    } while (frame->packet.command != wanted && IsAutomaticMessage(frame->packet.command));
    EXPECT_EQ(frame->packet.command, wanted);
    return Parse<M>(frame->packet.buf);
  }
  template <class M> void Reply(const M& message) {  // to the message that was read last
    WaitForDelivery<M>([&] { server_.Reply(message); });
  }
  template <class M> void Push(const M& message) {
    WaitForDelivery<M>([&] { PushWithoutWaiting(message); });
  }
  void PushWithoutWaiting(const Message& message) {  // Like Push, but does not wait until the client has read it.
    Base::Header header;
    header.set_service(User().GetServiceId());
    header.set_subid(User().GetSubId());
    server_.Write(message, header);
  }
  void RunUntil(const std::function<bool()>& holds) {
    for (int i = 0; i < 10000 && !holds(); ++i) {
      Web::WaitForResponse(1s);  // real servers are slower than the stage's clock
      std::this_thread::yield();
      test_.stage.Step(1ms);
    }
    EXPECT_TRUE(holds());
  }

  void SignIn() {
    Connector& connector = BrovikCoreInspector::Instance()->connector;
    // Closes the connection to an earlier server, whose end may not have been noticed yet.
    connector.CloseSocket();
    // Stops the clock, so that nothing times out on a slow machine.
    connector.clock = [now = connector.clock()] { return now; };
    SessionAgent& session = *connector.GetSession();
    session.Connect("127.0.0.1", server_.Port());
    server_.Accept();
    RunUntilWithClockStopped([&] { return connector.IsConnected(); });
    bool isAuthenticated = false;
    auto hearing =
        session.onAuthenticationListeners.Add([&](SessionAgent&, bool ok, const Payload&) { isAuthenticated = ok; });
    session.Authenticate("device", "account", "token");
    ExpectMessage<Base::AuthenticationReq>();
    server_.Reply(Base::AuthenticationRes());
    RunUntilWithClockStopped([&] { return isAuthenticated; });
    hearing.end();
    User().Login({}, "", "");
    ExpectMessage<Base::LoginReq>();
    server_.Reply(Base::LoginRes());
    RunUntilWithClockStopped([] { return User().IsLogind(); });
  }

 private:
  static UserAgent& User() { return *Util::GetUser(); }
  static bool IsAutomaticMessage(const std::string& name) {
    return name == WireName<Base::Ping>() || name == WireName<Common::ChannelUserListToS>() ||
           name == WireName<Aiocommon::AIOReadyGameToS>();
  }
  // Runs frames until the condition holds. The stage's clock stands still meanwhile, so that the timing of a test does
  // not depend on the load of the machine.
  void RunUntilWithClockStopped(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + 30s;
    while (!holds() && std::chrono::steady_clock::now() < end) {
      std::this_thread::yield();
      test_.stage.Step(0s);
    }
    EXPECT_TRUE(holds());
  }
  template <class M> void WaitForDelivery(const std::function<void()>& write) {
    bool hasCome = false;
    auto hearing = User().AddListener<M>([&](UserAgent&, const M&) { hasCome = true; });
    write();
    RunUntilWithClockStopped([&] { return hasCome; });
    hearing.end();
  }

  SceneTest& test_;
  FakeServer server_;
};

}  // namespace plazio
