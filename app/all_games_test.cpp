// Tests the all-in-one app: players change the game without signing in again, and return to their last location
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

struct AllInOneAppTest : testing::Test, OnePlayerWithPortal {
  AllInOneAppTest() {
    savesAllScreenshots = true;
    RestartApp(GameType::AIO);
    app->CreateGuestAccount("Minh Anh");
    app->WaitForLobby("games");
  }
  ~AllInOneAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  bool IsInGameSelection() { return app->IsInLobby() && app->IsObjectActive("gameModeSelectUI"); }
  bool IsChannelListShown(GameType game) {
    return app->IsInLobby() && app->IsObjectActive("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
  }
  void TapTile(GameType game, const char* button) {  // taps this button on the game's tile
    app->AllowTimeForAnimations();
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == game) app->finger.Tap(*tile.object.FindDescendant(button));
    });
    app->RunFor(0.5s);  // the request is sent, if the button sends one
  }
};

TEST_F(AllInOneAppTest, AllGamesCanBePlayedAfterOneSignIn) {
  for (auto& [game, makeAutoPlayer] : TableAutoPlayer::FactoriesByGame()) {
    SCOPED_TRACE(ToString(game));
    app->RunUntil("the game selection screen", [&] { return IsInGameSelection(); });
    app->ChooseGame(game);
    app->TakeSeatInChosenGame();
    EXPECT_EQ(PlayerSeat().room->channel->game->type, GetGameID(game));
    app->SaveScreenshotIfRequested("table-" + ToString(game));
    app->FinishHandAndLeaveTable();
    app->SaveScreenshotIfRequested("lobby-" + ToString(game));
    EXPECT_TRUE(IsChannelListShown(game)) << "the player is not back in the list of channels";
    app->Tap("backButton");
  }
  app->RunUntil("the game selection screen", [&] { return IsInGameSelection(); });
}

TEST_F(AllInOneAppTest, ADownloadCanBeRepeatedUntilItSucceeds) {
  constexpr uintmax_t enoughBytes = 1'000'000'000, tooFewBytes = 1000;
  const struct {
    std::function<void()> causeFault;
    uintmax_t fakeFreeBytes;
    const char* textKey;
  } attempts[] = {{[&] { portal.DamageNextDownload(); }, enoughBytes, "@Lobby_DownloadFail"},
                  {[&] { portal.FailNextDownload(); }, enoughBytes, "@Lobby_DownloadFail"},
                  {[&] {
                     portal.CutNextDownloadAfter(/*bytes=*/5000);
                     portal.CutNextDownloadAfter(/*bytes=*/0);  // when the app requests the rest
                   },
                   enoughBytes, "@Lobby_DownloadFail"},
                  {[] {}, tooFewBytes, "@Lobby_NoSpace"}};
  for (const auto& [causeFault, fakeFreeBytes, textKey] : attempts) {
    causeFault();
    AllinOneAssetBundleManager::freeSpaceOverride = [fakeFreeBytes = fakeFreeBytes] { return fakeFreeBytes; };
    if (AppDriver::TopAlert()) {
      app->Tap("btnOK");  // closes the last failure's alert and restarts the download
    } else {
      TapTile(GameType::Kimbo, "btnDownload");
    }
    app->AllowTimeForAnimations();  // the last failure's alert closes
    app->RunUntil("the download-failed alert", [] { return AppDriver::TopAlert(); });
    app->AllowTimeForAnimations();
    const std::string keyWithoutAt = textKey + 1;
    app->SaveScreenshotIfRequested("failed-download-" + keyWithoutAt);
    EXPECT_EQ(AppDriver::TopAlertText(), Format(Translate(textKey), GetGameName(GameType::Kimbo)));
    EXPECT_FALSE(Packages::HasDownload("rummy"));
  }
  AllinOneAssetBundleManager::freeSpaceOverride = nullptr;
  // Now the download succeeds, although it is slow.
  portal.DelayNextDownload(5s);
  app->Tap("btnOK");
  app->ChooseGame(GameType::Kimbo);
  app->TakeSeatInChosenGame();
}

