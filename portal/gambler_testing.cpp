#include "portal/gambler_testing.h"

#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {

Gambler::Gambler(PortalTest& test, int64_t account, const std::string& runId, Common::GameType game)
    : TestClient(test, runId, game), account(account) {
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
  user->AddListener<Common::ExitRoomToC>(
      [this](auto&, Common::ExitRoomToC exit) { exitCodes.push_back(exit.exit_type() * 10 + exit.seat_index()); });
  user->AddListener<Aiocommon::AIOBossCanStartGameNoti>([this](auto&, auto) {
    if (isAutoReady) user->Send(Aiocommon::AIOStartGameToS());
  });
  SignIn(account);
}

void Gambler::Reconnect() {
  CloseSocket();
  EXPECT_TRUE(test_.WaitUntil([this] { return !IsConnected(); }));
  test_.RunFrame();
  events.clear();  // left over from the old connection
  Connect();
  Authenticate(account, test_.portal.IssueLoginToken(account));
  Login(true);
}

void Gambler::FinishHand(int64_t sumOfChanges, float level) {
  ++finishedHands;
  hasNewResult = true;
  EXPECT_EQ(sumOfChanges, 0);
  if (level != 0) {
    EXPECT_FLOAT_EQ(level, static_cast<float>(test_.portal.server.accounts.Find(account)->level));
  }
  if (isAutoReady) user->Send(Aiocommon::AIOReadyGameToS());
}

void TableTest::RejoinDisruptOrCheck(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo) {
  const Rooms::RoomSeat seat = portal.server.rooms->FindSeat(player.account);
  if (!player.IsConnected()) {
    if (RandomInt(0, 100) == 0) player.Reconnect();
    return;
  }
  if (!seat) {
    portal.SetGold(player.account, 1000 * joinInfo.seed_money());
    player.EnterChannel();
    const Rooms::RoomSeat otherSeat = portal.server.rooms->FindSeat(other.account);
    const bool hasJoined = otherSeat && player.JoinRoom(otherSeat.room->Id()).starts_with("sits");
    if (!hasJoined) player.CreateRoom(joinInfo);
    return;
  }
  if (!(*seat).hasTableOpen) {
    if (RandomInt(0, 30) == 0) player.OpenTableAndGetReady();  // a phone needs a moment for that
    return;
  }

  enum { Reconnects, LosesConnection, PausesApp, Leaves, BetsAllGoldOnDice, UsesOtherDevice };
  const int event = RandomInt(0, 1500);  // most numbers stand for no disruption
  if (event == Reconnects) return player.Reconnect();
  if (event == LosesConnection) return portal.Disconnect(player.account);
  if (event == PausesApp) {
    player.PauseApp();
    return player.Reconnect();
  }
  if (event == Leaves) return player.user->Send(Common::ExitRoomToS());
  const bool hasNewResult = std::exchange(player.hasNewResult, false);
  if (hasNewResult && RandomInt(0, 15) == 0) return player.user->Send(Common::ExitRoomToS());
  if (event == BetsAllGoldOnDice) {
    Overunder::MyBettingToS bet;  // refused at a table, where the other players can still win this gold
    bet.set_choose(Overunder::OVER);
    bet.set_bet_money(portal.server.accounts.Find(player.account)->gold);
    player.user->Request(bet);
    return;
  }
  if (event == UsesOtherDevice) {
    TestClient tablet(*this, "tablet of " + player.runId, player.game);
    tablet.Connect();
    tablet.Authenticate(player.account, portal.IssueLoginToken(player.account));
    tablet.Login(true);
    return player.Reconnect();
  }
  if (RandomInt(0, 50) != 0) return;
  const auto knowsTable = [&] {  // or has lost the seat in the meantime
    return !portal.server.rooms->FindSeat(player.account) ||
           player.ClientSnapshot() == player.TableSnapshot(*seat.room->table);
  };
  ASSERT_TRUE(WaitUntil(knowsTable)) << player.ClientSnapshot() << '\n' << player.TableSnapshot(*seat.room->table);
}

void TableTest::PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& joinInfo, int totalHands) {
  one.isAutoReady = true;
  two.isAutoReady = true;
  const auto finishedHands = [&] { return std::max(one.finishedHands, two.finishedHands); };
  int handsBefore = 0;
  double secondsWithoutResult = 0;
  while (finishedHands() < totalHands) {
    RejoinDisruptOrCheck(one, two, joinInfo);
    RejoinDisruptOrCheck(two, one, joinInfo);
    if (HasFatalFailure()) return;
    RunFor(0.1);
    one.events.clear();
    two.events.clear();
    secondsWithoutResult = finishedHands() == handsBefore ? secondsWithoutResult + 0.1 : 0;
    handsBefore = finishedHands();
    ASSERT_LT(secondsWithoutResult, 600) << "after " << finishedHands() << " hands";
  }
  // This message may reach the portal only after the player has signed in again with another connection.
  std::erase(portal.Errors(), "AIOReadyGameToS is not offered here");
  const int64_t wrongBalances = portal.server.database.QueryNumber(
      "SELECT count(*) FROM accounts WHERE gold != (SELECT total(amount) FROM ledger WHERE account = accounts.id AND "
      "purse = 0)");
  EXPECT_EQ(wrongBalances, 0) << "accounts whose balance differs from the ledger";
}

}  // namespace plazio
