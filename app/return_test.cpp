// The player loses the connection or closes the app at any moment of a hand. They return to the same table, which shows
// what the portal has, and the hand goes on.
#include <gtest/gtest.h>

#include <ranges>

#include "app/portal_testing.h"
#include "core/money.h"
#include "core/text_marks.h"
#include "games/tienlen/procedures.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

enum class Way { Drop, NewStart };

struct ReturnTest : testing::TestWithParam<Way>, OnePlayerWithPortal {
  // ---- the state of the portal and of the client, in the same words
  Tienlen::RoomInfoReply Table() {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
  }
  static std::string Text(std::vector<CardData> cards) {
    std::ranges::stable_sort(cards, SortTienlenCard);
    std::string text;
    for (const CardData& card : cards) text += ' ' + FacePictureName(card).substr(5);
    return text;
  }
  std::string Held() {
    const auto table = Table();
    std::string text = "to beat:" + Text(CardData::ConvertCardList(table.room_info().bottom_cards())) + '\n';
    for (const auto& player : table.room_player_infos()) {
      const bool isOwn = player.seat_index() == PlayerSeat().seat;
      text +=
          PlayerText(player.nickname()).Escaped() + ", " + ToMoneyString(player.game_money()) + ", " +
          (isOwn ? Text(CardData::ConvertCardList(player.hand_cards())) : std::to_string(player.hand_cards_size())) +
          (player.is_pass() ? ", has passed" : "") + (player.rank() ? ", is out" : "") +
          (player.seat_index() == table.room_info().current_turn_index() ? ", is on turn" : "") + '\n';
    }
    const auto& room = table.room_info();
    const auto isDealtIn = [](auto& player) { return player.hand_cards_size() > 0; };
    // The winner of the hand completes such a mission.
    const bool isOpen = room.has_mission_info() && room.mission_info().mission_type() == 0;
    const long missions = room.mission_seat_index() >= 0 ? 1
                          : isOpen                       ? std::ranges::count_if(table.room_player_infos(), isDealtIn)
                                                         : 0;
    return text + Beside(room.bomb_cards_size(), missions, room.bomb_multi());
  }
  static std::string Beside(long caught, long missions, int bomb) {
    return std::to_string(caught) + " caught, " + std::to_string(missions) + " missions, bomb of " +
           std::to_string(bomb);
  }
  std::string Shown() {
    auto& table = *ProcedureManager::Instance<TienlenProcedureManager>();
    std::string text = "to beat:" + Text(table.Players().CardsToBeat()) + '\n';
    const bool isHandPlayed = Table().room_info().room_state() == Tienlen::ROOM_STATE_THROW_CARD;
    for (int index = 0; index < 4; ++index) {
      TienlenPlayerUI* seat = table.Players().GetPlayerUI(index);
      if (!seat) continue;
      auto shows = [&](const char* part) { return seat->object.FindDescendant(part)->IsActive(); };
      text += seat->object.FindDescendant("nickname")->Get<Label>()->text + ", " +
              seat->object.FindDescendant("gold")->Get<Label>()->text + ", " +
              (seat->IsUser() ? Text(seat->Cards()) : std::to_string(seat->CardList().size())) +
              (shows("passMark") ? ", has passed" : "") + (seat->player.state == PlayerState::DIE ? ", is out" : "") +
              (isHandPlayed && shows("timerGauge") ? ", is on turn" : "") + '\n';
    }
    long caught = 0, missions = 0;
    Stage::current->ForEach<SmallCard>([&](SmallCard& card) { caught += card.isUsed; });
    Stage::current->ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& mark) { missions += mark.isUsed; });
    const Object& bomb = app->Find("bombSetEffect");
    return text + Beside(caught, missions, bomb.IsActive() ? std::stoi(bomb.GetInChildren<Label>()->text) : 0);
  }

  // ---- the moments of a hand
  bool Told(const std::string& message) {  // whether this was the last message that the client received
    for (const std::string& line : std::views::reverse(portal.Trace())) {
      if (line[0] == '<' && !line.starts_with("< Pong")) return line.starts_with("< " + message + ' ');
    }
    return false;
  }
  bool IsOnTurn(int seat) { return Table().room_info().current_turn_index() == seat; }
  void Pick() {
    ASSERT_TRUE(app->autoPlayer.HasToAct()) << "no card to pick";
    app->autoPlayer.PlayTurn();
    app->Wait("his pick", [&] { return Told("SelectCardToC"); });
  }
  static long OpenCards() {
    long open = 0;
    Stage::current->ForEach<CardUI>([&](CardUI& card) { open += card.isUsed && !card.Get().IsDefaultCard(); });
    return open;
  }

  void LeaveAndReturn() {
    if (GetParam() == Way::Drop) {
      LoseConnection();
    } else {
      Start(game);
    }
    app->Wait("the table", [&] { return IsBackAtTable(); });
    app->RunFor(1);
  }

  struct Moment {
    const char* name;
    std::function<bool()> isThere;
    std::function<void()> goOn = [] {};  // what the player does after the return
  };
  void ComeBackAt(const std::vector<Moment>& moments);
  std::function<bool()> IsTold(const char* message) {
    return [this, message] { return Told(message); };
  }
  std::function<bool()> IsTurnOf(int seat) {
    return [this, seat] { return IsOnTurn(seat); };
  }
  std::function<void()> Tapping(const char* button) {
    return [this, button] { app->Tap(button); };
  }
  const std::function<void()> play = [this] { app->autoPlayer.PlayTurn(); };
  const Moment waiting = {"waiting", [this] { return PlayerSeat().room->IsFull() && Told("AIOBossCanStartGameNoti"); },
                          Tapping("start")};

  GameType game = GameType::Tienlen;
};

