// Whatever goes wrong during the sign-in, the player reaches the lobby, or reads what to do and can do it.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "core/game_mode.h"
#include "core/game_texts.h"
#include "session/reconnect_manager.h"
#include "social/popup_option.h"
#include "toolkit/util.h"

namespace plazio {
namespace {

std::string FaultName(const Fault& fault) {
  std::string name = fault.kind + fault.name + fault.variant + (fault.number ? std::to_string(fault.number) : "");
  std::erase(name, ' ');
  return name;
}
}  // namespace
void PrintTo(const Fault& fault, std::ostream* out) { *out << FaultName(fault); }
namespace {

struct SignInTest : testing::TestWithParam<Fault>, AppWithPortal {
  bool StartAndReachLobby(double seconds) {
    auto app = StartWithPortalClock();
    const bool isThere = app->ReturnToLobby(seconds);
    shownMessages += app->closedMessages;
    if (isThere || !Stage::current->hasQuit) return isThere;
    app.reset();  // the player has read why, and starts the app again
    return StartAndReachLobby(seconds / 2);
  }
  std::unique_ptr<AppDriver> StartWithPortalClock() {
    auto app = StartApp();
    app->RunFrame();
    app->RunFrame();
    BrovikCoreInspector::Instance()->connector.clock = [this] {
      return portalTime;
    };  // the clock by which requests expire
    return app;
  }
  std::unique_ptr<AppDriver> StartAsGuest() {
    auto app = StartWithPortalClock();
    app->RunUntil("the login buttons", [&] { return app->IsShown("guest"); });
    app->RunFor(1);
    app->Tap("guest");
    return app;
  }
  std::string shownMessages;  // all that the player has read
};

TEST_P(SignInTest, EndsInTheLobby) {
  portal.InjectFault(GetParam());
  EXPECT_TRUE(StartAndReachLobby(200)) << "the player has read: " << shownMessages;
  EXPECT_TRUE(IsReadableText(shownMessages)) << shownMessages;
}

using SignInAndReconnectTest = SignInTest;

TEST_F(SignInAndReconnectTest, AnUnsentNameDoesNotBlockTheSignIn) {
  auto app = StartAsGuest();
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  portal.Disconnect(portal.server.sessions.begin()->first);
  app->RunUntil("the notice", [&] { return app->TopMessage(); });
  portal.InjectFault({.kind = "silent", .seconds = 60});
  app->ReadAndCloseMessage();
  app->RunUntil("the next line", [] { return BrovikCoreInspector::Instance()->connector.IsConnected(); });
  app->finger.Tap(PopupUtil::FindPopup<PopupSetUserInfo>()->object.GetInChildren<TextInput>()->object);
  TextInput::Focused()->InsertTypedText("Minh Anh");
  app->Tap("btnOK");
  app->RunFor(0.5);
  EXPECT_FALSE(AppDriver::IsBusy()) << "the overlay covers the message about the missing reply";
  EXPECT_TRUE(app->ReturnToLobby(200));
}

TEST_F(SignInAndReconnectTest, ANewPlayerIsWelcomedDespiteALostReply) {
  portal.InjectFault({.kind = "drop", .name = "UpdateUserInfoToC", .variant = "before"});
  auto app = StartWithPortalClock();
  EXPECT_TRUE(app->ReturnToLobby(100));
  const std::string welcome = Translate("@PopupCongraturation_Desc2");
  EXPECT_NE(app->closedMessages.find(welcome.substr(0, welcome.find('\n'))), std::string::npos) << app->closedMessages;
}

TEST_F(SignInAndReconnectTest, APlayerWithoutANameCanSignInAgain) {
  auto app = StartAsGuest();
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  portal.InjectFault({.kind = "sdk", .name = "login/last", .number = 3101});
  portal.Disconnect(portal.server.sessions.begin()->first);
  app->RunUntil("the notice", [&] { return app->TopMessage(); });
  EXPECT_TRUE(app->ReturnToLobby(100)) << "the player has read: " << app->closedMessages;
}

TEST_F(SignInAndReconnectTest, AServiceThatFailsOnceSignsNobodyOut) {
  auto app = StartAsGuest();
  EXPECT_TRUE(app->ReturnToLobby(100));
  app.reset();
  portal.InjectFault({.kind = "sdk", .name = "login/last", .number = 110});
  app = StartWithPortalClock();
  app->ReadAndCloseMessage();
  app->WaitForLobby("lobby");  // without a tap on a login button
}

struct GuestAccountTest : SignInTest {
  static std::string LinkAccount(AppDriver& app) {  // returns what the player is told
    auto& options = *PopupUtil::ShowPopup<PopupOption>();
    options.OnBtnShowRegisterAccount();
    for (const char* field : {"idInput", "passwordInput", "confirmPasswordInput"}) {
      options.object.FindDescendant(field)->Get<TextInput>()->value = "minhchau";
    }
    options.OnBtnLinkPlazio();
    return app.ReadAndCloseMessage();
  }
};

TEST_F(GuestAccountTest, ThePlayerCanReturnToTheirOwnAccount) {
  portal.server.accounts.SignUp("minhchau", "");
  auto app = StartAsGuest();
  auto isAtLogin = [&] { return app->IsInScene(AppBuild::LoginScene()) && app->IsShown("guest"); };
  app->RunUntil("the name popup", [] { return PopupUtil::FindPopup<PopupSetUserInfo>(); });
  app->RunFor(1);
  app->finger.Tap(*PopupUtil::FindPopup<PopupSetUserInfo>()->object.FindDescendant("close"));
  app->RunUntil("the login buttons", isAtLogin);

  ASSERT_TRUE(app->ReturnToLobby(100)) << "the guest account can't be used again";
  EXPECT_EQ(LinkAccount(*app), Translate("@PopupGuest_UserNameAlreadyExist"));
  app->RunUntil("the login buttons", isAtLogin);
}

TEST_F(GuestAccountTest, AnAccountCanBeLinkedAgainAfterALostReply) {
  auto app = StartAsGuest();
  ASSERT_TRUE(app->ReturnToLobby(100));
  for (int i = 0; i < 2; ++i) {
    MyInfo::Instance().isGuestLogin = true;  // as if the reply had been lost
    EXPECT_EQ(LinkAccount(*app), Translate("@PopupGuest_LinkSuccess"));
    EXPECT_FALSE(MyInfo::Instance().isGuestLogin);
  }
}

TEST_F(SignInAndReconnectTest, AQuestionIsAskedOnceForEachLogin) {
  auto app = StartAsGuest();
  Device::networkOverride = NetworkKind::Mobile;
  auto question = [&] { return app->TopMessageText() == Translate("@Popup_DownloadOption"); };
  app->RunUntil("whether he wants photos", question);
  portal.Disconnect(portal.server.sessions.begin()->first);
  app->RunUntil("the drop", [&] { return app->TopMessage() && !question(); });
  app->ReadAndCloseMessage();
  app->RunUntil("the question again", question);
  app->ReadAndCloseMessage();
  EXPECT_FALSE(app->TopMessage());
}

TEST_F(SignInAndReconnectTest, ThePlayerIsStillInTheLobbyAfterAPause) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  const int64_t account = portal.server.sessions.begin()->first;
  for (bool isLineLost : {false, true}) {
    Stage::current->SetPaused(true);
    portalTime += std::chrono::seconds(100);
    if (isLineLost) portal.Disconnect(account);
    Stage::current->SetPaused(false);
    app->RunFor(1);
    EXPECT_TRUE(app->ReturnToLobby(60)) << isLineLost << " the player has read: " << app->closedMessages;
    app->RunFor(2);
    EXPECT_TRUE(Util::GetUser()->IsLogind() && portal.server.SessionOf(account)->connectionId) << isLineLost;
  }
}

TEST_F(SignInAndReconnectTest, ALoginWithoutReplyIsRepeatedOnANewConnection) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  portal.InjectFault({.kind = "late", .name = "LoginRes", .seconds = 100});
  Stage::current->SetPaused(true);
  Stage::current->SetPaused(false);
  app->RunFor(1);
  EXPECT_FALSE(ReconnectManager::Instance()->IsRestoreComplete());
  app->RunFor(20);
  EXPECT_TRUE(ReconnectManager::Instance()->IsRestoreComplete() && Util::GetUser()->IsLogind());
  EXPECT_TRUE(app->IsInLobby());
}

