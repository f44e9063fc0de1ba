// For tests of the portal's tables: a client that plays at a table and records what the server sends. Each game derives
// a class that plays its hands, such as TienlenGambler. PlayWithDisruptions tests a table with two such players.
#pragma once
#include <filesystem>

#include "portal/table.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

inline Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int roomType, int maxPlayers = 4,
                                         const std::string& password = "") {
  Common::JoinRoomInfo joinInfo;
  joinInfo.set_seed_money(stake);
  joinInfo.set_room_type(roomType);
  joinInfo.set_max_user(maxPlayers);
  joinInfo.set_password(password);
  return joinInfo;
}

// The result of joining a room, such as "sits TIENLEN:FREE-1#8 RetOk" or "noSeat RetLimitMoney".
using JoinResultText = std::string;

class Gambler : public TestClient {
 public:
  Gambler(PortalTest& test, int64_t account, const std::string& clientRunId, Common::GameType game = Common::TIENLEN);

  // With an empty name, the player enters the last channel again.
  Common::EnterChannelToC EnterChannel(const std::string& channel = "FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel.empty() ? "" : FindGame(game)->channelPrefix + ':' + channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  // Tien len's FREE-1 has seven rooms with bots, so the first room that a test creates there has number 8.
  JoinResultText CreateRoom(const Common::JoinRoomInfo& joinInfo) {
    user->CreateRoom(Payload().Add(joinInfo));
    return WaitForEvent();
  }
  JoinResultText JoinRoom(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(MakeJoinInfo(0, 0, 0, password)));  // the server reads only the password
    return WaitForEvent();
  }
  JoinResultText AutoJoinRoom(const Common::JoinRoomInfo& joinInfo, bool orCreate = false) {
    user->AutoJoinRoom(orCreate, Payload().Add(joinInfo));
    return WaitForEvent();
  }
  // The player must have a seat.
  std::string RoomId() const { return test_.portal.server.rooms->FindSeat(account).room->Id(); }
  void PauseApp() {  // as the app does when it goes to the background
    Common::ExitRoomToS pause;
    pause.set_is_pause(true);
    user->Send(pause);
  }
  // Opens a new connection and logs in again, with a new token if none is given. Call SendTableOpened to return to the
  // table.
  LoginResultText Reconnect(const std::string& token = "");
  void Kick(int64_t other) {  // has no effect unless this player is the room's owner
    Aiocommon::AIOKickOutToS kick;
    kick.set_plazio_id_target(test_.PlazioIdOf(other));
    user->Send(kick);
  }

  // Sends what the game's client sends when it shows the table: a request for the room's state and, in most games, that
  // the player is ready.
  virtual void SendTableOpened() = 0;
  virtual std::string ClientHandSnapshot() const = 0;  // the hand as the client knows it
  virtual std::string TableHandSnapshot(Table&) = 0;   // the same text, made from the table's own state

  const int64_t account;
  int seat = -1;                              // -1 until the player first opens a table
  int receivedHandResults = 0;                // includes hands that the player only watched
  bool hasNewHandResult = false;              // reset by DisruptAtRandom
  bool isPlayedByTest = false;                // the test sends the player's actions
  bool getsReadyAndStartsHands = false;       // gets ready after each result, and starts as soon as possible
  std::vector<Rooms::ExitType> ownExitTypes;  // types of the ExitRoomToC messages about this player

 protected:
  // Also checks that the players' wins and losses sum to zero, and that `level` is the player's experience level.
  // `level` is 0 if the player was not in the hand.
  void RecordHandResult(int64_t sumOfGoldChanges, float level);
  // Calls RecordHandResult for a result message that lists the players in `game_result_infos`.
  template <class M> void HandleHandResult(const M& result) {
    int64_t sum = 0;
    float level = 0;
    for (auto& info : result.game_result_infos()) {
      sum += info.change_money();
      if (info.seat_index() == seat) level = info.level();
    }
    RecordHandResult(sum, level);
  }

 private:
  template <class R> void AddJoinEvent(bool ok, const std::string& room, const Payload& payload) {
    pendingSessionEvents.push_back((ok ? "sits " + room : "noSeat") + ' ' +
                                   PascalCaseEnumName(payload.Read<R>().value_or(R()).ret_code()));
  }
};

struct TableTest : PortalTest {
  using PortalTest::PortalTest;
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  std::mt19937 random{5};  // always the same seed, so that a failure can be repeated
  int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(random); }
  bool HasSeat(int64_t account) { return bool(portal.server.rooms->FindSeat(account)); }
  bool IsInHand(int64_t account) { return portal.server.rooms->IsInHand(account); }

  // Lets the game's time pass in steps of 0.1 s until the condition holds, and delivers all messages in each step.
  // Returns whether the condition holds.
  bool TryRunUntil(const std::function<bool()>& condition, Seconds maxGameTime = 2000s) {
    for (double seconds = 0; seconds < maxGameTime.count() && !condition(); seconds += 0.1) {
      DeliverAllMessages();
      AdvanceClock(0.1s);
    }
    return condition();
  }
  void RunFor(Seconds gameTime) {
    TryRunUntil([] { return false; }, gameTime);
  }

  // Two players play in a room of their own, with bots, until one of them received the results of `totalHands` hands.
  // Hands of earlier calls in the same test also count. At random, the players lose the connection, pause the app, sign
  // in on another device, try to bet all gold in the dice game, leave and return. The table must continue, all balances
  // must match the ledger, and the clients must show the same hand as the server.
  void PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& joinInfo, int totalHands);
  // Waits until the player's client shows the same hand as the server. Does nothing if the player has no seat.
  void WaitForSameHandState(Gambler& player);

 private:
  void PlayDisruptedStep(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo);
  // Takes the player one step closer to the open table. Returns false if they are already there.
  bool TryStepTowardsTable(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo);
  bool DisruptAtRandom(Gambler& player);  // returns whether there was a disruption
};

// A database file for one test. Destroy the portal first, because SQLite keeps more files beside an open database.
struct TemporaryDatabaseFile {
  const std::string path = testing::TempDir() + "portal" + MakeRandomToken() + ".db";
  ~TemporaryDatabaseFile() { std::filesystem::remove(path); }
};

struct LockedDatabaseTest : TemporaryDatabaseFile, TableTest {
  LockedDatabaseTest() : TableTest(path) {}
  // Locks the database file, as another program may do, until the portal logs an error. Then clears the log.
  void LockDatabaseUntilError() {
    SQLite::Database other(portal.server.options.databaseFile, SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    EXPECT_TRUE(TryRunUntil([&] { return !portal.Errors().empty(); }));
    portal.Errors().clear();
  }
};

}  // namespace plazio
