// Plays rummy with the whole client. The player loses the connection or closes the app at any moment, and taps and
// drags at random. They stay at the same table, which shows the portal's state, and the game continues.
#include <gtest/gtest.h>

#include <random>

#include "app/portal_testing.h"
#include "games/rummy/auto_player_testing.h"
#include "games/rummy/panels.h"
#include "portal/rummy_table.h"
#include "session/sign_out.h"
#include "social/popup_player_info.h"
#include "table/popup_room_invite.h"

namespace plazio {
namespace {

struct RummyAppTest : testing::Test, OnePlayerWithPortal {
  RummyAppTest() {
    SignInAsNewPlayer(GameType::Kimbo);
    portal.SetGoldSilently(PlayerSession().account, 1'000'000);
    app->EnterChannelAndTakeSeatIfFree();  // A table has a free seat, so the player sits down there.
  }
  ~RummyAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  // ---- the state of the portal
  RummyTable& ServerTable() { return dynamic_cast<RummyTable&>(*PlayerSeat().room->table); }
  const RummyGame& ServerGame() { return ServerTable().Game(); }
  bool IsPlaying() {
    return PlayerSeat() && ServerTable().IsInHand(PlayerSeat().seat) && ServerGame().step != RummyGame::Step::Over;
  }
  bool IsOnTurn(RummyGame::Step step) {
    return IsPlaying() && ServerGame().turnSeat == PlayerSeat().seat && ServerGame().step == step;
  }

