// Mau binh from the sign-in to the table, and back to it after a reconnect or a restart: the screen shows what the
// portal has, and no table is ever blocked.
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

enum class Interruption { LostConnection, Restart, Pause };
constexpr const char* interruptionNames[] = {"ADrop", "ANewStart", "APause"};

struct MauBinhWithPortal : OnePlayerWithPortal {
  void CreateRoom() {
    if (app->IsShown("createRoom")) {
      app->Tap("createRoom");
      app->Tap("btnOK");
    } else {
      app->CreateRoom();
    }
    app->RunUntil("the table", [&] { return app->IsAtTable() && MBSeatManager::Instance()->GetMySeat(); });
    app->RunFor(1);
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }

  // ---- the state of the portal and of the client, in the same words
  std::string ServerSnapshot() {
    const auto room = dynamic_cast<MauBinhTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
    const bool isOn = room.room_info().room_state() == 20 || room.room_info().room_state() == 50;
    std::string text;
    for (const auto& player : room.room_player_infos()) {
      const bool plays = isOn && player.player_type() == 1, isOwn = player.seat_index() == PlayerSeat().seat;
      text += PlayerText(player.nickname()).Escaped() + ", " + ToMoneyString(player.game_money()) + (plays ? ", " : "");
      if (plays) text += isOwn ? CardsToText(MBCardArrangement(player.hand_cards()).GetListCard()) : "13 cards";
      text += plays && player.is_submit() ? ", done\n" : "\n";
    }
    return text;
  }
  std::string ClientSnapshot() { return app->autoPlayer.ClientSnapshot(); }
};

struct MauBinhInterruptionTest : testing::TestWithParam<Interruption>, MauBinhWithPortal {
  void InterruptAndReturn() {
    if (GetParam() == Interruption::LostConnection) {
      LoseConnection();
    } else if (GetParam() == Interruption::Pause) {  // as during a phone call
      Stage::current->SetPaused(true);
      Stage::current->SetPaused(false);
      app->RunFor(0.2);
    } else {
      RestartApp(GameType::Tuvo);
    }
    app->RunUntil("the table", [&] { return IsBackAtTable() && MBSeatManager::Instance()->GetMySeat(); });
    app->RunFor(0.2);
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }
};

TEST_P(MauBinhInterruptionTest, ShowsTheSameGameAtEveryMoment) {
  SignInAsNewPlayer(GameType::Tuvo);
  CreateRoom();
  auto isArranging = [] { return MauBinhAutoPlayer::ActiveArrangeController() != nullptr; };
  auto drag = [&](int from, int to) {
    return [this, from, to] {
      app->RunUntil("the panel", [] { return MauBinhAutoPlayer::ActiveArrangeController() != nullptr; });
      app->finger.Drag({MauBinhAutoPlayer::PositionOfSlot(from), MauBinhAutoPlayer::PositionOfSlot(to)}, 0.1s);
    };
  };
  auto arrange = [&] {
    app->RunUntil("the panel", isArranging);
    for (; app->autoPlayer.HasToAct(); app->RunFor(0.5)) app->autoPlayer.PlayTurn();
  };
  auto told = [this](const char* message) {
    return [this, message] { return portal.Trace().back().starts_with("< " + std::string(message) + ' '); };
  };
  const struct {
    const char* name;
    std::function<bool()> isThere;
    std::function<void()> goOn = [] {};  // what the player does after the return
  } moments[] = {
      {"waiting", [&] { return PlayerSeat().room->IsFull() && app->IsShown("start"); }, [&] { app->Tap("start"); }},
      {"the deal", told("StartGameToC")},
      {"arranging", isArranging,
       [&] {
         portal.InjectFault({.kind = "late", .name = "MBCardArangementUpdateRes", .seconds = 9});
         drag(0, 12)();
       }},
      {"an answer is outstanding", [] { return MBArrangeCardController::Instance()->IsWaitingForReply(); }},
      {"some cards have changed places", isArranging, drag(3, 7)},
      {"once more", isArranging, arrange},
      {"he is done", [&] { return (*PlayerSeat()).isInHand && ClientSnapshot().find("done") != std::string::npos; }},
      {"the result", told("MBEndGameNoti")},
      {"the next game", [&] { return app->IsShown("start"); }, [&] { app->Tap("start"); }},
      {"its cards", isArranging},
  };
  for (const auto& [name, isThere, goOn] : moments) {
    SCOPED_TRACE(name);
    app->RunUntil(name, isThere);
    const bool keepsSeat = GetParam() != Interruption::Pause || PlayerSeat().room->table->IsInHand(PlayerSeat().seat);
    if (keepsSeat) {
      isPortalTimeStopped = true;
      InterruptAndReturn();
      EXPECT_EQ(ClientSnapshot(), ServerSnapshot());
      isPortalTimeStopped = false;
    }
    goOn();
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, MauBinhInterruptionTest,
                         testing::Values(Interruption::LostConnection, Interruption::Restart, Interruption::Pause),
                         [](auto& test) { return interruptionNames[static_cast<int>(test.param)]; });

// Plays PLAZIO_HANDS games with random taps and drags, and with lost connections.
struct MauBinhRandomPlayTest : testing::Test, MauBinhWithPortal {};

TEST_F(MauBinhRandomPlayTest, TheGameNeverBlocks) {
  const int most = IntFromEnvironment("PLAZIO_HANDS", 3);
  std::minstd_rand chance(7);
  auto any = [&] { return Vec2{float(chance() % 1200) - 600, float(chance() % 500) - 250}; };
  SignInAsNewPlayer(GameType::Tuvo);
  CreateRoom();
  int games = 0;
  size_t read = 0;
  for (double since = RealTime(), nextDrop = since + 40; games < most; app->RunFor(0.1 * (chance() % 10))) {
    ASSERT_LT(RealTime(), since + 600) << "nothing has happened for ten minutes, after " << games << " games";
    for (; read < portal.Trace().size(); ++read) {
      if (!portal.Trace()[read].starts_with("< MBEndGameNoti")) continue;
      ++games;
      since = RealTime();
    }
    if (AppDriver::TopMessage()) {  // there may be another message below it
      app->finger.Tap(*AppDriver::TopMessage()->object.FindDescendant("btnOK"));
      continue;
    }
    if (app->IsInScene(SceneNameLobby) && PlayerSession().connectionId && MyInfo::Instance().isInitialized &&
        !PlayerSeat())
      CreateRoom();
    if (RealTime() > nextDrop) {
      portal.Disconnect(PlayerSession().account);
      nextDrop = RealTime() + 20 + chance() % 60;
    }
    if (!app->IsInScene(SceneNameTuvo)) continue;
    if (!MauBinhAutoPlayer::ActiveArrangeController() && PlayerSeat() && (*PlayerSeat()).hasTableOpen &&
        !(*PlayerSeat()).isInHand && app->IsShown("start")) {
      app->RunUntil(
          "the table as the portal holds it", [&] { return ClientSnapshot() == ServerSnapshot(); },
          5);  // the result may take longer
    }
    switch (chance() % 8) {
      case 0: app->finger.Tap(any()); break;
      case 1: app->finger.Drag({any(), any()}, 0.1s); break;
      case 2:
      case 3: break;
      default: app->autoPlayer.StartHandOrPlayTurn();
    }
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

}  // namespace
}  // namespace plazio
