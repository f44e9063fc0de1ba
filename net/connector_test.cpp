#include "net/connector.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>

#include <semaphore>

#include "net/testing.h"

static std::counting_semaphore<> lookUpStarted(0), lookUpMayEnd(0);
static std::atomic<bool> hasLookUpTimedOut = false;
// Replaces the system's getaddrinfo, which looks up host names. For silent.example, it blocks until the test releases
// `lookUpMayEnd`, but at most for 5 seconds.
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
  static constexpr int portWithoutServer = 1;
  FakeServer server;
  RecordingClient client;
};

}  // namespace

TEST_F(ConnectorTest, Authenticates) {
  client.Connect(server);
  client.session->Authenticate("device", "42", "token", Payload().Add({"", "{}"}));
  client.Update();
  const auto authentication = server.Read<Base::AuthenticationReq>();
  EXPECT_EQ(authentication.device_id(), "device");
  EXPECT_EQ(authentication.account_id(), "42");
  EXPECT_EQ(authentication.password(), "token");
  EXPECT_EQ(authentication.payload(0).data(), "{}");
  Base::AuthenticationRes authenticated;
  authenticated.set_account_id("42");
  server.Reply(authenticated);
  client.ExpectNextEvents({"auth ok {}"});
  server.Read<Base::Ping>();  // the first ping follows the authentication
  EXPECT_EQ(client.session->GetAccountId(), "42");
}

TEST_F(ConnectorTest, LogsIn) {
  client.Authenticate(server);
  client.user->Login(Payload().Add({"UserLoginInfo", "x"}), "channel", /*lobbyId=*/"");
  client.Update();
  const NexlowPacket& login = server.Read();
  EXPECT_EQ(login.header.service(), "serv");
  EXPECT_EQ(login.header.subid(), "id");
  EXPECT_EQ(login.header.seq(), 2);  // the second request; the session and its users count together
  EXPECT_EQ(login.header.timeout(), client.defaultReqestTimeout);
  EXPECT_FALSE(client.user->IsLogind());
  Base::LoginRes reply;
  reply.set_service_id("serv");
  reply.set_channel_id("channel");
  *reply.add_payload() = MakeEntry("LoginResult", "ok");
  server.Reply(reply);
  client.ExpectNextEvents({"login LOGIN_SUCCESS serv channel {LoginResult:ok}"});
  EXPECT_TRUE(client.user->IsLogind());
  EXPECT_EQ(client.user->GetUserId(), "42:id");
}

TEST_F(ConnectorTest, DropsMessagesThatAreNotAllowedYet) {
  client.user->Request(Base::SnapshotReq());  // not connected yet
  client.Connect(server);
  client.user->Login({}, /*channelId=*/"", /*lobbyId=*/"");  // not authenticated yet
  client.session->Authenticate("device", "42", "token");
  client.Update();
  server.Read<Base::AuthenticationReq>();
  server.Reply(Base::AuthenticationRes());
  client.ExpectNextEvents({"auth ok {}"});
  client.user->Send(Base::SnapshotReq());  // not logged in yet
  EXPECT_THAT(client.warningsAndErrors,
              ElementsAre("Not Connected Brovik Server. Need Connection For Request : msgName=SnapshotReq",
                          "Communicator.SendPacket Error : game message before Authenticate-done : sendMsg =LoginReq",
                          "Communicator.SendPacket Error : game message before Login-done : sendMsg =SnapshotReq"));
}

TEST_F(ConnectorTest, ALogHookAddedAfterInitGetsOnlyAuthenticationWarnings) {
  std::vector<std::string> texts;
  client.logger.Add([&](LogLevel, const std::string& text) { texts.push_back(text); });
  client.user->Request(Base::SnapshotReq());  // not connected yet; the hook misses this warning
  client.Connect(server);
  client.user->Login({}, /*channelId=*/"", /*lobbyId=*/"");  // not authenticated yet
  EXPECT_THAT(texts,
              ElementsAre("Communicator.SendPacket Error : game message before Authenticate-done : sendMsg =LoginReq"));
}

