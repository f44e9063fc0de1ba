#include "portal/gambler_testing.h"

#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {

Gambler::Gambler(PortalTest& test, int64_t account, const std::string& run, Common::GameType game)
    : TestClient(test, run, game), account(account) {
  user->onCreateRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    RecordJoinResult<Common::CreateRoomResult>(ok, room, payload);
  });
  user->onAutoJoinRoomListeners.Add(
      [this](auto&, AutoJoinRoomResultType found, const std::string& room, const Payload& payload) {
        RecordJoinResult<Common::JoinRoomResult>(found != AutoJoinRoomResultType::NOT_FOUND, room, payload);
      });
  user->onJoinRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    RecordJoinResult<Common::JoinRoomResult>(ok, room, payload);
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
  hasSeenResult = true;
  EXPECT_EQ(sumOfChanges, 0);
  if (level != 0) {
    EXPECT_FLOAT_EQ(level, static_cast<float>(test_.portal.server.accounts.Find(account)->level));
  }
  if (isAutoReady) user->Send(Aiocommon::AIOReadyGameToS());
}

void TableTest::PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& wish, int hands) {
  one.isAutoReady = two.isAutoReady = true;
  const std::array players{&one, &two};
  auto seatOf = [this](Gambler* player) { return portal.server.rooms->FindSeat(player->account); };
  auto seen = [&] { return std::max(one.finishedHands, two.finishedHands); };
  double silence = 0;  // seconds without a result
  for (int before = 0; seen() < hands; before = seen()) {
    for (Gambler* player : players) {
      auto seat = seatOf(player);
      if (!player->IsConnected()) {
        if (!RandomInt(0, 100)) player->Reconnect();
      } else if (!seat) {
        portal.SetGold(player->account, 1000 * wish.seed_money());
        player->EnterChannel();
        auto other = seatOf(player == &one ? &two : &one);
        if (!other || !player->JoinRoom(other.room->Id()).starts_with("sits")) player->CreateRoom(wish);
      } else if (!(*seat).hasTableOpen) {
        if (!RandomInt(0, 30)) player->OpenTable();  // The player's phone needs a moment to open the table.
      } else if (const int fate = RandomInt(0, 1500); fate == 0) {
        player->Reconnect();
      } else if (fate == 1) {
        portal.Disconnect(player->account);
      } else if (fate == 2) {
        player->PauseApp();
        player->Reconnect();
      } else if (fate == 3 || (std::exchange(player->hasSeenResult, false) && !RandomInt(0, 15))) {
        player->user->Send(Common::ExitRoomToS());
      } else if (fate == 4) {
        Overunder::MyBettingToS bet;  // refused at a table, where the other players can still win this gold
        bet.set_choose(Overunder::OVER);
        bet.set_bet_money(portal.server.accounts.Find(player->account)->gold);
        player->user->Request(bet);
      } else if (fate == 5) {
        TestClient tablet(*this, "tablet of " + player->runId, player->game);
        tablet.Connect();
        tablet.Authenticate(player->account, portal.IssueLoginToken(player->account));
        tablet.Login(true);
        player->Reconnect();
      } else if (!RandomInt(0, 50)) {
        ASSERT_TRUE(WaitUntil([&] {
          return !seatOf(player) || player->ClientSnapshot() == player->TableSnapshot(*seat.room->table);
        })) << player->ClientSnapshot()
            << '\n'
            << player->TableSnapshot(*seat.room->table);
      }
    }
    RunUntil([] { return false; }, 0.1);
    for (Gambler* player : players) player->events.clear();
    silence = seen() == before ? silence + 0.1 : 0;
    ASSERT_LT(silence, 600) << "after " << seen() << " hands";
  }
  // A player may send this just after asking to leave.
  std::erase(portal.Errors(), "AIOReadyGameToS is not offered here");
  const int64_t wrong = portal.server.database.QueryNumber(
      "SELECT count(*) FROM accounts WHERE gold != (SELECT total(amount) FROM ledger WHERE account = accounts.id AND "
      "purse = 0)");
  EXPECT_EQ(wrong, 0) << "accounts whose balance differs from the ledger";
}

}  // namespace plazio