void ReturnTest::ComeBackAt(const std::vector<Moment>& moments) {
  for (const Moment& moment : moments) {
    SCOPED_TRACE(moment.name);
    app->Wait(moment.name, moment.isThere);
    isClockStopped = true;
    app->RunFor(0.5);
    if (Table().room_info().current_turn_index() >= 0) {
      // Waits until the last messages have arrived.
      for (int frame = 0; frame < 180 && Shown() != Held(); ++frame) app->RunFor(1 / 60.0);
      EXPECT_EQ(Shown(), Held()) << "the table differed from the portal before this interruption";
    }
    LeaveAndReturn();
    EXPECT_EQ(Shown(), Held());
    moment.goOn();
    isClockStopped = false;
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_P(ReturnTest, ShowsTheSameHandAtEveryMoment) {
  SignIn(game);
  app->CreateRoom();
  PlayerSeat().room->type = 0;  // the others play on when somebody is out
  ComeBackAt({
      waiting,
      {"the pick", IsTold("SelectTurnCardToC"),
       [this] {
         // Each of the others can beat a pair or a single card once. The player has the highest card and goes out
         // first.
         portal.AddPresetDeal({{1, 4, 17}, {2, 15, 6, 7}, {3, 16, 8, 9}, {10, 11, 12}}, 1);
         Pick();
       }},
      {"his pick is made", IsTold("SelectCardToC"), [] { EXPECT_EQ(OpenCards(), 1); }},
      {"who begins", IsTold("SelectTurnCardResultToC"), [] { EXPECT_EQ(OpenCards(), 4); }},
      {"dealing", IsTold("StartGameToC")},
      {"another's turn", IsTurnOf(2)},
      {"his turn", IsTurnOf(0), Tapping("pass")},
      {"he has passed", IsTurnOf(1)},
      {"the round is over", IsTold("TurnResultToC")},
      {"another one leads", IsTurnOf(2)},
      {"his turn again", IsTurnOf(0), play},
      {"he leads", [this] { return IsOnTurn(0) && !Table().room_info().bottom_cards_size(); }, play},
      {"he is out", IsTurnOf(2)},
      {"the result", IsTold("GameResultToC")},
      {"the next hand", [this] { return Told("AIOBossCanStartGameNoti"); }, Tapping("start")},
      {"its cards", IsTold("StartGameToC")},
  });
}

TEST_P(ReturnTest, ShowsTheSameHandForTwoAtEveryMoment) {
  game = GameType::TienlenVS;
  SignIn(game);
  app->CreateRoom();
  constexpr int anyCard = 1;  // the mission of the player who was the last to play a single card
  ComeBackAt({
      waiting,
      {"the pick", IsTold("SelectTurnCardToC"),
       [this] {
         // Against a single card, the player can only play their two, and the opponent cuts it.
         portal.AddPresetDeal({{1, 2, 3}, {5, 7, 20, 33, 46, 8, 9}}, 1, anyCard);
         Pick();
       }},
      {"his pick is made", IsTold("SelectCardToC"), [] { EXPECT_EQ(OpenCards(), 1); }},
      {"who begins", IsTold("SelectTurnCardResultToC"), [] { EXPECT_EQ(OpenCards(), 2); }},
      {"dealing", IsTold("StartGameToC")},
      {"another's turn", IsTurnOf(1)},
      {"his turn, and the other one has the mission", IsTurnOf(0), play},
      {"the mission is his", IsTurnOf(1)},
      {"his two is cut", IsTurnOf(0), Tapping("pass")},
      {"the bomb is paid", IsTold("TurnResultToC")},
      {"another one leads", IsTurnOf(1)},
      {"his turn again", IsTurnOf(0), play},
      {"the result", IsTold("GameResultToC")},
      {"the cards of the next hand, which the winner has started", IsTold("StartGameToC")},
  });
}

TEST_P(ReturnTest, LeadsToTheLobbyAfterTheSeatIsLost) {
  SignIn(game);
  for (bool isInHand : {true, false}) {
    SCOPED_TRACE(isInHand ? "the hand ends without him" : "nobody waits that long");
    if (app->IsShown("createRoom")) {
      app->Tap("createRoom");
      app->Tap("btnOK");
      app->Wait("the table", [&] { return app->IsInScene(SceneNameTienlen); });
    } else {
      app->CreateRoom();
    }
    app->Wait("the others", [&] { return Told("AIOBossCanStartGameNoti"); });
    if (isInHand) {
      portal.AddPresetDeal({{2, 15}, {3}, {4}, {5}}, 1);
      app->Tap("start");
      app->Wait("a turn", [&] { return Told("NoticeTurnToC"); });
    }
    if (GetParam() == Way::Drop) {
      portal.Disconnect(PlayerSession().account);
    } else {
      app.reset();
    }
    while (PlayerSession().connectionId) portal.Poll();
    for (int seconds = 0; seconds < 100 && PlayerSeat(); ++seconds) {  // the phone sleeps
      portal.SkipTime(1);
      portal.Poll();
    }
    ASSERT_FALSE(PlayerSeat());
    if (GetParam() == Way::NewStart) Start(game);
    app->ReachLobby("lobby");
    EXPECT_EQ(MyInfo::Instance().GameMoney(), portal.server.accounts.Find(PlayerSession().account)->gold);
    EXPECT_EQ(AppDriver::TopMessage() != nullptr, isInHand || GetParam() == Way::Drop)
        << "the player does not read once what the hand has cost, or why the seat is lost";
    if (AppDriver::TopMessage()) app->Tap("btnOK");
    app->RunFor(1);
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

using EmptyBattery = ReturnTest;

TEST_F(EmptyBattery, ARestartDoesNotWaitForTheOldConnection) {
  SignIn(game);
  auto startAnew = [this] {
    portal.Fail({.kind = "unnoticed"});
    PlayerSession().id = "the run before";  // both starts are in one process here, and would have the same id
    Start(game);
  };
  startAnew();
  app->ReachLobby("lobby");
  EXPECT_EQ(AppDriver::TopMessage(), nullptr) << "the player is asked about another phone";
  app->CreateRoom();
  app->Wait("the others", [&] { return Told("AIOBossCanStartGameNoti"); });
  app->Tap("start");
  app->Wait("a hand", [&] { return PlayerSeat().room->table->IsInHand(PlayerSeat().seat); });
  startAnew();
  app->Wait("the table", [&] { return app->IsInScene(SceneNameTienlen) && (*PlayerSeat()).hasTableOpen; });
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, ReturnTest, testing::Values(Way::Drop, Way::NewStart),
                         [](auto& test) { return test.param == Way::Drop ? "ADrop" : "ANewStart"; });

}  // namespace
}  // namespace plazio
