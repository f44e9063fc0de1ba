#include "portal/portal.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {
namespace {

using Common::UpdateUserInfoToC;
using testing::IsEmpty;

constexpr char loginRequestInvalid[] = "login LOGIN_FAIL_CONTENT";

class PortalClientTest : public PortalTest {
 protected:
  // Signs the player out on the device that uses this login token.
  void SignOut(const std::string& token) {
    SendHttpRequest("POST", "/sdk/logout", "{\"accessToken\":\"" + token + "\"}");
  }
  void ExpectClosedAfterSending(int port, const std::string& bytes) {
    const int fd = OpenConnectedSocket(port);
    EXPECT_EQ(send(fd, bytes.data(), bytes.size(), 0), std::ssize(bytes));
    char received[1000];
    EXPECT_TRUE(WaitUntil([&] { return recv(fd, received, sizeof received, MSG_DONTWAIT) == 0; }))
        << "the server did not close the connection";
    close(fd);
  }
  // As if the player's client had sent nothing for this long. The server measures this in real time.
  void SimulateSilentClient(int64_t account, double seconds) {
    portal.server.FindConnection(portal.server.FindSession(account)->connectionId)->lastReceivedAt -= seconds;
  }
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  TestClient phone{*this, "phone"};
};

TEST_F(PortalClientTest, APlayerEntersTheLobbyOverTcpOrWebSocket) {
  for (std::string host : {"127.0.0.1", "ws://127.0.0.1"}) {
    const int64_t account = portal.MakeAccount("Hoa");
    TestClient player(*this, "run " + host);
    player.Connect(host);
    player.Authenticate(account, portal.IssueLoginToken(account));
    EXPECT_EQ(player.Login(), "login RetOk");
    std::optional<Common::UserInfo> shown;
    player.user->AddListener<Common::UserInfoReply>([&](auto&, const auto& reply) { shown = reply.user_info(); });
    EXPECT_EQ(player.Ask<Common::EnterAppRes>(Common::EnterAppReq()).result(), Common::EnterAppRes::SUCCESS);
    ASSERT_TRUE(WaitUntil([&] { return shown.has_value(); }));
    EXPECT_EQ(shown->nickname(), "Hoa");
    EXPECT_EQ(shown->currency_info().game_money(), welcomeGold);
    Common::EnterLobbyReq lobby;
    lobby.set_game_type(Common::TIENLEN);
    EXPECT_EQ(player.Ask<Common::EnterLobbyRes>(lobby).lobby_id(), "TIENLEN:LOBBY");
  }
}

TEST_F(PortalClientTest, AnAppCannotEnterTheLobbyOfAnotherGame) {
  phone.ConnectAndLogin(minh);
  Common::EnterLobbyReq lobby;
  lobby.set_game_type(Common::XITO);
  EXPECT_EQ(phone.Ask<Common::EnterLobbyRes>(lobby).result(), Common::EnterLobbyRes::UNKNOWN_GAME_TYPE);
}

TEST_F(PortalClientTest, PingsKeepIdleConnectionsOpen) {
  phone.ConnectAndLogin(minh);
  TestClient browser(*this, "browser");
  browser.Connect("ws://127.0.0.1");
  browser.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_EQ(browser.Login(), "login RetOk");
  AdvanceClock(400s);                   // longer than the session of a disconnected player lasts
  constexpr double almostTooLong = 10;  // seconds; the server closes a connection that is silent for 15 s
  for (int64_t account : {minh, lan}) SimulateSilentClient(account, almostTooLong);
  for (int second = 0; second < 20; ++second) {
    AdvanceClock(1s);
    // Each second of the test's clock takes 2 ms of real time, so that the pings arrive.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(2);
    while (std::chrono::steady_clock::now() < end) RunFrame();
  }
  for (int64_t account : {minh, lan}) {
    EXPECT_TRUE(WaitUntil([&] {
      return !portal.server.HasMissedPing(portal.server.FindSession(account)->connectionId);
    })) << "the server received no ping";
  }
  EXPECT_THAT(phone.pendingSessionEvents, IsEmpty());
  EXPECT_THAT(browser.pendingSessionEvents, IsEmpty());
}

TEST_F(PortalClientTest, ATokenOpensOnlyItsOwnAccount) {
  phone.Connect();
  phone.session->Authenticate("phone", std::to_string(minh), portal.IssueLoginToken(lan));
  phone.ExpectNextEvent("auth refused");
  phone.Authenticate(minh, portal.IssueLoginToken(minh));  // over the same connection
}

TEST_F(PortalClientTest, ABannedPlayerCannotLogIn) {
  phone.ConnectAndAuthenticate(minh);
  portal.Ban(minh, "gian lận");
  EXPECT_EQ(phone.Login(), "login RetBanned");
  phone.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_EQ(phone.Login(), "login RetOk") << "another player could not log in over the same connection";
}

TEST_F(PortalClientTest, AnAppLogsInOnlyToChannelsOfItsOwnGame) {
  phone.ConnectAndAuthenticate(minh);
  EXPECT_EQ(phone.Login(Common::XITO, "TIENLEN:FREE-1"), loginRequestInvalid);
  EXPECT_EQ(phone.Login(Common::TIENLEN, "XITO:FREE-1"), loginRequestInvalid);
  EXPECT_EQ(phone.Login(Common::TIENLEN, "TIENLEN:FREE-1"), "login RetOk");
}

TEST_F(PortalClientTest, ASecondDeviceTakesOverOnlyWhenThePlayerConfirms) {
  phone.ConnectAndLogin(minh);
  TestClient tablet(*this, "tablet");
  tablet.ConnectAndAuthenticate(minh);
  EXPECT_EQ(tablet.Login(), "login RetDuplicated");
  EXPECT_EQ(tablet.Login(/*endOtherSession=*/true), "login RetOk");
  phone.ExpectNextEvent("forced out RetDuplicated");
  EXPECT_TRUE(phone.IsConnected()) << "the first device was also disconnected";
}

TEST_F(PortalClientTest, AClosedAppDoesNotBlockTheNextLogin) {
  const std::string token = portal.IssueLoginToken(minh);
  TestClient closedApp(*this, "closed app");
  closedApp.Connect();
  closedApp.Authenticate(minh, token);
  EXPECT_EQ(closedApp.Login(), "login RetOk");
  std::erase(clients, &closedApp);            // The connection stays open, but nobody uses it.
  portal.server.accounts.RevokeToken(token);  // as if the restarted app had replaced it
  phone.ConnectAndLogin(minh);
}

TEST_F(PortalClientTest, APhoneWithoutPowerDoesNotBlockTheNextLogin) {
  TestClient oldPhone(*this, "phone without power");
  oldPhone.ConnectAndLogin(minh);
  std::erase(clients, &oldPhone);               // The connection stays open, but nobody uses it.
  constexpr double longerThanPingInterval = 7;  // seconds
  SimulateSilentClient(minh, longerThanPingInterval);
  phone.ConnectAndLogin(minh);
}

TEST_F(PortalClientTest, SigningOutAlsoEndsACopiedLogin) {
  const std::string copiedToken = portal.IssueLoginToken(minh);
  TestClient thief(*this, "thief's phone"), thiefTablet(*this, "thief's tablet");
  for (TestClient* client : {&thief, &thiefTablet}) {
    client->Connect();
    client->Authenticate(minh, copiedToken);
  }
  EXPECT_EQ(thiefTablet.Login(), "login RetOk");
  SignOut(copiedToken);
  EXPECT_EQ(thief.Login(), loginRequestInvalid);
  AdvanceClock(5s);  // The server closes the connections after 6 s, so the owner's app can still receive its reply.
  DeliverAllMessages();
  EXPECT_THAT(thiefTablet.pendingSessionEvents, IsEmpty());
  AdvanceClock(2s);
  for (TestClient* client : {&thief, &thiefTablet}) client->ExpectNextEvent("lost");
}

TEST_F(PortalClientTest, SigningOutKeepsTheLoginsOfOtherDevices) {
  const std::string tokenOfOtherDevice = portal.IssueLoginToken(minh);
  phone.ConnectAndAuthenticate(minh);
  SignOut(tokenOfOtherDevice);
  AdvanceClock(7s);  // The server closes the connections of the other device after 6 s.
  DeliverAllMessages();
  EXPECT_EQ(phone.Login(), "login RetOk");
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
  EXPECT_EQ(phone.Login(), "login RetOk");
}

TEST_F(PortalClientTest, APlayerReturnsToTheSameLocationAfterADisconnect) {
  const std::string token = portal.IssueLoginToken(minh);
  phone.Connect();
  phone.Authenticate(minh, token);
  EXPECT_EQ(phone.Login(), "login RetOk");
  struct Case {
    Common::LocationInfo::eLocationState state;
    const char* result;
  };
  // A channel has the same code as a lobby. The reply's location_info tells them apart.
  for (auto [state, result] : {Case{Common::LocationInfo::LOCATION_SPACE, "relogin RetReloginSpace"},
                               Case{Common::LocationInfo::LOCATION_LOBBY, "relogin RetReloginLobby"},
                               Case{Common::LocationInfo::LOCATION_CHANNEL, "relogin RetReloginLobby"},
                               Case{Common::LocationInfo::LOCATION_GAME, "relogin TIENLEN:FREE-1#3 RetReloginRoom"}}) {
    portal.server.FindSession(minh)->location = {state, "TIENLEN:FREE-1", /*roomNo=*/3};
    portal.Disconnect(minh);
    phone.ExpectNextEvent("lost");
    phone.Connect();
    phone.Authenticate(minh, token);
    EXPECT_EQ(phone.Login(), result);
  }
}

TEST_F(PortalClientTest, ARestartedAppDoesNotReturnToTheLobby) {
  phone.ConnectAndLogin(minh);
  portal.server.FindSession(minh)->location = {Common::LocationInfo::LOCATION_LOBBY, "TIENLEN:LOBBY"};
  phone.Authenticate(minh, portal.IssueLoginToken(minh));  // A restarted app has a new login token.
  EXPECT_EQ(phone.Login(), "login RetOk");
}

TEST_F(PortalClientTest, ASessionEndsWhenThePlayerStaysDisconnected) {
  phone.ConnectAndLogin(minh);
  portal.Disconnect(minh);
  phone.ExpectNextEvent("lost");
  AdvanceClock(301s);  // The session ends after 300 s.
  RunFrame();
  EXPECT_EQ(portal.server.FindSession(minh), nullptr);
}

// ---- a new player's name ---------------------------------------------------------------------------
struct NewPlayerTest : PortalClientTest {
  NewPlayerTest() {
    phone.ConnectAndAuthenticate(guest);
    EXPECT_EQ(phone.Login(), "login RetCreate");
  }
  static constexpr int man = 1, woman = 2;  // protocol values
  UpdateUserInfoToC::eRetCode ChooseName(const std::string& name, int sex = man) {
    Common::UpdateUserInfoToS request;
    request.set_nickname(name);
    request.set_sex(sex);
    return phone.Ask<UpdateUserInfoToC>(request).ret_code();
  }
  int64_t guest = portal.MakeAccount();
};

TEST_F(NewPlayerTest, ARequestIsRefusedUntilThePlayerHasAName) {
  phone.user->Request(Common::UserInfoRequest());
  EXPECT_TRUE(WaitUntil([&] { return !portal.Errors().empty(); }));
  expectedErrors = {"UserInfoRequest is not offered here"};
}

TEST_F(NewPlayerTest, TheClientIsToldIfALoginOrARequestForARoomFails) {
  phone.user->Login(Payload().Add({"UserLoginInfo", "\xff"}), /*channelId=*/"", /*lobbyId=*/"");
  phone.ExpectNextEvent("error");
  phone.user->CreateRoom(Payload());
  phone.ExpectNextEvent("error");
  phone.user->JoinRoom("TIENLEN:FREE-1#1", Payload());
  phone.ExpectNextEvent("error");
  phone.user->AutoJoinRoom(/*isCreateRoomIfNotJoinRoom=*/true, Payload());
  phone.ExpectNextEvent("error");
  expectedErrors = {"unreadable UserLoginInfo", "CreateRoomReq is not offered here", "JoinRoomReq is not offered here",
                    "AutoJoinRoomReq is not offered here"};
}

TEST_F(NewPlayerTest, ANewPlayerChoosesNameAndSexOnce) {
  constexpr int notChosen = 0;
  EXPECT_EQ(ChooseName("Thu Hà", notChosen), UpdateUserInfoToC::RET_FAIL) << "a player must also choose their sex";
  EXPECT_EQ(ChooseName("Thu Hà", woman), UpdateUserInfoToC::RET_OK);
  EXPECT_EQ(ChooseName("Thu Hà 2", woman), UpdateUserInfoToC::RET_FAIL);
}

TEST_F(NewPlayerTest, ANameIsStoredWithPlainLettersAndSingleSpaces) {
  EXPECT_EQ(ChooseName(" Thu  \uff28a\u0300 \u263a\ufe0e"), UpdateUserInfoToC::RET_OK);
  EXPECT_EQ(phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info().nickname(), "Thu Hà \u263a");
}

TEST_F(NewPlayerTest, AnInvalidNameIsRefused) {
  for (const char* name : {
           "M",                                  // too short
           "Nguyễn Văn Minh",                    // too long
           "[ff0000]",                           // would change the colour of texts
           "my BadWord",                         // has a forbidden word
           "Hà\u202e",                           // changes the text direction
           " \u00a0\u3000 ",                     // only spaces
           "\u3164\u3164\u3164",                 // invisible letters
           "Mi\u034fnh",                         // an invisible joiner
           "\u0301\u0302",                       // marks without a letter
           "Lan \u0903",                         // a mark of another script
           "La\u0302\u0301\u0303\u0302\u0301n",  // too many marks
           "Lan \ue000",                         // a character for private use
           "Lan \U000e0fff",                     // an unassigned character
           "Mi\u0307nh",                         // a second dot on the i
           "N\u0103\u0312m",                     // a mark that ă can't have
           "\u0198im",                           // Ƙ, which looks like K
           "\u2605Lan\u2605",                    // stars that are not emoji
           "\u5c0f\u660e",                       // Chinese characters
       }) {
    EXPECT_EQ(ChooseName(name), UpdateUserInfoToC::RET_INVALID_NICKNAME) << name;
  }
}

TEST_F(NewPlayerTest, ANameThatLooksLikeATakenOneIsRefused) {
  for (const char* name : {"Cúc", "Vũ"}) portal.MakeAccount(name);  // besides Minh
  for (const char* name : {
           " Minh\u00a0",             // spaces around the name
           "minh",                    // differs only in case
           "\u041c\u0456nh",          // Cyrillic letters
           "\uff2dinh",               // a full-width M
           "Min\u02b0",               // a superscript h
           "Mi\u200dnh",              // an emoji joiner
           "\U0001d4dc\U0001d4f2nh",  // script letters
           "\u0421\u00fac",           // a Cyrillic C
           "C\u0171c",                // ű looks like ú
           "V\u016d",                 // ŭ looks like ũ
       }) {
    EXPECT_EQ(ChooseName(name), UpdateUserInfoToC::RET_ALREADY_NICKNAME) << name;
  }
}

TEST_F(NewPlayerTest, ANameCannotBeThePlayersId) {
  EXPECT_EQ(ChooseName("g" + std::to_string(guest)), UpdateUserInfoToC::RET_SAME_ID_NICKNAME);
}

// ---- the player's profile --------------------------------------------------------------------------
TEST_F(PortalClientTest, ThePlayersSettingsAreKept) {
  phone.ConnectAndLogin(minh);
  // The server sends the settings after EnterAppReq, without a request for them.
  const auto getSettings = [&] { return phone.Ask<Common::SettingInfoReply>(Common::EnterAppReq()).setting_info(); };
  const auto initial = getSettings();
  EXPECT_TRUE(initial.is_friend_request());
  EXPECT_TRUE(initial.is_message_receive());
  EXPECT_TRUE(initial.is_game_invite());
  Common::SettingUpdateToS update;
  update.mutable_setting_info()->set_is_friend_request(false);
  update.mutable_setting_info()->set_is_message_receive(true);
  update.mutable_setting_info()->set_is_game_invite(false);
  EXPECT_EQ(phone.Ask<Common::SettingUpdateToC>(update).ret_code(), 0);
  const auto changed = getSettings();
  EXPECT_FALSE(changed.is_friend_request());
  EXPECT_TRUE(changed.is_message_receive());
  EXPECT_FALSE(changed.is_game_invite());
}

TEST_F(PortalClientTest, AProfileCommentIsKeptUnlessItHasAForbiddenWord) {
  phone.ConnectAndLogin(minh);
  const auto setComment = [&](const char* text) {
    Common::CommentUpdateToS comment;
    comment.set_comment(text);
    return phone.Ask<Common::CommentUpdateToC>(comment).ret_code();
  };
  constexpr int accepted = 0, refused = 1;
  EXPECT_EQ(setComment("Chào bạn!"), accepted);
  EXPECT_EQ(setComment("Bad Badword"), refused);
  EXPECT_EQ(phone.Ask<Common::UserInfoReply>(Common::UserInfoRequest()).user_info().comment(), "Chào bạn!");
}

// ---- simulated faults ------------------------------------------------------------------------------
TEST_F(PortalClientTest, TheClientRecoversFromALostConnection) {
  phone.ConnectAndLogin(minh);
  for (DropMoment moment : {DropMoment::BeforeSending, DropMoment::WhileSending, DropMoment::AfterSending}) {
    portal.DropConnection(moment, "UserInfoReply");
    phone.user->Request(Common::UserInfoRequest());
    phone.ExpectNextEvent("lost");
    phone.ConnectAndLogin(minh);
  }
}

TEST_F(PortalClientTest, TheClientReadsSplitBatchedAndCompressedMessages) {
  phone.ConnectAndLogin(minh);
  const std::function<void()> unusualForms[] = {[&] { portal.SplitNextMessage(/*bytesInPart=*/3); },
                                                [&] { portal.BatchNextReply(); },
                                                [&] { portal.CompressNextMessage(); }};
  for (const auto& sendInUnusualForm : unusualForms) {
    sendInUnusualForm();
    const auto reply = phone.Ask<Common::EnterAppRes>(Common::EnterAppReq());
    EXPECT_EQ(reply.result(), Common::EnterAppRes::SUCCESS);
  }
}

TEST_F(PortalClientTest, ADelayedMessageArrivesAfterLaterOnes) {
  phone.ConnectAndLogin(minh);
  constexpr Seconds delay = 2s;
  portal.DelayNextMessage("UserInfoReply", delay);
  bool hasReply = false;
  phone.user->AddListener<Common::UserInfoReply>([&](auto&, const auto&) { hasReply = true; });
  phone.Ask<Common::SettingInfoReply>(Common::UserInfoRequest());  // the server sends both replies, this one last
  EXPECT_FALSE(hasReply);
  AdvanceClock(delay + 1s);
  EXPECT_TRUE(WaitUntil([&] { return hasReply; }));
}

TEST_F(PortalClientTest, TheClientDisconnectsFromASilentServer) {
  phone.ConnectAndLogin(minh);
  constexpr Seconds silence = 60s;
  portal.StopResponding(silence);  // The client gets no Pong either.
  EXPECT_TRUE(WaitUntil([&] {
    AdvanceClock(0.1s);
    return std::ranges::count(phone.pendingSessionEvents, "lost") > 0;
  }));
  phone.pendingSessionEvents.clear();
  AdvanceClock(silence);
  phone.ConnectAndLogin(minh);
}

TEST_F(PortalClientTest, TheServerRefusesConnectionsOnlyForTheGivenTime) {
  constexpr Seconds givenTime = 3s;
  portal.RefuseConnections(givenTime);
  phone.session->Connect("127.0.0.1", portal.GamePort());
  // The system may accept the connection before the server closes it.
  const std::string event = phone.WaitForEvent();
  if (event == "connect ok") {
    phone.ExpectNextEvent("lost");
  } else {
    EXPECT_EQ(event, "connect refused");
  }
  AdvanceClock(givenTime);
  phone.ConnectAndLogin(minh);
}

constexpr int simulatedErrorCode = 1;

TEST_F(PortalClientTest, TheClientReportsAFailedAuthentication) {
  phone.Connect();
  const std::string token = portal.IssueLoginToken(minh);
  portal.RefuseNextAuthentication();
  phone.session->Authenticate("phone", std::to_string(minh), token);
  phone.ExpectNextEvent("auth refused");
  portal.FailNextAuthentication(simulatedErrorCode);
  phone.session->Authenticate("phone", std::to_string(minh), token);
  phone.ExpectNextEvent("error");
  phone.Authenticate(minh, token);
}

TEST_F(PortalClientTest, TheClientReportsAFailedLogin) {
  phone.ConnectAndAuthenticate(minh);
  portal.SetNextLoginCode(Base::LOGIN_FAIL_INVALID_SERVICEID);
  EXPECT_EQ(phone.Login(), "login LOGIN_FAIL_INVALID_SERVICEID");
  portal.FailNextLogin(simulatedErrorCode);
  EXPECT_EQ(phone.Login(), "error");
  portal.RefuseNextLogin(Common::LoginResult::RET_BANNED, "gian lận");
  EXPECT_EQ(phone.Login(), "login RetBanned");
  portal.OmitResultFromNextLogin();
  EXPECT_EQ(phone.Login(), "login LOGIN_SUCCESS");  // this code only says that the request was valid
}

TEST_F(NewPlayerTest, AValidNameCanBeRefusedByASimulatedFault) {
  portal.RefuseNextNickname(UpdateUserInfoToC::RET_ALREADY_NICKNAME);
  EXPECT_EQ(ChooseName("Thu Hà"), UpdateUserInfoToC::RET_ALREADY_NICKNAME);
  EXPECT_EQ(ChooseName("Thu Hà"), UpdateUserInfoToC::RET_OK) << "a fault occurs once";
}

TEST_F(PortalClientTest, AnHttpRequestCanCauseAFault) {
  const char* fault = R"({"switch":"drop","name":"UserInfoReply","when":"before"})";
  EXPECT_EQ(portal.CauseRequestedFault({.body = fault}).status, 200);
  phone.ConnectAndLogin(minh);
  phone.user->Request(Common::UserInfoRequest());
  phone.ExpectNextEvent("lost");
}

TEST_F(PortalClientTest, AMisspeltFaultIsRefused) {
  for (const char* fault : {R"({"switch":"dorp"})", R"({"switch":"drop","whn":"before"})",
                            R"({"switch":"drop","name":"UserInfoRpely","when":"before"})"}) {
    EXPECT_EQ(portal.CauseRequestedFault({.body = fault}).status, 400) << fault;
  }
}

// ---- bad data from one client does not affect the others -----------------------------------------
TEST_F(PortalClientTest, InvalidMessagesCloseTheConnection) {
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
    SCOPED_TRACE(error);
    ExpectClosedAfterSending(portal.GamePort(), bytes);
    expectedErrors.push_back(error);
  }
}

