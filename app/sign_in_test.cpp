// Injects faults into the sign-in and the reconnect. The player always reaches the lobby, or reads what to do and can
// do it.
#include <gtest/gtest.h>

#include <numeric>

#include "app/portal_testing.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "platform/tavenrix.h"
#include "session/reconnect_manager.h"
#include "social/popup_option.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

struct SignInTest : testing::Test, AppTestEnvironment {
  // Requests expire by the portal's clock, because the tests run faster than real time.
  std::unique_ptr<AppDriver> StartAppWithPortalClockTimeouts() {
    auto app = StartApp();
    UsePortalClockForTimeouts();
    return app;
  }
  std::unique_ptr<AppDriver> StartGuestSignIn() {
    auto app = StartAppWithPortalClockTimeouts();
    app->RunUntil("the sign-in buttons", [&] { return app->IsObjectActive("guest"); });
    app->AllowTimeForAnimations();
    app->Tap("guest");
    return app;
  }
};

TEST_F(SignInTest, ANicknameThatGetsNoReplyDoesNotBlockTheSignIn) {
  auto app = StartGuestSignIn();
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  portal.Disconnect(PlayerSession().account);
  app->RunUntil("the connection-lost alert", [&] { return app->TopAlert(); });
  // The app reconnects, but the portal does not reply to the nickname.
  portal.StopResponding(60s);
  app->CloseAlert();
  app->RunUntil("the next connection", [] { return BrovikCoreInspector::Instance()->connector.IsConnected(); });
  app->finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetInTree<TextInput>()->object);
  TextInput::FocusedField()->InsertTypedText("Minh Anh");
  app->Tap("btnOK");
  app->RunFor(0.5s);  // an overlay would be visible by now
  EXPECT_FALSE(AppDriver::IsBusy()) << "the overlay would cover the no-reply alert";
  EXPECT_TRUE(app->TryReachLobby(200s));
}

TEST_F(SignInTest, ANewPlayerIsWelcomedDespiteALostReply) {
  portal.DropConnectionBeforeSending("UpdateUserInfoToC");
  auto app = StartAppWithPortalClockTimeouts();
  EXPECT_TRUE(app->TryReachLobby(100s));
  const std::string welcome = Translate("@PopupCongraturation_Desc2");
  const std::string firstLine = welcome.substr(0, welcome.find('\n'));  // the next line has a placeholder
  EXPECT_NE(app->alertsDuringSignIn.find(firstLine), std::string::npos) << app->alertsDuringSignIn;
}

TEST_F(SignInTest, APlayerWithoutANameCanSignInAgain) {
  auto app = StartGuestSignIn();
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  // The stored login is refused, so the player has to tap a sign-in button again.
  portal.FailNextSdkCall("login/last", TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED);
  portal.Disconnect(PlayerSession().account);
  app->RunUntil("the connection-lost alert", [&] { return app->TopAlert(); });
  EXPECT_TRUE(app->TryReachLobby(100s)) << "the app showed: " << app->alertsDuringSignIn;
}

TEST_F(SignInTest, ASingleFailureOfTheLoginServiceSignsNobodyOut) {
  auto app = StartGuestSignIn();
  EXPECT_TRUE(app->TryReachLobby(100s));
  app.reset();
  portal.FailNextSdkCall("login/last", TavenrixErrorCode::SOCKET_ERROR);
  app = StartAppWithPortalClockTimeouts();
  app->CloseAlert();
  app->WaitForLobby();  // without a tap on a sign-in button
}

