// The app for all games: from one to the other without a new sign-in, and back to wherever the player was.
#include <gtest/gtest.h>

#include "app/online_testing.h"
#include "core/all_in_one.h"
#include "core/game_texts.h"
#include "lobby/lobby_scene.h"
#include "lobby/popup_invite_game.h"
#include "portal/rooms.h"

namespace plazio {
namespace {

struct AllGames : testing::Test, OnePlayerOnline {
  AllGames() {
    Start();
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("games");
  }
  ~AllGames() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  void Start() {
    OnePlayerOnline::Start(GameType::AIO);
    if (const char* folder = std::getenv("PLAZIO_PICTURES")) {
      app->saved = [this, folder](const std::string& name) { app->GetScreen().Save(folder + ('/' + name + ".png")); };
    }
  }
  bool HasGames() { return app->IsInLobby() && app->IsShown("gameModeSelectUI"); }
  bool HasChannels(GameType game) {
    return app->IsInLobby() && app->IsShown("channelListUI") && GameModeManager::GetCurrentGameMode() == game;
  }
  void TapTile(GameType game, const char* button) {
    app->Rest(1);
    Stage::current->Each<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == game) app->finger.Tap(*tile.object.FindBelow(button));
    });
    app->Rest(0.5);
  }
};

TEST_F(AllGames, EachIsPlayedInTurnWithoutANewSignIn) {
  for (auto& [game, finger] : TableFinger::Games()) {
    SCOPED_TRACE(InWords(game));
    app->Wait("the games", [&] { return HasGames(); });
    app->ChooseGame(game);
    app->TakeSeat();
    EXPECT_EQ(Seat().room->channel->game->type, GetGameID(game));
    app->Save("table-" + InWords(game));
    app->LeaveTable();
    app->Save("lobby-" + InWords(game));
    EXPECT_TRUE(HasChannels(game)) << "he chooses another table";
    app->Tap("backButton");
  }
  app->Wait("the games", [&] { return HasGames(); });
}