TEST_F(ConnectorTest, SendsMoreDataThanTheSocketTakesAtOnce) {
  client.LogIn(server);
  std::vector<std::string> megabytes;
  for (char letter = 'a'; letter <= 't'; ++letter) megabytes.emplace_back(1 << 20, letter);
  for (const std::string& body : megabytes) client.user->Send({"Large", body});
  for (const std::string& body : megabytes) EXPECT_EQ(server.Read().packet.buf, body);
}

TEST_F(ConnectorTest, SendsOneRequestAtATime) {
  client.LogIn(server);
  client.user->Request(Base::CreateRoomReq());
  client.user->Request(Base::JoinRoomReq());
  client.session->Request(Base::GetChannelListReq());  // the session does not wait for the user's requests
  client.user->Send(Base::LeaveRoomReq());             // Send never waits
  client.Update();
  client.Update();  // must not send the JoinRoomReq yet
  server.Read<Base::LeaveRoomReq>();
  server.Read<Base::GetChannelListReq>();  // Update sends the session's requests before those of the users
  server.Read<Base::CreateRoomReq>();
  server.Reply(Base::CreateRoomRes());
  client.ExpectNextEvents({"create ok - {}"});
  client.Update();
  server.Read<Base::JoinRoomReq>();
}

TEST_F(ConnectorTest, IgnoresRepliesToOtherRequests) {
  client.LogIn(server);
  const int pendingSeq = client.user->Request(Base::CreateRoomReq());
  client.Update();
  server.Read<Base::CreateRoomReq>();
  for (int wrongSeq : {-pendingSeq, pendingSeq - 1, pendingSeq + 1}) {
    Base::Header header = FakeServer::MakeHeader();
    header.set_seq(wrongSeq);
    server.Write(Base::CreateRoomRes(), header);
  }
  server.Push(Base::LeaveRoomRes());  // a message that is no reply is delivered at any time
  client.ExpectNextEvents({"leave ok - {}"});
  server.Reply(Base::CreateRoomRes());
  client.ExpectNextEvents({"create ok - {}"});
}

TEST_F(ConnectorTest, RequestsFailAfterTheirTimeout) {
  client.LogIn(server);
  client.pingInterval = 0;  // so that the server reads only the requests
  struct {
    int passedTimeout, sentTimeout, secondsUntilRequestFails;
  } cases[]{
      {0, 15, 15},         // the default
      {5, 5, 5},           // seconds
      {2000, 2000, 15},    // milliseconds, as some callers pass them; raised to the default
      {20000, 20000, 20},  // milliseconds
  };
  for (const auto& [passedTimeout, sentTimeout, secondsUntilRequestFails] : cases) {
    client.user->Request({Base::Ping(), passedTimeout});  // a user's Ping is a request like any other
    client.Update();
    EXPECT_EQ(server.Read().header.timeout(), sentTimeout);
    client.now += std::chrono::seconds(secondsUntilRequestFails) - 1ms;
    client.Update();
    EXPECT_TRUE(client.events.empty()) << passedTimeout;
    client.now += 1ms;
    client.ExpectNextEvents({"error TIMEOUT Ping"});
  }
}

TEST_F(ConnectorTest, ATimeoutReportsTheKindOfRequest) {
  client.LogIn(server);
  client.session->Request(Base::GetChannelInfoReq());
  client.user->CreateRoom({});
  client.Update();
  client.now += std::chrono::seconds(client.defaultReqestTimeout);
  client.ExpectNextEvents({"session error TIMEOUT CHANNEL_INFO", "error TIMEOUT CREATE_ROOM"});
}

TEST_F(ConnectorTest, RepeatsARequestAsOftenAsAllowed) {
  client.LogIn(server);
  client.pingInterval = 0;
  client.defaultRetryCount = 2;
  const std::chrono::seconds timeout = 12s;
  client.user->Request({Base::SnapshotReq(), static_cast<int>(timeout.count())});
  client.Update();
  const int seq = server.Read().header.seq();
  for (int retry = 1; retry <= client.defaultRetryCount; ++retry) {
    client.now += timeout;
    client.Update();
    EXPECT_EQ(server.Read().header.seq(), seq);
  }
  client.now += timeout;
  client.ExpectNextEvents({"error TIMEOUT SNAPSHOT"});
  server.Reply(Base::SnapshotRes());  // too late, so it is ignored
  server.Push(Base::LeaveRoomRes());
  client.ExpectNextEvents({"leave ok - {}"});
}