struct GuestAccountTest : SignInTest {
  static void WaitForSignInButtons(AppDriver& app) {
    app.RunUntil("the sign-in buttons",
                 [&] { return app.IsInScene(AppBuild::LoginScene()) && app.IsObjectActive("guest"); });
  }
  // Gives the guest account a user name and a password. Returns the text of the alert.
  static std::string LinkAccount(AppDriver& app) {
    auto& options = *PopupUtil::ShowPopup<PopupOption>();
    options.OnBtnShowRegisterAccount();
    for (const char* field : {"idInput", "passwordInput", "confirmPasswordInput"}) {
      options.object.FindDescendant(field)->Get<TextInput>()->value = "minhchau";
    }
    options.OnBtnLinkPlazio();
    return app.CloseAlert();
  }
};

TEST_F(GuestAccountTest, AGuestWhoClosesTheNamePopupCanSignInAgain) {
  auto app = StartGuestSignIn();
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  app->AllowTimeForAnimations();
  app->finger.Tap(*PopupUtil::FindPopup<PopupSetUserInfo>()->object.FindDescendant("close"));
  WaitForSignInButtons(*app);
  EXPECT_TRUE(app->TryReachLobby(100s));
}

TEST_F(GuestAccountTest, LinkingAnExistingAccountLeadsToTheSignIn) {
  portal.server.accounts.SignUp("minhchau", /*passwordHash=*/"");
  auto app = StartGuestSignIn();
  ASSERT_TRUE(app->TryReachLobby(100s));
  // OK in this alert signs the guest out, so that they can sign in to the existing account.
  EXPECT_EQ(LinkAccount(*app), Translate("@PopupGuest_UserNameAlreadyExist"));
  WaitForSignInButtons(*app);
}

TEST_F(GuestAccountTest, AnAccountCanBeLinkedAgainAfterALostReply) {
  auto app = StartGuestSignIn();
  ASSERT_TRUE(app->TryReachLobby(100s));
  for (int attempt = 0; attempt < 2; ++attempt) {
    MyInfo::Instance().isGuestLogin = true;  // as if the reply had been lost
    EXPECT_EQ(LinkAccount(*app), Translate("@PopupGuest_LinkSuccess"));
    EXPECT_FALSE(MyInfo::Instance().isGuestLogin);
  }
}

// On a mobile network, the client asks after each login whether to load the players' photos.
TEST_F(SignInTest, AQuestionIsAskedOnceForEachLogin) {
  auto app = StartGuestSignIn();
  Device::networkOverride = NetworkKind::Mobile;
  auto isQuestionShown = [&] { return app->TopAlertText() == Translate("@Popup_DownloadOption"); };
  app->RunUntil("the question about photos", isQuestionShown);
  portal.Disconnect(PlayerSession().account);  // before the player has answered
  app->RunUntil("the connection-lost alert", [&] { return app->TopAlert() && !isQuestionShown(); });
  app->CloseAlert();
  app->RunUntil("the question after the next login", isQuestionShown);
  app->CloseAlert();
  EXPECT_FALSE(app->TopAlert()) << "a second question is open";
}

// ---- reconnects ------------------------------------------------------------------------------------
struct ReconnectTest : SignInTest {
  void SetUp() override {
    app = StartAppWithPortalClockTimeouts();
    ASSERT_TRUE(app->TryReachLobby(60s)) << "the app showed: " << app->alertsDuringSignIn;
    app->AllowTimeForAnimations();
  }
  void StartLogin() {  // after each pause, the app logs in again
    Stage::current->SetAppInBackground(true);
    Stage::current->SetAppInBackground(false);
  }
  void ExpectLoggedIn() {
    EXPECT_TRUE(PlayerSession().connectionId);
    EXPECT_TRUE(Util::GetUser()->IsLogind());
    EXPECT_TRUE(ReconnectManager::Instance()->IsRestoreComplete());
  }
  std::unique_ptr<AppDriver> app;
};

