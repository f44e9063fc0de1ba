// Tests that the tables of each game count the progress of that game's missions.
#include "portal/maubinh_table.h"
#include "portal/rummy_gambler_testing.h"
#include "portal/tienlen_gambler_testing.h"
#include "portal/xito_gambler_testing.h"

namespace plazio {
namespace {

struct MissionsTest : TableTest {
  std::map<int, int64_t> progress;  // of all missions that belong to one game, by MissionGoal
  void AddProgressOf(Gambler& player) {
    Common::LoadPlazioMissionRequest request;
    request.set_load_mission_daily(true);
    request.set_load_mission_legacy(true);
    const auto reply = player.Ask<Common::LoadPlazioMissionResponse>(request);
    for (auto* missions : {&reply.missiondaily(), &reply.missionlegacy()}) {
      for (auto& mission : *missions) {
        if (mission.category()) progress[mission.requirement_type()] += mission.progress();
      }
    }
  }
  // Creates a room and plays in it until the player has won a hand.
  void PlayAndWin(Gambler& player, const Common::JoinRoomInfo& joinInfo) {
    portal.SetGoldSilently(player.account, 1'000'000);
    player.keepsStartingHands = true;
    player.EnterChannel();
    player.CreateRoom(joinInfo);
    player.SendTableOpenedAndReady();
    EXPECT_TRUE(RunUntil([&] {
      return portal.server.database.QueryNumberOrZero("SELECT 1 FROM deeds WHERE account = ? AND deed = ?",
                                                      player.account, MissionGoal::WinAnyGame) != 0;
    }));
    AddProgressOf(player);
    player.user->Send(Common::ExitRoomToS());  // The next preset deal is not for this player.
    EXPECT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(player.account); }));
  }
};

class IdlePlayer : public Gambler {  // never acts; the table plays the cards
 public:
  using Gambler::Gambler;
  void SendTableOpenedAndReady() override { user->Send(Common::RoomInfoRequest()); }
  std::string ClientHandSnapshot() const override { return ""; }
  std::string TableHandSnapshot(Table&) override { return ""; }
};

TEST_F(MissionsTest, EveryMissionForAGameIsCountedAtItsTable) {
  XitoGambler xitoPlayer(*this, portal.MakeAccount("Seven"), "one");
  PlayAndWin(xitoPlayer, MakeJoinInfo(100, 1, 5));
  RummyGambler rummyPlayer(*this, portal.MakeAccount("First"), "two");
  PlayAndWin(rummyPlayer, MakeJoinInfo(100, 0));
  IdlePlayer maubinhPlayer(*this, portal.MakeAccount("Six"), "three", Common::TUVO);
  portal.QueuePresetDeal(
      {{0, 13, 1, 14, 2, 15, 3, 16, 4, 17, 5, 18, 12},  // six pairs, which win outright; the other hand does not
       {6, 19, 32, 8, 21, 10, 23, 25, 38, 27, 40, 42, 43}},
      0);
  PlayAndWin(maubinhPlayer, MakeJoinInfo(100, 0, 2));

  TienlenGambler one(*this, minh, "four"), two(*this, lan, "five");
  one.isPlayedByTest = two.isPlayedByTest = true;
  one.EnterChannel();
  two.EnterChannel();
  portal.QueuePresetDeal({{1, 5}, {3, 16, 29, 42, 6}}, 0);  // a red two, and four fours
  one.CreateRoom(MakeJoinInfo(100, 2, 2));
  two.JoinRoom(one.RoomId());
  one.SendTableOpenedAndReady();
  two.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return one.turnSeat == one.seat; }));
  one.ThrowCards({1});
  ASSERT_TRUE(RunUntil([&] { return two.turnSeat == two.seat; }));
  two.ThrowCards({3, 16, 29, 42});
  ASSERT_TRUE(RunUntil([&] { return two.receivedHandResults == 1; }));  // The table plays the player's last card.
  AddProgressOf(two);

  EXPECT_FALSE(progress.empty());
  for (auto [goal, times] : progress) EXPECT_GT(times, 0) << "no table counts the mission goal " << goal;
}

}  // namespace
}  // namespace plazio