TEST_F(SignInAndReconnectTest, AQuestionOfALoginClosesWithItsConnection) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  using Login = Common::LoginResult;
  for (int answer : {Login::RET_DUPLICATED, Login::RET_PLAYING_GAME, Login::RET_FAIL}) {
    portal.InjectFault(
        {.kind = "login", .variant = "ret", .number = answer, .count = answer == Login::RET_FAIL ? 5 : 1});
    Stage::current->SetPaused(true);
    Stage::current->SetPaused(false);
    app->RunUntil("the question", [] { return AppDriver::TopMessage(); });
    portal.Disconnect(portal.server.sessions.begin()->first);
    app->RunFor(4);
    EXPECT_TRUE(ReconnectManager::Instance()->IsRestoreComplete() && Util::GetUser()->IsLogind()) << answer;
    EXPECT_FALSE(AppDriver::TopMessage())
        << answer << ": the question is still open, and its OK would sign the player out";
  }
}

TEST_F(SignInAndReconnectTest, TheQuestionOfTheLastAttemptStaysOpen) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  portal.InjectFault({.kind = "refuse", .seconds = 2.7});
  portal.InjectFault({.kind = "login", .variant = "ret", .number = Common::LoginResult::RET_DUPLICATED});
  portal.Disconnect(portal.server.sessions.begin()->first);
  app->RunUntil("the question", [] { return AppDriver::TopMessage(); });
  app->RunFor(5);
  ASSERT_TRUE(AppDriver::TopMessage() && app->IsInLobby());
  app->ReadAndCloseMessage();
  app->RunFor(2);
  EXPECT_TRUE(ReconnectManager::Instance()->IsRestoreComplete() && Util::GetUser()->IsLogind() && app->IsInLobby());
}

