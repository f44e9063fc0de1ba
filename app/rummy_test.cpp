// Plays rummy with the whole client. The player loses the connection or closes the app at any moment, and taps and
// drags at random. They stay at the same table, which shows the portal's state, and the hand continues.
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

// The player sits at a table of rummy.
struct RummyAppTest : testing::Test, OnePlayerWithPortal {
  RummyAppTest() {
    SignInAsNewPlayer(GameType::Kimbo);
    GiveGoldForSeat();
    TakeSeat();
  }
  ~RummyAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  // ---- the state of the portal
  RummyTable& PortalTable() { return dynamic_cast<RummyTable&>(*PlayerSeat().room->table); }
  const RummyGame& PortalRummyGame() { return PortalTable().Game(); }
  bool IsPlaying() {  // unlike IsPlayerInHand, already false when the last move is made
    return PlayerSeat() && PortalTable().IsInHand(PlayerSeat().seat) && PortalRummyGame().step != RummyGame::Step::Over;
  }
  bool IsPlayersTurn(RummyGame::Step step) {
    return IsPlaying() && PortalRummyGame().turnSeat == PlayerSeat().seat && PortalRummyGame().step == step;
  }

  // Returns the portal's state in the same format as RummyAutoPlayer::ClientSnapshot.
  std::string PortalSnapshot() {
    std::string text;
    const auto& seats = PlayerSeat().room->seats;
    for (int seat = 0; seat < int(seats.size()); ++seat) {
      if (!seats[seat]) continue;
      const RummyCards cards = PortalTable().IsInHand(seat) ? PortalRummyGame().hands[seat].cards : RummyCards();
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
      text += IsPlaying() && seat == PortalRummyGame().turnSeat ? ", is to act\n" : "\n";
    }
    constexpr size_t allCards = 52;  // Between two hands, the table shows a full pile.
    return text + std::to_string(IsPlaying() ? PortalRummyGame().drawPile.size() : allCards) + " to draw\n";
  }
  void ExpectTableMatchesPortal() {  // waits up to 10 s until the last messages and animations are over
    isPortalTimeStopped = true;
    app->TryRunUntil([&] { return app->IsAtTable() && app->autoPlayer.ClientSnapshot() == PortalSnapshot(); }, 10s);
    EXPECT_EQ(app->autoPlayer.ClientSnapshot(), PortalSnapshot());
    isPortalTimeStopped = false;
  }
};

TEST_F(RummyAppTest, ThePlayerCanReturnAtEveryMomentOfAHand) {
  PlayerSeat().room->type = static_cast<int>(RummyRoomType::MISSION_CHAIN);  // has the most rules
  const struct {
    const char* name;
    std::function<bool()> hasCome;
  } moments[] = {
      {"a full table", [this] { return PlayerSeat().room->IsFull(); }},
      {"the deal", [this] { return IsPlaying(); }},
      {"an opponent's turn", [this] { return IsPlaying() && PortalRummyGame().turnSeat != PlayerSeat().seat; }},
      {"the player's draw", [this] { return IsPlayersTurn(RummyGame::Step::Draw); }},
      {"the player's discard", [this] { return IsPlayersTurn(RummyGame::Step::Discard); }},
      {"the first melds", [this] { return IsPlaying() && !PortalRummyGame().MeldsOnTable().empty(); }},
      {"the player's last turn",
       [this] { return IsPlayersTurn(RummyGame::Step::Discard) && PortalRummyGame().IsLastRound(); }},
      {"the result", [this] { return !IsPlaying(); }},
      {"the next hand", [this] { return IsPlaying(); }},
  };
  for (const Interruption interruption : {Interruption::LostConnection, Interruption::Restart}) {
    for (const auto& [name, hasCome] : moments) {
      SCOPED_TRACE(std::string(name) + (interruption == Interruption::Restart ? ", restart" : ", lost connection"));
      PlayUntil(name, hasCome);
      InterruptAndReturnToTable(interruption);
      ExpectTableMatchesPortal();
    }
  }
}

TEST_F(RummyAppTest, AClosedRoomLeadsToTheLobby) {
  portal.server.rooms->RemoveAllHumans(*PlayerSeat().room);
  app->RunUntil("the lobby", [&] { return app->IsInLobby() && MyInfo::Instance().isInitialized; });
  app->AllowTimeForLateEffects();
  TakeSeat();  // the player can play again
}

TEST_F(RummyAppTest, AForcedLogoutLeadsToTheLogin) {
  portal.Push(PlayerSession().account, Base::ForceLogoutNoti());
  app->RunUntil("the forced-logout alert", [] { return AppDriver::TopAlert(); });
  app->AllowTimeForAnimations();
  // CloseAlert returns too late. By then, the app could have signed in again and left the login scene.
  app->Tap("btnOK");
  app->RunUntil("the login scene", [&] { return app->IsInScene(AppBuild::LoginScene()); });
}

TEST_F(RummyAppTest, ANewSignInLeadsBackToTheTable) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  portal.DelayNextMessage("RummyGetRoomStateRes", 60s);
  LoseConnection();
  app->RunUntil("the reconnect", [&] { return Util::GetUser()->IsLogind() && PlayerSession().connectionId; });
  EXPECT_TRUE(AppDriver::IsBusy()) << "the table does not wait for its state";
  SignOut("RELOGIN_RETPLAYINGGAME");  // as if the server had refused the login
  app->RunUntil("the sign-in buttons",
                [&] { return app->IsInScene(AppBuild::LoginScene()) && app->IsObjectActive("guest"); });
  app->RunFor(1s);  // an overlay would be visible by now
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
  const Room* joinable = *std::ranges::find_if(rooms, &Room::IsJoinableWithoutPassword);
  Room& room = *portal.server.rooms->Find(joinable->Id());
  const Account player = *portal.server.accounts.Find(PlayerSession().account);
  const int seat = portal.server.rooms->AddPlayerToFreeSeat(room, player);
  room.table->PushTableState(seat);
  app->RunFor(0.5s);  // The table starts to load.
  LoseConnection();
  WaitForTable();
  ExpectTableMatchesPortal();
}

