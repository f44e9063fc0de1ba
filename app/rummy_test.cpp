// Rummy from the sign-in on. Wherever a game stands when the player loses his line or closes the app, and whatever he
// taps and drags: he is at the same table, which shows what the portal holds, and the game goes on.
#include <gtest/gtest.h>

#include <random>

#include "app/online_testing.h"
#include "games/rummy/action_buttons.h"
#include "games/rummy/testing_finger.h"
#include "portal/rummy_table.h"

namespace plazio {
namespace {

struct RummyOnline : testing::Test, AppOnline {
  RummyOnline() {
    Start();
    app->SignInAsGuest("Minh Anh");
    app->ReachLobby("lobby");
    portal.SetGold(Player().account, 1'000'000);
    app->EnterChannel();  // there is a seat for him
  }
  ~RummyOnline() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }

  void Start() {
    app.reset();
    app = StartApp("Kimbo");
  }
  Session& Player() { return portal.hall.sessions.begin()->second; }
  Rooms::Found Seat() { return portal.hall.rooms->Of(Player().account); }
  RummyTable& Table() { return dynamic_cast<RummyTable&>(*Seat().room->table); }
  const RummyGame& Game() { return Table().Game(); }
  bool IsPlaying() { return Seat() && Table().IsInHand(Seat().seat) && Game().step != RummyGame::Step::Over; }
  bool IsOnTurn(RummyGame::Step step) { return IsPlaying() && Game().turn == Seat().seat && Game().step == step; }

  std::string Held() {  // in the words of RummyFinger::Shown
    std::string text;
    const auto& seats = Seat().room->seats;
    for (int seat = 0; seat < int(seats.size()); ++seat) {
      if (!seats[seat]) continue;
      const RummyCards cards = Table().IsInHand(seat) ? Game().hands[seat].cards : RummyCards();
      text += std::to_string(seat) + ": " + seats[seat]->player.nickname + ", " +
              std::to_string(seats[seat]->player.gold) + ", cards";
      if (seat == Seat().seat) {
        CardIds ids;
        for (const RummyCard& card : cards) ids.push_back(card.GetCardId());
        std::ranges::sort(ids);
        for (const std::string& id : ids) text += ' ' + id;
      } else {
        text += ' ' + std::to_string(cards.size());
      }
      text += IsPlaying() && seat == Game().turn ? ", is on turn\n" : "\n";
    }
    return text;
  }
  void ExpectEqualTables() {
    isHeld = true;
    for (int frame = 0; frame < 600 && (!app->IsAtTable() || app->player.Shown() != Held()); ++frame) app->Frame();
    EXPECT_EQ(app->player.Shown(), Held());
    isHeld = false;
  }
  void PlayOn() {
    if (app->player.CanPress("start")) {
      app->player.Tap("start");
    } else if (app->player.IsOnTurn()) {
      app->player.PlayTurn();
    }
    app->Rest(0.3);
  }
  void WaitForTable() {
    app->Wait("the table", [&] { return app->IsAtTable() && Seat() && Player().line && (*Seat()).isHere; });
  }

  std::unique_ptr<AppDriver> app;
};

TEST_F(RummyOnline, ReturnsAtEveryMomentOfAGame) {
  Seat().room->type = 0;
  const struct {
    const char* name;
    std::function<bool()> isThere;
  } moments[] = {
      {"the others have come", [this] { return Seat().room->IsFull(); }},
      {"the deal", [this] { return IsPlaying(); }},
      {"another's turn", [this] { return IsPlaying() && Game().turn != Seat().seat; }},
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
      app->Wait(
          name,
          [&] {
            if (isThere()) return true;
            PlayOn();
            return false;
          },
          400);
      if (isNewStart) {
        Start();
      } else {
        portal.DropLine(Player().account);
        app->Wait("the drop", [&] { return !Player().line; });
      }
      WaitForTable();
      ExpectEqualTables();
    }
  }
}

// In each kind of room as many games as PLAZIO_RUMMY says.
TEST_F(RummyOnline, AnythingMayHappen) {
  const char* asked = std::getenv("PLAZIO_RUMMY");
  const int games = asked ? std::atoi(asked) : 1;
  std::minstd_rand chance(3);
  const auto any = [&](int most) { return int(chance() % unsigned(most)); };
  const auto anyPlace = [&] { return Vec2(float(any(1200) - 600), float(any(420) - 300)); };  // clear of the way out
  for (int type = 0; type < 4; ++type) {
    Seat().room->type = type;
    portal.DropLine(Player().account);  // he hears of it when he is back
    int played = 0, steps = 0;
    for (bool wasPlaying = IsPlaying(); played < games; wasPlaying = IsPlaying()) {
      ASSERT_LT(++steps, 3000 * games) << "the table stands still: " << Held() << app->player.Shown();
      if (PopupBase* popup = AppDriver::Topmost()) popup->Hide();
      const int fate = any(100);
      if (fate == 0) {
        portal.DropLine(Player().account);
      } else if (fate < 20) {
        app->finger.Tap(anyPlace());
      } else if (fate < 35) {
        app->finger.Flick(anyPlace(), anyPlace(), Seconds(any(20) * 0.02));
      } else {
        PlayOn();
      }
      app->Rest(any(10) * 0.05);
      WaitForTable();
      played += wasPlaying && !IsPlaying();
      if (any(40) == 0 && IsPlaying()) ExpectEqualTables();
      ASSERT_FALSE(HasFailure()) << "after " << played << " games of type " << type;
    }
  }
}

}  // namespace
}  // namespace plazio
