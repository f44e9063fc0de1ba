// Tests the app for all games: players change the game without signing in again, and return to their last location
// after an interruption.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "core/game_downloads.h"
#include "core/game_texts.h"
#include "lobby/lobby_scene.h"
#include "lobby/popup_invite_game.h"
#include "portal/rooms.h"

namespace plazio {
namespace {

struct AllGamesAppTest : testing::Test, OnePlayerWithPortal {
  AllGamesAppTest() {
    RestartApp();
    app->CreateGuestAccount("Minh Anh");
    app->WaitForLobbyAndCloseGreetings("games");
  }
  ~AllGamesAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  void RestartApp() {
    OnePlayerWithPortal::RestartApp(GameType::AIO);
    if (const char* folder = std::getenv("PLAZIO_PICTURES")) {
      app->saveScreenshot = [this, folder](const std::string& name) {
        app->GetScreen().SaveScreenshot(folder + ('/' + name + ".png"));
      };
    }
  }
  bool IsInGameSelection() { return app->IsInLobby() && app->IsShown("gameModeSelectUI"); }
  bool IsChannelListShown(GameType game) {
    return app->IsInLobby() && app->IsShown("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
  }
  void TapTile(GameType game, const char* button) {  // taps this button on the game's tile
    app->RunFor(1);
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == game) app->finger.Tap(*tile.object.FindDescendant(button));
    });
    app->RunFor(0.5);
  }
};

TEST_F(AllGamesAppTest, AllGamesCanBePlayedAfterOneSignIn) {
  for (auto& [game, makeAutoPlayer] : TableAutoPlayer::FactoriesByGame()) {
    SCOPED_TRACE(ToString(game));
    app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
    app->ChooseGame(game);
    app->TakeSeatInChosenGame();
    EXPECT_EQ(PlayerSeat().room->channel->game->type, GetGameID(game));
    app->SaveScreenshot("table-" + ToString(game));
    app->FinishHandAndLeaveTable();
    app->SaveScreenshot("lobby-" + ToString(game));
    EXPECT_TRUE(IsChannelListShown(game)) << "the player is not back in the list of channels";
    app->Tap("backButton");
  }
  app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
}

TEST_F(AllGamesAppTest, AFailedDownloadIsReportedAndCanBeRepeated) {
  const InjectedFault cutAfter5000Bytes{.kind = "bundle", .variant = "cut", .number = 5000};
  const InjectedFault cutAtOnce{.kind = "bundle", .variant = "cut"};
  constexpr uintmax_t enoughBytes = 1'000'000'000, tooFewBytes = 1000;
  const struct {
    std::vector<InjectedFault> faults;
    uintmax_t fakeFreeBytes;
    const char* textKey;
  } attempts[] = {{{{.kind = "bundle", .variant = "other bytes"}}, enoughBytes, "@Lobby_DownloadFail"},
                  {{{.kind = "bundle", .variant = "gone"}}, enoughBytes, "@Lobby_DownloadFail"},
                  {{cutAfter5000Bytes, cutAtOnce}, enoughBytes, "@Lobby_DownloadFail"},
                  {{}, tooFewBytes, "@Lobby_NoSpace"}};
  for (const auto& [faults, fakeFreeBytes, textKey] : attempts) {
    for (const InjectedFault& fault : faults) portal.InjectFault(fault);
    AllinOneAssetBundleManager::freeSpaceOverride = [fakeFreeBytes = fakeFreeBytes] { return fakeFreeBytes; };
    if (AppDriver::TopAlert()) {
      app->Tap("btnOK");  // the alert about the last failure; its OK starts the download again
    } else {
      TapTile(GameType::Kimbo, "btnDownload");
    }
    app->RunFor(0.5);
    app->RunUntil("the alert about the failure", [] { return AppDriver::TopAlert(); });
    app->RunFor(0.5);
    app->SaveScreenshot(std::string("failed-download-") + (textKey + 1));
    EXPECT_EQ(AppDriver::TopAlertText(), Format(Translate(textKey), GetGameName(GameType::Kimbo)));
    EXPECT_FALSE(Packages::HasDownload("rummy"));
  }
  AllinOneAssetBundleManager::freeSpaceOverride = nullptr;
  // Now the download succeeds, although it is slow.
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 5});
  app->Tap("btnOK");
  app->ChooseGame(GameType::Kimbo);
  app->TakeSeatInChosenGame();
}

TEST_F(AllGamesAppTest, ALobbyOpensWithOneTapEvenIfItsReplyIsLost) {
  auto countRequests = [&] {
    return std::ranges::count_if(portal.Trace(), [](auto& line) { return line.starts_with("> EnterLobbyReq"); });
  };
  app->ChooseGame(GameType::Xito);  // downloads its content
  // The connection is lost before or after the reply is sent. Only a lost reply needs a second request.
  for (auto [when, expectedRequests] : {std::pair{"before", 2}, {"after", 1}}) {
    app->Tap("backButton");
    app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
    const auto countBefore = countRequests();
    portal.InjectFault({.kind = "drop", .messageOrCall = "EnterLobbyRes", .variant = when});
    app->ChooseGame(GameType::Xito);
    app->RunFor(2);
    EXPECT_EQ(countRequests() - countBefore, expectedRequests) << when;
  }
}

