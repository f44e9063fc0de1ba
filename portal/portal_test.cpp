#include "portal/portal.h"

#include <sys/socket.h>
#include <unistd.h>

#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {
namespace {

using Common::UpdateUserInfoToC;

constexpr char loginRequestInvalid[] = "login 1";  // the login_code is LOGIN_FAIL_CONTENT

class PortalClientTest : public PortalTest {
 protected:
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  TestClient phone{*this, "phone"};
};

TEST_F(PortalClientTest, APlayerEntersTheLobbyOverTcpAndWebSocket) {
  for (std::string host : {"127.0.0.1", "ws://127.0.0.1"}) {
    TestClient player(*this, "run " + host);
    player.Connect(host);
    player.Authenticate(minh, portal.IssueLoginToken(minh));
    EXPECT_EQ(player.Login(), "login 0 RetOk");
    int replies = 0;
    player.user->AddListener<Common::UserInfoReply>([&](UserAgent&, Common::UserInfoReply reply) {
      EXPECT_EQ(reply.user_info().nickname(), "Minh");
      EXPECT_EQ(reply.user_info().currency_info().game_money(), welcomeGold);
      ++replies;
    });
    EXPECT_EQ(player.Ask<Common::EnterAppRes>(Common::EnterAppReq()).result(), Common::EnterAppRes::SUCCESS);
    EXPECT_TRUE(WaitUntil([&] { return replies == 1; }));
    Common::EnterLobbyReq lobby;
    lobby.set_game_type(Common::TIENLEN);
    EXPECT_EQ(player.Ask<Common::EnterLobbyRes>(lobby).lobby_id(), "TIENLEN:LOBBY");
    lobby.set_game_type(Common::XITO);
    EXPECT_EQ(player.Ask<Common::EnterLobbyRes>(lobby).result(), Common::EnterLobbyRes::UNKNOWN_GAME_TYPE);
    // Pings keep an idle connection open. Each second of the test's clock takes 2 ms of real time, so that they arrive.
    AdvanceClock(400s);
    for (int second = 0; second < 20; ++second) {
      AdvanceClock(1s);
      const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2);
      while (std::chrono::steady_clock::now() < end) RunFrame();
    }
    EXPECT_TRUE(player.events.empty());
    player.CloseSocket();
    player.ExpectNextEvent("lost");
    portal.server.sessions.clear();  // Otherwise the next client could count as a second device of the player.
  }
}

TEST_F(PortalClientTest, TokensOpenTheirOwnAccountOnly) {
  phone.Connect();
  phone.session->Authenticate("phone", std::to_string(minh), portal.IssueLoginToken(lan));
  phone.ExpectNextEvent("auth 0");
  phone.Authenticate(minh, portal.IssueLoginToken(minh));  // over the same connection
  portal.Ban(minh, "gian lận");
  EXPECT_EQ(phone.Login(), "login 0 RetBanned");
  phone.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_EQ(phone.Login(Common::XITO, "TIENLEN:FREE-1"), loginRequestInvalid);
  EXPECT_EQ(phone.Login(Common::TIENLEN, "XITO:FREE-1"), loginRequestInvalid);
  EXPECT_EQ(phone.Login(), "login 0 RetOk");
}

TEST_F(PortalClientTest, ASecondDeviceTakesOverOnlyWhenThePlayerConfirms) {
  phone.SignIn(minh);
  TestClient tablet(*this, "tablet");
  tablet.Connect();
  tablet.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(tablet.Login(), "login 0 RetDuplicated");
  EXPECT_EQ(tablet.Login(/*endOtherSession=*/true), "login 0 RetOk");
  phone.ExpectNextEvent("forced out 0 RetDuplicated");
  EXPECT_TRUE(phone.IsConnected());
}

TEST_F(PortalClientTest, AClosedAppDoesNotBlockTheNextLogin) {
  for (bool isTokenRevoked : {true, false}) {
    const std::string token = portal.IssueLoginToken(minh);
    TestClient old(*this, isTokenRevoked ? "a closed app" : "a phone without power");
    old.Connect();
    old.Authenticate(minh, token);
    EXPECT_EQ(old.Login(), "login 0 RetOk");
    std::erase(clients, &old);  // The connection stays open, but nobody uses it.
    if (isTokenRevoked) {
      portal.server.accounts.RevokeToken(token);  // as the next sign-in with this token does
    } else {
      constexpr double longerThanBetweenPings = 7;  // seconds
      Connection& connection = *portal.server.FindConnection(portal.server.FindSession(minh)->connectionId);
      connection.lastReceivedAt -= longerThanBetweenPings;
    }
    phone.SignIn(minh);
    phone.CloseSocket();
    phone.ExpectNextEvent("lost");
  }
}

