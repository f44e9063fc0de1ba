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
    savesAllScreenshots = true;
    RestartApp(GameType::AIO);
    app->CreateGuestAccount("Minh Anh");
    app->WaitForLobbyAndCloseGreetings("games");
  }
  ~AllGamesAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  bool IsInGameSelection() { return app->IsInLobby() && app->IsShown("gameModeSelectUI"); }
  bool IsChannelListShown(GameType game) {
    return app->IsInLobby() && app->IsShown("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
  }
  void TapTile(GameType game, const char* button) {  // taps this button on the game's tile
    app->WaitForAnimations();
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == game) app->finger.Tap(*tile.object.FindDescendant(button));
    });
    app->RunFor(0.5);  // the request is sent, if the button sends one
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
  constexpr uintmax_t enoughBytes = 1'000'000'000, tooFewBytes = 1000;
  const struct {
    std::function<void()> causeFault;
    uintmax_t fakeFreeBytes;
    const char* textKey;
  } attempts[] = {{[&] { portal.DamageDownload(); }, enoughBytes, "@Lobby_DownloadFail"},
                  {[&] { portal.ReportMissingDownload(); }, enoughBytes, "@Lobby_DownloadFail"},
                  {[&] {
                     portal.CutDownloadAfter(5000);
                     portal.CutDownloadAfter(0);  // when the app requests the rest
                   },
                   enoughBytes, "@Lobby_DownloadFail"},
                  {[] {}, tooFewBytes, "@Lobby_NoSpace"}};
  for (const auto& [causeFault, fakeFreeBytes, textKey] : attempts) {
    causeFault();
    AllinOneAssetBundleManager::freeSpaceOverride = [fakeFreeBytes = fakeFreeBytes] { return fakeFreeBytes; };
    if (AppDriver::TopAlert()) {
      app->Tap("btnOK");  // the alert about the last failure; its OK starts the download again
    } else {
      TapTile(GameType::Kimbo, "btnDownload");
    }
    app->WaitForAnimations();
    app->RunUntil("the alert about the failure", [] { return AppDriver::TopAlert(); });
    app->WaitForAnimations();
    app->SaveScreenshot(std::string("failed-download-") + (textKey + 1));
    EXPECT_EQ(AppDriver::TopAlertText(), Format(Translate(textKey), GetGameName(GameType::Kimbo)));
    EXPECT_FALSE(Packages::HasDownload("rummy"));
  }
  AllinOneAssetBundleManager::freeSpaceOverride = nullptr;
  // Now the download succeeds, although it is slow.
  portal.DelayDownload(5s);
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
  for (auto [moment, expectedRequests] : {std::pair{DropMoment::Before, 2}, {DropMoment::After, 1}}) {
    app->Tap("backButton");
    app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
    const auto countBefore = countRequests();
    portal.DropConnection(moment, "EnterLobbyRes");
    app->ChooseGame(GameType::Xito);
    app->WaitForLateEffects();
    EXPECT_EQ(countRequests() - countBefore, expectedRequests);
  }
}

TEST_F(AllGamesAppTest, AfterAFailedSignInThePlayerReadsWhyAndReachesTheGames) {
  using Common::LoginResult;
  const std::string refused = Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused"));
  constexpr int allAttempts = 5;  // The app repeats a failed login four times before it shows an alert.
  const struct {
    std::function<void()> causeFault;
    std::string text;
  } failures[] = {{[&] { portal.RefuseLogin(LoginResult::RET_FAIL); }, refused},
                  {[&] { portal.RefuseLogin(LoginResult::RET_UNDER_AGE); }, refused},
                  {[&] { portal.RefuseLogin(LoginResult::RET_BANNED, "lý do"); },
                   Format(Translate("@PopupError_Banned"), PlayerText("lý do"))},
                  {[&] { portal.RefuseLogin(LoginResult::RET_PLAYING_GAME, "Mobile"); },
                   Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Mobile"))},
                  {[&] { portal.OmitLoginResult(); }, refused},
                  {[&] {
                     for (int i = 0; i < allAttempts; ++i) portal.SetNextLoginCode(1);
                   },
                   Translate("@PopupError_LoginFail")}};
  for (const auto& [causeFault, text] : failures) {
    SCOPED_TRACE(text);
    causeFault();
    RestartApp(GameType::AIO);
    EXPECT_TRUE(app->SignInUntilInLobby(100)) << "the player has read: " << app->alertsDuringSignIn;
    EXPECT_NE(app->alertsDuringSignIn.find(text), std::string::npos) << app->alertsDuringSignIn;
    app->RunUntil("the choice of games", [&] { return IsInGameSelection(); });
  }
}

TEST_F(AllGamesAppTest, AnInvitationLeadsToTheTableOfAnotherGame) {
  const Channel& friends = *FindChannel("XITO:FRIEND-1");
  portal.DelayDownload(5s);
  // In the first case, the connection is not lost. In the others, it is lost before or after this reply is sent.
  const struct {
    const char* reply;
    DropMoment moment;
  } losses[] = {{"", {}},
                {"EnterChannelToC", DropMoment::Before},
                {"EnterChannelToC", DropMoment::After},
                {"JoinRoomRes", DropMoment::Before}};
  for (auto [reply, moment] : losses) {
    SCOPED_TRACE(std::string(moment == DropMoment::After ? "after " : "before ") + reply);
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
    if (*reply) portal.DropConnection(moment, reply);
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
struct InterruptionTest : AllGamesAppTest, testing::WithParamInterface<Interruption> {
  std::string ShownLocationUnlessBusy() {  // empty while the player has to wait
    if (!PlayerSession().connectionId || AppDriver::IsBusy()) return "";
    if (IsInGameSelection()) return "games";
    if (app->IsInLobby()) return app->IsShown("channelListUI") ? "channels" : "";
    return IsBackAtTable() ? "table " + PlayerSeat().room->Id() : "";
  }

  // ---- steps to each location
  // The next reply of this type comes 20 s late, so it is still missing when the player is interrupted.
  void DelayReply(const char* reply) { portal.DelayMessage(reply, 20s); }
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
    app->RunFor(0.5);  // the request is sent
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
         portal.DelayDownload(20s);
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
         app->RunFor(0.5);  // the request is sent
       }},
      {"a channel whose reply is delayed", "table",
       [&] {
         DelayReply("EnterChannelToC");
         ChooseGameAndTapChannel(GameType::Xito);
       }},
      {"a channel that the player has just entered", "table",
       [&] {
         portal.DropConnectionAfter("EnterChannelToC");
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
         app->RunFor(0.5);  // the request is sent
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
    Interrupt(GetParam());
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

INSTANTIATE_TEST_SUITE_P(After, InterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart,
                                         Interruption::LoginOnOtherPhone),
                         NameOfInterruption);

}  // namespace
}  // namespace plazio
