// The player loses the connection or closes the app at any moment of a hand of Tien len. They return to the same table,
// which shows the portal's state, and the hand continues.
#include <gtest/gtest.h>

#include <ranges>

#include "app/portal_testing.h"
#include "core/money.h"
#include "core/text_markup.h"
#include "games/tienlen/procedures.h"
#include "portal/tienlen_table.h"

namespace plazio {
namespace {

// The player is not signed in yet.
struct TienlenAppTest : testing::Test, OnePlayerWithPortal {
  ~TienlenAppTest() override { EXPECT_EQ(portal.Errors(), std::vector<std::string>()); }
  bool HasPortalJustSent(const std::string& message) {  // the message may still be on its way
    for (const std::string& line : std::views::reverse(portal.Trace())) {
      if (line[0] == '<' && !line.starts_with("< Pong")) return line.starts_with("< " + message + ' ');
    }
    return false;
  }
  void WaitUntilBossCanStart() {  // the player has to be the boss
    app->RunUntil("the permission to start", [&] { return HasPortalJustSent("AIOBossCanStartGameNoti"); });
  }
};

struct ReturnToTableTest : TienlenAppTest, testing::WithParamInterface<Interruption> {
  // ---- the state of the portal and of the client, in the same format
  Tienlen::RoomInfoReply PortalRoomInfo() {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
  }
  static std::string SortedCardsText(std::vector<CardData> cards) {
    std::ranges::stable_sort(cards, SortTienlenCard);
    std::string text;
    for (const CardData& card : cards) text += ' ' + CardPictureName(card);
    return text;
  }
  struct SeatState {
    std::string nickname, gold;
    std::string cards;  // for other players, only their number
    bool hasPassed;
    bool hasFinished;  // has no cards left
    bool hasTurn;
  };
  static std::string SeatText(const SeatState& seat) {
    std::string text = seat.nickname + ", " + seat.gold + ", " + seat.cards;
    if (seat.hasPassed) text += ", has passed";
    if (seat.hasFinished) text += ", is out";
    if (seat.hasTurn) text += ", is to act";
    return text + '\n';
  }
  // Returns the cards to beat, the state of each seat, and the marks for missions and bombs.
  std::string PortalSnapshot() {
    const auto table = PortalRoomInfo();
    std::string text = "to beat:" + SortedCardsText(CardData::ConvertCardList(table.room_info().bottom_cards())) + '\n';
    for (const auto& player : table.room_player_infos()) {
      const bool isOwn = player.seat_index() == PlayerSeat().seat;
      text += SeatText({.nickname = PlayerText(player.nickname()).EscapedForMarkup(),
                        .gold = ToMoneyString(player.game_money()),
                        .cards = isOwn ? SortedCardsText(CardData::ConvertCardList(player.hand_cards()))
                                       : std::to_string(player.hand_cards_size()),
                        .hasPassed = player.is_pass(),
                        .hasFinished = player.rank() != 0,
                        .hasTurn = player.seat_index() == table.room_info().current_turn_index()});
    }
    const auto& room = table.room_info();
    const auto isDealtIn = [](auto& player) { return player.hand_cards_size() > 0; };
    // A mission is an extra task of the hand. The last player who completed the task has a mark. If the task is to win
    // the hand, all players have a mark.
    long missionMarks = 0;
    const bool isMissionToWin =
        room.has_mission_info() && room.mission_info().mission_type() == ParseToInt(MissionType::Win);
    if (room.mission_seat_index() >= 0) {
      missionMarks = 1;
    } else if (isMissionToWin) {
      missionMarks = std::ranges::count_if(table.room_player_infos(), isDealtIn);
    }
    return text + BombsAndMissionsText(room.bomb_cards_size(), missionMarks, room.bomb_multi());
  }
  static std::string BombsAndMissionsText(long bombedCards, long missionMarks, int bombPriceInStakes) {
    return std::to_string(bombedCards) + " bombed cards, " + std::to_string(missionMarks) + " missions, bomb of " +
           std::to_string(bombPriceInStakes);
  }
  std::string ClientSnapshot() {
    auto& table = *ProcedureManager::Instance<TienlenProcedureManager>();
    std::string text = "to beat:" + SortedCardsText(table.Players().CardsToBeat()) + '\n';
    // While the players pick cards to decide who leads, their timers run although it is nobody's turn.
    const bool hasTurns = PortalRoomInfo().room_info().room_state() == Tienlen::ROOM_STATE_THROW_CARD;
    for (int index = 0; index < 4; ++index) {
      TienlenPlayerUI* seat = table.Players().GetPlayerUI(index);
      if (!seat) continue;
      auto shows = [&](const char* part) { return seat->object.FindDescendant(part)->IsActive(); };
      text +=
          SeatText({.nickname = seat->object.FindDescendant("nickname")->Get<Label>()->text,
                    .gold = seat->object.FindDescendant("gold")->Get<Label>()->text,
                    .cards = seat->IsUser() ? SortedCardsText(seat->Cards()) : std::to_string(seat->CardList().size()),
                    .hasPassed = shows("passMark"),
                    .hasFinished = seat->player.state == PlayerState::DIE,
                    .hasTurn = hasTurns && shows("timerGauge")});
    }
    long bombedCards = 0, missionMarks = 0;
    // During a hand, the only small cards are those that were beaten by bombs.
    Stage::current->ForEach<SmallCard>([&](SmallCard& card) { bombedCards += card.isUsed; });
    Stage::current->ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& effect) { missionMarks += effect.isUsed; });
    const Object& bomb = app->Find("bombSetEffect");
    const int bombPriceInStakes = bomb.IsActive() ? std::stoi(bomb.GetInTree<Label>()->text) : 0;
    return text + BombsAndMissionsText(bombedCards, missionMarks, bombPriceInStakes);
  }

