#include "session/login_scene.h"

#include "engine/run/test_web_server.h"
#include "platform/simulated/facebook.h"
#include "session/identity.h"
#include "session/new_mail.h"
#include "session/popup_set_user_info.h"
#include "session/testing.h"
#include "toolkit/brovik_core_inspector.h"
#include "toolkit/server_info.h"

namespace plazio {
namespace {

struct LoginTest : SceneTest {  // has a web server and the platform SDK, but no game server; see GameServerTest
  LoginTest() {
    Show("<LocalizingStringManager/>");
    Show(R"(<BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>)");
    BrovikCoreInspector::Instance()->localServer.configUrl = portal.url + "/config";
  }
  void OpenSignInButtons() {
    stage.LoadScene("LoginScene");
    stage.Step();
    WaitUntilButtonsTakeTaps();
  }
  void WaitUntilButtonsTakeTaps() {
    WaitUntilButtonsAppear();
    stage.RunFor(waitBeforeFirstTap);
  }
  void WaitUntilButtonsAppear() {
    RunUntil([&] {
      const Object* buttons = stage.Stage::Find("loginButtons");  // null while there are none; stage.Find would throw
      return buttons && buttons->IsActive();
    });
  }

  static constexpr Seconds waitBeforeFirstTap = 0.3s;  // buttons ignore taps in their first 0.25 s
  std::string clientSettings;                          // members of the configuration's "client_setting", as JSON
  std::atomic<bool> isConfigIncomplete = false;        // the configuration has no list of channels
  std::string confirmResponse;                         // the response that confirms a new guest
  TestWebServer portal{[this](const TestRequest& request) {
    if (request.path.ends_with("SignupAppInit")) {
      return TestWebServer::MakeResponse(R"({"Status":"success","InitId":5,"Guid":"g"})");
    }
    if (request.path.ends_with("SignupAppConfirm")) return TestWebServer::MakeResponse(confirmResponse);
    if (!request.path.starts_with("/config")) {  // the platform SDK asks whether the app can be used
      return TestWebServer::MakeResponse(R"({"launching":{"status":{"code":200}}})");
    }
    return TestWebServer::MakeResponse(
        isConfigIncomplete
            ? R"({"gameInfo":[],"client_setting":{}})"
            : R"({"channelList":[{"channelID":"tienlen:1"}],"gameInfo":[],"client_setting":{)" + clientSettings + "}}");
  }};
  SimulatedTavenrix sdk{portal.url};
  SimulatedFacebook facebook;
};

TEST_F(LoginTest, TheSignInButtonsLeaveNoGapWithoutGuestSignIn) {
  const auto distanceBetweenOuterButtons = [&] {
    return stage.Find("account").position.y - stage.Find("facebook").position.y;
  };
  const float distanceBetweenNeighbours = 96;
  OpenSignInButtons();
  SaveScreenshotIfRequested("login");
  EXPECT_EQ(distanceBetweenOuterButtons(), 2 * distanceBetweenNeighbours) << "no place for the guest button";
  clientSettings = R"("guestLoginAOS":false)";
  OpenSignInButtons();
  SaveScreenshotIfRequested("login-without-guests");
  EXPECT_FALSE(stage.Find("guest").IsActive());
  EXPECT_EQ(distanceBetweenOuterButtons(), distanceBetweenNeighbours);
}

TEST_F(LoginTest, AnIncompleteConfigurationIsLoadedAgain) {
  isConfigIncomplete = true;
  ExpectError("channelList");  // for the channels of single-game apps
  ExpectError("channelList");  // for the channels of the all-in-one app
  ExpectError(Translate("@PopupError_Connect_LoadConfig"));
  stage.LoadScene("LoginScene");
  RunUntil([] { return PopupUtil::FindPopup<PopupMessage>(); });
  isConfigIncomplete = false;
  PopupUtil::FindPopup<PopupMessage>()->OnBtnOK();
  WaitUntilButtonsTakeTaps();
}

TEST_F(LoginTest, TheSignInButtonsReturnAfterAClosedSignInPage) {
  OpenSignInButtons();
  bool wasPageOpened = false;
  sdk.showSignInPage = [&](auto callback) {
    wasPageOpened = true;
    EXPECT_FALSE(stage.Find("loginButtons").IsActive());
    callback(nullptr, {});  // the player closes the page
    EXPECT_TRUE(stage.Find("loginButtons").IsActive());
  };
  finger.Tap(stage.Find("account"));
  EXPECT_TRUE(wasPageOpened);
}

struct FailingLoginSdk : SimulatedTavenrix {  // replaces `sdk` as Tavenrix::current; logouts get no reply
  using SimulatedTavenrix::SimulatedTavenrix;
  void Login(const std::string&, const Info&, LoginDone callback) override { callback({}, {errorCode}); }
  void Logout(Done) override { ++logoutCount; }
  int errorCode = TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED, logoutCount = 0;
};

TEST_F(LoginTest, AClosedSignInPageCausesNoLogout) {
  FailingLoginSdk failingSdk{portal.url};
  failingSdk.errorCode = TavenrixErrorCode::AUTH_USER_CANCELED;
  OpenSignInButtons();
  finger.Tap(stage.Find("account"));
  EXPECT_TRUE(stage.Find("loginButtons").IsActive());
  EXPECT_EQ(failingSdk.logoutCount, 0);
}

TEST_F(LoginTest, AFailedSignInDoesNotWaitForTheLogoutReply) {
  FailingLoginSdk failingSdk{portal.url};
  OpenSignInButtons();
  finger.Tap(stage.Find("account"));
  EXPECT_NE(CloseAlert(finger), "");
  EXPECT_EQ(failingSdk.logoutCount, 1);
  EXPECT_TRUE(stage.Find("loginButtons").IsActive());
}

TEST_F(LoginTest, TheSignInButtonsIgnoreTapsWhileTheyAppear) {
  OpenSignInButtons();
  int openedPages = 0;
  sdk.showSignInPage = [&](auto) { ++openedPages; };
  stage.Find("loginButtons").SetActive(false);  // StartState() shows the buttons again
  stage.RunFor(waitBeforeFirstTap);
  LoginSceneManager::Instance()->StartState(LoginState::TXLogin);
  WaitUntilButtonsAppear();
  finger.TapImmediately(stage.Find("account"));
  EXPECT_EQ(openedPages, 0) << "the sign-in page opened although the button had just appeared";
  stage.RunFor(waitBeforeFirstTap);
  finger.TapImmediately(stage.Find("account"));
  EXPECT_EQ(openedPages, 1);
}

TEST_F(LoginTest, AGuestWithOnlyOneTokenIsNotSignedIn) {
  // The addresses of the account service in the live and in the test environment.
  clientSettings = Format(R"("wepApiURL_VN":"{0}","wepApiURL_VN_DEV":"{0}")", portal.url);
  OpenSignInButtons();
  for (const char* confirmation :
       {R"({"Status":"success","AccessToken":"a"})", R"({"Status":"success","TokenId":"t"})"}) {
    confirmResponse = confirmation;
    std::optional<int> code;
    LoginSceneManager::Instance()->Start(
        IdentityService::PlazioGuestLogin([&](auto&, const TavenrixError& error) { code = error.code; }));
    RunUntil([&] { return code.has_value(); });
    EXPECT_EQ(code, TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED) << confirmation;
  }
}

struct GameServerTest : LoginTest {  // begins when the game server receives the client's authentication
  GameServerTest() {
    Show(R"(<GameModeManager currentGameType="Tienlen"/>)");
    OpenSignInButtons();
    BrovikServerInfo::Clear();
    BrovikServerInfo::AddIPandPort("127.0.0.1", /*dns=*/"", server.Port());
    LoginSceneManager::Instance()->StartState(LoginState::ServerLogin);
    server.Accept();
    RunUntil([&] { return connector.IsConnected(); });
    stage.RunFor(0.1s);  // the client handles the new connection and sends its authentication
    server.Read<Base::AuthenticationReq>();
  }
  // Closes the connection. The client then handles the server's last messages and the disconnect in the same frame.
  void CloseConnection() {
    server.HalfCloseConnection();
    while (connector.IsConnected()) std::this_thread::yield();
  }
  FakeServer server;
  Connector& connector = BrovikCoreInspector::Instance()->connector;
};

TEST_F(GameServerTest, ThePlayerIsToldOfARefusedLoginAlthoughTheConnectionCloses) {
  ExpectError("RcvAuthentication Fail");
  Base::AuthenticationRes refused;
  refused.set_result_code(Base::FALSE);
  server.Reply(refused);
  CloseConnection();
  stage.RunFor(popupTime);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused")));
}

TEST_F(GameServerTest, ThePlayerIsToldThatAnotherDeviceIsPlayingAlthoughTheConnectionCloses) {
  server.Reply(Base::AuthenticationRes());
  RunUntil([&] { return connector.IsAuthenticated(); });
  stage.Step();
  std::string received;  // the client may send other messages before the login, such as pings
  while (received != WireName<Base::LoginReq>()) received = server.Read().packet.command;
  Common::LoginResult refused;
  refused.set_ret_code(refused.RET_PLAYING_GAME);
  server.Reply(WithPayload<Base::LoginRes>(refused));
  CloseConnection();
  stage.RunFor(popupTime);
  EXPECT_EQ(CloseAlert(finger), Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText()));
}

// For example, a sign-in on another device leads to this scene before the old connection ends.
TEST_F(GameServerTest, TheEndOfAnOldConnectionIsNotReported) {
  ExpectError("Need Connection For Request");  // the old connection's authentication got no reply
  stage.LoadScene("LoginScene");
  CloseConnection();
  stage.Step();
  WaitUntilButtonsTakeTaps();
  EXPECT_EQ(CloseAlert(finger), "");
}

TEST_F(GameServerTest, ANameThatIsAcceptedLateClosesItsPopup) {
  PopupUtil::ShowPopup<PopupSetUserInfo>();  // the player sent a name and cancelled waiting for the reply
  server.Write(Common::UpdateUserInfoToC(), PushHeader());
  RunUntil([] { return PopupUtil::FindPopup<PopupMessage>(); });
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSetUserInfo>())
      << "the popup for the name was still open behind the welcome popup";
}

