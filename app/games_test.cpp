// Tests that every table has to pass, whatever its game. They run for each game that has an auto player.
#include <gtest/gtest.h>

#include <random>
#include <ranges>
#include <set>

#include "app/portal_testing.h"
#include "portal/table.h"
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "table/procedure_manager.h"

namespace plazio {
namespace {

struct GamesTest : testing::TestWithParam<GameType>, OnePlayerWithPortal {
  void SignInAndTakeSeat() {
    SignInAsNewPlayer(GetParam());
    TakeSeat();
  }
  // Starts the next hand or makes the next move. Does nothing while the table is waiting for somebody else.
  void StartHandOrPlay() {
    const bool isMove = app->autoPlayer.HasToAct();
    app->autoPlayer.StartHandOrPlay();
    if (isMove) app->RunFor(0.5s);  // the cards move
  }
  // Returns true once after each hand of the player. Call it during each hand and before the next one.
  bool DetectHandEnd() {
    const bool isInHand = IsPlayerInHand();
    const bool hasHandEnded = wasInHand && !isInHand;
    wasInHand = isInHand;
    return hasHandEnded;
  }

  // Returns the message's name. The client may not have received the message yet.
  std::string LastMessageFromTable() {
    for (const std::string& line : std::views::reverse(portal.Trace())) {  // "< LoginRes 2" is a sent message
      const bool isOfTable = line[0] == '<' && !line.starts_with("< Pong") && !line.starts_with("< UserCurrency");
      if (isOfTable) return line.substr(2, line.find(' ', 2) - 2);
    }
    return "";
  }
  // Sends a request and waits for its reply. All earlier messages of the portal arrive before the reply. The client's
  // game time does not advance in the meantime.
  void WaitForPendingMessages() {
    bool hasReply = false;
    const ScopedSubscription subscription =
        Util::GetUser()->AddListener<Common::UserCurrencyInfoReply>([&](auto&&...) { hasReply = true; });
    Util::GetUser()->Send(Common::UserInfoRefreshRequest());
    PollUntil(
        "the reply", [&] { return hasReply; },
        [this] {
          RunPortalForOneFrame();
          Stage::current->Step(0s);
        });
  }
  // Returns what the table shows after 2.5 seconds without a change, or after 8 seconds.
  std::string WaitForStableSnapshot() {
    constexpr double stableSeconds = 2.5, maxSeconds = 8;
    std::string snapshot;
    double changedAt = RealTime();
    const double end = changedAt + maxSeconds;
    while (RealTime() < end && RealTime() < changedAt + stableSeconds) {
      // Just before the end, makes sure that no change is still on its way.
      if (RealTime() > changedAt + stableSeconds - 0.2) WaitForPendingMessages();
      if (std::string current = app->autoPlayer.ClientSnapshot(); current != snapshot) {
        snapshot = std::move(current);
        changedAt = RealTime();
      }
      app->RunFrame();
    }
    return snapshot;
  }
  // The portal will refuse the next request of each type, and in rummy the next two steals. Each returned pointer
  // expires when the portal sends that refusal.
  std::vector<std::weak_ptr<const Message>> QueueMoveRefusals() {
    std::vector<std::weak_ptr<const Message>> refusals;
    // The replies have different names for the result and the seat.
    auto refuse = [&](const char* request, auto reply, auto code) {
      if constexpr (requires { reply.set_ret_code(code); }) {
        reply.set_ret_code(code);
      } else {
        reply.set_result(code);
      }
      if constexpr (requires { reply.set_turn_seat_index(0); }) reply.set_turn_seat_index(PlayerSeat().seat);
      if constexpr (requires { reply.set_seat_index(0); }) reply.set_seat_index(PlayerSeat().seat);
      auto refusal = std::make_shared<const decltype(reply)>(reply);
      refusals.push_back(refusal);
      portal.ReplyToNextWithoutHandling(request, refusal);
    };
    switch (GetParam()) {
      case GameType::Xito: refuse("RegisterDiscardCardToS", Xito::RegisterDiscardCardToC(), Xito::RET_FAIL); break;
      case GameType::Tuvo:
        refuse("MBCardArangementUpdateReq", Common::MBCardArangementUpdateRes(),
               Common::MBCardArangementUpdateRes::FAIL);
        refuse("MBSubmitCardReq", Common::MBSubmitCardRes(), Common::MBSubmitCardRes::FAIL);
        break;
      case GameType::Kimbo:
        refuse("RummyUserDrawCardReq", Kimbo::RummyUserDrawCardRes(), Kimbo::RummyUserDrawCardRes::ERROR);
        refuse("RummyUserDiscardReq", Kimbo::RummyUserDiscardRes(), Kimbo::RummyUserDiscardRes::ERROR);
        refuse("RummyUserStealCardReq", Kimbo::RummyUserStealCardRes(), Kimbo::RummyUserStealCardRes::ERROR);
        refuse("RummyUserStealCardReq", Kimbo::RummyUserStealCardRes(), Kimbo::RummyUserStealCardRes::RUMMY_INVALID);
        refuse("RummyUserLayDownReq", Kimbo::RummyUserLayDownRes(), Kimbo::RummyUserLayDownRes::ERROR);
        refuse("RummyUserLayOffReq", Kimbo::RummyUserLayOffRes(), Kimbo::RummyUserLayOffRes::LAYOFF_INVALID);
        refuse("RummyUserRummyReq", Kimbo::RummyUserRummyRes(), Kimbo::RummyUserRummyRes::ERROR);
        break;
      default:
        refuse("SelectCardToS", Tienlen::SelectCardToC(), Tienlen::SelectCardToC::RET_FAIL);
        refuse("ThrowCardToS", Tienlen::TurnResultToC(), Tienlen::TurnResultToC::RET_FAIL);
        refuse("ResumedGameToS", Tienlen::ResumedGameToC(), Tienlen::ResumedGameToC::RET_FAIL);
    }
    return refusals;
  }

