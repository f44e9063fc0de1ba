// Tests of the app for all games: changing the game without a new sign-in, and returning to the player's last place.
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
    app->SignInAsGuest("Minh Anh");
    app->WaitForLobby("games");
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
  bool IsInChannelList(GameType game) {
    return app->IsInLobby() && app->IsShown("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
  }
  void TapTile(GameType game, const char* button) {
    app->RunFor(1);
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == game) app->finger.Tap(*tile.object.FindDescendant(button));
    });
    app->RunFor(0.5);
  }
};

TEST_F(AllGamesAppTest, ArePlayedInTurnWithOneSignIn) {
  for (auto& [game, finger] : TableAutoPlayer::FactoriesByGame()) {
    SCOPED_TRACE(ToString(game));
    app->RunUntil("the games", [&] { return IsInGameSelection(); });
    app->ChooseGame(game);
    app->TakeSeat();
    EXPECT_EQ(PlayerSeat().room->channel->game->type, GetGameID(game));
    app->SaveScreenshot("table-" + ToString(game));
    app->LeaveTable();
    app->SaveScreenshot("lobby-" + ToString(game));
    EXPECT_TRUE(IsInChannelList(game)) << "the player is not back at the channels";
    app->Tap("backButton");
  }
  app->RunUntil("the games", [&] { return IsInGameSelection(); });
}

TEST_F(AllGamesAppTest, AFailedDownloadIsReportedAndCanBeRepeated) {
  const Fault cut{.kind = "bundle", .variant = "cut", .number = 5000}, silent{.kind = "bundle", .variant = "cut"};
  const struct {
    std::vector<Fault> faults;
    uintmax_t space;
    const char* text;
  } attempts[] = {{{{.kind = "bundle", .variant = "other bytes"}}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{{.kind = "bundle", .variant = "gone"}}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{cut, silent}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{}, 1000, "@Lobby_NoSpace"}};
  for (const auto& [faults, space, text] : attempts) {
    for (const Fault& fault : faults) portal.InjectFault(fault);
    AllinOneAssetBundleManager::freeSpaceOverride = [space = space] { return space; };
    AppDriver::TopMessage() ? app->Tap("btnOK") : TapTile(GameType::Kimbo, "btnDownload");
    app->RunFor(0.5);
    app->RunUntil("the notice", [] { return AppDriver::TopMessage(); });
    app->RunFor(0.5);
    app->SaveScreenshot(std::string("not-whole-") + (text + 1));
    EXPECT_EQ(AppDriver::TopMessageText(), Format(Translate(text), GetGameName(GameType::Kimbo)));
    EXPECT_FALSE(Packages::HasDownload("rummy"));
  }
  AllinOneAssetBundleManager::freeSpaceOverride = nullptr;
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 5});
  app->Tap("btnOK");
  app->ChooseGame(GameType::Kimbo);
  app->TakeSeat();
}

TEST_F(AllGamesAppTest, ALostReplyOfALobbyNeedsNoSecondTap) {
  auto asked = [&] {
    return std::ranges::count_if(portal.Trace(), [](auto& line) { return line.starts_with("> EnterLobbyReq"); });
  };
  app->ChooseGame(GameType::Xito);  // downloads its content
  for (auto [when, requests] : {std::pair{"before", 2}, {"after", 1}}) {
    app->Tap("backButton");
    app->RunUntil("the games", [&] { return IsInGameSelection(); });
    const auto before = asked();
    portal.InjectFault({.kind = "drop", .name = "EnterLobbyRes", .variant = when});
    app->ChooseGame(GameType::Xito);
    app->RunFor(2);
    EXPECT_EQ(asked() - before, requests) << when;
  }
}