TEST_F(ReconnectTest, ThePlayerIsStillInTheLobbyAfterAPause) {
  for (bool losesConnection : {false, true}) {
    SCOPED_TRACE(losesConnection ? "the connection is lost" : "the connection survives");
    Stage::current->SetAppInBackground(true);
    portalTime += std::chrono::seconds(100);
    if (losesConnection) portal.Disconnect(PlayerSession().account);
    Stage::current->SetAppInBackground(false);
    app->RunFor(1s);  // the client notices a lost connection
    EXPECT_TRUE(app->TryReachLobby(60s)) << "the app showed: " << app->alertsDuringSignIn;
    app->AllowTimeForLateEffects();
    ExpectLoggedIn();
  }
}

TEST_F(ReconnectTest, ALoginWithoutReplyIsRepeatedOnANewConnection) {
  const auto oldConnectionId = PlayerSession().connectionId;
  portal.DelayNextMessage("LoginRes", 100s);
  StartLogin();
  app->RunFor(1s);  // less than the timeout of the login
  EXPECT_FALSE(ReconnectManager::Instance()->IsRestoreComplete());
  app->RunFor(20s);  // The login times out, and the client repeats it.
  ExpectLoggedIn();
  EXPECT_NE(PlayerSession().connectionId, oldConnectionId);
  EXPECT_TRUE(app->IsInLobby());
}

// If the server refuses the login of a reconnect, an alert says why. Its OK logs in again or opens the login scene.
TEST_F(ReconnectTest, TheLoginRefusedAlertClosesWhenTheConnectionIsLost) {
  using Common::LoginResult;
  for (int code : {LoginResult::RET_DUPLICATED, LoginResult::RET_PLAYING_GAME, LoginResult::RET_FAIL}) {
    SCOPED_TRACE(code);
    // The client repeats a failed login four times before it shows the alert.
    const int failedLogins = code == LoginResult::RET_FAIL ? 5 : 1;
    for (int i = 0; i < failedLogins; ++i) portal.RefuseNextLogin(code);
    StartLogin();
    app->RunUntil("the login-refused alert", [] { return AppDriver::TopAlert(); });
    portal.Disconnect(PlayerSession().account);
    app->RunFor(4s);  // the client logs in again
    ExpectLoggedIn();
    EXPECT_FALSE(AppDriver::TopAlert()) << "the alert is still open, and its OK could sign the player out";
  }
}

TEST_F(ReconnectTest, TheAlertOfTheLastAttemptStaysOpen) {
  // The client tries to connect four times, once a second. Only the last attempt connects, and its login is refused.
  portal.RefuseConnections(2.7s);
  portal.RefuseNextLogin(Common::LoginResult::RET_DUPLICATED);
  portal.Disconnect(PlayerSession().account);
  app->RunUntil("the login-refused alert", [] { return AppDriver::TopAlert(); });
  app->RunFor(5s);  // longer than the time between two attempts
  ASSERT_TRUE(AppDriver::TopAlert());
  EXPECT_TRUE(app->IsInLobby());
  app->CloseAlert();
  app->AllowTimeForLateEffects();
  ExpectLoggedIn();
  EXPECT_TRUE(app->IsInLobby());
}

// The player still has a seat at a table of Tien len, and opens the app for rummy.
TEST_F(ReconnectTest, ASeatInAnotherAppBlocksOnlyNewSeats) {
  app.reset();
  const int64_t account = PlayerSession().account;
  Rooms& rooms = *portal.server.rooms;
  Room& tienlenRoom = *rooms.Find("TIENLEN:FREE-1#2");
  rooms.AddPlayerToFreeSeat(tienlenRoom, *portal.server.accounts.Find(account));
  app = StartApp("Kimbo");
  // The player reaches the lobby, and an alert reports the other seat.
  ASSERT_TRUE(app->TryReachLobby(60s)) << app->alertsDuringSignIn;
  const std::string alert = Format(Translate("@Login_SeatInOtherApp"), GetGameName(GameType::Tienlen));
  EXPECT_NE(app->alertsDuringSignIn.find(alert), std::string::npos) << app->alertsDuringSignIn;
  // A reconnect leaves the player in the lobby.
  portal.Disconnect(account);
  app->RunUntil("the reconnect", [&] { return PlayerSession().connectionId; });
  app->AllowTimeForLateEffects();
  EXPECT_TRUE(app->IsInLobby());
  // The player gets no second seat.
  app->OpenChannelList();
  app->finger.Tap(app->FirstChannel()->object);
  EXPECT_EQ(app->CloseAlert(), Translate("@Lobby_ALREADY_JOINED_ROOM"));
  // As soon as the seat in the other app is lost, the player gets a seat here.
  rooms.RemoveAllHumans(tienlenRoom);
  app->TakeSeatOrOpenRoomForm();
  EXPECT_TRUE(app->IsAtTable());
  EXPECT_FALSE(*GameServerLogin::hasKeptSeat) << "the client still assumes that the lost seat is kept";
}