TEST_F(ConnectorTest, DisconnectsAfterSeveralUnansweredPings) {
  client.pingDisconnectCount = 2;
  const std::chrono::seconds pingInterval(client.pingInterval);
  client.LogIn(server);                                      // also reads the first ping
  const int answeredPings = client.pingDisconnectCount + 3;  // more than the limit; only unanswered pings count
  for (int i = 0; i < answeredPings; ++i) {
    client.now += pingInterval - 1ms;
    client.Update();  // must not send a ping yet
    client.user->Send(Base::SnapshotReq());
    server.Read<Base::SnapshotReq>();
    client.now += 1ms;
    client.Update();
    server.Read<Base::Ping>();
    server.Write(Base::Pong());
    server.Push(Base::LeaveRoomRes());  // its event shows that the client also received the Pong
    client.ExpectNextEvents({"leave ok - {}"});
  }
  const int unansweredPings = client.pingDisconnectCount + 1;
  for (int i = 0; i < unansweredPings; ++i) {
    client.now += pingInterval;
    client.Update();
  }
  EXPECT_TRUE(client.IsConnected());
  client.Update();  // Update checks the limit before it sends a ping, so the last ping counts only now
  EXPECT_FALSE(client.IsConnected());
  client.ExpectNextEvents({"disconnect Disconnected"});
}

TEST_F(ConnectorTest, DeliversMessagesThatArrivedBeforeADisconnect) {
  client.LogIn(server);
  client.user->Request(Base::SnapshotReq());  // gets no reply; its timeout must not be reported after the disconnect
  client.Update();
  Base::ForceLogoutNoti logout;
  *logout.add_payload() = MakeEntry("LoginResult", "elsewhere");
  server.Push(logout);
  server.HalfCloseConnection();
  client.ExpectNextEvents({"force logout {LoginResult:elsewhere}", "disconnect Disconnected"});
  EXPECT_FALSE(client.user->IsLogind());
  client.LogIn(server);
  client.now += 60s;  // longer than the timeout of the SnapshotReq
  client.Update();
  client.ExpectNextEvents({});
}

TEST_F(ConnectorTest, AnOldConnectionDoesNotEndTheNewOne) {
  client.LogIn(server);
  client.CloseSocket();
  client.session->FlushQueue();  // does not drop the report of the disconnect
  client.session->Connect("localhost", server.Port());
  EXPECT_FALSE(client.user->IsLogind());
  client.ExpectNextEvents({"disconnect Disconnected", "connect ok"});
}

TEST_F(ConnectorTest, ConnectKeepsAnExistingConnection) {
  client.Connect(server);
  client.session->Connect("127.0.0.1", server.Port());
  client.ExpectNextEvents({"connect ok"});
  server.Push(Base::GetChannelListRes(), /*service=*/"");  // through the first connection
  client.ExpectNextEvents({"channel list ok []"});
}

TEST_F(ConnectorTest, AListenerMayConnectAgainAfterADisconnect) {
  client.Connect(server);
  client.session->onDisconnectListeners.Add(
      [&](SessionAgent& session, const std::string&) { session.Connect("127.0.0.1", server.Port()); });
  server.HalfCloseConnection();
  client.ExpectNextEvents({"disconnect Disconnected", "connect ok"});
}

TEST_F(ConnectorTest, AnAppCanReplaceTheHandlingOfADisconnect) {
  client.LogIn(server);
  client.GetCommunicator()->onDisconnect = [&](const std::string& reason) { client.RecordEvent("replaced", reason); };
  server.HalfCloseConnection();
  client.ExpectNextEvents({"replaced Disconnected"});
  EXPECT_TRUE(client.user->IsLogind()) << "the default handling also ran and logged the user out";
}

