// Mau binh from the sign-in to the table, and back to it after a lost line or a new start: the screen shows what the
// portal holds, and no table stands still.
#include <gtest/gtest.h>

#include <random>

#include "app/online_testing.h"
#include "core/money.h"
#include "games/maubinh/finger_testing.h"
#include "games/maubinh/game_manager.h"
#include "games/maubinh/help.h"
#include "portal/maubinh_table.h"
#include "protocol/card_in_short.h"

namespace plazio {
namespace {

enum class Way { Drop, NewStart, Pause };
constexpr const char* names[] = {"ADrop", "ANewStart", "APause"};

struct MauBinhOnline : OnePlayerOnline {
  void TakeASeat() {
    if (app->IsShown("createRoom")) {
      app->Tap("createRoom");
      app->Tap("btnOK");
    } else {
      app->MakeRoom();
    }
    app->Wait("the table", [&] { return app->IsAtTable() && MBSeatManager::Instance()->GetMySeat(); });
    app->Rest(1);
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }

  // ---- what the portal holds, and what the client shows, in the same words
  std::string Held() {
    const auto room = dynamic_cast<MauBinhTable&>(*Seat().room->table).Describe(Seat().seat);
    const bool isOn = room.room_info().room_state() == 20 || room.room_info().room_state() == 50;
    std::string text;
    for (const auto& player : room.room_player_infos()) {
      const bool plays = isOn && player.player_type() == 1, isOwn = player.seat_index() == Seat().seat;
      text += PlayerText(player.nickname()).Shown() + ", " + ToMoneyString(player.game_money()) + (plays ? ", " : "");
      if (plays) text += isOwn ? InShort(MBCardArrangement(player.hand_cards()).GetListCard()) : "13 cards";
      text += plays && player.is_submit() ? ", done\n" : "\n";
    }
    return text;
  }
  std::string Shown() { return app->player.Shown(); }
};

struct MauBinhReturn : testing::TestWithParam<Way>, MauBinhOnline {
  void LeaveAndReturn() {
    if (GetParam() == Way::Drop) {
      LoseLine();
    } else if (GetParam() == Way::Pause) {  // somebody rings
      Stage::current->SetPaused(true);
      Stage::current->SetPaused(false);
      app->Rest(0.2);
    } else {
      Start(GameType::Tuvo);
    }
    app->Wait("the table", [&] { return IsBack() && MBSeatManager::Instance()->GetMySeat(); });
    app->Rest(0.2);
    if (auto* help = PopupUtil::FindPopup<PopupTuvoHelp>()) help->Hide();
  }
};

TEST_P(MauBinhReturn, AtEveryMomentOfAGame) {
  SignIn(GameType::Tuvo);
  TakeASeat();
  auto isArranging = [] { return MauBinhFinger::Arranging() != nullptr; };
  auto drag = [&](int from, int to) {
    return [this, from, to] {
      app->Wait("the panel", [] { return MauBinhFinger::Arranging() != nullptr; });
      app->finger.Drag({MauBinhFinger::PlaceOf(from), MauBinhFinger::PlaceOf(to)}, 0.1s);
    };
  };
  auto arrange = [&] {
    app->Wait("the panel", isArranging);
    for (; app->player.IsOnTurn(); app->Rest(0.5)) app->player.PlayTurn();
  };
  auto told = [this](const char* message) {
    return [this, message] { return portal.Trace().back().starts_with("< " + std::string(message) + ' '); };
  };
  const struct {
    const char* name;
    std::function<bool()> isThere;
    std::function<void()> goOn = [] {};  // what he does when he is back
  } moments[] = {
      {"waiting", [&] { return Seat().room->IsFull() && app->IsShown("start"); }, [&] { app->Tap("start"); }},
      {"the deal", told("StartGameToC")},
      {"arranging", isArranging,
       [&] {
         portal.Fail({.what = "late", .name = "MBCardArangementUpdateRes", .seconds = 9});
         drag(0, 12)();
       }},
      {"an answer is outstanding", [] { return MBArrangeCardController::Instance()->IsWaiting(); }},
      {"some cards have changed places", isArranging, drag(3, 7)},
      {"once more", isArranging, arrange},
      {"he is done", [&] { return (*Seat()).plays && Shown().find("done") != std::string::npos; }},
      {"the result", told("MBEndGameNoti")},
      {"the next game", [&] { return app->IsShown("start"); }, [&] { app->Tap("start"); }},
      {"its cards", isArranging},
  };
  for (const auto& [name, isThere, goOn] : moments) {
    SCOPED_TRACE(name);
    app->Wait(name, isThere);
    const bool keepsSeat = GetParam() != Way::Pause || Seat().room->table->IsInHand(Seat().seat);
    if (keepsSeat) {
      isHeld = true;
      LeaveAndReturn();
      EXPECT_EQ(Shown(), Held());
      isHeld = false;
    }
    goOn();
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, MauBinhReturn, testing::Values(Way::Drop, Way::NewStart, Way::Pause),
                         [](auto& test) { return names[static_cast<int>(test.param)]; });

// As many games as PLAZIO_HANDS says, with any taps and drags and lost lines.
struct MauBinhAtTheTable : testing::Test, MauBinhOnline {};

TEST_F(MauBinhAtTheTable, NoTableStandsStill) {
  const int most = Asked("PLAZIO_HANDS", 3);
  std::minstd_rand chance(7);
  auto any = [&] { return Vec2{float(chance() % 1200) - 600, float(chance() % 500) - 250}; };
  SignIn(GameType::Tuvo);
  TakeASeat();
  int games = 0;
  size_t read = 0;
  for (double since = RealTime(), nextDrop = since + 40; games < most; app->Rest(0.1 * (chance() % 10))) {
    ASSERT_LT(RealTime(), since + 600) << "nothing has happened for ten minutes, after " << games << " games";
    for (; read < portal.Trace().size(); ++read) {
      if (!portal.Trace()[read].starts_with("< MBEndGameNoti")) continue;
      ++games;
      since = RealTime();
    }
    if (AppDriver::Topmost()) {  // there may be another below it
      app->finger.Tap(*AppDriver::Topmost()->object.FindBelow("btnOK"));
      continue;
    }
    if (app->IsIn(SceneNameLobby) && Player().line && MyInfo::Instance().isInitialized && !Seat()) TakeASeat();
    if (RealTime() > nextDrop) {
      portal.DropLine(Player().account);
      nextDrop = RealTime() + 20 + chance() % 60;
    }
    if (!app->IsIn(SceneNameTuvo)) continue;
    if (!MauBinhFinger::Arranging() && Seat() && (*Seat()).isHere && !(*Seat()).plays && app->IsShown("start")) {
      app->Wait(
          "the table as the portal holds it", [&] { return Shown() == Held(); }, 5);  // the reveal may end later
    }
    switch (chance() % 8) {
      case 0: app->finger.Tap(any()); break;
      case 1: app->finger.Drag({any(), any()}, 0.1s); break;
      case 2:
      case 3: break;
      default: app->player.PlayOn();
    }
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

}  // namespace
}  // namespace plazio
