// Players of every game send random messages with random values. The server must report no unexpected error, and the
// ledger must account for all gold.
#include <google/protobuf/descriptor_database.h>

#include "engine/run/environment.h"
#include "portal/gambler_testing.h"
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/random_messages_testing.h"

namespace plazio {
namespace {

std::vector<const Descriptor*> GameAndServiceRequestTypes() {
  using google::protobuf::DescriptorPool;
  std::vector<std::string> files;
  DescriptorPool::internal_generated_database()->FindAllFileNames(&files);
  std::vector<const Descriptor*> requests;
  for (const std::string& name : files) {
    const FileDescriptor* file = DescriptorPool::generated_pool()->FindFileByName(name);
    if (file == Base::Header::descriptor()->file()) continue;  // messages of the connection itself, such as Ping
    std::ranges::copy_if(TopLevelMessageTypes({file}), std::back_inserter(requests), [](auto* type) {
      return std::ranges::any_of(std::array{"ToS", "Req", "Request"},
                                 [&](auto* ending) { return type->name().ends_with(ending); });
    });
  }
  return requests;
}

struct RandomMessageClient : TestClient {
  RandomMessageClient(PortalTest& test, int64_t account, const Game& game)
      : TestClient(test, "sender" + std::to_string(account), game.type),
        account(account),
        channel(game.channelPrefix + ":FREE-1") {}
  void Reconnect() {
    CloseSocket();
    test_.RunFrame();              // records the event "lost"
    pendingSessionEvents.clear();  // ConnectAndAuthenticate expects only its own events
    ConnectAndAuthenticate(account);
    Login(/*endOtherSession=*/true);
  }
  // Sends what the clients of all games send when they open a table. Messages of other games are ignored.
  void JoinTable(const Common::JoinRoomInfo& joinInfo) {
    Common::EnterChannelToS enter;
    enter.set_channel_id(channel);
    user->Send(enter);
    user->AutoJoinRoom(/*isCreateRoomIfNotJoinRoom=*/true, Payload().Add(joinInfo));
    user->Send(Tienlen::RoomInfoRequest());
    user->Send(Kimbo::RummyGetRoomStateReq());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  const int64_t account;
  const std::string channel;
};

struct RandomMessagesTest : TableTest {
  // Signs in two players for each game. Their ids become values for the random messages.
  void SignInSenders();
  void ExpectBalancesMatchLedger();
  const unsigned seed = unsigned(engine::IntFromEnvironment("PLAZIO_SEED", 1));
  RandomMessages randomMessages{seed};
  std::vector<std::unique_ptr<RandomMessageClient>> senders;
};

void RandomMessagesTest::SignInSenders() {
  for (const Game& game : Games()) {
    for (int i = 0; i < 2; ++i) {
      const int64_t account = portal.MakeAccount(game.channelPrefix + std::to_string(i));
      constexpr double levelForAllFeatures = 20;
      ChangeAccountExceptBalances(account, [](Account& player) { player.level = levelForAllFeatures; });
      portal.SetGoldSilently(account, 50'000'000);
      for (const std::string& id : {std::to_string(account), PlazioIdOf(account)}) {
        randomMessages.textValues.push_back(id);
      }
      senders.push_back(std::make_unique<RandomMessageClient>(*this, account, game));
      senders.back()->ConnectAndLogin(account);
    }
  }
}

void RandomMessagesTest::ExpectBalancesMatchLedger() {
  for (auto [balanceKind, column] :
       {std::pair{BalanceKind::Gold, "gold"}, {BalanceKind::SafeGold, "safe_gold"}, {BalanceKind::Zirbel, "zirbel"}}) {
    EXPECT_EQ(portal.server.database.QueryNumberOrZero(
                  std::string("SELECT count(*) FROM accounts WHERE ") + column + " <> (SELECT " +
                      "total(amount) FROM ledger WHERE account = accounts.id AND purse = ?)",
                  balanceKind),
              0)
        << column << " differs from the ledger";
  }
}

// Runs for 60 seconds of game time, or for PLAZIO_TEST_SECONDS. PLAZIO_SEED is the random seed.
TEST_F(RandomMessagesTest, RandomMessagesCauseNoErrorOrLossOfGold) {
  random.seed(seed);
  const auto requests = GameAndServiceRequestTypes();
  SignInSenders();
  constexpr Seconds step = 0.2s;
  const Seconds testTime = 1s * engine::IntFromEnvironment("PLAZIO_TEST_SECONDS", 60);
  for (Seconds remaining = testTime; remaining > 0s; remaining -= step) {
    for (auto& sender : senders) {
      if (!sender->user->IsLogind()) sender->Reconnect();
      const bool joinsTable = RandomInt(0, 50) == 0;
      if (joinsTable) {
        const int64_t stake = RandomInt(0, 1) ? 100 : 500;
        const int roomType = RandomInt(0, 3);
        sender->JoinTable(MakeJoinInfo(stake, roomType));
      }
      const bool sendsRandomMessage = RandomInt(0, 5) == 0;
      if (sendsRandomMessage) {
        const Descriptor& type = *randomMessages.PickFrom(requests);
        sender->user->Send(*randomMessages.Make(type));
      }
    }
    DeliverAllMessages();
    AdvanceClock(step);
  }
  // The server logs these errors whenever it refuses a message. The destructor of PortalTest reports any other error.
  std::erase_if(portal.Errors(), [](const std::string& error) {
    return error.find(" is not offered") != error.npos || error.starts_with("connection closed: frame of ") ||
           error == "there is no such dice game";
  });
  ExpectBalancesMatchLedger();
}

}  // namespace
}  // namespace plazio