TEST_F(ReconnectTest, ALostConnectionLeadsBackToTheLobby) {
  for (Seconds offlineTime : {1s, 3s, 30s}) {
    SCOPED_TRACE(offlineTime.count());
    portal.RefuseConnections(offlineTime);
    portal.Disconnect(PlayerSession().account);
    app->RunFor(0.5s);  // the client notices the lost connection
    EXPECT_TRUE(app->TryReachLobby(100s)) << "the app showed: " << app->alertsDuringSignIn;
    app->AllowTimeForLateEffects();
    ExpectLoggedIn();
  }
}

// The scene opens soon after the loss, as when the player just left a table.
TEST_F(ReconnectTest, ANewSceneDoesNotStopTheReconnect) {
  for (int framesBeforeScene : {1, 2, 3, 4, 5, 6}) {
    SCOPED_TRACE(framesBeforeScene);
    portal.Disconnect(PlayerSession().account);
    for (int frame = 0; frame < framesBeforeScene; ++frame) app->RunFrame();
    Stage::current->LoadScene(SceneNameLobby);
    app->RunFor(1s);  // the scene starts
    ASSERT_TRUE(app->TryReachLobby(100s)) << "the app showed: " << app->alertsDuringSignIn;
  }
}

TEST_F(ReconnectTest, ANewSceneDoesNotStopASlowReconnect) {
  portal.RefuseConnections(3s);
  portal.Disconnect(PlayerSession().account);
  app->RunFor(1.5s);  // the reconnect is still running
  Stage::current->LoadScene(SceneNameLobby);
  app->RunFor(1s);  // the scene starts
  EXPECT_TRUE(app->TryReachLobby(100s)) << "the app showed: " << app->alertsDuringSignIn;
}

// The connection is lost while the player does nothing, and just before or after the portal replies to a tap.
struct LocationAfterReconnectTest : ReconnectTest {
  ~LocationAfterReconnectTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  void ExpectReconnectWithoutAlert() {
    auto isLoggedIn = [] { return Util::GetUser()->IsLogind() && ReconnectManager::Instance()->IsRestoreComplete(); };
    app->RunUntil("the end of the connection", [&] { return !isLoggedIn(); });
    app->RunUntil("the reconnect", isLoggedIn);
    app->AllowTimeForLateEffects();
    EXPECT_FALSE(AppDriver::TopAlert()) << "an alert opened although nothing changed for the player";
  }
  void LoseConnectionAndReconnect() {  // also expects that no alert opens
    portal.Disconnect(PlayerSession().account);
    ExpectReconnectWithoutAlert();
  }
  // Taps a button and closes the connection before or after this reply is sent. Expects that no alert opens.
  void TapAndReconnect(const char* button, const char* reply, DropMoment moment) {
    portal.DropConnection(moment, reply);
    app->Tap(button);
    ExpectReconnectWithoutAlert();
  }
};

