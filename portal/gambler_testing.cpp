#include "portal/gambler_testing.h"

#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {

Gambler::Gambler(PortalTest& test, int64_t account, const std::string& run, Common::GameType game)
    : Player(test, run, game), account(account) {
  user->onCreateRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    Seated<Common::CreateRoomResult>(ok, room, payload);
  });
  user->onAutoJoinRoomListeners.Add(
      [this](auto&, AutoJoinRoomResultType found, const std::string& room, const Payload& payload) {
        Seated<Common::JoinRoomResult>(found != AutoJoinRoomResultType::NOT_FOUND, room, payload);
      });
  user->onJoinRoomListeners.Add([this](auto&, bool ok, const std::string& room, const Payload& payload) {
    Seated<Common::JoinRoomResult>(ok, room, payload);
  });
  user->AddListener<Common::ExitRoomToC>(
      [this](auto&, Common::ExitRoomToC exit) { exits.push_back(exit.exit_type() * 10 + exit.seat_index()); });
  user->AddListener<Aiocommon::AIOBossCanStartGameNoti>([this](auto&, auto) {
    if (isEager) user->Send(Aiocommon::AIOStartGameToS());
  });
  SignIn(account);
}

void Gambler::ComeBack() {
  CloseSocket();
  EXPECT_TRUE(test_.Until([this] { return !IsConnected(); }));
  test_.Frame();
  events.clear();  // whatever else has come
  Connect();
  Authenticate(account, test_.portal.Token(account));
  Login(true);
}

void Gambler::SeeResult(int64_t sumOfChanges, float level) {
  ++hands;
  hasSeenResult = true;
  EXPECT_EQ(sumOfChanges, 0);
  if (level != 0) {
    EXPECT_FLOAT_EQ(level, static_cast<float>(test_.portal.hall.accounts.Find(account)->level));
  }
  if (isEager) user->Send(Aiocommon::AIOReadyGameToS());
}

void TableTest::PlayRoughly(Gambler& one, Gambler& two, const Common::JoinRoomInfo& wish, int hands) {
  one.isEager = two.isEager = true;
  const std::array players{&one, &two};
  auto seatOf = [this](Gambler* player) { return portal.hall.rooms->Of(player->account); };
  auto seen = [&] { return std::max(one.hands, two.hands); };
  double silence = 0;  // seconds without a result
  for (int before = 0; seen() < hands; before = seen()) {
    for (Gambler* player : players) {
      auto seat = seatOf(player);
      if (!player->IsConnected()) {
        if (!Any(0, 100)) player->ComeBack();
      } else if (!seat) {
        portal.SetGold(player->account, 1000 * wish.seed_money());
        player->Enter();
        auto other = seatOf(player == &one ? &two : &one);
        if (!other || !player->Join(other.room->Id()).starts_with("sits")) player->Create(wish);
      } else if (!(*seat).isHere) {
        if (!Any(0, 30)) player->OpenTable();  // his phone needs a moment
      } else if (const int fate = Any(0, 1500); fate == 0) {
        player->ComeBack();
      } else if (fate == 1) {
        portal.DropLine(player->account);
      } else if (fate == 2) {
        player->Sleep();
        player->ComeBack();
      } else if (fate == 3 || (std::exchange(player->hasSeenResult, false) && !Any(0, 15))) {
        player->user->Send(Common::ExitRoomToS());
      } else if (fate == 4) {
        Overunder::MyBettingToS bet;  // which is refused at a table: the others play for his purse
        bet.set_choose(Overunder::OVER);
        bet.set_bet_money(portal.hall.accounts.Find(player->account)->gold);
        player->user->Request(bet);
      } else if (fate == 5) {
        Player tablet(*this, "tablet of " + player->run, player->game);
        tablet.Connect();
        tablet.Authenticate(player->account, portal.Token(player->account));
        tablet.Login(true);
        player->ComeBack();
      } else if (!Any(0, 50)) {
        ASSERT_TRUE(Until([&] { return !seatOf(player) || player->Known() == player->Held(*seat.room->table); }))
            << player->Known() << '\n'
            << player->Held(*seat.room->table);
      }
    }
    Play([] { return false; }, 0.1);
    for (Gambler* player : players) player->events.clear();
    silence = seen() == before ? silence + 0.1 : 0;
    ASSERT_LT(silence, 600) << "after " << seen() << " hands";
  }
  std::erase(portal.Errors(), "AIOReadyGameToS is not offered here");  // said when he had just asked to leave
  const int64_t wrong = portal.hall.database.Number(
      "SELECT count(*) FROM accounts WHERE gold != (SELECT total(amount) FROM ledger WHERE account = accounts.id AND "
      "purse = 0)");
  EXPECT_EQ(wrong, 0) << "purses that do not equal their ledger";
}

}  // namespace plazio