  // ---- the moments of a hand
  static constexpr int ownSeat = 0;  // the player created the room
  bool IsTurnOfSeat(int seat) { return PortalRoomInfo().room_info().current_turn_index() == seat; }
  void PickCardToDecideLeader() {  // before the first hand, each player picks a card to decide who leads
    ASSERT_TRUE(app->autoPlayer.HasToAct()) << "no card to pick";
    app->autoPlayer.PlayOneStep();
    app->RunUntil("the picked card", [&] { return HasPortalJustSent("SelectCardToC"); });
  }
  static long CountFaceUpCards() {
    long count = 0;
    Stage::current->ForEach<CardUI>([&](CardUI& card) { count += card.isUsed && !card.Get().IsDefaultCard(); });
    return count;
  }

  struct Moment {
    const char* name;
    std::function<bool()> hasCome;
    std::function<void()> afterReturn = [] {};  // called while the portal's time is still stopped
  };
  // Interrupts the player at each of these moments. Expects that the table then shows the portal's state.
  void ExpectSameTableAfterInterruptionAt(const std::vector<Moment>& moments);
  std::function<bool()> WhenPortalJustSent(const char* message) {
    return [this, message] { return HasPortalJustSent(message); };
  }
  std::function<bool()> WhenTurnOfSeat(int seat) {
    return [this, seat] { return IsTurnOfSeat(seat); };
  }
  std::function<void()> ThenTap(const char* button) {
    return [this, button] { app->Tap(button); };
  }
  const std::function<void()> playTurn = [this] { app->autoPlayer.PlayOneStep(); };
  // After the return, the player starts the hand.
  const Moment waitingForStart = {
      "a full table", [this] { return PlayerSeat().room->IsFull() && HasPortalJustSent("AIOBossCanStartGameNoti"); },
      ThenTap("start")};
};

void ReturnToTableTest::ExpectSameTableAfterInterruptionAt(const std::vector<Moment>& moments) {
  for (const Moment& moment : moments) {
    SCOPED_TRACE(moment.name);
    app->RunUntil(moment.name, moment.hasCome);
    isPortalTimeStopped = true;
    app->RunFor(0.5s);  // messages that are on their way arrive
    // Between two turns, an animation may still be changing the table.
    const bool isTurn = PortalRoomInfo().room_info().current_turn_index() >= 0;
    if (isTurn) {
      app->TryRunUntil([&] { return ClientSnapshot() == PortalSnapshot(); }, 3s);  // earlier animations end
      EXPECT_EQ(ClientSnapshot(), PortalSnapshot()) << "the table differed from the portal before this interruption";
    }
    InterruptAndReturnToTable(GetParam());
    app->AllowTimeForAnimations();
    EXPECT_EQ(ClientSnapshot(), PortalSnapshot());
    moment.afterReturn();
    isPortalTimeStopped = false;
  }
}