TEST_F(PortalClientTest, SigningOutAlsoEndsACopiedLogin) {
  const std::string copiedToken = portal.IssueLoginToken(minh);
  TestClient thief(*this, "thief's phone"), thiefTablet(*this, "thief's tablet"), ownTablet(*this, "tablet");
  for (TestClient* client : {&thief, &thiefTablet, &ownTablet}) {
    client->Connect();
    client->Authenticate(minh, client == &ownTablet ? portal.IssueLoginToken(minh) : copiedToken);
  }
  EXPECT_EQ(thiefTablet.Login(), "login 0 RetOk");
  SendHttpRequest("POST", "/sdk/logout", "{\"accessToken\":\"" + copiedToken + "\"}");
  EXPECT_EQ(thief.Login(), loginRequestInvalid);
  AdvanceClock(5s);  // The server closes the connections after 6 s, so the owner's app can still receive its reply.
  DeliverAllMessages();
  EXPECT_TRUE(thiefTablet.events.empty());
  AdvanceClock(2s);
  for (TestClient* client : {&thief, &thiefTablet}) client->ExpectNextEvent("lost");
  EXPECT_EQ(ownTablet.Login(), "login 0 RetOk") << "signing out on one device ended the login of another";
}

TEST_F(PortalClientTest, RestartingTheAppAlsoEndsACopiedLogin) {
  const std::string oldToken = portal.IssueLoginToken(minh);
  TestClient thief(*this, "thief's phone");
  thief.Connect();
  thief.Authenticate(minh, oldToken);
  // The restarted app exchanges its old token for a new one.
  const std::string newToken = portal.server.accounts.IssueToken(minh, Accounts::TokenKind::Login, oldToken);
  phone.Connect();
  phone.Authenticate(minh, newToken);
  EXPECT_EQ(thief.Login(), loginRequestInvalid);
  EXPECT_EQ(phone.Login(), "login 0 RetOk");
}

TEST_F(PortalClientTest, APlayerReturnsToTheSameLocationAfterADisconnect) {
  const std::string token = portal.IssueLoginToken(minh);
  phone.Connect();
  phone.Authenticate(minh, token);
  EXPECT_EQ(phone.Login(), "login 0 RetOk");
  struct Case {
    Common::LocationInfo::eLocationState state;
    const char* result;
  };
  for (auto [state, result] : {Case{Common::LocationInfo::LOCATION_SPACE, "relogin 0 RetReloginSpace"},
                               Case{Common::LocationInfo::LOCATION_LOBBY, "relogin 0 RetReloginLobby"},
                               Case{Common::LocationInfo::LOCATION_CHANNEL, "relogin 0 RetReloginLobby"},
                               Case{Common::LocationInfo::LOCATION_GAME, "reloginTIENLEN:FREE-1#3 0 RetReloginRoom"}}) {
    portal.server.FindSession(minh)->location = {state, "TIENLEN:FREE-1", 3};
    portal.Disconnect(minh);
    phone.ExpectNextEvent("lost");
    phone.Connect();
    phone.Authenticate(minh, token);
    EXPECT_EQ(phone.Login(), result);
  }
}

TEST_F(PortalClientTest, ARestartedAppDoesNotReturnToTheLobby) {
  phone.SignIn(minh);
  portal.server.FindSession(minh)->location = {Common::LocationInfo::LOCATION_LOBBY, "TIENLEN:LOBBY"};
  phone.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(phone.Login(), "login 0 RetOk");
}

TEST_F(PortalClientTest, ASessionEndsWhenThePlayerStaysDisconnected) {
  phone.SignIn(minh);
  portal.Disconnect(minh);
  phone.ExpectNextEvent("lost");
  AdvanceClock(301s);  // The session ends after 300 s.
  RunFrame();
  EXPECT_EQ(portal.server.FindSession(minh), nullptr);
}