  std::string ServerSnapshot() {  // in the same format as RummyAutoPlayer::ClientSnapshot
    std::string text;
    const auto& seats = PlayerSeat().room->seats;
    for (int seat = 0; seat < int(seats.size()); ++seat) {
      if (!seats[seat]) continue;
      const RummyCards cards = ServerTable().IsInHand(seat) ? ServerGame().hands[seat].cards : RummyCards();
      text += std::to_string(seat) + ": " + seats[seat]->player.nickname + ", " +
              std::to_string(seats[seat]->player.gold) + ", cards";
      if (seat == PlayerSeat().seat) {
        CardIds ids;
        for (const RummyCard& card : cards) ids.push_back(card.GetCardId());
        std::ranges::sort(ids);
        for (const std::string& id : ids) text += ' ' + id;
      } else {
        text += ' ' + std::to_string(cards.size());
      }
      text += IsPlaying() && seat == ServerGame().turnSeat ? ", is on turn\n" : "\n";
    }
    constexpr size_t allCards = 52;  // Between two games, the table shows a full pile.
    return text + std::to_string(IsPlaying() ? ServerGame().drawPile.size() : allCards) + " to draw\n";
  }
  void ExpectTableMatchesPortal() {  // waits up to 10 s until the last messages and animations are over
    isPortalTimeStopped = true;
    app->TryRunUntil([&] { return app->IsAtTable() && app->autoPlayer.ClientSnapshot() == ServerSnapshot(); }, 10);
    EXPECT_EQ(app->autoPlayer.ClientSnapshot(), ServerSnapshot());
    isPortalTimeStopped = false;
  }
  void WaitForTable() {
    app->RunUntil("the table", [&] { return IsBackAtTable(); });
  }
};

TEST_F(RummyAppTest, ThePlayerCanReturnAtEveryMomentOfAGame) {
  PlayerSeat().room->type = static_cast<int>(RummyRoomType::MISSION_CHAIN);  // has the most rules
  const struct {
    const char* name;
    std::function<bool()> hasCome;
  } moments[] = {
      {"a full table", [this] { return PlayerSeat().room->IsFull(); }},
      {"the deal", [this] { return IsPlaying(); }},
      {"an opponent's turn", [this] { return IsPlaying() && ServerGame().turnSeat != PlayerSeat().seat; }},
      {"the player's draw", [this] { return IsOnTurn(RummyGame::Step::Draw); }},
      {"the player's discard", [this] { return IsOnTurn(RummyGame::Step::Discard); }},
      {"the first melds", [this] { return IsPlaying() && !ServerGame().MeldsOnTable().empty(); }},
      {"the player's last turn", [this] { return IsOnTurn(RummyGame::Step::Discard) && ServerGame().IsLastRound(); }},
      {"the result", [this] { return !IsPlaying(); }},
      {"the next game", [this] { return IsPlaying(); }},
  };
  for (const Interruption interruption : {Interruption::LostConnection, Interruption::Restart}) {
    for (const auto& [name, hasCome] : moments) {
      SCOPED_TRACE(std::string(name) + (interruption == Interruption::Restart ? ", restart" : ", lost connection"));
      app->RunUntil(
          name,
          [&] {
            if (hasCome()) return true;
            ContinueGame();
            return false;
          },
          400);
      InterruptAndReturnToTable(interruption);
      ExpectTableMatchesPortal();
    }
  }
}

TEST_F(RummyAppTest, AClosedRoomLeadsToTheLobbyAndAForcedLogoutToTheLogin) {
  portal.server.rooms->RemoveAllHumans(*PlayerSeat().room);
  app->RunUntil("the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; });
  app->WaitForLateEffects();
  app->EnterChannelAndTakeSeatIfFree();
  WaitForTable();
  portal.Push(PlayerSession().account, Base::ForceLogoutNoti());
  app->RunUntil("the alert about the logout", [] { return AppDriver::TopAlert(); });
  app->WaitForAnimations();
  app->Tap("btnOK");
  app->RunUntil("the login screen", [&] { return app->IsInScene(AppBuild::LoginScene()); });
}

TEST_F(RummyAppTest, ANewSignInLeadsBackToTheTable) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  portal.DelayMessage("RummyGetRoomStateRes", 60s);
  LoseConnection();
  app->RunUntil("the reconnect", [&] { return Util::GetUser()->IsLogind() && PlayerSession().connectionId; });
  EXPECT_TRUE(AppDriver::IsBusy()) << "the table should still wait for its state";
  SignOut("RELOGIN_RETPLAYINGGAME");  // as after a refused login, because another phone has used the account
  app->RunUntil("the login buttons", [&] { return app->IsInScene(AppBuild::LoginScene()) && app->IsShown("guest"); });
  app->RunFor(1);  // an overlay would show by now
  EXPECT_FALSE(AppDriver::IsBusy()) << "the overlay waits for a reply that is no longer needed";
  app->Tap("guest");
  WaitForTable();
  ExpectTableMatchesPortal();
}

TEST_F(RummyAppTest, ATableOpensEvenIfTheConnectionIsLostWhileItLoads) {
  const Channel& channel = *PlayerSeat().room->channel;
  app->FinishHandAndLeaveTable();
  // The portal gives the player a seat and sends the table's state. The connection is lost while the table opens.
  const auto rooms = portal.server.rooms->RoomsIn(channel);
  Room& room = *portal.server.rooms->Find((*std::ranges::find_if(rooms, &Room::IsJoinableByStranger))->Id());
  room.table->SendInitialState(
      portal.server.rooms->AddPlayerToFreeSeat(room, *portal.server.accounts.Find(PlayerSession().account)));
  app->RunFor(0.5);  // The table starts to load.
  LoseConnection();
  WaitForTable();
  ExpectTableMatchesPortal();
}

TEST_F(RummyAppTest, ALateRoomStateChangesNothingInTheLobby) {
  app->ReturnToChannel();
  portal.server.Push(PlayerSession().account, Kimbo::RummyRoomStateNoti());
  app->RunFor(1);  // the client handles the message
  LoseConnection();
  app->RunUntil("the reconnect", [&] { return PlayerSession().connectionId; });
  app->EnterChannelAndTakeSeatIfFree();
  WaitForTable();
}

TEST_F(RummyAppTest, ThePlayerCanInviteOthersToTheTable) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  app->WaitForAnimations();
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();
  RummyMenuPanel::Share()->ShowInviteButton(true);  // as in a channel for friends
  app->Tap("inviteButton");
  app->RunUntil("the list of players in the channel", [] { return PopupUtil::FindPopup<PopupRoomInvite>(); });
  PopupUtil::FindPopup<PopupRoomInvite>()->Hide();
  Common::PlayerInviteResultToC result;
  result.set_other_nickname("Lan");
  portal.Push(PlayerSession().account, result);
  app->RunUntil("the alert about the sent invitation", [] { return AppDriver::TopAlert(); });
}

TEST_F(RummyAppTest, ThePlayerCanThrowAnEmoticonFromAnOpponentsProfile) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  app->WaitForAnimations();
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();
  app->WaitForAnimations();
  int opponent = 0;
  while (opponent == PlayerSeat().seat || !ServerTable().IsInHand(opponent)) ++opponent;
  app->finger.Tap(*RummyTableController::Share()->GetSeatOnTable(opponent).object.FindDescendant("avatar"));
  const auto profile = [] { return PopupUtil::FindPopup<PopupPlayerInfo>(); };
  app->RunUntil("the details of the profile", [&] {
    return profile() && !profile()->object.FindDescendant("lbLikeCount")->Get<Label>()->text.empty();
  });
  app->WaitForAnimations();
  app->finger.Tap(profile()->object.GetInTree<PopupPlayerInfo_Feel>()->object);
  app->RunUntil("the thrown emoticon", [&] {
    return std::ranges::any_of(portal.Trace(), [](auto& line) { return line.starts_with("< ExpressFeelingToC"); });
  });
}

