#include "net/connector.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <semaphore>

#include "net/testing.h"

// Replaces the system's getaddrinfo, which looks up host names. For silent.example, it blocks until the test releases
// `lookUpMayEnd`, but at most for 5 seconds.
static std::counting_semaphore<> lookUpStarted(0), lookUpMayEnd(0);
static std::atomic<bool> hasLookUpTimedOut = false;
extern "C" int getaddrinfo(const char* host, const char* port, const addrinfo* wanted, addrinfo** found) {
  static const auto system = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!host || host != std::string_view("silent.example")) return system(host, port, wanted, found);
  lookUpStarted.release();
  if (!lookUpMayEnd.try_acquire_for(std::chrono::seconds(5))) hasLookUpTimedOut = true;
  return EAI_AGAIN;
}

namespace plazio {
namespace {

using testing::ElementsAre;

class ConnectorTest : public testing::Test {
 protected:
  FakeServer server;
  RecordingClient client;
};

Base::Payload MakeEntry(const std::string& command, const std::string& data, int priority = 0) {
  Base::Payload entry;
  entry.set_command(command);
  entry.set_data(data);
  entry.set_priority(priority);
  return entry;
}

}  // namespace

TEST_F(ConnectorTest, AuthenticatesAndLogsIn) {
  client.Connect(server);
  client.session->Authenticate("device", "42", "token", Payload().Add({"", "{}"}));
  client.Update();
  const auto authentication = server.Read<Base::AuthenticationReq>();
  EXPECT_EQ(authentication.account_id() + authentication.password() + authentication.device_id(), "42tokendevice");
  EXPECT_EQ(authentication.payload(0).data(), "{}");
  Base::AuthenticationRes authenticated;
  authenticated.set_account_id("42");
  server.Reply(authenticated);
  client.ExpectEvents({"auth 1 {}"});
  server.Read<Base::Ping>();

  client.user->Login(Payload().Add({"UserLoginInfo", "x"}), "channel", "");
  client.Update();
  const NexlowPacket& login = server.Read();
  EXPECT_EQ(login.header.service() + "/" + login.header.subid(), "serv/id");
  EXPECT_EQ(login.header.seq(), 2);
  EXPECT_EQ(login.header.timeout(), 15);
  EXPECT_FALSE(client.user->IsLogind());
  Base::LoginRes reply;
  reply.set_service_id("serv");
  reply.set_channel_id("channel");
  *reply.add_payload() = MakeEntry("LoginResult", "ok");
  server.Reply(reply);
  client.ExpectEvents({"login LOGIN_SUCCESS serv channel {LoginResult:ok}"});
  EXPECT_TRUE(client.user->IsLogind());
  EXPECT_EQ(client.user->GetUserId(), "42:id");
}

TEST_F(ConnectorTest, DropsMessagesThatAreNotAllowedYet) {
  std::vector<std::string> connectorTexts;  // this hook is added after Init, so it gets only Connector's own warnings
  client.logger.Add([&](LogLevel, const std::string& text) { connectorTexts.push_back(text); });
  client.user->Request(Base::SnapshotReq());
  client.Connect(server);
  client.user->Login({}, "", "");
  client.session->Authenticate("", "", "");
  client.Update();
  server.Read<Base::AuthenticationReq>();
  server.Reply(Base::AuthenticationRes());
  client.ExpectEvents({"auth 1 {}"});
  client.user->Send(Base::SnapshotReq());
  EXPECT_THAT(client.logTexts,
              ElementsAre("Not Connected Brovik Server. Need Connection For Request : msgName=SnapshotReq",
                          "Communicator.SendPacket Error : game message before Authenticate-done : sendMsg =LoginReq",
                          "Communicator.SendPacket Error : game message before Login-done : sendMsg =SnapshotReq"));
  EXPECT_EQ(connectorTexts, std::vector{client.logTexts[1]});
}

TEST_F(ConnectorTest, SendsMoreDataThanTheSocketTakesAtOnce) {
  client.SignIn(server);
  for (int i = 0; i < 20; ++i) client.user->Send({"Large", std::string(1 << 20, static_cast<char>('a' + i))});
  for (int i = 0; i < 20; ++i) EXPECT_EQ(server.Read().packet.buf, std::string(1 << 20, static_cast<char>('a' + i)));
}

TEST_F(ConnectorTest, SendsOneRequestAtATime) {
  client.SignIn(server);
  client.user->Request(Base::CreateRoomReq());
  client.user->Request(Base::JoinRoomReq());
  client.session->Request(Base::GetChannelListReq());  // a request of another agent does not wait
  client.user->Send(Base::LeaveRoomReq());             // nor does a message that expects no reply
  client.Update();
  client.Update();
  server.Read<Base::LeaveRoomReq>();
  server.Read<Base::GetChannelListReq>();
  server.Read<Base::CreateRoomReq>();
  Base::Header header;
  header.set_service("serv");
  header.set_subid("id");
  for (int wrongSeq : {-3, 2, 4}) {  // the request that waits for its reply has 3
    header.set_seq(wrongSeq);
    server.Write(Base::CreateRoomRes(), header);
  }
  server.Push(Base::LeaveRoomRes());  // a message that is no reply is delivered at any time
  client.ExpectEvents({"leave 1  {}"});
  server.Reply(Base::CreateRoomRes());
  client.ExpectEvents({"create 1  {}"});
  client.Update();
  server.Read<Base::JoinRoomReq>();
}

TEST_F(ConnectorTest, RequestsFailAfterTheirTimeout) {
  client.SignIn(server);
  // The last two timeouts are in milliseconds, as some callers pass them. Then the limit is at least the default, 15 s.
  struct {
    int requested, sent, seconds;
  } cases[]{{0, 15, 15}, {5, 5, 5}, {2000, 2000, 15}, {20000, 20000, 20}};
  for (const auto& [requested, sent, seconds] : cases) {
    client.user->Request({Base::Ping(), requested});
    client.Update();
    EXPECT_EQ(server.Read().header.timeout(), sent);
    client.pingInterval = 0;
    client.now += std::chrono::seconds(seconds) - 1ms;
    client.Update();
    EXPECT_TRUE(client.events.empty()) << requested;
    client.now += 1ms;
    client.ExpectEvents({"error TIMEOUT Ping"});
  }
  client.session->Request(Base::GetChannelInfoReq());
  client.user->CreateRoom({});
  client.Update();
  client.now += 15s;
  client.ExpectEvents({"session error TIMEOUT CHANNEL_INFO", "error TIMEOUT CREATE_ROOM"});
}

TEST_F(ConnectorTest, RepeatsARequestAsOftenAsAllowed) {
  client.SignIn(server);
  client.pingInterval = 0;
  client.defaultRetryCount = 2;
  client.user->Request({Base::SnapshotReq(), 12});
  client.Update();
  const int seq = server.Read().header.seq();
  for (int i = 0; i < 2; ++i) {
    client.now += 12s;
    client.Update();
    EXPECT_EQ(server.Read().header.seq(), seq);
  }
  client.now += 12s;
  client.ExpectEvents({"error TIMEOUT SNAPSHOT"});
  server.Reply(Base::SnapshotRes());  // too late
  server.Push(Base::LeaveRoomRes());
  client.ExpectEvents({"leave 1  {}"});
}

TEST_F(ConnectorTest, DisconnectsAfterSeveralUnansweredPings) {
  client.pingDisconnectCount = 2;
  client.SignIn(server);  // this has read the first ping
  for (int i = 0; i < 5; ++i) {
    client.now += 3s - 1ms;
    client.Update();
    client.now += 1ms;
    client.Update();
    server.Read<Base::Ping>();
    server.Write(Base::Pong());
    server.Push(Base::LeaveRoomRes());
    client.ExpectEvents({"leave 1  {}"});
  }
  for (int i = 0; i < 3; ++i) {
    client.now += 3s;
    client.Update();
  }
  EXPECT_TRUE(client.IsConnected());
  client.Update();
  EXPECT_FALSE(client.IsConnected());
  client.ExpectEvents({"disconnect Disconnected"});
}

TEST_F(ConnectorTest, DeliversMessagesThatArrivedBeforeADisconnect) {
  client.SignIn(server);
  client.user->Request(Base::SnapshotReq());  // gets no reply; its timeout must not be reported after the disconnect
  client.Update();
  Base::ForceLogoutNoti logout;
  *logout.add_payload() = MakeEntry("LoginResult", "elsewhere");
  server.Push(logout);
  server.HalfCloseConnection();
  client.ExpectEvents({"force logout {LoginResult:elsewhere}", "disconnect Disconnected"});
  EXPECT_FALSE(client.user->IsLogind());
  client.SignIn(server);
  client.now += 60s;
  client.Update();
  client.ExpectEvents({});
}

TEST_F(ConnectorTest, AnOldConnectionDoesNotEndTheNewOne) {
  client.SignIn(server);
  client.CloseSocket();
  client.session->FlushQueue();
  client.session->Connect("localhost", server.Port());
  EXPECT_FALSE(client.user->IsLogind());
  client.ExpectEvents({"disconnect Disconnected", "connect 1"});
  server.Accept();
  client.session->Connect("127.0.0.1", server.Port());  // is connected already
  client.ExpectEvents({"connect 1"});

  client.session->onDisconnectListeners.Add(
      [&](SessionAgent& session, const std::string&) { session.Connect("127.0.0.1", server.Port()); });
  server.HalfCloseConnection();
  client.ExpectEvents({"disconnect Disconnected", "connect 1"});
}

TEST_F(ConnectorTest, AnAppCanReplaceTheHandlingOfADisconnect) {
  client.SignIn(server);
  client.GetCommunicator()->onDisconnect = [&](const std::string& reason) { client.RecordEvent("replaced", reason); };
  server.HalfCloseConnection();
  client.ExpectEvents({"replaced Disconnected"});
  EXPECT_TRUE(client.user->IsLogind()) << "the default handling would log the user out";
}

TEST_F(ConnectorTest, ReportsAConnectionOnceWhenConnectIsCalledTwice) {
  client.session->Connect("127.0.0.1", server.Port());
  server.Accept();
  while (!client.IsConnected()) std::this_thread::yield();
  client.session->Connect("127.0.0.1", server.Port());
  client.ExpectEvents({"connect 1"});
  client.Update();
  client.ExpectEvents({});
}

TEST_F(ConnectorTest, FlushQueueDropsMessagesThatHaveArrived) {
  client.SignIn(server);
  client.user->onLeaveRoomListeners.Add([](UserAgent& user, auto&&...) { user.FlushQueue(); });
  Base::Header header;
  header.set_service("serv");
  header.set_subid("id");
  header.set_msg_name(WireName<Base::LeaveRoomRes>());
  const std::string frame = EncodeFrame(header, "");
  server.Write(frame + frame);
  client.ExpectEvents({"leave 1  {}"});
  server.Write(frame);
  client.ExpectEvents({"leave 1  {}"});
}

TEST_F(ConnectorTest, LogsWhyAConnectionFailed) {
  client.session->Connect("ws://127.0.0.1", server.Port());
  server.Accept();  // and never replies
  client.Update();
  client.now += 16s;
  client.ExpectEvents({"connect 0"});
  server.StopListening();
  client.session->Connect("127.0.0.1", 1);
  client.ExpectEvents({"connect 0"});
  client.CloseSocket();
  client.Update();
  client.ExpectEvents({});
  EXPECT_THAT(client.logTexts, ElementsAre("Socket Exceptionconnect timed out", "Socket ExceptionConnection refused"));
}

TEST_F(ConnectorTest, ASilentNameServerDoesNotBlockOtherConnections) {
  {
    RecordingClient otherClient;
    for (const char* host : {"silent.example", "ws://silent.example"}) {
      otherClient.session->Connect(host, server.Port());
      lookUpStarted.acquire();
      otherClient.CloseSocket();
    }
    otherClient.session->Connect("localhost", server.Port());
    server.Accept();
    otherClient.ExpectEvents({"connect 1"});
  }
  EXPECT_FALSE(hasLookUpTimedOut) << "neither the next attempt nor the destructor may wait for the name server";
  lookUpMayEnd.release(2);
}

TEST_F(ConnectorTest, AnUnreadableFrameEndsTheConnection) {
  client.SignIn(server);
  server.Push(Base::LeaveRoomRes());
  server.Write("\x02\xff\xff");
  client.ExpectEvents({"leave 1  {}", "disconnect unreadable frame header"});
}

TEST_F(ConnectorTest, DisconnectsWhenTooMuchDataIsUnread) {
  client.SignIn(server);
  const std::string megabyte = EncodeFrame(NexlowPacket(Base::Pong()).header, std::string(1 << 20, ' '));
  for (int i = 0; i < 80; ++i) server.Write(megabyte);  // more than the limit, because the system buffers some of them
  client.ExpectEvents({"disconnect too many unread bytes"});
}

TEST_F(ConnectorTest, SeveralConnectorsWorkInOneProcess) {
  FakeServer otherServer;
  RecordingClient other;
  client.SignIn(server);
  other.SignIn(otherServer);
  otherServer.Push(Base::LeaveRoomRes());
  other.ExpectEvents({"leave 1  {}"});
  otherServer.HalfCloseConnection();
  other.ExpectEvents({"disconnect Disconnected"});
  client.Update();
  client.ExpectEvents({});
  EXPECT_TRUE(client.user->IsLogind());
}

}  // namespace plazio