  bool wasInHand = false;  // whether the player was in a hand at the last call of DetectHandEnd
};

// Interrupts the player once after each type of message, in the player's turns and in other turns. Every second
// interruption is a restart of the app, the others are lost connections.
TEST_P(GamesTest, TheTableIsTheSameAfterAnyInterruption) {
  SignInAndTakeSeat();
  std::set<std::string> moments;
  int hands = 0;
  while (hands < 2) {
    app->RunFrame();
    const std::string moment = LastMessageFromTable() + (app->autoPlayer.HasToAct() ? ", player's turn" : "");
    if (IsPlayerInHand() && moments.insert(moment).second) {
      SCOPED_TRACE(moment);
      isPortalTimeStopped = true;
      const std::string snapshotBefore = WaitForStableSnapshot();
      const bool isRestart = moments.size() % 2 == 1;
      InterruptAndReturnToTable(isRestart ? Interruption::Restart : Interruption::LostConnection);
      // After a return, the countdown of Tien len's leader pick starts again, so the table looks different. Xi to's
      // selections are skipped too, because their message has the same name.
      const bool mayBeLeaderPick = moment.starts_with("Select");
      if (!mayBeLeaderPick) {
        EXPECT_EQ(WaitForStableSnapshot(), snapshotBefore);
      }
      isPortalTimeStopped = false;
    } else {
      StartHandOrPlay();
    }
    if (DetectHandEnd()) ++hands;
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

// Another player is disconnected when a hand begins. The player's table has to show the same before and after a
// reconnect.
TEST_P(GamesTest, AHandCanBeginWithADisconnectedPlayer) {
  if (GetParam() == GameType::TienlenVS) GTEST_SKIP() << "a two-player hand needs both players";
  const Account lan = *portal.server.accounts.Find(portal.MakeAccount("Lan"));
  SignInAndTakeSeat();
  PlayUntil("a hand", [&] { return IsPlayerInHand(); });
  PlayUntil("the end of the hand", [&] { return !IsPlayerInHand(); });
  Room& room = *PlayerSeat().room;
  const auto bot = std::ranges::find_if(room.seats, [](auto& seat) { return seat && seat->IsBot(); });
  portal.server.rooms->RemovePlayer(room, static_cast<int>(bot - room.seats.begin()));
  portal.server.rooms->AddPlayerToFreeSeat(room, lan);  // this player has no connection
  PlayUntil("the next hand", [&] { return IsPlayerInHand(); });
  ASSERT_TRUE(portal.server.rooms->FindSeat(lan.id));
  app->RunFor(8s);  // until the cards are dealt
  isPortalTimeStopped = true;
  const std::string snapshotBefore = WaitForStableSnapshot();
  InterruptAndReturnToTable(Interruption::LostConnection);
  EXPECT_EQ(WaitForStableSnapshot(), snapshotBefore);
}

// The portal refuses the next request of each type. The player keeps the turn and can play again.
TEST_P(GamesTest, ARefusedPlayCanBeRepeated) {
  SignInAndTakeSeat();
  std::vector<std::weak_ptr<const Message>> pendingRefusals = QueueMoveRefusals();
  const size_t allRefusals = pendingRefusals.size();
  const auto removeSentRefusals = [&] {  // returns whether any were removed
    return std::erase_if(pendingRefusals, [](auto& refusal) { return refusal.expired(); }) > 0;
  };
  int hands = 0;
  while (hands < 3 && !pendingRefusals.empty()) {
    app->RunFrame();
    StartHandOrPlay();
    if (removeSentRefusals()) {
      EXPECT_TRUE(app->TryRunUntil([&] { return app->autoPlayer.HasToAct(); }, 3s))
          << "the player can't play again after " << LastMessageFromTable();
    }
    if (DetectHandEnd()) ++hands;
  }
  EXPECT_LT(pendingRefusals.size(), allRefusals) << "the portal refused no request";
}

INSTANTIATE_TEST_SUITE_P(Of, GamesTest, AllTableGames(), NameOfGame);

struct RandomPlayTest : GamesTest {
  int RandomBelow(int limit) { return int(randomEngine() % unsigned(limit)); }
  // Chooses options in the form for a new room. Each number stands for a different combination.
  void ChooseRoomOptions(int number) {
    for (const char* row : {"gameTypeButtons", "bettingTypeButtons"}) {
      std::vector<Object*> choices;
      for (auto& choice : UIDriver::Find(row).Children()) {
        if (choice->IsActive()) choices.push_back(choice.get());
      }
      if (choices.empty()) continue;
      app->finger.Tap(*choices[static_cast<size_t>(number) % choices.size()]);
      number /= static_cast<int>(choices.size());
    }
    if (app->IsObjectActive("extraRuleToggle") && number % 2) app->finger.Tap(UIDriver::Find("extraRuleToggle"));
  }
  // Waits up to 30 s until the table shows the same players and gold as the portal has. Fails if the next hand begins
  // first and takes its bets. Checks nothing in Mau binh and rummy, whose tables have no ProcedureManager.
  void ExpectSamePlayersAndOwnGold() {
    std::string inClient, inPortal;
    auto readBothStates = [&] {
      const PlayerManager& table = *ProcedureManager::Instance()->PlayerManagerInst;
      const auto& seats = PlayerSeat().room->seats;
      inClient = "gold " + std::to_string(table.User().player.gameMoney);
      inPortal = "gold " + std::to_string(PortalGold());
      for (int index = 0; index < int(seats.size()); ++index) {
        const PlayerCanvasUI* seat = table.GetPlayerUI(index);
        inClient += ", " + (seat ? seat->player.nickname.raw : "");
        inPortal += ", " + (seats[index] ? seats[index]->player.nickname : "");
      }
    };
    const double end = RealTime() + 30;  // two-player Tien len shows all penalties of a hand one after the other
    while (app->IsAtTable() && PlayerSeat() && ProcedureManager::Instance()) {
      readBothStates();
      if (inClient == inPortal) return;
      SCOPED_TRACE("client: " + inClient + "\nportal: " + inPortal);
      ASSERT_FALSE(IsPlayerInHand());
      ASSERT_LT(RealTime(), end);
      app->RunFrame();
    }
  }
  // Adds a bot to the player's room if this seat is free, or removes the bot that has it. During a hand, the bot only
  // leaves after the hand, unless a second call cancels its exit. Does nothing if a human has the seat. `seat` is taken
  // modulo the number of seats.
  void AddBotOrToggleLeaveRequest(int seat) {
    if (!PlayerSeat()) return;
    Room& room = *PlayerSeat().room;
    seat %= int(room.seats.size());
    if (!room.seats[seat]) {
      portal.server.rooms->AddBot(room);
    } else if (room.seats[seat]->IsBot()) {
      portal.server.rooms->HandleLeaveRequest({&room, seat});
    }
  }
  // Does one of these: closes the connection, changes the screen's size, leaves the table, adds or removes a bot, or
  // tells the client that another device has signed in to the account.
  void DisturbPlayer() {
    static constexpr Vec2 screenSizes[] = {{1280, 720}, {2340, 1080}, {2048, 1536}, {960, 540}};
    const Vec2 size = screenSizes[RandomBelow(4)];
    switch (RandomBelow(6)) {
      case 0: PushLogoutByOtherPhone("Pixel"); break;
      case 1: app->GetScreen().SetSize(int(size.x), int(size.y)); break;
      case 2:
        if (app->autoPlayer.CanPress("leave")) app->autoPlayer.Tap("leave");
        break;
      case 3: AddBotOrToggleLeaveRequest(RandomBelow(8)); break;
      default: portal.Disconnect(PlayerSession().account);
    }
  }
  void PlayOrTapRandomly() {  // the player must have the turn
    if (RandomBelow(3)) {
      app->autoPlayer.PlayOneStep();
    } else {
      const Vec2 pointNearLowerEdge{float(RandomBelow(1200)) - 600, float(RandomBelow(200)) - 360};
      app->finger.Tap(pointNearLowerEdge);
      app->HideTopPopupUnlessAlert();  // the tap may have opened a player's profile
    }
    app->RunFor(0.5s);  // the cards move
  }
  std::minstd_rand randomEngine{unsigned(IntFromEnvironment("PLAZIO_CHANCE", 7))};
};

// Plays PLAZIO_HANDS hands with random taps and disturbances. PLAZIO_CHANCE is the random seed.
TEST_P(RandomPlayTest, TheGameNeverBlocks) {
  const int handCount = IntFromEnvironment("PLAZIO_HANDS", 2);
  SignInAndTakeSeat();
  double lastHandEndedAt = RealTime(), nextDisturbanceAt = lastHandEndedAt + 40;
  std::map<int, int> handsByRoomType;
  int hands = 0, createdRooms = 0;
  while (hands < handCount) {
    app->RunFrame();
    if (RealTime() > lastHandEndedAt + 600) {
      app->GetScreen().SaveScreenshot("stuck-" + NameOfGame({GetParam(), /*index=*/0}) + ".png");
      FAIL() << "no hand ended for ten minutes, after " << hands << " hands";
    }
    if (!app->IsAtTable() || AppDriver::TopAlert()) {
      // The player may have lost the seat, the connection, the session or all gold. Each new room gets other options.
      const bool isLobbyUsable = app->TryReachLobby(1s) && !AppDriver::IsBusy();
      if (isLobbyUsable) StepTowardsTable([&] { ChooseRoomOptions(createdRooms++); });
      continue;
    }
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    if (RealTime() > nextDisturbanceAt) {
      DisturbPlayer();
      nextDisturbanceAt = RealTime() + 5 + RandomBelow(60);
    }
    if (app->autoPlayer.HasToAct() && RandomBelow(20) == 0) PlayOrTapRandomly();  // after 20 frames on average
    if (DetectHandEnd()) {
      ++hands;
      lastHandEndedAt = RealTime();
      if (PlayerSeat()) ++handsByRoomType[PlayerSeat().room->type];
      if (RandomBelow(2)) AddBotOrToggleLeaveRequest(RandomBelow(8));  // while the result is shown
      ExpectSamePlayersAndOwnGold();
      if (hands % 10 == 0 && app->IsAtTable()) app->FinishHandAndLeaveTable();  // the next room has other options
    }
  }
  for (auto [type, count] : handsByRoomType) std::printf("in rooms of type %d: %d hands\n", type, count);
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Of, RandomPlayTest, AllTableGames(), NameOfGame);

}  // namespace
}  // namespace plazio
