#include "portal/gambler_testing.h"

#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {

Gambler::Gambler(PortalTest& test, int64_t account, const std::string& clientRunId, Common::GameType game)
    : TestClient(test, clientRunId, game), account(account) {
  user->onCreateRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    AddJoinEvent<Common::CreateRoomResult>(ok, room, payload);
  });
  user->onAutoJoinRoomListeners.Add(
      [this](auto&, AutoJoinRoomResultType found, const std::string& room, const Payload& payload) {
        AddJoinEvent<Common::JoinRoomResult>(found != AutoJoinRoomResultType::NOT_FOUND, room, payload);
      });
  user->onJoinRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    AddJoinEvent<Common::JoinRoomResult>(ok, room, payload);
  });
  user->AddListener<Common::ExitRoomToC>([this](auto&, Common::ExitRoomToC exit) {
    if (exit.seat_index() == seat) ownExitTypes.push_back(Rooms::ExitType(exit.exit_type()));
  });
  user->AddListener<Aiocommon::AIOBossCanStartGameNoti>([this](auto&, auto) {
    if (getsReadyAndStartsHands) user->Send(Aiocommon::AIOStartGameToS());
  });
  ConnectAndLogin(account);
}

LoginResultText Gambler::Reconnect(const std::string& token) {
  CloseSocket();
  EXPECT_TRUE(test_.WaitUntil([this] { return !IsConnected(); }));
  test_.RunFrame();  // receives the last events of the old connection
  pendingSessionEvents.clear();
  Connect();
  Authenticate(account, token.empty() ? test_.portal.IssueLoginToken(account) : token);
  return Login(/*endOtherSession=*/true);
}

void Gambler::RecordHandResult(int64_t sumOfGoldChanges, float level) {
  ++receivedHandResults;
  hasNewHandResult = true;
  EXPECT_EQ(sumOfGoldChanges, 0);
  if (level != 0) {
    EXPECT_FLOAT_EQ(level, static_cast<float>(test_.portal.server.accounts.Find(account)->level));
  }
  if (getsReadyAndStartsHands) user->Send(Aiocommon::AIOReadyGameToS());
}

bool TableTest::TryStepTowardsTable(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo) {
  const Rooms::RoomSeat seat = portal.server.rooms->FindSeat(player.account);
  if (!player.IsConnected()) {
    if (RandomInt(0, 100) == 0) player.Reconnect();  // after about ten seconds of game time
    return true;
  }
  if (!seat) {
    portal.SetGoldSilently(player.account, 1000 * joinInfo.seed_money());
    player.EnterChannel();
    const Rooms::RoomSeat otherSeat = portal.server.rooms->FindSeat(other.account);
    const bool hasJoined = otherSeat && player.JoinRoom(otherSeat.room->Id()).starts_with("sits");
    if (!hasJoined) player.CreateRoom(joinInfo);
    return true;
  }
  if (!seat->hasTableOpen) {
    if (RandomInt(0, 30) == 0) player.SendTableOpened();  // a phone needs a moment to open the table
    return true;
  }
  return false;
}

bool TableTest::DisruptAtRandom(Gambler& player) {
  enum { Reconnects, LosesConnection, PausesApp, Leaves, BetsOnDice, SwitchesDevice };
  const int event = RandomInt(0, 1500);  // most numbers stand for no disruption
  if (event == Reconnects) {
    player.Reconnect();
    return true;
  }
  if (event == LosesConnection) {
    portal.Disconnect(player.account);
    return true;
  }
  if (event == PausesApp) {
    player.PauseApp();
    player.Reconnect();
    return true;
  }
  if (event == Leaves) {
    player.user->Send(Common::ExitRoomToS());
    return true;
  }
  // Players often leave right after a hand, so leaving is more likely here than during a hand.
  const bool hasNewHandResult = std::exchange(player.hasNewHandResult, false);
  if (hasNewHandResult && RandomInt(0, 15) == 0) {
    player.user->Send(Common::ExitRoomToS());
    return true;
  }
  if (event == BetsOnDice) {
    Overunder::MyBettingToS bet;  // refused at a table, where the other players can still win this gold
    bet.set_choose(Overunder::OVER);
    bet.set_bet_money(portal.GoldOf(player.account));
    player.user->Request(bet);
    return true;
  }
  if (event == SwitchesDevice) {
    TestClient tablet(*this, "tablet of " + player.clientRunId, player.game);
    tablet.ConnectAndAuthenticate(player.account);
    tablet.Login(/*endOtherSession=*/true);
    player.Reconnect();
    return true;
  }
  return false;
}

void TableTest::WaitForSameHandState(Gambler& player) {
  const Rooms::RoomSeat seat = portal.server.rooms->FindSeat(player.account);
  const auto showsSameHandOrLostSeat = [&] {
    return !portal.server.rooms->FindSeat(player.account) ||
           player.ClientHandSnapshot() == player.TableHandSnapshot(*seat.room->table);
  };
  ASSERT_TRUE(WaitUntil(showsSameHandOrLostSeat)) << player.ClientHandSnapshot() << '\n'
                                                  << player.TableHandSnapshot(*seat.room->table);
}

void TableTest::PlayDisruptedStep(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo) {
  if (TryStepTowardsTable(player, other, joinInfo) || DisruptAtRandom(player)) return;
  if (RandomInt(0, 50) == 0) WaitForSameHandState(player);
}

void TableTest::PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& joinInfo, int totalHands) {
  one.getsReadyAndStartsHands = true;
  two.getsReadyAndStartsHands = true;
  const auto receivedHandResults = [&] { return std::max(one.receivedHandResults, two.receivedHandResults); };
  int handsBefore = 0;
  double secondsWithoutResult = 0;
  while (receivedHandResults() < totalHands) {
    PlayDisruptedStep(one, two, joinInfo);
    PlayDisruptedStep(two, one, joinInfo);
    if (HasFatalFailure()) return;
    RunFor(0.1s);
    one.pendingSessionEvents.clear();
    two.pendingSessionEvents.clear();
    secondsWithoutResult = receivedHandResults() == handsBefore ? secondsWithoutResult + 0.1 : 0;
    handsBefore = receivedHandResults();
    constexpr double maxSecondsPerHand = 600;
    ASSERT_LT(secondsWithoutResult, maxSecondsPerHand) << "after " << receivedHandResults() << " hands";
  }
  // The portal logs this error if a player signs in on another connection before their AIOReadyGameToS arrives on the
  // old connection.
  std::erase(portal.Errors(), "AIOReadyGameToS is not offered here");
  const int64_t wrongBalances = portal.server.database.QueryNumberOrZero(
      "SELECT count(*) FROM accounts WHERE gold != (SELECT total(amount) FROM ledger WHERE account = accounts.id AND "
      "purse = 0)");  // purse 0: gold
  EXPECT_EQ(wrongBalances, 0) << "accounts whose balance differs from the ledger";
}

}  // namespace plazio