TEST_F(AllGames, WhatDoesNotArriveWholeIsToldAndFetchedAgain) {
  const Fault cut{.what = "bundle", .how = "cut", .number = 5000}, silent{.what = "bundle", .how = "cut"};
  const struct {
    std::vector<Fault> faults;
    uintmax_t space;
    const char* text;
  } attempts[] = {{{{.what = "bundle", .how = "other bytes"}}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{{.what = "bundle", .how = "gone"}}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{cut, silent}, 1'000'000'000, "@Lobby_DownloadFail"},
                  {{}, 1000, "@Lobby_NoSpace"}};
  for (const auto& [faults, space, text] : attempts) {
    for (const Fault& fault : faults) portal.Fail(fault);
    AllinOneAssetBundleManager::pretendedSpace = [space = space] { return space; };
    AppDriver::Topmost() ? app->Tap("btnOK") : TapTile(GameType::Kimbo, "btnDownload");
    app->Rest(0.5);
    app->Wait("the notice", [] { return AppDriver::Topmost(); });
    app->Rest(0.5);
    app->Save(std::string("not-whole-") + (text + 1));
    EXPECT_EQ(AppDriver::Notice(), Format(Translate(text), GetGameName(GameType::Kimbo)));
    EXPECT_FALSE(Packages::HasDownload("rummy"));
  }
  AllinOneAssetBundleManager::pretendedSpace = nullptr;
  portal.Fail({.what = "bundle", .how = "slow", .seconds = 5});
  app->Tap("btnOK");
  app->ChooseGame(GameType::Kimbo);
  app->TakeSeat();
}

TEST_F(AllGames, ALobbyWhoseAnswerWasLostIsEnteredWithoutAnotherTap) {
  auto asked = [&] {
    return std::ranges::count_if(portal.Trace(), [](auto& line) { return line.starts_with("> EnterLobbyReq"); });
  };
  app->ChooseGame(GameType::Xito);  // its content is here then
  for (auto [when, requests] : {std::pair{"before", 2}, {"after", 1}}) {
    app->Tap("backButton");
    app->Wait("the games", [&] { return HasGames(); });
    const auto before = asked();
    portal.Fail({.what = "drop", .name = "EnterLobbyRes", .how = when});
    app->ChooseGame(GameType::Xito);
    app->Rest(2);
    EXPECT_EQ(asked() - before, requests) << when;
  }
}

TEST_F(AllGames, WhateverTheSignInIsToldItLeadsBackToTheGames) {
  const std::string refused = Format(Translate("@PopupError_ConfigLoad"), Translate("@Login_Refused"));
  const struct {
    Fault fault;
    std::string text;
  } answers[] = {{{.what = "login", .how = "ret", .number = 1}, refused},
                 {{.what = "login", .how = "ret", .number = 6}, refused},
                 {{.what = "login", .how = "ret", .number = 8, .text = "lý do"},
                  Format(Translate("@PopupError_Banned"), PlayerText("lý do"))},
                 {{.what = "login", .how = "ret", .number = 9, .text = "Mobile"},
                  Format(Translate("@PopupDuplicate_ShowOnKickerDV"), PlayerText("Mobile"))},
                 {{.what = "login", .how = "nothing"}, refused},
                 {{.what = "login", .how = "code", .number = 1, .count = 5}, Translate("@PopupError_LoginFail")}};
  for (const auto& [fault, text] : answers) {
    SCOPED_TRACE(text);
    portal.Fail(fault);
    Start();
    EXPECT_TRUE(app->PlayOn(100)) << "he has read: " << app->told;
    EXPECT_NE(app->told.find(text), std::string::npos) << app->told;
    app->Wait("the games", [&] { return HasGames(); });
  }
}

TEST_F(AllGames, AnInvitationLeadsToTheTableOfAnotherGame) {
  const Channel& friends = *FindChannel("XITO:FRIEND-1");
  portal.Fail({.what = "bundle", .how = "slow", .seconds = 5});
  const std::pair<const char*, const char*> drops[] = {
      {"", ""}, {"EnterChannelToC", "before"}, {"EnterChannelToC", "after"}, {"JoinRoomRes", "before"}};
  for (auto [lost, when] : drops) {
    SCOPED_TRACE(Format("{0} {1}", lost, when));
    app->ChooseGame(GameType::Tienlen);
    Room& room = portal.hall.rooms->Make(friends, 0, 100, 5, "7788");
    Common::PlayerInviteToC invitation;
    invitation.set_reqeust_nickname("Lan");
    invitation.set_room_id(room.Id());
    invitation.set_password(room.password);
    invitation.set_channel_id(friends.id);
    portal.Push(Player().account, invitation);
    app->Wait("the invitation", [] { return PopupUtil::FindPopup<PopupInviteGame>(); });
    if (*lost) portal.Fail({.what = "drop", .name = lost, .how = when});
    PopupUtil::FindPopup<PopupInviteGame>()->OnBtnOK();
    if (!*lost) app->Wait("its content", [&] { return app->IsShown("loadingPage"); });
    app->Wait("its table", [&] { return app->IsIn(SceneNameXito); });
    EXPECT_EQ(Seat().room, &room);
    app->LeaveTable();
    EXPECT_TRUE(HasChannels(GameType::Xito));
    app->Tap("backButton");
  }
}

// ---- wherever he is --------------------------------------------------------------------------------
enum class Way { Drop, NewStart, OtherPhone };

struct Road : AllGames, testing::WithParamInterface<Way> {
  void Interrupt() {
    if (GetParam() == Way::NewStart) return Start();
    if (GetParam() == Way::Drop) return LoseLine();
    Common::LoginResult why;
    why.set_ret_code(Common::LoginResult::RET_DUPLICATED);
    why.set_reason("Mobile");
    Base::ForceLogoutNoti notice;
    *notice.add_payload() = Convert(Packet(why));
    app->Wait("his line", [&] { return Player().line; });
    portal.Push(Player().account, notice);
    app->Wait("the notice", [] { return AppDriver::Topmost(); });
    app->Rest(0.5);
    EXPECT_EQ(app->ReadNotice(), Format(Translate("@PopupDuplicate_ShowOnKickedDV"), PlayerText("Mobile")));
    app->Wait("the sign-in", [&] { return app->IsIn(SceneNameAIOLogin); });
    app->Tap("guest");
  }
  std::string Where() {  // none: he still has to wait
    if (!Player().line || AppDriver::IsBusy()) return "";
    if (HasGames()) return "games";
    if (app->IsInLobby()) return app->IsShown("channelListUI") ? "channels" : "";
    return IsBack() ? "table " + Seat().room->Id() : "";
  }

  // ---- ways there; what is delayed has not come when he is interrupted
  void Delay(const char* answer) { portal.Fail({.what = "late", .name = answer, .seconds = 20}); }
  void TapChannel(GameType game, bool isForFriends = false) {
    app->ChooseGame(game);
    app->Rest(5);  // since the last tap on one
    Ref<AIOLobbyChannelItem> found;
    Stage::current->Each<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& card) {
      const bool fits = card.object.FindBelow("friends")->IsActive() == isForFriends;
      if (fits && card.object.FindBelow("playNow")->IsActive() && !found) found = card;
    });
    app->finger.Tap(found->object);
    app->Rest(0.5);
  }
  void Sit() {
    app->ChooseGame(GameType::Xito);
    app->TakeSeat();
  }
};