TEST_F(AllGamesAppTest, AfterAFailedSignInThePlayerReadsWhyAndReachesTheGames) {
  using Common::LoginResult;
  const std::string refused = Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused"));
  constexpr int allAttempts = 5;  // The app repeats a failed login four times before it shows an alert.
  const struct {
    InjectedFault fault;
    std::string text;
  } failures[] = {
      {{.kind = "login", .variant = "ret", .number = LoginResult::RET_FAIL}, refused},
      {{.kind = "login", .variant = "ret", .number = LoginResult::RET_UNDER_AGE}, refused},
      {{.kind = "login", .variant = "ret", .number = LoginResult::RET_BANNED, .text = "lý do"},
       Format(Translate("@PopupError_Banned"), PlayerText("lý do"))},
      {{.kind = "login", .variant = "ret", .number = LoginResult::RET_PLAYING_GAME, .text = "Mobile"},
       Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Mobile"))},
      {{.kind = "login", .variant = "nothing"}, refused},
      {{.kind = "login", .variant = "code", .number = 1, .times = allAttempts}, Translate("@PopupError_LoginFail")}};
  for (const auto& [fault, text] : failures) {
    SCOPED_TRACE(text);
    portal.InjectFault(fault);
    RestartApp();
    EXPECT_TRUE(app->SignInUntilInLobby(100)) << "the player has read: " << app->alertsDuringSignIn;
    EXPECT_NE(app->alertsDuringSignIn.find(text), std::string::npos) << app->alertsDuringSignIn;
    app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
  }
}

TEST_F(AllGamesAppTest, AnInvitationLeadsToTheTableOfAnotherGame) {
  const Channel& friends = *FindChannel("XITO:FRIEND-1");
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 5});
  // In the first case, the connection is not lost. In the others, it is lost before or after this reply is sent.
  const std::pair<const char*, const char*> losses[] = {
      {"", ""}, {"EnterChannelToC", "before"}, {"EnterChannelToC", "after"}, {"JoinRoomRes", "before"}};
  for (auto [reply, when] : losses) {
    SCOPED_TRACE(Format("{0} {1}", reply, when));
    app->ChooseGame(GameType::Tienlen);
    const int fiveCardPoker = static_cast<int>(RoomType::Poker5), stake = 100, seats = 5;
    Room& room = portal.server.rooms->CreateRoom(friends, fiveCardPoker, stake, seats, "7788");
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_nickname("Lan");
    invitation.set_room_id(room.Id());
    invitation.set_password(room.password);
    invitation.set_channel_id(friends.id);
    portal.Push(PlayerSession().account, invitation);
    app->RunUntil("the invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
    if (*reply) portal.InjectFault({.kind = "drop", .messageOrCall = reply, .variant = when});
    PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
    if (!*reply) app->RunUntil("the download of the game", [&] { return app->IsShown("loadingPage"); });
    app->RunUntil("the table", [&] { return app->IsInScene(SceneNameXito); });
    EXPECT_EQ(PlayerSeat().room, &room);
    app->FinishHandAndLeaveTable();
    EXPECT_TRUE(IsChannelListShown(GameType::Xito));
    app->Tap("backButton");
  }
}

// ---- interruptions ---------------------------------------------------------------------------------
enum class Interruption { LostConnection, Restart, LoginOnOtherPhone };

struct InterruptionTest : AllGamesAppTest, testing::WithParamInterface<Interruption> {
  // After the login on another phone, the player signs in on this one again.
  void Interrupt() {
    if (GetParam() == Interruption::Restart) return RestartApp();
    if (GetParam() == Interruption::LostConnection) return LoseConnection();
    Common::LoginResult reason;
    reason.set_ret_code(Common::LoginResult::RET_DUPLICATED);
    reason.set_reason("Mobile");  // the name of the other phone
    Base::ForceLogoutNoti logout;
    *logout.add_payload() = ToPayloadEntry(Packet(reason));
    app->RunUntil("the player's connection", [&] { return PlayerSession().connectionId; });
    portal.Push(PlayerSession().account, logout);
    app->RunUntil("the alert about the other phone", [] { return AppDriver::TopAlert(); });
    app->RunFor(0.5);
    EXPECT_EQ(app->WaitForAndCloseAlert(), Format(Translate("@PopupDuplicate_ShowOnKickedDV"), PlayerText("Mobile")));
    app->RunUntil("the login scene", [&] { return app->IsInScene(SceneNameAIOLogin); });
    app->Tap("guest");
  }
  std::string ShownLocationUnlessBusy() {  // empty while the player has to wait
    if (!PlayerSession().connectionId || AppDriver::IsBusy()) return "";
    if (IsInGameSelection()) return "games";
    if (app->IsInLobby()) return app->IsShown("channelListUI") ? "channels" : "";
    return IsBackAtTable() ? "table " + PlayerSeat().room->Id() : "";
  }