TEST_F(PortalClientTest, ANewPlayerChoosesAValidNameOnce) {
  const int64_t guest = portal.MakeAccount();
  for (const char* name : {"Cúc", "Vũ"}) portal.MakeAccount(name);
  phone.Connect();
  phone.Authenticate(guest, portal.IssueLoginToken(guest));
  EXPECT_EQ(phone.Login(), "login 0 RetCreate");
  phone.user->Request(Common::UserInfoRequest());  // refused until the player has a name
  EXPECT_TRUE(WaitUntil([&] { return !portal.Errors().empty(); }));
  expectedErrors = {"UserInfoRequest is not offered here"};
  struct Case {
    std::string name;
    int sex;
    UpdateUserInfoToC::eRetCode result;
  };
  using Result = UpdateUserInfoToC;
  const Case cases[] = {
      {"M", 1, Result::RET_INVALID_NICKNAME},
      {"Nguyễn Văn Minh", 1, Result::RET_INVALID_NICKNAME},
      {"[ff0000]", 1, Result::RET_INVALID_NICKNAME},
      {"my BadWord", 1, Result::RET_INVALID_NICKNAME},
      {"Hà\u202e", 1, Result::RET_INVALID_NICKNAME},                           // changes the text direction
      {" \u00a0\u3000 ", 1, Result::RET_INVALID_NICKNAME},                     // only spaces
      {"\u3164\u3164\u3164", 1, Result::RET_INVALID_NICKNAME},                 // invisible letters
      {"Mi\u034fnh", 1, Result::RET_INVALID_NICKNAME},                         // an invisible joiner
      {"\u0301\u0302", 1, Result::RET_INVALID_NICKNAME},                       // marks without a letter
      {"Lan \u0903", 1, Result::RET_INVALID_NICKNAME},                         // a mark of another script
      {"La\u0302\u0301\u0303\u0302\u0301n", 1, Result::RET_INVALID_NICKNAME},  // too many marks
      {"Lan \ue000", 1, Result::RET_INVALID_NICKNAME},                         // a character for private use
      {"Lan \U000e0fff", 1, Result::RET_INVALID_NICKNAME},                     // an unassigned character
      {" Minh\u00a0", 1, Result::RET_ALREADY_NICKNAME},                        // spaces around a taken name
      {"minh", 1, Result::RET_ALREADY_NICKNAME},
      {"\u041c\u0456nh", 1, Result::RET_ALREADY_NICKNAME},          // Cyrillic letters
      {"\uff2dinh", 1, Result::RET_ALREADY_NICKNAME},               // a full-width M
      {"Min\u02b0", 1, Result::RET_ALREADY_NICKNAME},               // a raised h
      {"Mi\u0307nh", 1, Result::RET_INVALID_NICKNAME},              // a second dot on the i
      {"Mi\u200dnh", 1, Result::RET_ALREADY_NICKNAME},              // an emoji joiner
      {"\u0198im", 1, Result::RET_INVALID_NICKNAME},                // Ƙ, which looks like K
      {"\u0421\u00fac", 1, Result::RET_ALREADY_NICKNAME},           // a Cyrillic C
      {"C\u0171c", 1, Result::RET_ALREADY_NICKNAME},                // ű looks like ú
      {"V\u016d", 1, Result::RET_ALREADY_NICKNAME},                 // ŭ looks like ũ
      {"\U0001d4dc\U0001d4f2nh", 1, Result::RET_ALREADY_NICKNAME},  // script letters
      {"\u2605Lan\u2605", 1, Result::RET_INVALID_NICKNAME},         // stars that are not emoji
      {"\u5c0f\u660e", 1, Result::RET_INVALID_NICKNAME},            // Chinese characters
      {"g" + std::to_string(guest), 1, Result::RET_SAME_ID_NICKNAME},
      {"Thu Hà", 0, Result::RET_FAIL},
      {"N\u0103\u0312m", 1, Result::RET_INVALID_NICKNAME},      // a mark that ă can't have
      {" Thu  \uff28a\u0300 \u263a\ufe0e", 2, Result::RET_OK},  // tidied to the name below
      {"Thu Hà 2", 2, Result::RET_FAIL},
  };
  for (const auto& [name, sex, result] : cases) {
    Common::UpdateUserInfoToS request;
    request.set_nickname(name);
    request.set_sex(sex);
    EXPECT_EQ(phone.Ask<UpdateUserInfoToC>(request).ret_code(), result) << name;
  }
  EXPECT_EQ(phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info().nickname(), "Thu Hà \u263a");
}

TEST_F(PortalClientTest, ThePlayersSettingsAreKept) {
  phone.SignIn(minh);
  auto settings = [&] { return phone.Ask<Common::SettingInfoReply>(Common::EnterAppReq()).setting_info(); };
  EXPECT_TRUE(settings().is_friend_request() && settings().is_message_receive() && settings().is_game_invite());
  Common::SettingUpdateToS update;
  update.mutable_setting_info()->set_is_message_receive(true);
  EXPECT_EQ(phone.Ask<Common::SettingUpdateToC>(update).ret_code(), 0);
  EXPECT_TRUE(!settings().is_friend_request() && settings().is_message_receive() && !settings().is_game_invite());
}