TEST_F(AllGamesAppTest, EveryFailedSignInLeadsBackToTheGames) {
  const std::string refused = Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused"));
  const struct {
    Fault fault;
    std::string text;
  } answers[] = {{{.kind = "login", .variant = "ret", .number = 1}, refused},
                 {{.kind = "login", .variant = "ret", .number = 6}, refused},
                 {{.kind = "login", .variant = "ret", .number = 8, .text = "lý do"},
                  Format(Translate("@PopupError_Banned"), PlayerText("lý do"))},
                 {{.kind = "login", .variant = "ret", .number = 9, .text = "Mobile"},
                  Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Mobile"))},
                 {{.kind = "login", .variant = "nothing"}, refused},
                 {{.kind = "login", .variant = "code", .number = 1, .count = 5}, Translate("@PopupError_LoginFail")}};
  for (const auto& [fault, text] : answers) {
    SCOPED_TRACE(text);
    portal.InjectFault(fault);
    RestartApp();
    EXPECT_TRUE(app->ReturnToLobby(100)) << "the player has read: " << app->closedMessages;
    EXPECT_NE(app->closedMessages.find(text), std::string::npos) << app->closedMessages;
    app->RunUntil("the games", [&] { return IsInGameSelection(); });
  }
}

TEST_F(AllGamesAppTest, AnInvitationLeadsToTheTableOfAnotherGame) {
  const Channel& friends = *FindChannel("XITO:FRIEND-1");
  portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 5});
  const std::pair<const char*, const char*> drops[] = {
      {"", ""}, {"EnterChannelToC", "before"}, {"EnterChannelToC", "after"}, {"JoinRoomRes", "before"}};
  for (auto [lost, when] : drops) {
    SCOPED_TRACE(Format("{0} {1}", lost, when));
    app->ChooseGame(GameType::Tienlen);
    Room& room = portal.server.rooms->CreateRoom(friends, 0, 100, 5, "7788");
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_nickname("Lan");
    invitation.set_room_id(room.Id());
    invitation.set_password(room.password);
    invitation.set_channel_id(friends.id);
    portal.Push(PlayerSession().account, invitation);
    app->RunUntil("the invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
    if (*lost) portal.InjectFault({.kind = "drop", .name = lost, .variant = when});
    PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
    if (!*lost) app->RunUntil("its content", [&] { return app->IsShown("loadingPage"); });
    app->RunUntil("its table", [&] { return app->IsInScene(SceneNameXito); });
    EXPECT_EQ(PlayerSeat().room, &room);
    app->LeaveTable();
    EXPECT_TRUE(IsInChannelList(GameType::Xito));
    app->Tap("backButton");
  }
}

// ---- interruptions ---------------------------------------------------------------------------------
enum class Interruption { LostConnection, Restart, LoginOnOtherPhone };

struct InterruptionTest : AllGamesAppTest, testing::WithParamInterface<Interruption> {
  void Interrupt() {
    if (GetParam() == Interruption::Restart) return RestartApp();
    if (GetParam() == Interruption::LostConnection) return LoseConnection();
    Common::LoginResult why;
    why.set_ret_code(Common::LoginResult::RET_DUPLICATED);
    why.set_reason("Mobile");
    Base::ForceLogoutNoti notice;
    *notice.add_payload() = ToPayloadEntry(Packet(why));
    app->RunUntil("his line", [&] { return PlayerSession().connectionId; });
    portal.Push(PlayerSession().account, notice);
    app->RunUntil("the notice", [] { return AppDriver::TopMessage(); });
    app->RunFor(0.5);
    EXPECT_EQ(app->ReadAndCloseMessage(), Format(Translate("@PopupDuplicate_ShowOnKickedDV"), PlayerText("Mobile")));
    app->RunUntil("the sign-in", [&] { return app->IsInScene(SceneNameAIOLogin); });
    app->Tap("guest");
  }
  std::string ShownLocation() {  // empty while the player has to wait
    if (!PlayerSession().connectionId || AppDriver::IsBusy()) return "";
    if (IsInGameSelection()) return "games";
    if (app->IsInLobby()) return app->IsShown("channelListUI") ? "channels" : "";
    return IsBackAtTable() ? "table " + PlayerSeat().room->Id() : "";
  }