TEST_F(RummyAppTest, ThePlayerCanReconnectAfterALateRoomState) {
  app->ReturnToChannel();
  portal.Push(PlayerSession().account, Kimbo::RummyRoomStateNoti());  // for the table that the player has left
  app->RunFor(1s);                                                    // the client handles the message
  EXPECT_TRUE(app->IsInLobby());
  LoseConnection();
  app->RunUntil("the reconnect", [&] { return PlayerSession().connectionId; });
  TakeSeat();  // the player can play again
}

TEST_F(RummyAppTest, ThePlayerCanInviteOthersToTheTable) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  app->AllowTimeForAnimations();
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();  // the help opens with the table
  RummyMenuPanel::Share()->ShowInviteButton(true);  // as in a channel for friends
  app->Tap("inviteButton");
  app->RunUntil("the list of players in the channel", [] { return PopupUtil::FindPopup<PopupRoomInvite>(); });
  PopupUtil::FindPopup<PopupRoomInvite>()->Hide();
  Common::PlayerInviteResultToC result;  // as if the player had invited Lan
  result.set_other_nickname("Lan");
  portal.Push(PlayerSession().account, result);
  app->RunUntil("the invitation-sent alert", [] { return AppDriver::TopAlert(); });
}

TEST_F(RummyAppTest, ThePlayerCanThrowAnEmoticonFromAnOpponentsProfile) {
  app->RunUntil("the deal", [&] { return IsPlaying(); });
  app->AllowTimeForAnimations();
  PopupUtil::FindPopup<PopupHelp_Kimbo>()->Hide();  // the help opens with the table
  app->AllowTimeForAnimations();
  int opponent = 0;
  while (opponent == PlayerSeat().seat || !PortalTable().IsInHand(opponent)) ++opponent;
  app->finger.Tap(*RummyTableController::Share()->GetSeatOnTable(opponent).object.FindDescendant("avatar"));
  const auto profile = [] { return PopupUtil::FindPopup<PopupPlayerInfo>(); };
  app->RunUntil("the details of the profile", [&] {
    return profile() && !profile()->object.FindDescendant("lbLikeCount")->Get<Label>()->text.empty();
  });
  app->AllowTimeForAnimations();
  app->finger.Tap(profile()->object.GetInTree<PopupPlayerInfo_Feel>()->object);
  app->RunUntil("the thrown emoticon", [&] {
    return std::ranges::any_of(portal.Trace(), [](auto& line) { return line.starts_with("< ExpressFeelingToC"); });
  });
}

struct RummyRandomPlayTest : RummyAppTest, testing::WithParamInterface<int> {};  // the parameter is a RummyRoomType

// Plays PLAZIO_HANDS hands with random taps and drags, lost connections and pauses of the app.
TEST_P(RummyRandomPlayTest, TheGameNeverBlocks) {
  const int maxHands = IntFromEnvironment("PLAZIO_HANDS", 1);
  std::minstd_rand randomEngine(3);
  const auto randomBelow = [&](int limit) { return int(randomEngine() % unsigned(limit)); };
  // Returns a random point on the screen, but never one on the button that leaves the table.
  const auto randomPoint = [&] { return Vec2(float(randomBelow(1200) - 600), float(randomBelow(420) - 300)); };
  PlayerSeat().room->type = GetParam();
  portal.Disconnect(PlayerSession().account);  // the client receives the new type after the reconnect
  int hands = 0, stepsInHand = 0;
  while (hands < maxHands) {
    const bool wasPlaying = IsPlaying();
    ++stepsInHand;
    constexpr int maxStepsInHand = 3000;
    ASSERT_LT(stepsInHand, maxStepsInHand)
        << "the table is blocked: " << PortalSnapshot() << app->autoPlayer.ClientSnapshot();
    PopupManager::Instance()->HideHighestOne();  // the help, an alert or a player's profile
    const int action = randomBelow(100);
    if (action == 0) {
      portal.Disconnect(PlayerSession().account);
    } else if (action == 1 && IsPlaying() && !PortalRummyGame().IsLastRound()) {
      PauseApp(/*seconds=*/5);  // In the last round, the player could lose the seat during the pause.
    } else if (action < 20) {
      app->finger.Tap(randomPoint());
    } else if (action < 35) {
      app->finger.Flick(randomPoint(), randomPoint(), Seconds(randomBelow(20) * 0.02));
    } else {
      app->autoPlayer.StartHandOrPlay();
      app->RunFor(0.3s);  // the cards move
    }
    app->RunFor(Seconds(randomBelow(10) * 0.05));
    WaitForTable();
    if (wasPlaying && !IsPlaying()) {
      ++hands;
      stepsInHand = 0;
    }
    if (randomBelow(40) == 0 && IsPlaying()) ExpectTableMatchesPortal();
    ASSERT_FALSE(HasFailure()) << "after " << hands << " hands";
  }
}

// In the order of RummyRoomType.
constexpr const char* roomTypeNames[] = {"KimboMissionChain", "KimboMission", "KimboChain", "KimboPlain"};
INSTANTIATE_TEST_SUITE_P(Of, RummyRandomPlayTest, testing::Range(0, 4),
                         [](auto& test) { return std::string(roomTypeNames[test.param]); });

}  // namespace
}  // namespace plazio
