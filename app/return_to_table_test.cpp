// The player loses the connection or closes the app at any moment of a hand. They return to the same table, which shows
// what the portal has, and the hand goes on.
#include <gtest/gtest.h>

#include <ranges>

#include "app/portal_testing.h"
#include "core/money.h"
#include "core/text_markup.h"
#include "games/tienlen/procedures.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

enum class Interruption { LostConnection, Restart };

struct ReturnToTableTest : testing::TestWithParam<Interruption>, OnePlayerWithPortal {
  // ---- the state of the portal and of the client, in the same words
  Tienlen::RoomInfoReply ServerRoomInfo() {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
  }
  static std::string SortedCardsText(std::vector<CardData> cards) {
    std::ranges::stable_sort(cards, SortTienlenCard);
    std::string text;
    for (const CardData& card : cards) text += ' ' + FacePictureName(card).substr(5);
    return text;
  }
  std::string ServerSnapshot() {
    const auto table = ServerRoomInfo();
    std::string text = "to beat:" + SortedCardsText(CardData::ConvertCardList(table.room_info().bottom_cards())) + '\n';
    for (const auto& player : table.room_player_infos()) {
      const bool isOwn = player.seat_index() == PlayerSeat().seat;
      text += PlayerText(player.nickname()).Escaped() + ", " + ToMoneyString(player.game_money()) + ", " +
              (isOwn ? SortedCardsText(CardData::ConvertCardList(player.hand_cards()))
                     : std::to_string(player.hand_cards_size())) +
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
    return text + CountsText(room.bomb_cards_size(), missions, room.bomb_multi());
  }
  static std::string CountsText(long caught, long missions, int bomb) {
    return std::to_string(caught) + " caught, " + std::to_string(missions) + " missions, bomb of " +
           std::to_string(bomb);
  }
  std::string ClientSnapshot() {
    auto& table = *ProcedureManager::Instance<TienlenProcedureManager>();
    std::string text = "to beat:" + SortedCardsText(table.Players().CardsToBeat()) + '\n';
    const bool isHandPlayed = ServerRoomInfo().room_info().room_state() == Tienlen::ROOM_STATE_THROW_CARD;
    for (int index = 0; index < 4; ++index) {
      TienlenPlayerUI* seat = table.Players().GetPlayerUI(index);
      if (!seat) continue;
      auto shows = [&](const char* part) { return seat->object.FindDescendant(part)->IsActive(); };
      text += seat->object.FindDescendant("nickname")->Get<Label>()->text + ", " +
              seat->object.FindDescendant("gold")->Get<Label>()->text + ", " +
              (seat->IsUser() ? SortedCardsText(seat->Cards()) : std::to_string(seat->CardList().size())) +
              (shows("passMark") ? ", has passed" : "") + (seat->player.state == PlayerState::DIE ? ", is out" : "") +
              (isHandPlayed && shows("timerGauge") ? ", is on turn" : "") + '\n';
    }
    long caught = 0, missions = 0;
    Stage::current->ForEach<SmallCard>([&](SmallCard& card) { caught += card.isUsed; });
    Stage::current->ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& mark) { missions += mark.isUsed; });
    const Object& bomb = app->Find("bombSetEffect");
    return text + CountsText(caught, missions, bomb.IsActive() ? std::stoi(bomb.GetInChildren<Label>()->text) : 0);
  }

  // ---- the moments of a hand
  bool WasLastReceived(const std::string& message) {  // whether this was the last message that the client received
    for (const std::string& line : std::views::reverse(portal.Trace())) {
      if (line[0] == '<' && !line.starts_with("< Pong")) return line.starts_with("< " + message + ' ');
    }
    return false;
  }
  bool IsOnTurn(int seat) { return ServerRoomInfo().room_info().current_turn_index() == seat; }
  void PickCard() {
    ASSERT_TRUE(app->autoPlayer.HasToAct()) << "no card to pick";
    app->autoPlayer.PlayTurn();
    app->RunUntil("his pick", [&] { return WasLastReceived("SelectCardToC"); });
  }
  static long CountFaceUpCards() {
    long open = 0;
    Stage::current->ForEach<CardUI>([&](CardUI& card) { open += card.isUsed && !card.Get().IsDefaultCard(); });
    return open;
  }

  void InterruptAndReturn() {
    if (GetParam() == Interruption::LostConnection) {
      LoseConnection();
    } else {
      RestartApp(game);
    }
    app->RunUntil("the table", [&] { return IsBackAtTable(); });
    app->RunFor(1);
  }

  struct Moment {
    const char* name;
    std::function<bool()> hasCome;
    std::function<void()> continueGame = [] {};  // what the player does after the return
  };
  void InterruptAtEach(const std::vector<Moment>& moments);
  std::function<bool()> WhenReceived(const char* message) {
    return [this, message] { return WasLastReceived(message); };
  }
  std::function<bool()> WhenOnTurn(int seat) {
    return [this, seat] { return IsOnTurn(seat); };
  }
  std::function<void()> ThenTap(const char* button) {
    return [this, button] { app->Tap(button); };
  }
  const std::function<void()> playTurn = [this] { app->autoPlayer.PlayTurn(); };
  const Moment waitingForStart = {
      "waiting", [this] { return PlayerSeat().room->IsFull() && WasLastReceived("AIOBossCanStartGameNoti"); },
      ThenTap("start")};

  GameType game = GameType::Tienlen;
};