TEST_F(AllInOneAppTest, ALobbyOpensWithOneTapEvenIfItsReplyIsLost) {
  app->ChooseGame(GameType::Xito);  // downloads its content
  // The connection is lost before or after the reply is sent. Only a lost reply needs a second request.
  for (auto [moment, expectedRequests] : {std::pair{DropMoment::BeforeSending, 2}, {DropMoment::AfterSending, 1}}) {
    app->Tap("backButton");
    app->RunUntil("the game selection screen", [&] { return IsInGameSelection() && !AppDriver::IsBusy(); });
    const int countBefore = CountRequests("EnterLobbyReq");
    portal.DropConnection(moment, "EnterLobbyRes");
    TapTile(GameType::Xito, "btnJoinLast");
    app->RunUntil("the lobby of Xi to", [&] { return IsChannelListShown(GameType::Xito); });
    app->AllowTimeForLateEffects();
    EXPECT_EQ(CountRequests("EnterLobbyReq") - countBefore, expectedRequests);
  }
}

TEST_F(AllInOneAppTest, AFailedSignInIsExplained) {
  using Common::LoginResult;
  const std::string refused = Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused"));
  // After a login code that means a failure, the app repeats the login four times before it shows an alert.
  constexpr int allAttempts = 5;
  const struct {
    std::function<void()> causeFault;
    std::string expectedAlert;
  } failures[] = {{[&] { portal.RefuseNextLogin(LoginResult::RET_FAIL); }, refused},
                  {[&] { portal.RefuseNextLogin(LoginResult::RET_UNDER_AGE); }, refused},
                  {[&] { portal.RefuseNextLogin(LoginResult::RET_BANNED, "lý do"); },
                   Format(Translate("@PopupError_Banned"), PlayerText("lý do"))},
                  {[&] { portal.RefuseNextLogin(LoginResult::RET_PLAYING_GAME, "Mobile"); },
                   Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Mobile"))},
                  {[&] { portal.OmitResultFromNextLogin(); }, refused},
                  {[&] {
                     for (int i = 0; i < allAttempts; ++i) portal.SetNextLoginCode(Base::LOGIN_FAIL_CONTENT);
                   },
                   Translate("@PopupError_LoginFail")}};
  for (const auto& [causeFault, expectedAlert] : failures) {
    SCOPED_TRACE(expectedAlert);
    causeFault();
    RestartApp(GameType::AIO);
    EXPECT_TRUE(app->TryReachLobby(100s)) << "the app showed: " << app->alertsDuringSignIn;
    EXPECT_NE(app->alertsDuringSignIn.find(expectedAlert), std::string::npos) << app->alertsDuringSignIn;
    app->RunUntil("the game selection screen", [&] { return IsInGameSelection(); });
  }
}

TEST_F(AllInOneAppTest, AnInvitationLeadsToTheTableOfAnotherGame) {
  const Channel& friendsChannel = *FindChannel("XITO:FRIEND-1");
  portal.DelayNextDownload(5s);
  // Except in the first case, the connection is lost before or after this reply is sent.
  const struct {
    const char* reply;
    DropMoment moment;
  } losses[] = {{"", {}},
                {"EnterChannelToC", DropMoment::BeforeSending},
                {"EnterChannelToC", DropMoment::AfterSending},
                {"JoinRoomRes", DropMoment::BeforeSending}};
  for (auto [reply, moment] : losses) {
    SCOPED_TRACE(std::string(moment == DropMoment::AfterSending ? "after " : "before ") + reply);
    app->ChooseGame(GameType::Tienlen);
    const int fiveCardPoker = static_cast<int>(RoomType::Poker5), stake = 100, seats = 5;
    Room& room = portal.server.rooms->CreateRoom(friendsChannel, fiveCardPoker, stake, seats, /*password=*/"7788");
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_nickname("Lan");
    invitation.set_room_id(room.Id());
    invitation.set_password(room.password);
    invitation.set_channel_id(friendsChannel.id);
    portal.Push(PlayerSession().account, invitation);
    app->RunUntil("the invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
    if (*reply) portal.DropConnection(moment, reply);
    PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
    // Only the first case has to download the game.
    if (!*reply) app->RunUntil("the download of the game", [&] { return app->IsObjectActive("loadingPage"); });
    app->RunUntil("the table", [&] { return app->IsInScene(SceneNameXito); });
    EXPECT_EQ(PlayerSeat().room, &room);
    app->FinishHandAndLeaveTable();
    EXPECT_TRUE(IsChannelListShown(GameType::Xito));
    app->Tap("backButton");
  }
}

// ---- interruptions ---------------------------------------------------------------------------------
struct InterruptionTest : AllInOneAppTest, testing::WithParamInterface<Interruption> {
  std::string ShownLocation() {  // empty while the player has to wait
    if (!PlayerSession().connectionId || AppDriver::IsBusy()) return "";
    if (IsInGameSelection()) return "games";
    if (app->IsInLobby()) return app->IsObjectActive("channelListUI") ? "channels" : "";
    return IsConnectedAtTable() ? "table " + PlayerSeat().room->Id() : "";
  }

  // ---- steps to each location
  // The next reply of this type comes 20 s late, so it is still missing when the player is interrupted.
  void DelayReply(const char* reply) { portal.DelayNextMessage(reply, 20s); }
  // Taps the game's first channel in which the server assigns a seat.
  void RequestSeat(GameType game) { TapFirstOpenChannel(game, /*isForFriends=*/false); }
  // Taps the game's first channel for friends.
  void OpenNewRoomForm(GameType game) { TapFirstOpenChannel(game, /*isForFriends=*/true); }
  // "Open" means that the player may enter the channel.
  void TapFirstOpenChannel(GameType game, bool isForFriends) {
    app->ChooseGame(game);
    app->RunFor(5s);  // the lobby ignores a tap on a channel that follows too soon after the last one
    Ref<AIOLobbyChannelItem> found;
    Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& item) {
      const bool fits = item.object.FindDescendant("friendsContent")->IsActive() == isForFriends;
      if (fits && item.object.FindDescendant("playNow")->IsActive() && !found) found = item;
    });
    app->finger.Tap(found->object);
    app->RunFor(0.5s);  // the request is sent
  }
  void TakeSeatAtXito() {
    app->ChooseGame(GameType::Xito);
    app->TakeSeatInChosenGame();
  }
};

