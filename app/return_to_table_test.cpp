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

struct ReturnToTableTest : testing::TestWithParam<Interruption>, OnePlayerWithPortal {
  // ---- the state of the portal and of the client, in the same format
  Tienlen::RoomInfoReply PortalRoomInfo() {
    return dynamic_cast<TienlenTable&>(*PlayerSeat().room->table).ToRoomInfo(PlayerSeat().seat);
  }
  static std::string SortedCardsText(std::vector<CardData> cards) {
    std::ranges::stable_sort(cards, SortTienlenCard);
    std::string text;
    for (const CardData& card : cards) text += ' ' + CardPictureName(card).substr(5);
    return text;
  }
  std::string PortalSnapshot() {
    const auto table = PortalRoomInfo();
    std::string text = "to beat:" + SortedCardsText(CardData::ConvertCardList(table.room_info().bottom_cards())) + '\n';
    for (const auto& player : table.room_player_infos()) {
      const bool isOwn = player.seat_index() == PlayerSeat().seat;
      text += PlayerText(player.nickname()).EscapedForMarkup() + ", " + ToMoneyString(player.game_money()) + ", " +
              (isOwn ? SortedCardsText(CardData::ConvertCardList(player.hand_cards()))
                     : std::to_string(player.hand_cards_size())) +
              (player.is_pass() ? ", has passed" : "") + (player.rank() ? ", is out" : "") +
              (player.seat_index() == table.room_info().current_turn_index() ? ", is to act" : "") + '\n';
    }
    const auto& room = table.room_info();
    const auto isDealtIn = [](auto& player) { return player.hand_cards_size() > 0; };
    // A mission is an extra task of the hand. The players who can still fulfil it have a mark.
    long missionMarks = 0;
    const bool isMissionToWin =
        room.has_mission_info() && room.mission_info().mission_type() == ParseToInt(MissionType::Win);
    if (room.mission_seat_index() >= 0) {
      missionMarks = 1;
    } else if (isMissionToWin) {
      missionMarks = std::ranges::count_if(table.room_player_infos(), isDealtIn);
    }
    return text + CountsText(room.bomb_cards_size(), missionMarks, room.bomb_multi());
  }
  // The last part of a snapshot. `bombStakes` is the price of the last bomb in stakes, or 0.
  static std::string CountsText(long bombedCards, long missionMarks, int bombStakes) {
    return std::to_string(bombedCards) + " bombed cards, " + std::to_string(missionMarks) + " missions, bomb of " +
           std::to_string(bombStakes);
  }
  std::string ClientSnapshot() {
    auto& table = *ProcedureManager::Instance<TienlenProcedureManager>();
    std::string text = "to beat:" + SortedCardsText(table.Players().CardsToBeat()) + '\n';
    const bool isHandInProgress = PortalRoomInfo().room_info().room_state() == Tienlen::ROOM_STATE_THROW_CARD;
    for (int index = 0; index < 4; ++index) {
      TienlenPlayerUI* seat = table.Players().GetPlayerUI(index);
      if (!seat) continue;
      auto shows = [&](const char* part) { return seat->object.FindDescendant(part)->IsActive(); };
      text += seat->object.FindDescendant("nickname")->Get<Label>()->text + ", " +
              seat->object.FindDescendant("gold")->Get<Label>()->text + ", " +
              (seat->IsUser() ? SortedCardsText(seat->Cards()) : std::to_string(seat->CardList().size())) +
              (shows("passMark") ? ", has passed" : "") + (seat->player.state == PlayerState::DIE ? ", is out" : "") +
              (isHandInProgress && shows("timerGauge") ? ", is to act" : "") + '\n';
    }
    long bombedCards = 0, missionMarks = 0;
    Stage::current->ForEach<SmallCard>([&](SmallCard& card) { bombedCards += card.isUsed; });
    Stage::current->ForEach<TienlenMissionEffect>([&](TienlenMissionEffect& effect) { missionMarks += effect.isUsed; });
    const Object& bomb = app->Find("bombSetEffect");
    const int bombStakes = bomb.IsActive() ? std::stoi(bomb.GetInTree<Label>()->text) : 0;
    return text + CountsText(bombedCards, missionMarks, bombStakes);
  }

  // ---- the moments of a hand
  bool WasLastReceived(const std::string& message) {
    for (const std::string& line : std::views::reverse(portal.Trace())) {
      if (line[0] == '<' && !line.starts_with("< Pong")) return line.starts_with("< " + message + ' ');
    }
    return false;
  }
  // The player created the room, so their seat is 0.
  bool IsPlayersTurn(int seat) { return PortalRoomInfo().room_info().current_turn_index() == seat; }
  void PickCardToDecideLeader() {  // before the first hand, each player picks a card to decide who leads
    ASSERT_TRUE(app->autoPlayer.HasToAct()) << "no card to pick";
    app->autoPlayer.PlayOneStep();
    app->RunUntil("the picked card", [&] { return WasLastReceived("SelectCardToC"); });
  }
  static long CountFaceUpCards() {
    long count = 0;
    Stage::current->ForEach<CardUI>([&](CardUI& card) { count += card.isUsed && !card.Get().IsDefaultCard(); });
    return count;
  }