TEST_F(LoginTest, TheConfigurationSetsHowLongAMailIsNew) {
  Show("<FriendRequestGiftBoxChecker/>");  // created in the first scene, long before the configuration is loaded
  clientSettings = R"("requestMailInterval":60)";
  OpenSignInButtons();
  Common::MailInfo mail;
  mail.set_mail_category(Common::MailInfo::GIFT);
  mail.mutable_sender()->set_nickname("Thu Hà");
  const auto isNew = [&](std::chrono::seconds age) {
    const auto sent = std::chrono::system_clock::now().time_since_epoch() - age;
    mail.set_register_date(std::chrono::duration_cast<std::chrono::milliseconds>(sent).count());
    return FriendRequestGiftBoxChecker::Instance()->CanShowSlider(mail);
  };
  EXPECT_TRUE(isNew(30s));
  EXPECT_FALSE(isNew(90s));
}

TEST_F(LoginTest, LoginTextsFitInBothLanguages) {
  for (const Language language : LocalizingStringManager::GetLanguageList()) {
    LocalizingStringManager::ChangeLanguage(language);
    auto checkTexts = [&](const std::string& name, Object& root) {
      root.ForEachInTree<Label>([&](Label& label) { EXPECT_TRUE(TextFits(label)) << name << ": " << label.text; });
      SaveScreenshotIfRequested(name + (language == Language::English ? "-en" : "-vi"));
    };
    OpenSignInButtons();
    checkTexts("login", stage.SceneRoot());
    for (const char* name : {"PopupTermOfServices", "PopupSetUserInfo", "PopupUnverifiedAccount", "PopupLoginPC"}) {
      auto& popup = *PopupUtil::ShowPopup<PopupBase>(name);
      stage.RunFor(popupTime);
      checkTexts(name, popup.object);
      popup.Hide();
      stage.RunFor(popupTime);
    }
    auto& welcome = *PopupUtil::ShowPopup<PopupMessage>("PopupCongraturation");
    welcome.SetData(Translate("@Ui_Welcome"), Format(Translate("@PopupCongraturation_Desc2"), "100,000"),
                    PopupMessage::ButtonType::ONE, /*okBtnString=*/"", /*cancleBtnString=*/"", /*onOK=*/{},
                    /*onCancle=*/{});
    stage.RunFor(popupTime);
    checkTexts("welcome", welcome.object);
    welcome.Hide();
  }
}

}  // namespace
}  // namespace plazio