TEST_P(ReturnToTableTest, TheTableShowsTheSameHandAtEveryMoment) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  // In a Ranking room, the hand continues after a player has played all cards.
  PlayerSeat().room->type = static_cast<int>(TienlenRoomType::Ranking);
  ExpectSameTableAfterInterruptionAt({
      waitingForStart,
      {"the pick", WhenPortalJustSent("SelectTurnCardToC"),
       [this] {
         // Seat 1 leads with its threes, and seat 2 wins the round with its fours. The player has the highest card and
         // goes out first.
         constexpr int leaderSeat = 1;
         portal.QueuePresetDeal({CardNumbers("2h 5h 5d"), CardNumbers("3h 3d 7h 8h"), CardNumbers("4h 4d 9h 10h"),
                                 CardNumbers("Jh Qh Kh")},
                                leaderSeat);
         PickCardToDecideLeader();
       }},
      {"the player's picked card", WhenPortalJustSent("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"the result of the pick", WhenPortalJustSent("SelectTurnCardResultToC"),
       [] { EXPECT_EQ(CountFaceUpCards(), 4); }},
      {"the deal", WhenPortalJustSent("StartGameToC")},
      {"an opponent's turn", WhenTurnOfSeat(2)},
      {"the player's first turn", WhenTurnOfSeat(ownSeat), ThenTap("pass")},
      {"the turn after the player's pass", WhenTurnOfSeat(1)},
      {"the end of the round", WhenPortalJustSent("TurnResultToC")},
      {"an opponent's lead", WhenTurnOfSeat(2)},
      {"the player's second turn", WhenTurnOfSeat(ownSeat), playTurn},
      {"the player's lead",
       [this] { return IsTurnOfSeat(ownSeat) && !PortalRoomInfo().room_info().bottom_cards_size(); }, playTurn},
      {"an opponent's turn after the player's last card", WhenTurnOfSeat(2)},
      {"the result", WhenPortalJustSent("GameResultToC")},
      {"the start of the next hand", WhenPortalJustSent("AIOBossCanStartGameNoti"), ThenTap("start")},
      {"the cards of the next hand", WhenPortalJustSent("StartGameToC")},
  });
}

