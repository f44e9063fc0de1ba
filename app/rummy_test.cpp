// Rummy from the sign-in on. The player loses the connection or closes the app at any moment, and taps and drags at
// random. They stay at the same table, which shows what the portal has, and the game goes on.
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
    portal.SetGold(PlayerSession().account, 1'000'000);
    app->EnterChannel();  // there is a free seat
  }
  ~RummyAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  RummyTable& Table() { return dynamic_cast<RummyTable&>(*PlayerSeat().room->table); }
  const RummyGame& Game() { return Table().Game(); }
  bool IsPlaying() {
    return PlayerSeat() && Table().IsInHand(PlayerSeat().seat) && Game().step != RummyGame::Step::Over;
  }
  bool IsOnTurn(RummyGame::Step step) {
    return IsPlaying() && Game().turnSeat == PlayerSeat().seat && Game().step == step;
  }

  std::string ServerSnapshot() {  // in the words of RummyAutoPlayer::ClientSnapshot
    std::string text;
    const auto& seats = PlayerSeat().room->seats;
    for (int seat = 0; seat < int(seats.size()); ++seat) {
      if (!seats[seat]) continue;
      const RummyCards cards = Table().IsInHand(seat) ? Game().hands[seat].cards : RummyCards();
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
      text += IsPlaying() && seat == Game().turnSeat ? ", is on turn\n" : "\n";
    }
    return text + std::to_string(IsPlaying() ? Game().drawPile.size() : 52) + " to draw\n";
  }
  void ExpectTableMatchesPortal() {
    isPortalTimeStopped = true;
    for (int frame = 0; frame < 600 && (!app->IsAtTable() || app->autoPlayer.ClientSnapshot() != ServerSnapshot());
         ++frame)
      app->RunFrame();
    EXPECT_EQ(app->autoPlayer.ClientSnapshot(), ServerSnapshot());
    isPortalTimeStopped = false;
  }
  void StartHandOrPlayTurn() {
    app->autoPlayer.StartHandOrPlayTurn();
    app->RunFor(0.3);
  }
  void WaitForTable() {
    app->RunUntil("the table", [&] { return IsBackAtTable(); });
  }
};

TEST_F(RummyAppTest, ThePlayerCanReturnAtEveryMomentOfAGame) {
  PlayerSeat().room->type = 0;
  const struct {
    const char* name;
    std::function<bool()> isThere;
  } moments[] = {
      {"the others have come", [this] { return PlayerSeat().room->IsFull(); }},
      {"the deal", [this] { return IsPlaying(); }},
      {"another's turn", [this] { return IsPlaying() && Game().turnSeat != PlayerSeat().seat; }},
      {"his turn, before he draws", [this] { return IsOnTurn(RummyGame::Step::Draw); }},
      {"after he has drawn", [this] { return IsOnTurn(RummyGame::Step::Discard); }},
      {"melds are laid down", [this] { return IsPlaying() && !Game().MeldsOnTable().empty(); }},
      {"his last turn", [this] { return IsOnTurn(RummyGame::Step::Discard) && Game().IsLastRound(); }},
      {"the result", [this] { return !IsPlaying(); }},
      {"the next game", [this] { return IsPlaying(); }},
  };
  for (const bool isNewStart : {false, true}) {
    for (const auto& [name, isThere] : moments) {
      SCOPED_TRACE(std::string(name) + (isNewStart ? ", a new start" : ", a drop"));
      app->RunUntil(
          name,
          [&] {
            if (isThere()) return true;
            StartHandOrPlayTurn();
            return false;
          },
          400);
      isNewStart ? RestartApp(GameType::Kimbo) : LoseConnection();
      WaitForTable();
      ExpectTableMatchesPortal();
    }
  }
}