TEST_F(LocationAfterReconnectTest, TheLobbyShowsTheSameScreen) {
  LoseConnectionAndReconnect();
  EXPECT_TRUE(app->IsObjectActive(fourPlayerTile)) << "the two variants of Tien len are not visible";
  app->Tap(twoPlayerTile);
  LoseConnectionAndReconnect();
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::TienlenVS);
  app->Tap("changeMode");  // shows the two variants again
  app->Tap(fourPlayerTile);
  app->RunUntil("the channels", AppDriver::FirstChannel);
  LoseConnectionAndReconnect();
  EXPECT_TRUE(AppDriver::FirstChannel());
}

TEST_F(LocationAfterReconnectTest, TheRequestedTableOpens) {
  app->OpenChannelList();
  for (DropMoment moment : {DropMoment::BeforeSending, DropMoment::AfterSending}) {
    if (app->IsObjectActive("createRoom")) app->Tap("backButton");  // leaves the channel of the previous case
    app->AllowTimeForAnimations();
    TapAndReconnect("quickPlay", "EnterChannelToC", moment);
    app->RunUntil("the requested table", [&] { return app->IsAtTable(); });
    app->AllowTimeForAnimations();
    app->ReturnToChannel();
  }
  app->Tap("createRoom");
  TapAndReconnect("btnOK", "CreateRoomRes", DropMoment::BeforeSending);
  app->RunUntil("the created table", [&] { return app->IsInScene(SceneNameTienlen); });
}

TEST_F(LocationAfterReconnectTest, ThePlayerIsStillInTheChannel) {
  app->TakeSeatOrOpenRoomForm();
  app->ReturnToChannel();
  LoseConnectionAndReconnect();
  EXPECT_TRUE(app->IsObjectActive("createRoom"));
  // The player taps "back", but the reply is lost. So the client still shows the channel, and enters it again.
  TapAndReconnect("backButton", "ExitChannelToC", DropMoment::BeforeSending);
  EXPECT_TRUE(app->IsObjectActive("createRoom"));
  EXPECT_EQ(PlayerSession().location.state, Common::LocationInfo::LOCATION_CHANNEL)
      << "client and portal disagree on the player's location";
}

// ---- faults during the sign-in ---------------------------------------------------------------------
struct SignInFault {
  std::string name;  // a part of the test's name
  std::function<void(Portal&)> cause;
};
void PrintTo(const SignInFault& fault, std::ostream* out) { *out << fault.name; }

struct SignInFaultTest : SignInTest, testing::WithParamInterface<SignInFault> {
  // Starts the app, and starts it again if it quits. Returns false if the player does not reach the lobby within this
  // time. Adds the texts of all alerts to `shownMessages`.
  bool TryStartAndSignIn(Seconds seconds) {
    auto app = StartAppWithPortalClockTimeouts();
    const bool isInLobby = app->TryReachLobby(seconds);
    shownMessages += app->alertsDuringSignIn;
    if (isInLobby || !Stage::current->hasQuit) return isInLobby;
    // The app showed the reason and quit. The player starts it again. The time gets shorter, so that the test ends.
    app.reset();
    return TryStartAndSignIn(seconds / 2);
  }
  std::string shownMessages;  // texts of all alerts, one per line
};

TEST_P(SignInFaultTest, ThePlayerReachesTheLobby) {
  GetParam().cause(portal);
  EXPECT_TRUE(TryStartAndSignIn(200s)) << "the app showed: " << shownMessages;
  EXPECT_TRUE(IsReadableText(shownMessages)) << shownMessages;
}