TEST_P(Road, GoesOnFromWhereverHeWas) {
  const struct {
    const char *name, *back;  // where he is after a drop
    std::function<void()> reach;
  } places[] = {
      {"the games", "games", [] {}},
      {"a download", "games",
       [&] {
         portal.Fail({.what = "bundle", .how = "slow", .seconds = 20});
         TapTile(GameType::Kimbo, "btnDownload");
       }},
      {"news and gifts", "games", [&] { app->Tap("home"); }},
      {"the channels", "channels", [&] { app->ChooseGame(GameType::Xito); }},
      {"a lobby that does not answer", "channels",
       [&] {
         Delay("EnterLobbyRes");
         TapTile(GameType::Xito, "btnJoinLast");
       }},
      {"the other lobby of Tien len", "channels",
       [&] {
         app->ChooseGame(GameType::Tienlen);
         Delay("ExitLobbyRes");
         app->finger.Tap(*app->Find("gameTypeButtonsTienlen").Children()[2]);
         app->Rest(0.5);
       }},
      {"a channel that does not answer", "table",
       [&] {
         Delay("EnterChannelToC");
         TapChannel(GameType::Xito);
       }},
      {"a channel that he has just entered", "table",
       [&] {
         portal.Fail({.what = "drop", .name = "EnterChannelToC", .how = "after"});
         TapChannel(GameType::Xito);
       }},
      {"a seat that he is not told of", "table",
       [&] {
         Delay("AutoJoinRoomRes");
         TapChannel(GameType::Xito);
       }},
      {"the form for a room", "channels", [&] { TapChannel(GameType::Tienlen, true); }},
      {"a room that he is not told of", "table",
       [&] {
         Delay("CreateRoomRes");
         TapChannel(GameType::Tienlen, true);
         app->Tap("btnOK");
         app->Rest(0.5);
       }},
      {"a table", "table", [&] { Sit(); }},
      {"back from a table", "channels",
       [&] {
         Sit();
         app->LeaveTable();
       }},
  };
  for (const auto& place : places) {
    SCOPED_TRACE(place.name);
    place.reach();
    const std::string seat = Seat() ? Seat().room->Id() : "";
    Interrupt();
    std::string where;
    app->Wait("a way on", [&] { return !(where = Where()).empty(); });
    if (GetParam() == Way::Drop) {
      EXPECT_TRUE(where.starts_with(place.back)) << where;
    }
    if (!seat.empty()) {
      EXPECT_EQ(where, "table " + seat);
    }
    if (where.starts_with("table")) app->LeaveTable();
    PopupManager::Instance()->HideHighestOne();  // a form that is still open
    if (!HasGames() || app->IsShown("lobbyRoot")) app->Tap("backButton");
    app->Wait("the games", [&] { return HasGames() && !AppDriver::IsBusy(); });
  }
}

INSTANTIATE_TEST_SUITE_P(After, Road, testing::Values(Way::Drop, Way::NewStart, Way::OtherPhone), [](auto& test) {
  return test.param == Way::Drop ? "ADrop" : test.param == Way::NewStart ? "ANewStart" : "AnotherPhone";
});

}  // namespace
}  // namespace plazio
