// For tests of the portal's tables: a client that plays at a table and records what the server sends. Each game derives
// a class that plays its hands, such as TienlenGambler. PlayWithDisruptions tests a table with two of them.
#pragma once
#include <filesystem>

#include "portal/table.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

inline Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int type, int size = 4, const std::string& password = "") {
  Common::JoinRoomInfo joinInfo;
  joinInfo.set_seed_money(stake);
  joinInfo.set_room_type(type);
  joinInfo.set_max_user(size);
  joinInfo.set_password(password);
  return joinInfo;
}

class Gambler : public TestClient {
 public:
  Gambler(PortalTest& test, int64_t account, const std::string& runId, Common::GameType game = Common::TIENLEN);

  // With an empty name, the player enters the last channel again.
  Common::EnterChannelToC EnterChannel(const std::string& channel = "FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel.empty() ? "" : FindGame(game)->channelPrefix + ':' + channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  // These return the result, such as "sits TIENLEN:FREE-1#8 RetOk" or "stands RetLimitMoney". The portal always has
  // seven rooms with bots in this channel. So the first room that a test creates there has number 8.
  std::string CreateRoom(const Common::JoinRoomInfo& joinInfo) {
    user->CreateRoom(Payload().Add(joinInfo));
    return WaitForEvent();
  }
  std::string JoinRoom(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(MakeJoinInfo(0, 0, 0, password)));
    return WaitForEvent();
  }
  std::string AutoJoinRoom(const Common::JoinRoomInfo& joinInfo, bool orCreate = false) {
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
  void Reconnect();  // closes the connection, opens a new one and logs in again

  // Sends what the game's client sends when it shows the table: a request for the room's state and, in most games, that
  // the player is ready.
  virtual void OpenTableAndGetReady() = 0;
  virtual std::string ClientSnapshot() const = 0;  // what the client knows about the running hand
  virtual std::string TableSnapshot(Table&) = 0;   // the same text, made from the table's own state

  const int64_t account;
  int seat = -1;
  int finishedHands = 0;       // hands whose result the player has seen
  bool hasNewResult = false;   // since RejoinDisruptOrCheck last looked
  bool isIdle = false;         // does not play by itself; the test sends the player's actions
  bool isAutoReady = false;    // starts hands as soon as that is allowed, and is ready again after each result
  std::vector<int> exitCodes;  // exit_type * 10 + seat, for each exit notice

 protected:
  // Call this when a result arrives. `sumOfChanges`: the gold that all players have won, which must be 0. `level`: the
  // player's own, or 0 if they were not in the hand.
  void FinishHand(int64_t sumOfChanges, float level);
  template <class M> void HandleHandResult(const M& result) {
    int64_t sum = 0;
    float level = 0;
    for (auto& info : result.game_result_infos()) {
      sum += info.change_money();
      if (info.seat_index() == seat) level = info.level();
    }
    FinishHand(sum, level);
  }

 private:
  template <class R> void AddJoinEvent(bool ok, const std::string& room, const Payload& payload) {
    events.push_back((ok ? "sits " + room : "stands") + ' ' +
                     CamelCaseEnumName(payload.Read<R>().value_or(R()).ret_code()));
  }
};

struct TableTest : PortalTest {
  using PortalTest::PortalTest;
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  std::mt19937 random{5};
  int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(random); }

  // Lets the game's time pass in steps of 0.1 s until the condition holds, and delivers all messages in each step.
  // Returns whether the condition holds.
  bool RunUntil(const std::function<bool()>& condition, double maxSeconds = 2000) {
    for (double seconds = 0; seconds < maxSeconds && !condition(); seconds += 0.1) {
      DeliverAllMessages();
      AdvanceClock(0.1);
    }
    return condition();
  }
  void RunFor(double seconds) {
    RunUntil([] { return false; }, seconds);
  }

  // Two players play in a room of their own, with bots, until one of them has finished `totalHands` hands. Hands of
  // earlier calls in the same test count, too. At random, the players lose the connection, pause the app, sign in on
  // another device, bet all gold in the dice game, leave and return. The table must continue, the sum of gold must stay
  // the same, and the clients must show the same hand as the server has.
  void PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& joinInfo, int totalHands);

 private:
  // One step of PlayWithDisruptions for `player`. Brings a player who is away back to the table. Otherwise disrupts the
  // player at random, or compares ClientSnapshot and TableSnapshot.
  void RejoinDisruptOrCheck(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo);
};

// A database file for one test. It must outlive its portal, which keeps more files beside it while it runs.
struct DatabaseFile {
  const std::string path = testing::TempDir() + "portal" + MakeToken() + ".db";
  ~DatabaseFile() { std::filesystem::remove(path); }
};

struct LockedDatabaseTest : DatabaseFile, TableTest {
  LockedDatabaseTest() : TableTest(path) {}
  // Locks the database file, as another program may do, until the portal has logged an error.
  void LockUntilAnError() {
    SQLite::Database other(portal.server.options.databaseFile, SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    EXPECT_TRUE(RunUntil([&] { return !portal.Errors().empty(); }));
    portal.Errors().clear();
  }
};

}  // namespace plazio