std::vector<SignInFault> SignInFaults() {  // one fault for each test
  std::vector<SignInFault> all{
      {"RefusedAuthentication", [](Portal& portal) { portal.RefuseNextAuthentication(); }},
      {"FailedAuthentication", [](Portal& portal) { portal.FailNextAuthentication(Base::LOGINED_OTHER_SERVICE); }},
      {"FailedLogin", [](Portal& portal) { portal.FailNextLogin(Base::LOGINED_OTHER_SERVICE); }},
      {"MissingLoginResult", [](Portal& portal) { portal.OmitResultFromNextLogin(); }},
      {"WebPageAsConfiguration", [](Portal& portal) { portal.BreakNextConfiguration(BadConfiguration::WebPage); }},
      {"FailedConfiguration", [](Portal& portal) { portal.FailNextConfiguration(500); }},
      {"SlowConfiguration", [](Portal& portal) { portal.DelayNextConfiguration(8s); }},
      {"NoServers", [](Portal& portal) { portal.BreakNextConfiguration(BadConfiguration::NoServers); }},
      {"RefusedConnections", [](Portal& portal) { portal.RefuseConnections(3s); }},
      {"SilentServer", [](Portal& portal) { portal.StopResponding(30s); }},
      {"WebPageForGuest", [](Portal& portal) { portal.SendUnusualGuestResponse(UnusualGuestResponse::WebPage); }},
      {"NumberAsGuestId", [](Portal& portal) { portal.SendUnusualGuestResponse(UnusualGuestResponse::NumberAsId); }}};
  const auto addForEach = [&](const std::string& name, const std::vector<int>& codes, void (*cause)(Portal&, int)) {
    for (int code : codes) {
      all.push_back({name + std::to_string(code), [=](Portal& portal) { cause(portal, code); }});
    }
  };
  using Status = TavenrixLaunchingStatus;
  constexpr int unknownStatus = 999;
  addForEach("LaunchStatus",
             {Status::UPDATE_RECOMMENDED, Status::UPDATE_REQUIRED, Status::BLOCKED_USER, Status::TERMINATED_SERVICE,
              Status::INSPECTING_SERVICE, Status::INSPECTING_ALL_SERVICES, unknownStatus},
             [](Portal& portal, int status) { portal.SetNextLaunchStatus(status); });
  using Error = TavenrixErrorCode;
  addForEach("SdkError",
             {Error::SOCKET_ERROR, Error::AUTH_USER_CANCELED, Error::AUTH_TOKEN_LOGIN_FAILED, Error::AUTH_NOT_PLAYABLE},
             [](Portal& portal, int code) { portal.FailNextSdkCall("login", code); });
  using Common::LoginResult;
  addForEach(
      "LoginRefusal",
      {LoginResult::RET_FAIL, LoginResult::RET_UNDER_AGE, LoginResult::RET_BANNED, LoginResult::RET_PLAYING_GAME},
      [](Portal& portal, int code) { portal.RefuseNextLogin(code, "lý do"); });
  const auto numbersUpTo = [](int last) {
    std::vector<int> numbers(static_cast<size_t>(last));
    std::iota(numbers.begin(), numbers.end(), 1);
    return numbers;
  };
  addForEach("LoginCode", numbersUpTo(Base::ResultCodeLogin_MAX),
             [](Portal& portal, int code) { portal.SetNextLoginCode(code); });
  addForEach("NicknameRefusal", numbersUpTo(Common::UpdateUserInfoToC::eRetCode_MAX),
             [](Portal& portal, int code) { portal.RefuseNextNickname(code); });
  for (const char* message : {"AuthenticationRes", "LoginRes", "UpdateUserInfoToC", "EnterAppRes", "UserInfoReply"}) {
    for (auto [name, moment] : {std::pair{"ConnectionLostBefore", DropMoment::BeforeSending},
                                {"ConnectionLostDuring", DropMoment::WhileSending},
                                {"ConnectionLostAfter", DropMoment::AfterSending}}) {
      all.push_back({std::string(name) + message,
                     [message, moment = moment](Portal& portal) { portal.DropConnection(moment, message); }});
    }
  }
  return all;
}

INSTANTIATE_TEST_SUITE_P(After, SignInFaultTest, testing::ValuesIn(SignInFaults()),
                         [](const auto& test) { return test.param.name; });

}  // namespace
}  // namespace plazio