struct RummyRandomPlayTest : RummyAppTest, testing::WithParamInterface<int> {
  void PauseAndResumeApp() {  // for 5 s
    Stage::current->SetAppInBackground(true);
    Stage::current->Step(0s);
    for (int second = 0; second < 5; ++second) {
      portalTime += std::chrono::seconds(1);
      portal.Poll();
    }
    Stage::current->SetAppInBackground(false);
  }
};

// Plays PLAZIO_HANDS games with random taps and drags, lost connections and pauses of the app.
TEST_P(RummyRandomPlayTest, TheGameNeverBlocks) {
  const int maxGames = IntFromEnvironment("PLAZIO_HANDS", 1);
  std::minstd_rand randomEngine(3);
  const auto randomBelow = [&](int limit) { return int(randomEngine() % unsigned(limit)); };
  // Returns a random place on the screen, but never one on the button that leaves the table.
  const auto randomPlace = [&] { return Vec2(float(randomBelow(1200) - 600), float(randomBelow(420) - 300)); };
  PlayerSeat().room->type = GetParam();
  portal.Disconnect(PlayerSession().account);  // the client receives the new type after the reconnect
  int games = 0, stepsInGame = 0;
  for (bool wasPlaying = IsPlaying(); games < maxGames; wasPlaying = IsPlaying()) {
    ++stepsInGame;
    constexpr int maxStepsInGame = 3000;
    ASSERT_LT(stepsInGame, maxStepsInGame)
        << "the table is blocked: " << ServerSnapshot() << app->autoPlayer.ClientSnapshot();
    PopupManager::Instance()->HideHighestOne();  // the help, an alert or a player's profile
    const int action = randomBelow(100);
    if (action == 0) {
      portal.Disconnect(PlayerSession().account);
    } else if (action == 1 && IsPlaying() && !ServerGame().IsLastRound()) {
      PauseAndResumeApp();  // In the last round, the player could lose the seat during the pause.
    } else if (action < 20) {
      app->finger.Tap(randomPlace());
    } else if (action < 35) {
      app->finger.Flick(randomPlace(), randomPlace(), Seconds(randomBelow(20) * 0.02));
    } else {
      ContinueGame();
    }
    app->RunFor(randomBelow(10) * 0.05);
    WaitForTable();
    if (wasPlaying && !IsPlaying()) {
      ++games;
      stepsInGame = 0;
    }
    if (randomBelow(40) == 0 && IsPlaying()) ExpectTableMatchesPortal();
    ASSERT_FALSE(HasFailure()) << "after " << games << " games";
  }
}

constexpr const char* roomTypeNames[] = {"KimboMissionChain", "KimboMission", "KimboChain", "KimboPlain"};
INSTANTIATE_TEST_SUITE_P(Of, RummyRandomPlayTest, testing::Range(0, 4),
                         [](auto& test) { return std::string(roomTypeNames[test.param]); });

}  // namespace
}  // namespace plazio