TEST_F(SignInAndReconnectTest, ThePlayerIsToldOfASeatInAnotherApp) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  app.reset();
  const int64_t account = portal.server.sessions.begin()->first;
  Rooms& rooms = *portal.server.rooms;
  rooms.AddPlayer(*rooms.Find("TIENLEN:FREE-1#2"), *portal.server.accounts.Find(account));
  app = StartApp("Kimbo");
  ASSERT_TRUE(app->ReturnToLobby(60)) << app->closedMessages;
  const std::string told = Format(Translate("@Login_SeatInOtherApp"), GetGameName(GameType::Tienlen));
  EXPECT_NE(app->closedMessages.find(told), std::string::npos) << app->closedMessages;
  portal.Disconnect(account);
  app->RunUntil("the line", [&] { return portal.server.SessionOf(account)->connectionId != 0; });
  app->RunFor(3);
  EXPECT_TRUE(app->IsInLobby());
  app->ReachChannels();
  app->finger.Tap(app->FirstChannel()->object);
  EXPECT_EQ(app->ReadAndCloseMessage(), Translate("@Lobby_ALREADY_JOINED_ROOM"));
  rooms.RemoveAllHumans(*rooms.Find("TIENLEN:FREE-1#2"));
  app->EnterChannel();
  EXPECT_FALSE(*GameServerLogin::hasKeptSeat)
      << "the seat in the other app still counts, so the next seat can't be given up";
}

TEST_F(SignInAndReconnectTest, LeadsBackToTheLobby) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  const int64_t account = portal.server.sessions.begin()->first;
  for (double away : {1, 3, 30}) {
    portal.InjectFault({.kind = "refuse", .seconds = away});
    portal.Disconnect(account);
    app->RunFor(0.5);
    EXPECT_TRUE(app->ReturnToLobby(100)) << away << " s, the player has read: " << app->closedMessages;
    app->RunFor(2);
    EXPECT_TRUE(Util::GetUser()->IsLogind() && portal.server.SessionOf(account)->connectionId) << away;
  }
}

TEST_F(SignInAndReconnectTest, ANewSceneDoesNotStopTheReconnect) {  // as when the player has just left a table
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  for (int frames : {1, 2, 3, 4, 5, 6, 90}) {
    if (frames == 90) portal.InjectFault({.kind = "refuse", .seconds = 3});
    portal.Disconnect(portal.server.sessions.begin()->first);
    while (frames-- > 0) app->RunFrame();
    Stage::current->LoadScene(SceneNameLobby);
    app->RunFor(1);
    ASSERT_TRUE(app->ReturnToLobby(100)) << "the player has read: " << app->closedMessages;
  }
}