TEST_F(PortalClientTest, AProfileCommentIsKeptUnlessItHasAForbiddenWord) {
  phone.SignIn(minh);
  Common::CommentUpdateToS comment;
  for (auto [text, isRefused] : {std::pair{"Chào bạn!", 0}, std::pair{"Bad Badword", 1}}) {
    comment.set_comment(text);
    EXPECT_EQ(phone.Ask<Common::CommentUpdateToC>(comment).ret_code(), isRefused) << text;
  }
  EXPECT_EQ(phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info().comment(), "Chào bạn!");
}

TEST_F(PortalClientTest, TheClientRecoversFromEverySimulatedConnectionFault) {
  phone.SignIn(minh);
  auto reconnect = [&] {
    phone.Connect();
    phone.Authenticate(minh, portal.IssueLoginToken(minh));
    EXPECT_EQ(phone.Login(), "login 0 RetOk");
  };
  for (DropMoment moment : {DropMoment::Before, DropMoment::During, DropMoment::After}) {
    portal.DropConnection(moment, "UserInfoReply");
    phone.user->Request(Common::UserInfoRequest());
    phone.ExpectNextEvent("lost");
    reconnect();
  }
  const std::function<void()> unusualForms[] = {[&] { portal.SplitNextMessage(3); }, [&] { portal.BatchReply(); },
                                                [&] { portal.CompressMessage(); }};
  for (const auto& sendInUnusualForm : unusualForms) {
    sendInUnusualForm();
    const auto reply = phone.Ask<Common::EnterAppRes>(Common::EnterAppReq());
    EXPECT_EQ(reply.result(), Common::EnterAppRes::SUCCESS);
  }
  DeliverAllMessages();  // EnterAppReq also causes a UserInfoReply.
  portal.DelayMessage("UserInfoReply", 2s);
  bool hasReply = false;
  auto subscription = phone.user->AddListener<Common::UserInfoReply>([&](auto&, const auto&) { hasReply = true; });
  phone.Ask<Common::SettingInfoReply>(Common::UserInfoRequest());  // the server sends this after the UserInfoReply
  EXPECT_FALSE(hasReply);
  AdvanceClock(3s);
  EXPECT_TRUE(WaitUntil([&] { return hasReply; }));
  subscription.end();

  portal.StopResponding(60s);  // The client gets no Pong either, so it closes the connection.
  EXPECT_TRUE(WaitUntil([&] {
    AdvanceClock(0.1s);
    return std::ranges::count(phone.events, "lost") > 0;
  }));
  phone.events.clear();  // also removes the errors of requests whose connection was lost before the reply
  AdvanceClock(60s);
  reconnect();
  portal.RefuseConnections(3s);
  portal.Disconnect(minh);
  phone.ExpectNextEvent("lost");
  phone.session->Connect("127.0.0.1", portal.GamePort());
  // The system may accept the connection before the server closes it.
  if (phone.WaitForEvent() == "connect 1") phone.ExpectNextEvent("lost");
  AdvanceClock(3s);
  reconnect();
}

TEST_F(PortalClientTest, TheClientReportsEverySimulatedSignInFault) {
  phone.Connect();
  const std::string token = portal.IssueLoginToken(minh);
  portal.RefuseAuthentication();
  phone.session->Authenticate("phone", std::to_string(minh), token);
  phone.ExpectNextEvent("auth 0");
  portal.FailAuthentication(1);
  phone.session->Authenticate("phone", std::to_string(minh), token);
  phone.ExpectNextEvent("error");
  phone.Authenticate(minh, token);
  portal.SetNextLoginCode(4);
  EXPECT_EQ(phone.Login(), "login 4");
  portal.FailLogin(1);
  EXPECT_EQ(phone.Login(), "error");
  portal.RefuseLogin(Common::LoginResult::RET_BANNED, "gian lận");
  EXPECT_EQ(phone.Login(), "login 0 RetBanned");
  portal.OmitLoginResult();
  EXPECT_EQ(phone.Login(), "login 0");
  portal.RefuseNickname(UpdateUserInfoToC::RET_ALREADY_NICKNAME);
  EXPECT_EQ(phone.Ask<UpdateUserInfoToC>(Common::UpdateUserInfoToS()).ret_code(),
            UpdateUserInfoToC::RET_ALREADY_NICKNAME);
}