TEST_F(RummyAppTest, AClosedRoomOrAForcedLogoutEndsTheGame) {
  portal.server.rooms->RemoveAllHumans(*PlayerSeat().room);
  app->RunUntil("the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; });
  app->RunFor(2);
  app->EnterChannel();
  WaitForTable();
  portal.Push(PlayerSession().account, Base::ForceLogoutNoti());
  app->RunUntil("a word why", [] { return AppDriver::TopMessage(); });
  app->RunFor(1);
  app->Tap("btnOK");
  app->RunUntil("the sign-in", [&] { return app->IsInScene(AppBuild::LoginScene()); });
}

TEST_F(RummyAppTest, ANewSignInLeadsBackToTheTable) {  // another phone has used the account
  app->RunUntil("a game", [&] { return IsPlaying(); });
  portal.InjectFault({.kind = "late", .name = "RummyGetRoomStateRes", .seconds = 60});
  LoseConnection();
  app->RunUntil("the line", [&] { return Util::GetUser()->IsLogind() && PlayerSession().connectionId; });
  EXPECT_TRUE(AppDriver::IsBusy()) << "the table no longer waits for its state";
  SignOut("RELOGIN_RETPLAYINGGAME");
  app->RunUntil("the login buttons", [&] { return app->IsInScene(AppBuild::LoginScene()) && app->IsShown("guest"); });
  app->RunFor(1);
  EXPECT_FALSE(AppDriver::IsBusy()) << "the overlay waits for a reply that is no longer needed";
  app->Tap("guest");
  WaitForTable();
  ExpectTableMatchesPortal();
}

TEST_F(RummyAppTest, ATableOpensEvenIfTheConnectionIsLost) {
  const Channel& channel = *PlayerSeat().room->channel;
  app->LeaveTable();
  const auto rooms = portal.server.rooms->RoomsIn(channel);
  Room& room = *portal.server.rooms->Find((*std::ranges::find_if(rooms, &Room::IsJoinable))->Id());
  room.table->SendInitialState(
      portal.server.rooms->AddPlayer(room, *portal.server.accounts.Find(PlayerSession().account)));
  app->RunFor(0.5);
  LoseConnection();
  WaitForTable();
  ExpectTableMatchesPortal();
}

TEST_F(RummyAppTest, ALateRoomStateChangesNothingInTheLobby) {
  app->ReturnToChannel();
  portal.server.Push(PlayerSession().account, Kimbo::RummyRoomStateNoti());
  app->RunFor(1);
  LoseConnection();
  app->RunUntil("the line", [&] { return PlayerSession().connectionId; });
  app->EnterChannel();
  WaitForTable();
}

TEST_F(RummyAppTest, ThePlayerCanInviteOthersToTheTable) {
  app->RunUntil("the others", [&] { return IsPlaying(); });
  app->RunFor(1);
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();
  RummyMenuPanel::Share()->ShowInviteButton(true);  // as in a channel for friends
  app->Tap("inviteButton");
  app->RunUntil("who is in the channel", [] { return PopupUtil::FindPopup<PopupRoomInvite>(); });
  PopupUtil::FindPopup<PopupRoomInvite>()->Hide();
  Common::PlayerInviteResultToC result;
  result.set_other_nickname("Lan");
  portal.Push(PlayerSession().account, result);
  app->RunUntil("his friend is asked", [] { return AppDriver::TopMessage(); });
}

TEST_F(RummyAppTest, ThePlayerCanOpenAnotherPlayersCard) {
  app->RunUntil("the others", [&] { return IsPlaying(); });
  app->RunFor(1);
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();
  app->RunFor(1);
  int other = 0;
  while (other == PlayerSeat().seat || !Table().IsInHand(other)) ++other;
  app->finger.Tap(*RummyTableController::Share()->GetSeatOnTable(other).object.FindDescendant("avatar"));
  const auto card = [] { return PopupUtil::FindPopup<PopupPlayerInfo>(); };
  app->RunUntil("what he has come to",
                [&] { return card() && !card()->object.FindDescendant("lbLikeCount")->Get<Label>()->text.empty(); });
  app->RunFor(1);
  app->finger.Tap(card()->object.GetInChildren<PopupPlayerInfo_Feel>()->object);
  app->RunUntil("what he throws", [&] {
    return std::ranges::any_of(portal.Trace(), [](auto& line) { return line.starts_with("< ExpressFeelingToC"); });
  });
}

struct RummyRandomPlayTest : RummyAppTest, testing::WithParamInterface<int> {
  void PauseApp() {
    Stage::current->SetPaused(true);
    Stage::current->Step(0s);
    for (int second = 0; second < 5; ++second) {
      portalTime += std::chrono::seconds(1);
      portal.Poll();
    }
    Stage::current->SetPaused(false);
  }
};

// Plays PLAZIO_HANDS games with random taps and drags, lost connections and pauses of the app.
TEST_P(RummyRandomPlayTest, TheGameNeverBlocks) {
  const int games = IntFromEnvironment("PLAZIO_HANDS", 1);
  std::minstd_rand chance(3);
  const auto any = [&](int most) { return int(chance() % unsigned(most)); };
  // A random place, away from the button to leave.
  const auto anyPlace = [&] { return Vec2(float(any(1200) - 600), float(any(420) - 300)); };
  PlayerSeat().room->type = GetParam();
  portal.Disconnect(PlayerSession().account);  // the client learns the new type after the reconnect
  int played = 0, steps = 0;
  for (bool wasPlaying = IsPlaying(); played < games; wasPlaying = IsPlaying()) {
    ASSERT_LT(++steps, 3000) << "the table is blocked: " << ServerSnapshot() << app->autoPlayer.ClientSnapshot();
    PopupManager::Instance()->HideHighestOne();  // help, messages, a player's card
    const int fate = any(100);
    if (fate == 0) {
      portal.Disconnect(PlayerSession().account);
      // Not in the last round, in which the player could lose the seat.
    } else if (fate == 1 && IsPlaying() && !Game().IsLastRound()) {
      PauseApp();
    } else if (fate < 20) {
      app->finger.Tap(anyPlace());
    } else if (fate < 35) {
      app->finger.Flick(anyPlace(), anyPlace(), Seconds(any(20) * 0.02));
    } else {
      StartHandOrPlayTurn();
    }
    app->RunFor(any(10) * 0.05);
    WaitForTable();
    if (wasPlaying && !IsPlaying()) ++played, steps = 0;
    if (any(40) == 0 && IsPlaying()) ExpectTableMatchesPortal();
    ASSERT_FALSE(HasFailure()) << "after " << played << " games";
  }
}

constexpr const char* roomTypeNames[] = {"KimboMissionChain", "KimboMission", "KimboChain", "KimboPlain"};
INSTANTIATE_TEST_SUITE_P(Of, RummyRandomPlayTest, testing::Range(0, 4),
                         [](auto& test) { return std::string(roomTypeNames[test.param]); });

}  // namespace
}  // namespace plazio
