// For tests: a player at a table of any game, who knows only what the server has sent. Each game derives a class that
// plays its hands. PlayWithDisruptions then tests the table; see tienlen_gambler_testing.h.
#pragma once
#include <filesystem>

#include "portal/table.h"
#include "portal/testing.h"
#include "protocol/RoomCommonProto.pb.h"

namespace plazio {

inline Common::JoinRoomInfo MakeJoinInfo(int64_t stake, int type, int size = 4, const std::string& password = "") {
  Common::JoinRoomInfo wish;
  wish.set_seed_money(stake);
  wish.set_room_type(type);
  wish.set_max_user(size);
  wish.set_password(password);
  return wish;
}

class Gambler : public TestClient {
 public:
  Gambler(PortalTest& test, int64_t account, const std::string& run, Common::GameType game = Common::TIENLEN);

  Common::EnterChannelToC EnterChannel(const std::string& channel = "FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel.empty() ? "" : FindGame(game)->channelPrefix + ':' + channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  std::string CreateRoom(const Common::JoinRoomInfo& wish) {  // returns a text such as "sits TIENLEN:FREE-1#8 RetOk"
    user->CreateRoom(Payload().Add(wish));
    return WaitForEvent();
  }
  std::string JoinRoom(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(MakeJoinInfo(0, 0, 0, password)));
    return WaitForEvent();
  }
  std::string AutoJoinRoom(const Common::JoinRoomInfo& wish, bool orCreate = false) {
    user->AutoJoinRoom(orCreate, Payload().Add(wish));
    return WaitForEvent();
  }
  void PauseApp() {  // as the app does when it goes to the background
    Common::ExitRoomToS sleep;
    sleep.set_is_pause(true);
    user->Send(sleep);
  }
  void Reconnect();  // with a new connection

  virtual void OpenTable() = 0;  // asks for the room and says that the player is ready, as the game's client does
  virtual std::string ClientSnapshot() const = 0;  // what the client knows about the running hand
  virtual std::string TableSnapshot(Table&) = 0;   // the same text, made from the table's own state

  const int64_t account;
  int seat = -1, finishedHands = 0;  // hands whose result the player has seen
  bool hasSeenResult = false;        // since the last check
  bool isAutoReady = false;          // starts hands as soon as that is allowed, and is ready again after each result
  std::vector<int> exitCodes;        // exit_type * 10 + seat

 protected:
  void FinishHand(int64_t sumOfChanges, float level);  // level: the player's own; 0 if they were not in the hand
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
  template <class R> void RecordJoinResult(bool ok, const std::string& room, const Payload& payload) {
    events.push_back((ok ? "sits " + room : "stands") + ' ' +
                     EnumValueName(payload.Read<R>().value_or(R()).ret_code()));
  }
};

struct TableTest : PortalTest {
  using PortalTest::PortalTest;
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
  std::mt19937 random{5};
  int RandomInt(int least, int most) { return std::uniform_int_distribution(least, most)(random); }

  // Runs in steps of 0.1 s until the condition holds, and delivers all messages in each step. Returns whether it holds.
  bool RunUntil(const std::function<bool()>& holds, double most = 2000) {
    for (double time = 0; time < most && !holds(); time += 0.1) {
      DeliverAllMessages();
      Advance(0.1);
    }
    return holds();
  }

  // Two players play the given number of hands in a room of their own, with bots. At random, they lose the connection,
  // pause the app, sign in on another device, bet all gold at the dice, leave and return. The table must go on, the sum
  // of gold must stay the same, and a player who returns must see what the table holds.
  void PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& wish, int hands);
};

struct DatabaseFile {  // must outlive its portal, which keeps further files beside this one while it runs
  const std::string path = testing::TempDir() + "portal" + MakeToken() + ".db";
  ~DatabaseFile() { std::filesystem::remove(path); }
};

struct LockedDatabaseTest : DatabaseFile, TableTest {  // Another program locks the database file for a while.
  LockedDatabaseTest() : TableTest(path) {}
  void LockUntilAnError() {
    SQLite::Database other(portal.server.options.databaseFile, SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    EXPECT_TRUE(RunUntil([&] { return !portal.Errors().empty(); }));
    portal.Errors().clear();
  }
};

}  // namespace plazio