TEST_P(InterruptionTest, ThePlayerReturnsToTheirLastLocation) {
  const struct {
    const char* name;                    // where the player is when the app is interrupted
    const char* locationAfterReconnect;  // as ShownLocation returns it, without the room's id
    std::function<void()> goThere;
  } locations[] = {
      {"the game selection screen", "games", [] {}},
      {"a download", "games",
       [&] {
         portal.DelayNextDownload(20s);
         TapTile(GameType::Kimbo, "btnDownload");
       }},
      {"the news page over the game selection screen", "games", [&] { app->Tap("home"); }},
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
         app->finger.Tap(AppDriver::FindVariantButton(TwoPlayerButton));
         app->RunFor(0.5s);  // the request is sent
       }},
      {"a channel whose reply is delayed", "table",
       [&] {
         DelayReply("EnterChannelToC");
         RequestSeat(GameType::Xito);
       }},
      {"a channel that the player has just entered", "table",
       [&] {
         portal.DropConnectionAfterSending("EnterChannelToC");  // before the client requests a seat
         RequestSeat(GameType::Xito);
       }},
      {"a seat whose reply is delayed", "table",
       [&] {
         DelayReply("AutoJoinRoomRes");
         RequestSeat(GameType::Xito);
       }},
      {"the form for a room", "channels", [&] { OpenNewRoomForm(GameType::Tienlen); }},
      {"a new room whose reply is delayed", "table",
       [&] {
         DelayReply("CreateRoomRes");
         OpenNewRoomForm(GameType::Tienlen);
         app->Tap("btnOK");
         app->RunFor(0.5s);  // the request is sent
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
    app->RunUntil("a screen that the player can use", [&] { return !ShownLocation().empty(); });
    const std::string location = ShownLocation();
    // A reconnect leads back to the same location. A new sign-in only does so if the player had a seat.
    if (GetParam() == Interruption::LostConnection) {
      EXPECT_TRUE(location.starts_with(locationAfterReconnect)) << location;
    }
    if (!roomId.empty()) {
      EXPECT_EQ(location, "table " + roomId);
    }
    if (location.starts_with("table")) app->FinishHandAndLeaveTable();
    PopupManager::Instance()->HideHighestOne();                    // the form for a new room may still be open
    const bool isNewsPageOpen = app->IsObjectActive("lobbyRoot");  // it covers the game selection screen
    if (!IsInGameSelection() || isNewsPageOpen) app->Tap("backButton");
    app->RunUntil("the game selection screen", [&] { return IsInGameSelection() && !AppDriver::IsBusy(); });
  }
}

INSTANTIATE_TEST_SUITE_P(After, InterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart,
                                         Interruption::SignInOnOtherPhone),
                         NameOfInterruption);

}  // namespace
}  // namespace plazio
