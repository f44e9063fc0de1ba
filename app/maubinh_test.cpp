// Plays Mau binh with the whole client. After a lost connection, a pause or a restart, the player is back at the table,
// which shows the portal's state. No table is ever blocked.
#include <gtest/gtest.h>

#include <random>

#include "app/portal_testing.h"
#include "core/money.h"
#include "games/maubinh/auto_player_testing.h"
#include "games/maubinh/game_manager.h"
#include "games/maubinh/help.h"
#include "portal/maubinh_table.h"
#include "protocol/card_text.h"

namespace plazio {
namespace {

struct MauBinhWithPortal : OnePlayerWithPortal {
  // Creates a room from the lobby or from a channel.
  void CreateRoomAndCloseHelp() {
    if (app->IsObjectActive("createRoom")) {
      app->Tap("createRoom");
      app->Tap("btnOK");
    } else {
      app->CreateRoom();
    }
    app->RunUntil("the table", [&] { return app->IsAtTable() && MBSeatManager::Instance()->GetMySeat(); });
    app->AllowTimeForAnimations();
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }

  // ---- the state of the portal and of the client, in the same format
  std::string PortalSnapshot() {
    const auto room = dynamic_cast<MauBinhTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
    constexpr int dealing = 20, arranging = 50;  // states of the room
    constexpr int inHand = 1;                    // the type of a player who has cards
    const int state = room.room_info().room_state();
    const bool isHandInProgress = state == dealing || state == arranging;
    std::string text;
    for (const auto& player : room.room_player_infos()) {
      text += PlayerText(player.nickname()).EscapedForMarkup() + ", " + ToMoneyString(player.game_money());
      if (isHandInProgress && player.player_type() == inHand) {
        const bool isOwn = player.seat_index() == PlayerSeat().seat;
        text += ", " + (isOwn ? CardsToText(MBCardArrangement(player.hand_cards()).GetListCard()) : "13 cards");
        if (player.is_submit()) text += ", done";
      }
      text += '\n';
    }
    return text;
  }
  std::string ClientSnapshot() { return app->autoPlayer.ClientSnapshot(); }
};

struct MauBinhInterruptionTest : testing::TestWithParam<Interruption>, MauBinhWithPortal {
  void InterruptAndReturnToSeat() {
    InterruptAndReturnToTable(GetParam());
    app->RunUntil("the player's seat", [] { return MBSeatManager::Instance()->GetMySeat(); });
    app->RunFor(0.2s);  // the help opens
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }
};

TEST_P(MauBinhInterruptionTest, TheTableShowsTheSameHandAtEveryMoment) {
  SignInAsNewPlayer(GameType::Tuvo);
  CreateRoomAndCloseHelp();
  auto isArranging = [] { return MauBinhAutoPlayer::ReadyController() != nullptr; };
  // Returns a step that waits until the player can arrange the cards, then drags one onto another to exchange them.
  // The slots are numbered from 0 to 12.
  auto drag = [&](int from, int to) {
    return [this, from, to, isArranging] {
      app->RunUntil("the arranging", isArranging);
      app->finger.Drag({MauBinhAutoPlayer::PositionOfSlot(from), MauBinhAutoPlayer::PositionOfSlot(to)}, 0.1s);
    };
  };
  auto arrange = [&] {
    app->RunUntil("the arranging", isArranging);
    while (app->autoPlayer.HasToAct()) {
      app->autoPlayer.PlayOneStep();
      app->RunFor(0.5s);  // the cards move
    }
  };
  auto whenSent = [this](const char* message) {
    return [this, message] { return portal.Trace().back().starts_with("< " + std::string(message) + ' '); };
  };
  const struct {
    const char* name;
    std::function<bool()> hasCome;
    std::function<void()> afterReturn = [] {};
  } moments[] = {
      {"a full table", [&] { return PlayerSeat().room->IsFull() && app->IsObjectActive("start"); },
       [&] { app->Tap("start"); }},
      {"the deal", whenSent("StartGameToC")},
      {"the arranging", isArranging,
       [&] {  // The reply to the first exchange is still missing at the next moment.
         portal.DelayNextMessage("MBCardArangementUpdateRes", 9s);
         drag(0, 12)();
       }},
      {"a pending reply", [] { return MBArrangeCardController::Instance()->HasPendingRequests(); }},
      {"the arranging after a first exchange", isArranging, drag(3, 7)},
      {"the arranging after a second exchange", isArranging, arrange},
      {"the finished arrangement",
       [&] { return PlayerSeat()->isInHand && ClientSnapshot().find("done") != std::string::npos; }},
      {"the result", whenSent("MBEndGameNoti")},
      {"the start of the next hand", [&] { return app->IsObjectActive("start"); }, [&] { app->Tap("start"); }},
      {"the cards of the next hand", isArranging},
  };
  for (const auto& [name, hasCome, afterReturn] : moments) {
    SCOPED_TRACE(name);
    app->RunUntil(name, hasCome);
    // A pause is only tested during a hand.
    const bool isInterrupted = GetParam() != Interruption::Pause || IsPlayerInHand();
    if (isInterrupted) {
      isPortalTimeStopped = true;
      InterruptAndReturnToSeat();
      EXPECT_EQ(ClientSnapshot(), PortalSnapshot());
      isPortalTimeStopped = false;
    }
    afterReturn();
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, MauBinhInterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart, Interruption::Pause),
                         NameOfInterruption);

struct MauBinhRandomPlayTest : testing::Test, MauBinhWithPortal {
  unsigned RandomBelow(unsigned limit) { return randomEngine() % limit; }
  // Returns a random point on the screen, but never one on the button that leaves the table.
  Vec2 RandomPoint() { return Vec2{float(RandomBelow(1200)) - 600, float(RandomBelow(500)) - 250}; }
  int CountNewHandEnds() {  // since the last call
    int count = 0;
    for (; readLines < portal.Trace().size(); ++readLines)
      count += portal.Trace()[readLines].starts_with("< MBEndGameNoti");
    return count;
  }
  // Closes an alert, creates a room if the player has no seat, or taps, drags or plays at the table. Closes the
  // connection from time to time.
  void DoRandomActionOrFault() {
    if (AppDriver::TopAlert()) return app->TapAlertOK();  // the next call closes the alert below it, if any
    const bool isInLobby =
        app->IsInScene(SceneNameLobby) && PlayerSession().connectionId && MyInfo::Instance().isInitialized;
    if (isInLobby && !PlayerSeat()) CreateRoomAndCloseHelp();
    if (RealTime() > nextDisconnectAt) {
      portal.Disconnect(PlayerSession().account);
      nextDisconnectAt = RealTime() + 20 + RandomBelow(60);
    }
    if (!app->IsInScene(SceneNameTuvo)) return;
    const bool isBetweenHands =
        !MauBinhAutoPlayer::ReadyController() && PlayerSeat() && PlayerSeat()->hasTableOpen && !PlayerSeat()->isInHand;
    if (isBetweenHands && app->IsObjectActive("start")) {
      // The client may still show the last result, but must show the portal's state within 5 s.
      app->RunUntil(
          "the same state in the client as in the portal", [&] { return ClientSnapshot() == PortalSnapshot(); }, 5s);
    }
    switch (RandomBelow(8)) {
      case 0: app->finger.Tap(RandomPoint()); break;
      case 1: app->finger.Drag({RandomPoint(), RandomPoint()}, 0.1s); break;
      case 2:
      case 3: break;
      default: app->autoPlayer.StartHandOrPlay();
    }
  }
  std::minstd_rand randomEngine{7};
  double nextDisconnectAt = 0;
  size_t readLines = 0;  // lines of the portal's trace that CountNewHandEnds has read
};

// Plays PLAZIO_HANDS hands with random taps and drags, and with lost connections.
TEST_F(MauBinhRandomPlayTest, TheGameNeverBlocks) {
  const int maxHands = IntFromEnvironment("PLAZIO_HANDS", 3);
  SignInAsNewPlayer(GameType::Tuvo);
  CreateRoomAndCloseHelp();
  int hands = 0;
  double lastHandEndedAt = RealTime();
  nextDisconnectAt = lastHandEndedAt + 40;
  while (hands < maxHands) {
    ASSERT_LT(RealTime(), lastHandEndedAt + 600) << "no hand ended for ten minutes, after " << hands << " hands";
    if (const int newHands = CountNewHandEnds()) {
      hands += newHands;
      lastHandEndedAt = RealTime();
    }
    DoRandomActionOrFault();
    app->RunFor(Seconds(0.1 * RandomBelow(10)));
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

}  // namespace
}  // namespace plazio
