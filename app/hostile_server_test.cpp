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

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();  // absent in a build without sanitizers

namespace plazio {
namespace {

struct HostileServerTest : testing::TestWithParam<const char*>, AppWithPortal {
  // Removes the player from their table and restarts the app. Returns when the player is in the lobby or at a new
  // table.
  void RestartApp(bool atTable) {
    app.reset();
    for (auto& [account, session] : portal.server.sessions) {
      if (auto seat = portal.server.rooms->FindSeat(account)) portal.server.rooms->RemovePlayer(*seat.room, seat.seat);
    }
    app = StartApp(GetParam());
    ASSERT_TRUE(app->TryReachLobby(100s)) << app->alertsDuringSignIn;
    if (atTable) app->EnterFirstChannel();
  }
  std::unique_ptr<AppDriver> app;
};

// PLAZIO_HOSTILE=SEED sets the random seed, sends each message five times, and prints its name first.
TEST_P(HostileServerTest, CannotCrashTheApp) {
  const char* seed = std::getenv("PLAZIO_HOSTILE");
  RandomMessages randomMessages(seed ? unsigned(std::atoi(seed)) : 1);
  const int copiesOfEachMessage = seed ? 5 : 1;
  constexpr size_t maxAllocatedBytesPerMessage = 100'000'000;
  constexpr auto maxRealTimePerMessage = 20s;  // only an app that hangs needs more
  const std::string game = GetParam();
  const auto messageTypes = TopLevelMessageTypes(
      {Common::UserInfoReply::descriptor()->file(), Common::UserInfo::descriptor()->file(),
       Common::EventInfoReply::descriptor()->file(), Aiocommon::AIOKickOutToC::descriptor()->file(),
       Overunder::GameInfoToS::descriptor()->file(),
       game == "Xito"    ? Xito::DealCardToC::descriptor()->file()
       : game == "Tuvo"  ? Common::MBHand::descriptor()->file()
       : game == "Kimbo" ? Kimbo::RummyCard::descriptor()->file()
                         : Tienlen::ThrowCardToS::descriptor()->file()});
  for (bool atTable : {false, true}) {
    RestartApp(atTable);
    const int64_t account = portal.server.sessions.begin()->first;
    const std::string id = std::to_string(account);
    // Some messages have to contain a real id, because the app ignores unknown players. B1 and B2 are bots.
    const std::string plazioId = portal.server.accounts.Find(account)->plazioId;
    auto& texts = randomMessages.textValues;
    texts.insert(texts.end(), {id, plazioId, "B1", "B2"});
    for (auto* type : messageTypes) {
      for (int i = 0; i < copiesOfEachMessage; ++i) {
        if (Stage::current->hasQuit || !portal.server.FindSession(account)->connectionId ||
            atTable != app->IsAtTable()) {
          RestartApp(atTable);
        }
        const auto message = randomMessages.Make(*type);
        if (seed) std::fprintf(stderr, "%s %d\n", type->name().c_str(), i);
        const auto sentAt = std::chrono::steady_clock::now();
        const size_t bytesBefore =
            __sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes() : 0;
        portal.Push(account, *message);
        // The app receives and handles the message within a few frames.
        for (int frame = 0; frame < 6 && !Stage::current->hasQuit; ++frame) app->RunFrame();
        app->GetScreen().DrawIfChanged();
        if (bytesBefore) {
          EXPECT_LT(__sanitizer_get_current_allocated_bytes(), bytesBefore + maxAllocatedBytesPerMessage)
              << type->name();
        }
        EXPECT_LT(std::chrono::steady_clock::now() - sentAt, maxRealTimePerMessage) << type->name();
      }
    }
  }
}

INSTANTIATE_TEST_SUITE_P(In, HostileServerTest, testing::Values("Tienlen", "Tuvo", "Kimbo", "Xito"),
                         [](auto& test) { return std::string(test.param); });

}  // namespace
}  // namespace plazio
