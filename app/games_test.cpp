// Tests that every table has to pass, whatever its game. They run for each game that has an auto player.
#include <gtest/gtest.h>

#include <random>
#include <ranges>
#include <set>

#include "app/portal_testing.h"
#include "lobby/lobby_scene.h"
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
    app->EnterChannel();  // there is a free seat
  }
  bool DetectHandEnd() { return std::exchange(wasInHand, IsInHand()) && !wasInHand; }

  std::string LastReceivedMessage() {  // the last message that the client received
    for (const std::string& line : std::views::reverse(portal.Trace())) {
      const bool isOfTable = line[0] == '<' && !line.starts_with("< Pong") && !line.starts_with("< UserCurrency");
      if (isOfTable) return line.substr(2, line.find(' ', 2) - 2);
    }
    return "";
  }
  // Returns when no message is on its way between client and portal, however slow the machine is. No game time passes.
  void WaitForPendingMessages() {
    bool isHeard = false;
    auto hearing = Util::GetUser()->AddListener<Common::UserCurrencyInfoReply>([&](auto&&...) { isHeard = true; });
    Util::GetUser()->Send(Common::UserInfoRefreshRequest());
    for (; !isHeard; Stage::current->Step(0s)) RunPortal();
    hearing.end();
  }
  std::string WaitForStableSnapshot() {  // what the table shows when no more messages are on their way
    std::string shown;
    for (double since = RealTime(), end = since + 8; RealTime() < end && RealTime() < since + 2.5; app->RunFrame()) {
      if (RealTime() > since + 2.3) WaitForPendingMessages();
      if (std::string now = app->autoPlayer.ClientSnapshot(); now != shown) {
        shown = std::move(now);
        since = RealTime();
      }
    }
    return shown;
  }
  void ChooseRoomOptions(int number) {  // the kind of room; each number is another combination of options
    for (const char* row : {"gameTypeButtons", "bettingTypeButtons"}) {
      std::vector<Object*> choices;
      for (auto& choice : UIDriver::Find(row).Children()) {
        if (choice->IsActive()) choices.push_back(choice.get());
      }
      if (choices.empty()) continue;
      app->finger.Tap(*choices[static_cast<size_t>(number) % choices.size()]);
      number /= static_cast<int>(choices.size());
    }
    if (app->IsShown("extraRuleToggle") && number % 2) app->finger.Tap(UIDriver::Find("extraRuleToggle"));
  }
  // Takes one step towards a table after the player has lost the seat, and perhaps also the connection, the session or
  // all gold.
  void StepTowardsTable(int& rooms) {
    if (!app->ReturnToLobby(1) || AppDriver::IsBusy()) return;
    if (auto* form = PopupUtil::FindPopup<PopupCreateRoom>()) {
      ChooseRoomOptions(rooms++);
      app->finger.Tap(*form->object.FindDescendant("btnOK"));
    } else if (LobbySceneManager::GetState() != eLobbyState::InChannel) {
      portal.SetGold(PlayerSession().account, 1'000'000);
      app->RunFor(1);  // a player who has lost all gold is told so in the lobby
      if (!AppDriver::TopMessage()) app->EnterChannel();
    } else if (app->IsShown("createRoom")) {
      app->finger.Tap(UIDriver::Find("createRoom"));
    }
  }
  // Waits until the table shows the players and the gold that the portal has, before the next hand takes its bets.
  void ExpectTableMatchesPortal() {
    std::string shown, held;
    auto areEqual = [&] {
      const PlayerManager& table = *ProcedureManager::Instance()->PlayerManagerInst;
      const auto& seats = PlayerSeat().room->seats;
      shown = "gold " + std::to_string(table.User().player.gameMoney);
      held = "gold " + std::to_string(portal.server.accounts.Find(PlayerSession().account)->gold);
      for (int index = 0; index < int(seats.size()); ++index) {
        const PlayerCanvasUI* seat = table.GetPlayerUI(index);
        shown += ", " + (seat ? seat->player.nickname.raw : "");
        held += ", " + (seats[index] ? seats[index]->player.nickname : "");
      }
      return shown == held;
    };
    const double end = RealTime() + 30;  // the table for two counts up one penalty after the other
    while (app->IsAtTable() && PlayerSeat() && ProcedureManager::Instance() &&
           !areEqual()) {  // rummy has its own class for seats
      ASSERT_TRUE(!IsInHand() && RealTime() < end) << "shown: " << shown << "\nheld:  " << held;
      app->RunFrame();
    }
  }
  void AddOrRemoveBot(int index) {
    if (!PlayerSeat()) return;
    Room& room = *PlayerSeat().room;
    index %= int(room.seats.size());
    if (!room.seats[index]) {
      portal.server.rooms->AddBot(room);
    } else if (room.seats[index]->IsBot()) {
      portal.server.rooms->HandleLeaveRequest({&room, index});
    }
  }
  void SimulateLoginOnAnotherDevice() {
    Common::LoginResult why;
    why.set_ret_code(Common::LoginResult::RET_DUPLICATED);
    Base::ForceLogoutNoti notice;
    *notice.add_payload() = ToPayloadEntry(Packet(why));
    portal.Push(PlayerSession().account, notice);
  }
  void InterruptAndReturn(bool isNewStart) {
    isNewStart ? RestartApp(GetParam()) : LoseConnection();
    app->RunUntil("the table", [&] { return IsBackAtTable(); });
  }

  bool wasInHand = false;
};