void ReturnToTableTest::InterruptAtEach(const std::vector<Moment>& moments) {
  for (const Moment& moment : moments) {
    SCOPED_TRACE(moment.name);
    app->RunUntil(moment.name, moment.hasCome);
    isPortalTimeStopped = true;
    app->RunFor(0.5);
    if (ServerRoomInfo().room_info().current_turn_index() >= 0) {
      // Waits until the last messages have arrived.
      for (int frame = 0; frame < 180 && ClientSnapshot() != ServerSnapshot(); ++frame) app->RunFor(1 / 60.0);
      EXPECT_EQ(ClientSnapshot(), ServerSnapshot()) << "the table differed from the portal before this interruption";
    }
    InterruptAndReturn();
    EXPECT_EQ(ClientSnapshot(), ServerSnapshot());
    moment.continueGame();
    isPortalTimeStopped = false;
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_P(ReturnToTableTest, ShowsTheSameHandAtEveryMoment) {
  SignInAsNewPlayer(game);
  app->CreateRoom();
  PlayerSeat().room->type = 0;  // the others play on when somebody is out
  InterruptAtEach({
      waitingForStart,
      {"the pick", WhenReceived("SelectTurnCardToC"),
       [this] {
         // Each of the others can beat a pair or a single card once. The player has the highest card and goes out
         // first.
         portal.AddPresetDeal({{1, 4, 17}, {2, 15, 6, 7}, {3, 16, 8, 9}, {10, 11, 12}}, 1);
         PickCard();
       }},
      {"his pick is made", WhenReceived("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"who begins", WhenReceived("SelectTurnCardResultToC"), [] { EXPECT_EQ(CountFaceUpCards(), 4); }},
      {"dealing", WhenReceived("StartGameToC")},
      {"another's turn", WhenOnTurn(2)},
      {"his turn", WhenOnTurn(0), ThenTap("pass")},
      {"he has passed", WhenOnTurn(1)},
      {"the round is over", WhenReceived("TurnResultToC")},
      {"another one leads", WhenOnTurn(2)},
      {"his turn again", WhenOnTurn(0), playTurn},
      {"he leads", [this] { return IsOnTurn(0) && !ServerRoomInfo().room_info().bottom_cards_size(); }, playTurn},
      {"he is out", WhenOnTurn(2)},
      {"the result", WhenReceived("GameResultToC")},
      {"the next hand", [this] { return WasLastReceived("AIOBossCanStartGameNoti"); }, ThenTap("start")},
      {"its cards", WhenReceived("StartGameToC")},
  });
}

TEST_P(ReturnToTableTest, ShowsTheSameHandForTwoAtEveryMoment) {
  game = GameType::TienlenVS;
  SignInAsNewPlayer(game);
  app->CreateRoom();
  constexpr int anyCard = 1;  // the mission of the player who was the last to play a single card
  InterruptAtEach({
      waitingForStart,
      {"the pick", WhenReceived("SelectTurnCardToC"),
       [this] {
         // Against a single card, the player can only play their two, and the opponent cuts it.
         portal.AddPresetDeal({{1, 2, 3}, {5, 7, 20, 33, 46, 8, 9}}, 1, anyCard);
         PickCard();
       }},
      {"his pick is made", WhenReceived("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"who begins", WhenReceived("SelectTurnCardResultToC"), [] { EXPECT_EQ(CountFaceUpCards(), 2); }},
      {"dealing", WhenReceived("StartGameToC")},
      {"another's turn", WhenOnTurn(1)},
      {"his turn, and the other one has the mission", WhenOnTurn(0), playTurn},
      {"the mission is his", WhenOnTurn(1)},
      {"his two is cut", WhenOnTurn(0), ThenTap("pass")},
      {"the bomb is paid", WhenReceived("TurnResultToC")},
      {"another one leads", WhenOnTurn(1)},
      {"his turn again", WhenOnTurn(0), playTurn},
      {"the result", WhenReceived("GameResultToC")},
      {"the cards of the next hand, which the winner has started", WhenReceived("StartGameToC")},
  });
}

TEST_P(ReturnToTableTest, LeadsToTheLobbyAfterTheSeatIsLost) {
  SignInAsNewPlayer(game);
  for (bool isInHand : {true, false}) {
    SCOPED_TRACE(isInHand ? "the hand ends without him" : "nobody waits that long");
    if (app->IsShown("createRoom")) {
      app->Tap("createRoom");
      app->Tap("btnOK");
      app->RunUntil("the table", [&] { return app->IsInScene(SceneNameTienlen); });
    } else {
      app->CreateRoom();
    }
    app->RunUntil("the others", [&] { return WasLastReceived("AIOBossCanStartGameNoti"); });
    if (isInHand) {
      portal.AddPresetDeal({{2, 15}, {3}, {4}, {5}}, 1);
      app->Tap("start");
      app->RunUntil("a turn", [&] { return WasLastReceived("NoticeTurnToC"); });
    }
    if (GetParam() == Interruption::LostConnection) {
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
    if (GetParam() == Interruption::Restart) RestartApp(game);
    app->WaitForLobby("lobby");
    EXPECT_EQ(MyInfo::Instance().GameMoney(), portal.server.accounts.Find(PlayerSession().account)->gold);
    EXPECT_EQ(AppDriver::TopMessage() != nullptr, isInHand || GetParam() == Interruption::LostConnection)
        << "the player does not read once what the hand has cost, or why the seat is lost";
    if (AppDriver::TopMessage()) app->Tap("btnOK");
    app->RunFor(1);
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

using AbruptRestartTest = ReturnToTableTest;

TEST_F(AbruptRestartTest, ARestartDoesNotWaitForTheOldConnection) {
  SignInAsNewPlayer(game);
  auto startAnew = [this] {
    portal.InjectFault({.kind = "unnoticed"});
    PlayerSession().clientRunId = "the run before";  // both starts are in one process here, and would have the same id
    RestartApp(game);
  };
  startAnew();
  app->WaitForLobby("lobby");
  EXPECT_EQ(AppDriver::TopMessage(), nullptr) << "the player is asked about another phone";
  app->CreateRoom();
  app->RunUntil("the others", [&] { return WasLastReceived("AIOBossCanStartGameNoti"); });
  app->Tap("start");
  app->RunUntil("a hand", [&] { return PlayerSeat().room->table->IsInHand(PlayerSeat().seat); });
  startAnew();
  app->RunUntil("the table", [&] { return app->IsInScene(SceneNameTienlen) && (*PlayerSeat()).hasTableOpen; });
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, ReturnToTableTest, testing::Values(Interruption::LostConnection, Interruption::Restart),
                         [](auto& test) { return test.param == Interruption::LostConnection ? "ADrop" : "ANewStart"; });

}  // namespace
}  // namespace plazio
