// For tests: a player at a table of any game, who goes by nothing but what the portal tells him. A game derives one
// that plays its hands; PlayRoughly then tries its table, see tienlen_gambler_testing.h.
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

  Common::EnterChannelToC Enter(const std::string& channel = "FREE-1") {
    Common::EnterChannelToS request;
    request.set_channel_id(channel.empty() ? "" : FindGame(game)->channelPrefix + ':' + channel);
    return Ask<Common::EnterChannelToC>(request);
  }
  std::string Create(const Common::JoinRoomInfo& wish) {  // "sits TIENLEN:FREE-1#8 RetOk"
    user->CreateRoom(Payload().Add(wish));
    return Next();
  }
  std::string Join(const std::string& id, const std::string& password = "") {
    user->JoinRoom(id, Payload().Add(MakeJoinInfo(0, 0, 0, password)));
    return Next();
  }
  std::string AutoJoin(const Common::JoinRoomInfo& wish, bool orCreate = false) {
    user->AutoJoinRoom(orCreate, Payload().Add(wish));
    return Next();
  }
  void PauseApp() {  // as his app says when he looks at another one
    Common::ExitRoomToS sleep;
    sleep.set_is_pause(true);
    user->Send(sleep);
  }
  void Reconnect();  // on a new line

  virtual void OpenTable() = 0;  // asks for the room and says that he is ready, as the game's client does
  virtual std::string ClientSnapshot() const = 0;  // what he has been told about a running hand
  virtual std::string TableSnapshot(Table&) = 0;   // and what the table holds of that, in the same words

  const int64_t account;
  int seat = -1, finishedHands = 0;  // that he has seen to their end
  bool hasSeenResult = false;        // just now
  bool isAutoReady = false;          // starts hands as soon as he may, and goes on after each
  std::vector<int> exitCodes;        // exit_type * 10 + seat

 protected:
  void SeeResult(int64_t sumOfChanges, float level);  // his own; 0: he did not play
  template <class M> void CheckHandResult(const M& result) {
    int64_t sum = 0;
    float level = 0;
    for (auto& info : result.game_result_infos()) {
      sum += info.change_money();
      if (info.seat_index() == seat) level = info.level();
    }
    SeeResult(sum, level);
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

  // Time passes in steps of a tenth of a second, and everybody hears all that is said in each.
  bool Play(const std::function<bool()>& holds, double most = 2000) {
    for (double time = 0; time < most && !holds(); time += 0.1) {
      DeliverAllMessages();
      Advance(0.1);
    }
    return holds();
  }

  // Both play so many hands in a room of their own, with bots. Their lines drop, their apps sleep, another device takes
  // over, they bet their purse at the dice, leave and come back at any moment: no table stands still, gold only changes
  // hands, and whoever is back knows what the table holds.
  void PlayWithDisruptions(Gambler& one, Gambler& two, const Common::JoinRoomInfo& wish, int hands);
};

struct DatabaseFile {  // goes after its portal, which has further files beside it until it ends
  const std::string path = testing::TempDir() + "portal" + MakeToken() + ".db";
  ~DatabaseFile() { std::filesystem::remove(path); }
};

struct LockedDatabase : DatabaseFile, TableTest {  // now and then, by somebody who looks at its file
  LockedDatabase() : TableTest(path) {}
  void LockUntilAnError() {
    SQLite::Database other(portal.server.options.database, SQLite::OPEN_READWRITE);
    other.exec("BEGIN EXCLUSIVE");
    EXPECT_TRUE(Play([&] { return !portal.Errors().empty(); }));
    portal.Errors().clear();
  }
};

}  // namespace plazio