  // ---- steps to each location
  // The next reply of this type comes 20 s late, so it is still missing when the player is interrupted.
  void DelayReply(const char* reply) { portal.InjectFault({.kind = "late", .messageOrCall = reply, .seconds = 20}); }
  // Taps the first channel that the player may enter: one for friends, or one in which the server assigns seats.
  void ChooseGameAndTapChannel(GameType game, bool isForFriends = false) {
    app->ChooseGame(game);
    app->RunFor(5);  // the lobby ignores a tap on a channel that follows too soon after the last one
    Ref<AIOLobbyChannelItem> found;
    Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& card) {
      const bool fits = card.object.FindDescendant("friendsContent")->IsActive() == isForFriends;
      if (fits && card.object.FindDescendant("playNow")->IsActive() && !found) found = card;
    });
    app->finger.Tap(found->object);
    app->RunFor(0.5);
  }
  void TakeSeatAtXito() {
    app->ChooseGame(GameType::Xito);
    app->TakeSeatInChosenGame();
  }
};

TEST_P(InterruptionTest, ThePlayerReturnsToTheirLastLocation) {
  const struct {
    const char* name;                    // where the player is when the app is interrupted
    const char* locationAfterReconnect;  // as ShownLocationUnlessBusy returns it, without the room's id
    std::function<void()> goThere;
  } locations[] = {
      {"the choice of games", "games", [] {}},
      {"a download", "games",
       [&] {
         portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 20});
         TapTile(GameType::Kimbo, "btnDownload");
       }},
      {"news and gifts", "games", [&] { app->Tap("home"); }},
      {"the channels", "channels", [&] { app->ChooseGame(GameType::Xito); }},
      {"a lobby whose reply is delayed", "channels",
       [&] {
         DelayReply("EnterLobbyRes");
         TapTile(GameType::Xito, "btnJoinLast");
       }},
      {"the other lobby of Tien len", "channels",
       [&] {
         app->ChooseGame(GameType::Tienlen);
         DelayReply("ExitLobbyRes");
         app->finger.Tap(AppDriver::FindVariantButton(ForTwoButton));
         app->RunFor(0.5);
       }},
      {"a channel whose reply is delayed", "table",
       [&] {
         DelayReply("EnterChannelToC");
         ChooseGameAndTapChannel(GameType::Xito);
       }},
      {"a channel that the player has just entered", "table",
       [&] {
         portal.InjectFault({.kind = "drop", .messageOrCall = "EnterChannelToC", .variant = "after"});
         ChooseGameAndTapChannel(GameType::Xito);
       }},
      {"a seat whose reply is delayed", "table",
       [&] {
         DelayReply("AutoJoinRoomRes");
         ChooseGameAndTapChannel(GameType::Xito);
       }},
      {"the form for a room", "channels", [&] { ChooseGameAndTapChannel(GameType::Tienlen, true); }},
      {"a new room whose reply is delayed", "table",
       [&] {
         DelayReply("CreateRoomRes");
         ChooseGameAndTapChannel(GameType::Tienlen, true);
         app->Tap("btnOK");
         app->RunFor(0.5);
       }},
      {"a table", "table", [&] { TakeSeatAtXito(); }},
      {"the channels after leaving a table", "channels",
       [&] {
         TakeSeatAtXito();
         app->FinishHandAndLeaveTable();
       }},
  };
  for (const auto& [name, locationAfterReconnect, goThere] : locations) {
    SCOPED_TRACE(name);
    goThere();
    const std::string roomId = PlayerSeat() ? PlayerSeat().room->Id() : "";
    Interrupt();
    app->RunUntil("a screen that the player can use", [&] { return !ShownLocationUnlessBusy().empty(); });
    const std::string location = ShownLocationUnlessBusy();
    if (GetParam() == Interruption::LostConnection) {
      EXPECT_TRUE(location.starts_with(locationAfterReconnect)) << location;
    }
    if (!roomId.empty()) {
      EXPECT_EQ(location, "table " + roomId);
    }
    if (location.starts_with("table")) app->FinishHandAndLeaveTable();
    PopupManager::Instance()->HideHighestOne();             // the form for a new room may still be open
    const bool isNewsPageOpen = app->IsShown("lobbyRoot");  // it covers the choice of games
    if (!IsInGameSelection() || isNewsPageOpen) app->Tap("backButton");
    app->RunUntil("the choice of games", [&] { return IsInGameSelection() && !AppDriver::IsBusy(); });
  }
}

constexpr const char* interruptionNames[] = {"ALostConnection", "ARestart", "ALoginOnOtherPhone"};
INSTANTIATE_TEST_SUITE_P(After, InterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart,
                                         Interruption::LoginOnOtherPhone),
                         [](auto& test) { return interruptionNames[static_cast<int>(test.param)]; });

}  // namespace
}  // namespace plazio