// Also while the reply to the player's last action is on its way.
TEST_F(SignInAndReconnectTest, KeepsThePlayersPlaceInTheLobby) {
  auto app = StartWithPortalClock();
  ASSERT_TRUE(app->ReturnToLobby(60));
  const int64_t account = portal.server.sessions.begin()->first;
  auto place = [&] { return portal.server.SessionOf(account)->location.state; };
  auto isBack = [&] { return Util::GetUser()->IsLogind() && ReconnectManager::Instance()->IsRestoreComplete(); };
  auto comesBack = [&] {
    app->RunUntil("the drop", [&] { return !isBack(); });
    app->RunUntil("the line", isBack);
    app->RunFor(2);
    EXPECT_FALSE(AppDriver::TopMessage()) << "a message shows although nothing has changed for the player";
  };
  auto loseLine = [&] {
    portal.Disconnect(account);
    comesBack();
  };
  auto loseAnswer = [&](const char* message, const char* button, const char* when = "before") {
    portal.InjectFault({.kind = "drop", .name = message, .variant = when});
    app->Tap(button);
    comesBack();
  };
  loseLine();
  EXPECT_TRUE(app->IsShown("tienlen")) << "the choice of games does not show";
  app->finger.Tap(app->Find("tienlen1vs1").GetInChildren<Button>()->object);
  loseLine();
  EXPECT_EQ(GameModeManager::GetCurrentGameMode(), GameType::TienlenVS);
  app->Tap("changeMode");
  app->RunUntil("the two ways to play", [&] { return app->IsShown("tienlen"); });
  app->RunFor(1);
  app->finger.Tap(app->Find("tienlen").GetInChildren<Button>()->object);
  auto hasChannels = [&] { return app->Find("channelListUI").GetInChildren<LobbyChannelItem>(false) != nullptr; };
  app->RunUntil("the channels", hasChannels);
  loseLine();
  EXPECT_TRUE(hasChannels());

  for (const char* when : {"before", "after"}) {
    if (app->IsShown("createRoom")) app->Tap("backButton");
    app->RunFor(1);
    loseAnswer("EnterChannelToC", "quickPlay", when);
    app->RunUntil("the table that he was on his way to", [&] { return app->IsAtTable(); });
    app->RunFor(1);
    app->ReturnToChannel();
  }
  loseLine();
  EXPECT_TRUE(app->IsShown("createRoom"));

  loseAnswer("ExitChannelToC", "backButton");
  EXPECT_TRUE(app->IsShown("createRoom"));
  EXPECT_EQ(place(), Common::LocationInfo::LOCATION_CHANNEL) << "client and portal disagree on where the player is";
  app->Tap("createRoom");
  loseAnswer("CreateRoomRes", "btnOK");
  app->RunUntil("the table that he has opened", [&] { return app->IsInScene(SceneNameTienlen); });
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

std::vector<Fault> AllFaults() {
  std::vector<Fault> all{{.kind = "auth", .variant = "false"},
                         {.kind = "auth", .variant = "error", .number = 1},
                         {.kind = "login", .variant = "error", .number = 1},
                         {.kind = "login", .variant = "nothing"},
                         {.kind = "config", .variant = "garbage"},
                         {.kind = "config", .variant = "status", .number = 500},
                         {.kind = "config", .variant = "slow", .seconds = 8},
                         {.kind = "config", .variant = "no servers"},
                         {.kind = "refuse", .seconds = 3},
                         {.kind = "silent", .seconds = 30}};
  for (int status : {201, 300, 301, 302, 303, 304, 999}) all.push_back({.kind = "launching", .number = status});
  for (int code : {110, 3001, 3101, 3701}) all.push_back({.kind = "sdk", .name = "login", .number = code});
  for (int code = 1; code <= 6; ++code) all.push_back({.kind = "login", .variant = "code", .number = code});
  for (int code : {1, 6, 8, 9}) all.push_back({.kind = "login", .variant = "ret", .number = code, .text = "lý do"});
  for (int code = 1; code <= 6; ++code) all.push_back({.kind = "name", .number = code});
  for (const char* how : {"html", "number"}) all.push_back({.kind = "identity", .variant = how});
  for (const char* message : {"AuthenticationRes", "LoginRes", "UpdateUserInfoToC", "EnterAppRes", "UserInfoReply"}) {
    for (const char* how : {"before", "after", "mid"}) all.push_back({.kind = "drop", .name = message, .variant = how});
  }
  return all;
}

INSTANTIATE_TEST_SUITE_P(Whatever, SignInTest, testing::ValuesIn(AllFaults()),
                         [](const auto& test) { return FaultName(test.param); });

}  // namespace
}  // namespace plazio