TEST_F(PortalClientTest, ATooLongRunIdClosesOnlyItsOwnConnection) {
  phone.ConnectAndLogin(lan);
  // The server repeats the client's run id in each header. With this long id, the replies to the login have headers of
  // at most 255 bytes. The message that is pushed below has a longer name, so its header is too long.
  TestClient rogue(*this, std::string(221, 'x'));
  rogue.ConnectAndLogin(minh);
  portal.Push(minh, Aiocommon::AIOBossCanStartGameNoti());
  rogue.ExpectNextEvent("lost");
  DeliverAllMessages();
  EXPECT_TRUE(phone.IsConnected());
  expectedErrors = {"connection closed: a header too long"};
}

TEST_F(PortalClientTest, ATooLongServiceNameClosesOnlyItsOwnConnection) {
  phone.ConnectAndLogin(lan);
  Base::AuthenticationReq authentication;
  authentication.set_account_id(std::to_string(minh));
  authentication.set_password(portal.IssueLoginToken(minh));
  Base::Header header;
  header.set_msg_name("AuthenticationReq");
  std::string bytes = EncodeFrame(header, authentication.SerializeAsString());
  // With this option, the server replies to an unknown message that has a sequence number. The reply's name,
  // "NotOffered", is longer than "Ask", so its header exceeds 255 bytes.
  portal.server.options.echoesUnneededSequenceNumbers = true;
  header.set_msg_name("Ask");
  header.set_seq(1);
  header.set_service(std::string(240, 'x'));
  bytes += EncodeFrame(header, "");
  ExpectClosedAfterSending(portal.GamePort(), bytes);
  DeliverAllMessages();
  EXPECT_TRUE(phone.IsConnected());
  expectedErrors = {"Ask is not offered here", "connection closed: a header too long"};
}

TEST_F(PortalClientTest, AnExceptionInATimerDoesNotStopTheServer) {
  portal.server.RunAfter(0, [] { throw std::runtime_error("simulated error"); });
  expectedErrors = {"simulated error"};
  phone.ConnectAndLogin(minh);
}

TEST_F(PortalClientTest, AnUnfinishedWebRequestIsClosedAfterATimeout) {
  portal.server.sockets.maxTransferSeconds = 0.1;
  ExpectClosedAfterSending(portal.HttpPort(), "GET /con");
}

}  // namespace
}  // namespace plazio
