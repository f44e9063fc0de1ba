// For tests of the portal's tables: a client that plays at a table and records what the server sends. Each game derives
// a class that plays its hands, such as TienlenGambler. PlayWithDisruptions tests a table with two of them.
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

// The result of joining a room, such as "sits TIENLEN:FREE-1#8 RetOk" or "stands RetLimitMoney".
using JoinResultText = std::string;

class Gambler : public TestClient {
 public:
  Gambler(PortalTest& test, int64_t account, const std::string& appRunId, Common::GameType game = Common::TIENLEN);

  // With an empty name, the player enters the last channel again.
  Common::EnterChannelToC EnterChannel(const std::string& channel = "FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel.empty() ? "" : FindGame(game)->channelPrefix + ':' + channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  // The portal always has seven rooms with bots in the channel FREE-1. So the first room that a test creates there has
  // number 8.
  JoinResultText CreateRoom(const Common::JoinRoomInfo& joinInfo) {
    user->CreateRoom(Payload().Add(joinInfo));
    return WaitForEvent();
  }
  JoinResultText JoinRoom(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(MakeJoinInfo(0, 0, 0, password)));
    return WaitForEvent();
  }
  JoinResultText AutoJoinRoom(const Common::JoinRoomInfo& joinInfo, bool orCreate = false) {
    user->AutoJoinRoom(orCreate, Payload().Add(joinInfo));
    return WaitForEvent();
  }
  // Reads the id from the portal. The player must have a seat.
  std::string RoomId() const { return test_.portal.server.rooms->FindSeat(account).room->Id(); }
  void PauseApp() {  // as the app does when it goes to the background
    Common::ExitRoomToS pause;
    pause.set_is_pause(true);
    user->Send(pause);
  }
  // Closes the connection, opens a new one and logs in again. Call SendTableOpenedAndReady to return to the table.
  void Reconnect();

  // Sends what the game's client sends when it shows the table: a request for the room's state and, in most games, that
  // the player is ready.
  virtual void SendTableOpenedAndReady() = 0;
  virtual std::string ClientHandSnapshot() const = 0;  // the hand as the client knows it
  virtual std::string TableHandSnapshot(Table&) = 0;   // the same text, made from the table's own state

  const int64_t account;
  int seat = -1;                        // -1 until the player has first opened a table
  int receivedHandResults = 0;          // one for each finished hand, even if the player only watched it
  bool hasResultSinceLastStep = false;  // since RejoinDisruptOrCheck last looked
  bool isPlayedByTest = false;          // the test sends the player's actions
  // Starts each hand as soon as that is allowed, and tells the portal after each result that the player is ready again.
  bool startsHandsAutomatically = false;
  std::vector<int> exitTypesTimes10PlusSeat;  // one for each ExitRoomToC; 21: exit type 2, seat 1

 protected:
  // Call this when a hand's result arrives. Also counts the hand. The player gets ready for the next one only if
  // startsHandsAutomatically is set. `sumOfGoldChanges`: all wins minus all losses, which must be 0. `ownLevelOrZero`:
  // 0 if the player was not in the hand.
  void CheckResultAndGetReady(int64_t sumOfGoldChanges, float ownLevelOrZero);
  // Does the same for a result message that lists the players in `game_result_infos`.
  template <class M> void HandleHandResult(const M& result) {
    int64_t sum = 0;
    float level = 0;
    for (auto& info : result.game_result_infos()) {
      sum += info.change_money();
      if (info.seat_index() == seat) level = info.level();
    }
    CheckResultAndGetReady(sum, level);
  }

 private:
  template <class R> void AddJoinEvent(bool ok, const std::string& room, const Payload& payload) {
    events.push_back((ok ? "sits " + room : "stands") + ' ' +
                     PascalCaseEnumName(payload.Read<R>().value_or(R()).ret_code()));
  }
};

struct TableTest : PortalTest {
  using PortalTest::PortalTest;
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  std::mt19937 random{5};
  int RandomInt(int min, int max) { return std::uniform_int_distribution(min, max)(random); }

  // Lets the game's time pass in steps of 0.1 s until the condition holds, and delivers all messages in each step.
  // Returns whether the condition holds.
  bool RunUntil(const std::function<bool()>& condition, double maxGameSeconds = 2000) {
    for (double seconds = 0; seconds < maxGameSeconds && !condition(); seconds += 0.1) {
      DeliverAllMessages();
      AdvanceClock(0.1);
    }
    return condition();
  }
  void RunFor(double gameSeconds) {
    RunUntil([] { return false; }, gameSeconds);
  }

  // Two players play in a room of their own, with bots, until one of them has received the results of `totalHands`
  // hands. Hands of earlier calls in the same test count, too. At random, the players lose the connection, pause the
  // app, sign in on another device, try to bet all gold in the dice game, leave and return. The table must continue,
  // the sum of gold must stay the same, and the clients must show the same hand as the server has.
  void PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& joinInfo, int totalHands);

 private:
  // One step of PlayWithDisruptions for `player`. Brings a player who is away back to the table. Otherwise disrupts the
  // player at random, or compares ClientHandSnapshot and TableHandSnapshot.
  void RejoinDisruptOrCheck(Gambler& player, Gambler& other, const Common::JoinRoomInfo& joinInfo);
};

// A database file for one test. Destroy the portal first, because SQLite keeps more files beside an open database.
struct TemporaryDatabaseFile {
  const std::string path = testing::TempDir() + "portal" + MakeRandomToken() + ".db";
  ~TemporaryDatabaseFile() { std::filesystem::remove(path); }
};

struct LockedDatabaseTest : TemporaryDatabaseFile, TableTest {
  LockedDatabaseTest() : TableTest(path) {}
  // Locks the database file, as another program may do, until the portal has logged an error. Then clears the log.
  void LockFileUntilPortalLogsError() {
    SQLite::Database other(portal.server.options.databaseFile, SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    EXPECT_TRUE(RunUntil([&] { return !portal.Errors().empty(); }));
    portal.Errors().clear();
  }
};

}  // namespace plazio
