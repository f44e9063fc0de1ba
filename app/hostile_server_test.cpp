// A broken or hostile server sends every message with random values, in the lobby and at each table. The app must not
// crash or hang. A large number in a message, such as a count, must not make the app allocate much memory.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "portal/rooms.h"
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "protocol/random_messages_testing.h"

namespace plazio {
namespace {

const FileDescriptor* MessagesOfGame(const std::string& game) {
  if (game == "Xito") return Xito::DealCardToC::descriptor()->file();
  if (game == "Tuvo") return Common::MBHand::descriptor()->file();
  if (game == "Kimbo") return Kimbo::RummyCard::descriptor()->file();
  return Tienlen::ThrowCardToS::descriptor()->file();
}

struct HostileServerTest : testing::TestWithParam<const char*>, AppTestEnvironment {
  // Removes the player from their table and restarts the app. Then leads them to the lobby or to a new table.
  void RestartInLobbyOrAtTable(bool atTable) {
    app.reset();
    for (auto& [account, session] : portal.server.sessions) {
      if (auto seat = portal.server.rooms->FindSeat(account)) portal.server.rooms->RemovePlayer(*seat.room, seat.seat);
    }
    app = StartApp(GetParam());
    ASSERT_TRUE(app->TryReachLobby(100s)) << app->alertsDuringSignIn;
    if (atTable) app->TakeSeatOrOpenRoomForm();
  }
  // Sends the message to the app, which must not hang and must not use much more memory.
  void ExpectAppSurvives(const Message& message) {
    constexpr size_t maxAdditionalBytes = 100'000'000;
    constexpr auto maxRealTime = 20s;  // only an app that hangs needs more
    const size_t bytesBefore = AllocatedBytes();
    const auto sentAt = std::chrono::steady_clock::now();
    portal.Push(PlayerSession().account, message);
    // The app receives and handles the message within a few frames.
    for (int frame = 0; frame < 6 && !Stage::current->hasQuit; ++frame) app->RunFrame();
    app->GetScreen().DrawToBackBufferIfChanged();
    EXPECT_LE(AllocatedBytes(), bytesBefore + maxAdditionalBytes);
    EXPECT_LT(std::chrono::steady_clock::now() - sentAt, maxRealTime);
  }
  std::unique_ptr<AppDriver> app;
};

// The environment variable PLAZIO_SEED sets the random seed. With it, the test sends five messages of each type, and
// prints each name before sending the message.
TEST_P(HostileServerTest, CannotCrashTheApp) {
  const char* seed = std::getenv("PLAZIO_SEED");
  RandomMessages randomMessages(seed ? unsigned(std::atoi(seed)) : 1);
  const int messagesPerType = seed ? 5 : 1;
  const auto messageTypes = TopLevelMessageTypes(
      {Common::UserInfoReply::descriptor()->file(), Common::UserInfo::descriptor()->file(),
       Common::EventInfoReply::descriptor()->file(), Aiocommon::AIOKickOutToC::descriptor()->file(),
       Overunder::GameInfoToS::descriptor()->file(), MessagesOfGame(GetParam())});
  for (bool atTable : {false, true}) {
    RestartInLobbyOrAtTable(atTable);
    // Some messages have to contain a real id, because the app ignores unknown players. B1 and B2 are bots.
    const int64_t account = PlayerSession().account;
    const std::string plazioId = portal.server.accounts.Find(account)->plazioId;
    auto& texts = randomMessages.textValues;
    texts.insert(texts.end(), {std::to_string(account), plazioId, "B1", "B2"});
    for (auto* type : messageTypes) {
      SCOPED_TRACE(type->name());
      for (int i = 0; i < messagesPerType; ++i) {
        const bool isStillThere =
            !Stage::current->hasQuit && PlayerSession().connectionId && app->IsAtTable() == atTable;
        if (!isStillThere) RestartInLobbyOrAtTable(atTable);
        if (seed) std::fprintf(stderr, "%s %d\n", type->name().c_str(), i);
        ExpectAppSurvives(*randomMessages.Make(*type));
      }
    }
  }
}

INSTANTIATE_TEST_SUITE_P(In, HostileServerTest, testing::Values("Tienlen", "Tuvo", "Kimbo", "Xito"),
                         [](auto& test) { return std::string(test.param); });

}  // namespace
}  // namespace plazio