  // ---- ways to each place; a delayed reply has not arrived when the player is interrupted
  void DelayReply(const char* answer) { portal.InjectFault({.kind = "late", .name = answer, .seconds = 20}); }
  void TapChannel(GameType game, bool isForFriends = false) {
    app->ChooseGame(game);
    app->RunFor(5);  // the last tap on a channel has to be some time ago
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
    app->TakeSeat();
  }
};

TEST_P(InterruptionTest, LeadsBackToThePlayersLastPlace) {
  const struct {
    const char *name, *back;  // where the player is after a reconnect
    std::function<void()> reach;
  } places[] = {
      {"the games", "games", [] {}},
      {"a download", "games",
       [&] {
         portal.InjectFault({.kind = "bundle", .variant = "slow", .seconds = 20});
         TapTile(GameType::Kimbo, "btnDownload");
       }},
      {"news and gifts", "games", [&] { app->Tap("home"); }},
      {"the channels", "channels", [&] { app->ChooseGame(GameType::Xito); }},
      {"a lobby that does not answer", "channels",
       [&] {
         DelayReply("EnterLobbyRes");
         TapTile(GameType::Xito, "btnJoinLast");
       }},
      {"the other lobby of Tien len", "channels",
       [&] {
         app->ChooseGame(GameType::Tienlen);
         DelayReply("ExitLobbyRes");
         app->finger.Tap(*app->Find("gameTypeButtonsTienlen").Children()[2]);
         app->RunFor(0.5);
       }},
      {"a channel that does not answer", "table",
       [&] {
         DelayReply("EnterChannelToC");
         TapChannel(GameType::Xito);
       }},
      {"a channel that he has just entered", "table",
       [&] {
         portal.InjectFault({.kind = "drop", .name = "EnterChannelToC", .variant = "after"});
         TapChannel(GameType::Xito);
       }},
      {"a seat that he is not told of", "table",
       [&] {
         DelayReply("AutoJoinRoomRes");
         TapChannel(GameType::Xito);
       }},
      {"the form for a room", "channels", [&] { TapChannel(GameType::Tienlen, true); }},
      {"a room that he is not told of", "table",
       [&] {
         DelayReply("CreateRoomRes");
         TapChannel(GameType::Tienlen, true);
         app->Tap("btnOK");
         app->RunFor(0.5);
       }},
      {"a table", "table", [&] { TakeSeatAtXito(); }},
      {"back from a table", "channels",
       [&] {
         TakeSeatAtXito();
         app->LeaveTable();
       }},
  };
  for (const auto& place : places) {
    SCOPED_TRACE(place.name);
    place.reach();
    const std::string seat = PlayerSeat() ? PlayerSeat().room->Id() : "";
    Interrupt();
    std::string where;
    app->RunUntil("a way on", [&] { return !(where = ShownLocation()).empty(); });
    if (GetParam() == Interruption::LostConnection) {
      EXPECT_TRUE(where.starts_with(place.back)) << where;
    }
    if (!seat.empty()) {
      EXPECT_EQ(where, "table " + seat);
    }
    if (where.starts_with("table")) app->LeaveTable();
    PopupManager::Instance()->HideHighestOne();  // a form that is still open
    if (!IsInGameSelection() || app->IsShown("lobbyRoot")) app->Tap("backButton");
    app->RunUntil("the games", [&] { return IsInGameSelection() && !AppDriver::IsBusy(); });
  }
}

INSTANTIATE_TEST_SUITE_P(After, InterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart,
                                         Interruption::LoginOnOtherPhone),
                         [](auto& test) {
                           return test.param == Interruption::LostConnection ? "ADrop"
                                  : test.param == Interruption::Restart      ? "ANewStart"
                                                                             : "AnotherPhone";
                         });

}  // namespace
}  // namespace plazio