TEST_F(ConnectorTest, ReportsAConnectionOnceWhenConnectIsCalledTwice) {
  client.session->Connect("127.0.0.1", server.Port());
  server.Accept();
  while (!client.IsConnected()) std::this_thread::yield();
  // The connection is established, but no Update has reported it yet.
  client.session->Connect("127.0.0.1", server.Port());
  client.ExpectNextEvents({"connect ok"});
  client.Update();
  client.ExpectNextEvents({});
}

TEST_F(ConnectorTest, FlushQueueDropsReceivedMessages) {
  client.LogIn(server);
  client.user->onLeaveRoomListeners.Add([](UserAgent& user, auto&&...) { user.FlushQueue(); });
  Base::Header header = FakeServer::MakeHeader();
  header.set_msg_name(WireName<Base::LeaveRoomRes>());
  const std::string frame = EncodeFrame(header, /*body=*/"");
  server.Write(frame + frame);
  client.ExpectNextEvents({"leave ok - {}"});  // the listener of the first message dropped the second one
  server.Write(frame);                         // arrives later, so it is not dropped
  client.ExpectNextEvents({"leave ok - {}"});
}

TEST_F(ConnectorTest, LogsWhyAConnectionFailed) {
  client.session->Connect("ws://127.0.0.1", server.Port());
  server.Accept();  // the server never replies to the WebSocket handshake
  client.Update();
  client.now += std::chrono::seconds(client.defaultReqestTimeout + 1);
  client.ExpectNextEvents({"connect failed"});
  client.session->Connect("127.0.0.1", portWithoutServer);
  client.ExpectNextEvents({"connect failed"});
  // The log has no space after "Exception".
  EXPECT_THAT(client.warningsAndErrors,
              ElementsAre("Socket Exceptionconnect timed out", "Socket ExceptionConnection refused"));
}

TEST_F(ConnectorTest, ReportsNoDisconnectAfterAFailedConnect) {
  client.session->Connect("127.0.0.1", portWithoutServer);
  client.ExpectNextEvents({"connect failed"});
  client.CloseSocket();
  client.Update();
  client.ExpectNextEvents({});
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
    otherClient.ExpectNextEvents({"connect ok"});
  }
  EXPECT_FALSE(hasLookUpTimedOut) << "the next attempt or the destructor waited for the name server";
  lookUpMayEnd.release(2);  // both look-ups of otherClient
}

TEST_F(ConnectorTest, AnUnreadableFrameEndsTheConnection) {
  client.LogIn(server);
  server.Push(Base::LeaveRoomRes());
  const std::string unreadableFrame = "\x02\xff\xff";  // a header of two bytes that are no valid message
  server.Write(unreadableFrame);
  client.ExpectNextEvents({"leave ok - {}", "disconnect unreadable frame header"});
}

TEST_F(ConnectorTest, DropsUnreadMessagesAndDisconnectsWhenThereAreTooMany) {
  client.LogIn(server);
  server.Push(Base::LeaveRoomRes());  // is dropped, so the client has no event for it
  const std::string megabyte = EncodeFrame(NexlowPacket(Base::Pong()).header, std::string(1 << 20, ' '));
  // The client's limit is 64 MB. The test sends more, because the system buffers a part of it.
  for (int i = 0; i < 80; ++i) server.Write(megabyte);
  client.ExpectNextEvents({"disconnect too many unread bytes"});
}

TEST_F(ConnectorTest, SeveralConnectorsWorkInOneProcess) {
  FakeServer otherServer;
  RecordingClient other;
  client.LogIn(server);
  other.LogIn(otherServer);
  otherServer.Push(Base::LeaveRoomRes());
  other.ExpectNextEvents({"leave ok - {}"});
  otherServer.HalfCloseConnection();
  other.ExpectNextEvents({"disconnect Disconnected"});
  client.Update();
  client.ExpectNextEvents({});
  EXPECT_TRUE(client.user->IsLogind());
}

}  // namespace plazio