// ---- bad data from one client does not affect the others -----------------------------------------
TEST_F(PortalClientTest, UnreadableBytesCloseTheConnection) {
  struct Case {
    std::string bytes, error;
  };
  Base::Header huge;
  huge.set_msg_name("Ping");
  huge.set_body_size(70 << 10);  // more than the limit of 64 KB
  const std::string hugeHeader = huge.SerializeAsString();
  Base::Header login;
  login.set_msg_name("LoginReq");
  for (const auto& [bytes, error] :
       {Case{char(hugeHeader.size()) + hugeHeader,
             "connection closed: frame of 71680 bytes"},  // closed before the body has arrived
        Case{EncodeFrame(login, ""), "connection closed: LoginReq before the authentication"},
        Case{std::string("\3\xff\xff\xff", 4), "connection closed: unreadable frame header"}}) {
    const int fd = OpenConnectedSocket(portal.GamePort());
    EXPECT_EQ(send(fd, bytes.data(), bytes.size(), 0), ssize_t(bytes.size()));
    char byte;
    EXPECT_TRUE(WaitUntil([&] { return recv(fd, &byte, 1, MSG_DONTWAIT) == 0; })) << error;
    close(fd);
    expectedErrors.push_back(error);
  }
}

TEST_F(PortalClientTest, ATooLongHeaderClosesOnlyItsOwnConnection) {
  // The server repeats the client's run id in each header. With this long id, the replies to the login have headers of
  // at most 255 bytes. The message that is pushed below has a longer name, so its header is too long.
  TestClient rogue(*this, std::string(221, 'x'));
  rogue.Connect();
  rogue.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(rogue.Login(), "login 0 RetOk");
  portal.Push(minh, Aiocommon::AIOBossCanStartGameNoti());
  rogue.ExpectNextEvent("lost");

  portal.server.options.echoesUnneededSequenceNumbers = true;
  const int fd = OpenConnectedSocket(portal.GamePort());
  Base::AuthenticationReq authentication;
  authentication.set_account_id(std::to_string(minh));
  authentication.set_password(portal.IssueLoginToken(minh));
  Base::Header header;
  header.set_msg_name("AuthenticationReq");
  std::string bytes = EncodeFrame(header, authentication.SerializeAsString());
  header.set_msg_name("Ask");  // The name of the error reply is longer, so its header exceeds 255 bytes.
  header.set_service(std::string(240, 'x'));
  header.set_seq(1);
  bytes += EncodeFrame(header, "");
  EXPECT_EQ(send(fd, bytes.data(), bytes.size(), 0), ssize_t(bytes.size()));
  char received[1000];
  EXPECT_TRUE(WaitUntil([&] { return recv(fd, received, sizeof received, MSG_DONTWAIT) == 0; }));
  close(fd);
  expectedErrors = {"connection closed: a header too long", "Ask is not offered here",
                    "connection closed: a header too long"};
}

TEST_F(PortalClientTest, AnExceptionInATimerDoesNotStopTheServer) {
  portal.server.RunAfter(0, [] { throw std::runtime_error("simulated error"); });
  expectedErrors = {"simulated error"};
  phone.SignIn(minh);
}

TEST_F(PortalClientTest, AnUnfinishedWebRequestIsClosedAfterATimeout) {
  portal.server.sockets.transferTimeoutSeconds = 0.1;
  const int fd = OpenConnectedSocket(portal.HttpPort());
  send(fd, "GET /con", 8, 0);
  char byte;
  EXPECT_TRUE(WaitUntil([&] { return recv(fd, &byte, 1, MSG_DONTWAIT) == 0; }));
  close(fd);
}

TEST_F(PortalClientTest, AnHttpRequestCanInjectAFault) {
  const auto injectFault = [&](const char* body) {
    return portal.CauseRequestedFault({"POST", "/control", "", body}).status;
  };
  EXPECT_EQ(injectFault(R"({"switch":"drop","name":"UserInfoReply","when":"before"})"), 200);
  EXPECT_EQ(injectFault(R"({"switch":"dorp"})"), 400);
  EXPECT_EQ(injectFault(R"({"switch":"drop","whn":"before"})"), 400);
  EXPECT_EQ(injectFault(R"({"switch":"drop","name":"UserInfoRpely","when":"before"})"), 400);
  phone.SignIn(minh);
  phone.user->Request(Common::UserInfoRequest());
  phone.ExpectNextEvent("lost");
}

}  // namespace
}  // namespace plazio