  struct Moment {
    const char* name;
    std::function<bool()> hasCome;
    std::function<void()> continueGame = [] {};  // what the player does after the return
  };
  void InterruptAtEach(const std::vector<Moment>& moments);
  std::function<bool()> WhenLastMessageIs(const char* message) {
    return [this, message] { return WasLastReceived(message); };
  }
  std::function<bool()> WhenPlayersTurn(int seat) {
    return [this, seat] { return IsPlayersTurn(seat); };
  }
  std::function<void()> ThenTap(const char* button) {
    return [this, button] { app->Tap(button); };
  }
  const std::function<void()> playTurn = [this] { app->autoPlayer.PlayOneStep(); };
  // After the return, the player starts the hand.
  const Moment waitingForStart = {
      "a full table", [this] { return PlayerSeat().room->IsFull() && WasLastReceived("AIOBossCanStartGameNoti"); },
      ThenTap("start")};

  GameType game = GameType::Tienlen;
};

void ReturnToTableTest::InterruptAtEach(const std::vector<Moment>& moments) {
  for (const Moment& moment : moments) {
    SCOPED_TRACE(moment.name);
    app->RunUntil(moment.name, moment.hasCome);
    isPortalTimeStopped = true;
    app->RunFor(0.5s);  // messages that are on their way arrive
    if (PortalRoomInfo().room_info().current_turn_index() >= 0) {
      app->TryRunUntil([&] { return ClientSnapshot() == PortalSnapshot(); }, 3s);  // the last messages arrive
      EXPECT_EQ(ClientSnapshot(), PortalSnapshot()) << "the table differed from the portal before this interruption";
    }
    InterruptAtTable(GetParam());
    app->WaitForAnimations();
    EXPECT_EQ(ClientSnapshot(), PortalSnapshot());
    moment.continueGame();
    isPortalTimeStopped = false;
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

TEST_P(ReturnToTableTest, TheTableShowsTheSameHandAtEveryMoment) {
  SignInAsNewPlayer(game);
  app->CreateRoom();
  // The other players continue when one has no cards left.
  PlayerSeat().room->type = static_cast<int>(TienlenRoomType::Ranking);
  InterruptAtEach({
      waitingForStart,
      {"the pick", WhenLastMessageIs("SelectTurnCardToC"),
       [this] {
         // Each of the others can beat a pair or a single card once. The player has the highest card and goes out
         // first.
         constexpr int leaderSeat = 1;
         portal.QueuePresetDeal({CardNumbers("2h 5h 5d"), CardNumbers("3h 3d 7h 8h"), CardNumbers("4h 4d 9h 10h"),
                                 CardNumbers("Jh Qh Kh")},
                                leaderSeat);
         PickCardToDecideLeader();
       }},
      {"the player's picked card", WhenLastMessageIs("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"the result of the pick", WhenLastMessageIs("SelectTurnCardResultToC"),
       [] { EXPECT_EQ(CountFaceUpCards(), 4); }},
      {"the deal", WhenLastMessageIs("StartGameToC")},
      {"an opponent's turn", WhenPlayersTurn(2)},
      {"the player's first turn", WhenPlayersTurn(0), ThenTap("pass")},
      {"the turn after the player's pass", WhenPlayersTurn(1)},
      {"the end of the round", WhenLastMessageIs("TurnResultToC")},
      {"an opponent's lead", WhenPlayersTurn(2)},
      {"the player's second turn", WhenPlayersTurn(0), playTurn},
      {"the player's lead", [this] { return IsPlayersTurn(0) && !PortalRoomInfo().room_info().bottom_cards_size(); },
       playTurn},
      {"the turn after the player's last card", WhenPlayersTurn(2)},
      {"the result", WhenLastMessageIs("GameResultToC")},
      {"the start of the next hand", WhenLastMessageIs("AIOBossCanStartGameNoti"), ThenTap("start")},
      {"the cards of the next hand", WhenLastMessageIs("StartGameToC")},
  });
}

TEST_P(ReturnToTableTest, ATwoPlayerTableShowsTheSameHandAtEveryMoment) {
  game = GameType::TienlenVS;
  SignInAsNewPlayer(game);
  app->CreateRoom();
  InterruptAtEach({
      waitingForStart,
      {"the pick", WhenLastMessageIs("SelectTurnCardToC"),
       [this] {
         // Against a single card, the player can only play the 2, and the opponent bombs it with the four eights.
         // The mission belongs to the player who was the last to play a single card.
         constexpr int leaderSeat = 1;
         portal.QueuePresetDeal({CardNumbers("2h 3h 4h"), CardNumbers("6h 8h 8d 8c 8s 9h 10h")}, leaderSeat,
                                ParseToInt(MissionType::OneCard));
         PickCardToDecideLeader();
       }},
      {"the player's picked card", WhenLastMessageIs("SelectCardToC"), [] { EXPECT_EQ(CountFaceUpCards(), 1); }},
      {"the result of the pick", WhenLastMessageIs("SelectTurnCardResultToC"),
       [] { EXPECT_EQ(CountFaceUpCards(), 2); }},
      {"the deal", WhenLastMessageIs("StartGameToC")},
      {"the opponent's turn", WhenPlayersTurn(1)},
      {"the player's turn, while the opponent has the mission", WhenPlayersTurn(0), playTurn},
      {"the opponent's turn, while the player has the mission", WhenPlayersTurn(1)},
      {"the player's turn after the bomb", WhenPlayersTurn(0), ThenTap("pass")},
      {"the payment for the bomb", WhenLastMessageIs("TurnResultToC")},
      {"the opponent's lead", WhenPlayersTurn(1)},
      {"the player's last turn", WhenPlayersTurn(0), playTurn},
      {"the result", WhenLastMessageIs("GameResultToC")},
      {"the cards of the next hand, which the winner has started", WhenLastMessageIs("StartGameToC")},
  });
}

TEST_P(ReturnToTableTest, APlayerWhoHasLostTheSeatReachesTheLobby) {
  SignInAsNewPlayer(game);
  for (bool isInHand : {true, false}) {
    SCOPED_TRACE(isInHand ? "the hand ends without the player" : "the player is gone for too long between two hands");
    if (app->IsShown("createRoom")) {  // The player is still in the channel.
      app->Tap("createRoom");
      app->Tap("btnOK");
      app->RunUntil("the table", [&] { return app->IsInScene(SceneNameTienlen); });
    } else {
      app->CreateRoom();
    }
    app->RunUntil("a full table", [&] { return WasLastReceived("AIOBossCanStartGameNoti"); });
    if (isInHand) {
      constexpr int leaderSeat = 1;
      portal.QueuePresetDeal({CardNumbers("3h 3d"), CardNumbers("4h"), CardNumbers("5h"), CardNumbers("6h")},
                             leaderSeat);
      app->Tap("start");
      app->RunUntil("a turn", [&] { return WasLastReceived("NoticeTurnToC"); });
    }
    if (GetParam() == Interruption::LostConnection) {
      portal.Disconnect(PlayerSession().account);
    } else {
      app.reset();
    }
    while (PlayerSession().connectionId) portal.Poll();  // until the portal notices the end of the connection
    for (int seconds = 0; seconds < 100 && PlayerSeat(); ++seconds) {  // the client isn't running
      portal.SkipTime(1s);
      portal.Poll();
    }
    ASSERT_FALSE(PlayerSeat());
    if (GetParam() == Interruption::Restart) RestartApp(game);
    app->WaitForLobby("lobby");
    EXPECT_EQ(MyInfo::Instance().GameMoney(), PortalGold());
    EXPECT_EQ(AppDriver::TopAlert() != nullptr, isInHand || GetParam() == Interruption::LostConnection)
        << "the missed-hand or lost-seat alert is missing, or an alert opened without a reason";
    if (AppDriver::TopAlert()) app->Tap("btnOK");
    app->WaitForAnimations();
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

using AbruptRestartTest = ReturnToTableTest;

TEST_F(AbruptRestartTest, ARestartDoesNotWaitForTheOldConnection) {
  SignInAsNewPlayer(game);
  auto restartAbruptly = [this] {  // The portal doesn't notice the end of the old connection.
    portal.MissNextDisconnect();
    // In this test, both runs are in one process and would have the same id.
    PlayerSession().clientRunId = "the last run";
    RestartApp(game);
  };
  restartAbruptly();
  app->WaitForLobby("lobby");
  EXPECT_EQ(AppDriver::TopAlert(), nullptr) << "the player is asked about another phone";
  app->CreateRoom();
  app->RunUntil("a full table", [&] { return WasLastReceived("AIOBossCanStartGameNoti"); });
  app->Tap("start");
  app->RunUntil("a hand", [&] { return PlayerSeat().room->table->IsInHand(PlayerSeat().seat); });
  restartAbruptly();
  app->RunUntil("the table", [&] { return app->IsInScene(SceneNameTienlen) && PlayerSeat()->hasTableOpen; });
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(After, ReturnToTableTest, testing::Values(Interruption::LostConnection, Interruption::Restart),
                         NameOfInterruption);

}  // namespace
}  // namespace plazio