// Interrupts the player once after each kind of message, on their turn and not, by a reconnect or a restart. The table
// has to look the same afterwards.
TEST_P(GamesTest, TheTableIsTheSameAfterAnyInterruption) {
  SignInAndTakeSeat();
  std::set<std::string> moments;
  for (int hands = 0; hands < 2; hands += DetectHandEnd()) {
    app->RunFrame();
    const std::string moment = LastReceivedMessage() + (app->autoPlayer.HasToAct() ? ", on turn" : "");
    if (IsInHand() && moments.insert(moment).second) {
      SCOPED_TRACE(moment);
      isPortalTimeStopped = true;
      const std::string before = WaitForStableSnapshot();
      InterruptAndReturn(moments.size() % 2);
      // The pick comes before the first hand, whose clocks start again after a return.
      const bool isPick = moment.starts_with("Select");
      if (!isPick) {
        EXPECT_EQ(WaitForStableSnapshot(), before);
      }
      isPortalTimeStopped = false;
    } else if (app->autoPlayer.CanPress("start")) {
      app->autoPlayer.Tap("start");
    } else if (app->autoPlayer.HasToAct()) {
      app->autoPlayer.PlayTurn();
      app->RunFor(0.5);
    }
  }
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

// Another player is disconnected when a hand begins. The player has to see the same hand before and after a reconnect.
TEST_P(GamesTest, AHandCanBeginWithADisconnectedPlayer) {
  if (GetParam() == GameType::TienlenVS) return;  // needs both players
  const Account lan = *portal.server.accounts.Find(portal.MakeAccount("Lan"));
  SignInAndTakeSeat();
  const auto playUntil = [&](const char* what, const std::function<bool()>& holds) {
    for (const double end = RealTime() + 600; !holds(); app->RunFrame()) {
      ASSERT_LT(RealTime(), end) << what;
      if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
      if (app->autoPlayer.HasToAct()) app->autoPlayer.PlayTurn();
    }
  };
  playUntil("the end of a hand", [&] { return DetectHandEnd(); });
  Room& room = *PlayerSeat().room;
  const int bot = static_cast<int>(std::ranges::find_if(room.seats, [](auto& seat) { return seat && seat->IsBot(); }) -
                                   room.seats.begin());
  portal.server.rooms->RemovePlayer(room, bot);
  portal.server.rooms->AddPlayer(room, lan);
  playUntil("the next hand", [&] { return IsInHand(); });
  ASSERT_TRUE(portal.server.rooms->FindSeat(lan.id));
  app->RunFor(8);
  isPortalTimeStopped = true;
  const std::string before = WaitForStableSnapshot();
  InterruptAndReturn(false);
  EXPECT_EQ(WaitForStableSnapshot(), before);
}

// The server refuses each kind of play once. The player's turn goes on, and they can play.
TEST_P(GamesTest, ARefusedPlayCanBeRepeated) {
  SignInAndTakeSeat();
  std::vector<std::weak_ptr<const Message>> coming;
  auto refuse = [&](const char* request, auto answer, auto code) {
    if constexpr (requires { answer.set_ret_code(code); }) {
      answer.set_ret_code(code);
    } else {
      answer.set_result(code);
    }
    if constexpr (requires { answer.set_turn_seat_index(0); }) answer.set_turn_seat_index(PlayerSeat().seat);
    if constexpr (requires { answer.set_seat_index(0); }) answer.set_seat_index(PlayerSeat().seat);
    auto no = std::make_shared<const decltype(answer)>(answer);
    coming.push_back(no);
    portal.InjectFault({.kind = "answer", .name = request, .reply = no});
  };
  switch (GetParam()) {
    case GameType::Xito: refuse("RegisterDiscardCardToS", Xito::RegisterDiscardCardToC(), Xito::RET_FAIL); break;
    case GameType::Tuvo:
      refuse("MBCardArangementUpdateReq", Common::MBCardArangementUpdateRes(), Common::MBCardArangementUpdateRes::FAIL);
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
  for (int hands = 0; hands < 3 && !coming.empty(); hands += DetectHandEnd()) {
    app->RunFrame();
    if (app->autoPlayer.CanPress("start")) {
      app->autoPlayer.Tap("start");
    } else if (app->autoPlayer.HasToAct()) {
      app->autoPlayer.PlayTurn();
      app->RunFor(0.5);
    }
    for (const double end = RealTime() + 3; std::erase_if(coming, [](auto& no) { return no.expired(); });) {
      while (!app->autoPlayer.HasToAct() && RealTime() < end) app->RunFrame();
      EXPECT_TRUE(app->autoPlayer.HasToAct()) << LastReceivedMessage();
    }
  }
}

// Plays PLAZIO_HANDS hands. The player taps at random and may leave at any moment, while the connection is lost, the
// screen changes, others come and go, and another device signs in to the account.
TEST_P(GamesTest, TheGameNeverBlocks) {
  const int most = IntFromEnvironment("PLAZIO_HANDS", 2);
  std::minstd_rand chance(IntFromEnvironment("PLAZIO_CHANCE", 7));
  const auto any = [&](int count) { return int(chance() % unsigned(count)); };
  SignInAndTakeSeat();
  const int64_t account = PlayerSession().account;
  double since = RealTime(), nextTrouble = since + 40;
  std::map<int, int> kinds;  // hands in rooms of each type
  for (int hands = 0, rooms = 0; hands < most;) {
    app->RunFrame();
    if (RealTime() > since + 600) {
      app->GetScreen().SaveScreenshot("stuck-" + NameOfGame({GetParam(), 0}) + ".png");
      FAIL() << "nothing has happened for ten minutes, after " << hands << " hands";
    }
    if (!app->IsAtTable() || AppDriver::TopMessage()) {
      StepTowardsTable(rooms);
      continue;
    }
    if (app->autoPlayer.CanPress("start")) app->autoPlayer.Tap("start");
    if (RealTime() > nextTrouble) {
      static constexpr Vec2 screens[] = {{1280, 720}, {2340, 1080}, {2048, 1536}, {960, 540}};
      const Vec2 screen = screens[any(4)];
      switch (any(6)) {
        case 0: SimulateLoginOnAnotherDevice(); break;
        case 1: app->GetScreen().SetSize(int(screen.x), int(screen.y)); break;
        case 2:
          if (app->autoPlayer.CanPress("leave")) app->autoPlayer.Tap("leave");
          break;
        case 3: AddOrRemoveBot(any(8)); break;
        default: portal.Disconnect(account);
      }
      nextTrouble = RealTime() + 5 + any(60);
    }
    if (app->autoPlayer.HasToAct() && any(20) == 0) {
      if (any(3)) {
        app->autoPlayer.PlayTurn();
      } else {
        app->finger.Tap(Vec2{float(any(1200)) - 600, float(any(200)) - 360});
        app->CloseTopPopup();  // the tap may have opened a player's card
      }
      app->RunFor(0.5);
    }
    if (DetectHandEnd()) {
      ++hands;
      since = RealTime();
      if (PlayerSeat()) ++kinds[PlayerSeat().room->type];
      if (any(2)) AddOrRemoveBot(any(8));  // while the result is shown
      ExpectTableMatchesPortal();
      if (hands % 10 == 0 && app->IsAtTable()) app->LeaveTable();  // the next room is of another kind
    }
  }
  for (auto [type, count] : kinds) std::printf("in rooms of type %d: %d hands\n", type, count);
  EXPECT_EQ(portal.Errors(), std::vector<std::string>());
}

INSTANTIATE_TEST_SUITE_P(Of, GamesTest, AllTableGames(), NameOfGame);

}  // namespace
}  // namespace plazio