TEST_P(ReturnToTableTest, ATwoPlayerTableShowsTheSameHandAtEveryMoment) {
  SignInAsNewPlayer(GameType::TienlenVS);
  app->CreateRoom();
  ExpectSameTableAfterInterruptionAt({
      waitingForStart,
      {"the pick", WhenPortalJustSent("SelectTurnCardToC"),
       [this] {
         // Against a single card, the player can only play the 2, and the opponent bombs it with the four eights.
         // The mission belongs to the player who was the last to play a single card.
         constexpr int leaderSeat = 1;
         portal.QueuePresetDeal({CardNumbers("2h 3h 4h"), CardNumbers("6h 8h 8d 8c 8s 9h 10h")}, leaderSeat,
                                ParseToInt(MissionType::PlayOneCard));
         PickCardToDecideLeader();
       }},
      {"the player's picked card", WhenPortalJustSent("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"the result of the pick", WhenPortalJustSent("SelectTurnCardResultToC"),
       [] { EXPECT_EQ(CountFaceUpCards(), 2); }},
      {"the deal", WhenPortalJustSent("StartGameToC")},
      {"the opponent's turn", WhenTurnOfSeat(1)},
      {"the player's turn, while the opponent has the mission", WhenTurnOfSeat(ownSeat), playTurn},
      {"the opponent's turn, while the player has the mission", WhenTurnOfSeat(1)},
      {"the player's turn after the bomb", WhenTurnOfSeat(ownSeat), ThenTap("pass")},
      {"the payment for the bomb", WhenPortalJustSent("TurnResultToC")},
      {"the opponent's lead", WhenTurnOfSeat(1)},
      {"the player's last turn", WhenTurnOfSeat(ownSeat), playTurn},
      {"the result", WhenPortalJustSent("GameResultToC")},
      {"the cards of the next hand, which the winner has started", WhenPortalJustSent("StartGameToC")},
  });
}

INSTANTIATE_TEST_SUITE_P(After, ReturnToTableTest, testing::Values(Interruption::LostConnection, Interruption::Restart),
                         NameOfInterruption);

// The player loses the seat while the connection is lost or the app is closed.
struct LostSeatAlertTest : TienlenAppTest, testing::WithParamInterface<Interruption> {
  LostSeatAlertTest() {
    SignInAsNewPlayer(GameType::Tienlen);
    app->CreateRoom();
    WaitUntilBossCanStart();
  }
  void LoseSeatAndReachLobby() {
    if (GetParam() == Interruption::LostConnection) {
      portal.Disconnect(PlayerSession().account);
    } else {
      app.reset();
    }
    const auto pollPortal = [this] { portal.Poll(); };  // the client isn't running
    PollUntil(
        "the end of the connection", [this] { return !PlayerSession().connectionId; }, pollPortal);
    for (int seconds = 0; seconds < 100 && PlayerSeat(); ++seconds) {
      portal.SkipTime(1s);
      pollPortal();
    }
    ASSERT_FALSE(PlayerSeat());
    if (GetParam() == Interruption::Restart) RestartApp(GameType::Tienlen);
    app->WaitForLobby();
  }
};

TEST_P(LostSeatAlertTest, AMissedHandIsReported) {
  constexpr int leaderSeat = 1;
  portal.QueuePresetDeal({CardNumbers("3h 3d"), CardNumbers("4h"), CardNumbers("5h"), CardNumbers("6h")}, leaderSeat);
  app->Tap("start");
  app->RunUntil("a turn", [&] { return HasPortalJustSent("NoticeTurnToC"); });
  LoseSeatAndReachLobby();
  EXPECT_EQ(MyInfo::Instance().GameMoney(), PortalGold());
  EXPECT_TRUE(AppDriver::TopAlert()) << "the missed-hand alert is missing";
}

TEST_P(LostSeatAlertTest, ASeatLostBetweenHandsIsReportedOnlyIfTheTableWasOpen) {
  LoseSeatAndReachLobby();
  EXPECT_EQ(MyInfo::Instance().GameMoney(), PortalGold());
  const bool wasTableOpen = GetParam() == Interruption::LostConnection;
  EXPECT_EQ(AppDriver::TopAlert() != nullptr, wasTableOpen)
      << "the lost-seat alert is missing, or an alert opened without a reason";
}

INSTANTIATE_TEST_SUITE_P(After, LostSeatAlertTest, testing::Values(Interruption::LostConnection, Interruption::Restart),
                         NameOfInterruption);

struct UnnoticedRestartTest : TienlenAppTest {
  void RestartUnnoticedByPortal() {
    portal.MissNextDisconnect();
    // Here, both runs of the app are in one process and would have the same id.
    PlayerSession().clientRunId = "the last run";
    RestartApp(GameType::Tienlen);
  }
};

TEST_F(UnnoticedRestartTest, ThePlayerReachesTheLobbyWithoutAnAlert) {
  SignInAsNewPlayer(GameType::Tienlen);
  RestartUnnoticedByPortal();
  app->WaitForLobby();
  EXPECT_EQ(AppDriver::TopAlertText(), "");
}

TEST_F(UnnoticedRestartTest, ThePlayerReturnsToTheHand) {
  SignInAsNewPlayer(GameType::Tienlen);
  app->CreateRoom();
  WaitUntilBossCanStart();
  app->Tap("start");
  app->RunUntil("a hand", [&] { return IsPlayerInHand(); });
  RestartUnnoticedByPortal();
  app->RunUntil("the table", [&] { return app->IsInScene(SceneNameTienlen) && PlayerSeat()->hasTableOpen; });
}

}  // namespace
}  // namespace plazio
