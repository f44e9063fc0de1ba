// Tests that the tables of each game count the progress of that game's missions.
#include "portal/maubinh_table.h"
#include "portal/rummy_gambler_testing.h"
#include "portal/tienlen_gambler_testing.h"
#include "portal/xito_gambler_testing.h"
#include "protocol/room_types.h"

namespace plazio {
namespace {

struct MissionsTest : TableTest {
  std::map<int, int64_t> progress;  // by MissionGoal; without the missions that count in all games
  void CollectMissionProgress(Gambler& player) {
    Common::LoadPlazioMissionRequest request;
    request.set_load_mission_daily(true);
    request.set_load_mission_legacy(true);
    const auto reply = player.Ask<Common::LoadPlazioMissionResponse>(request);
    for (auto* missions : {&reply.missiondaily(), &reply.missionlegacy()}) {
      for (auto& mission : *missions) {
        if (mission.category()) progress[mission.requirement_type()] += mission.progress();  // category 0: all games
      }
    }
  }
  // Creates a room and plays in it until the player wins a hand. Then adds the player's missions to `progress`.
  void WinHandAndCollectProgress(Gambler& player, const Common::JoinRoomInfo& joinInfo) {
    portal.SetGoldSilently(player.account, 1'000'000);
    player.getsReadyAndStartsHands = true;
    player.EnterChannel();
    player.CreateRoom(joinInfo);
    player.SendTableOpened();
    EXPECT_TRUE(TryRunUntil([&] {
      return portal.server.database.QueryNumberOrZero("SELECT 1 FROM deeds WHERE account = ? AND deed = ?",
                                                      player.account, MissionGoal::WinAnyGame) != 0;
    }));
    CollectMissionProgress(player);
    player.user->Send(Common::ExitRoomToS());  // Otherwise this player could get the next preset deal.
    EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(player.account); }));
  }
  // In Tien len, a player bombs the opponent's two of hearts with four fours, and then wins.
  void WinWithBombAndCollectProgress();
  static constexpr int64_t stake = 100;
};

class IdlePlayer : public Gambler {  // never acts; the table plays the cards
 public:
  using Gambler::Gambler;
  void SendTableOpened() override { user->Send(Common::RoomInfoRequest()); }
  std::string ClientHandSnapshot() const override { return ""; }
  std::string TableHandSnapshot(Table&) override { return ""; }
};

void MissionsTest::WinWithBombAndCollectProgress() {
  TienlenGambler opponent(*this, minh, "opponent"), bomber(*this, lan, "bomber");
  opponent.isPlayedByTest = bomber.isPlayedByTest = true;
  opponent.EnterChannel();
  bomber.EnterChannel();
  portal.QueuePresetDeal({CardNumbers("2h 6h"), CardNumbers("4h 4d 4c 4s 7h")}, /*leaderSeat=*/0);
  opponent.CreateRoom(MakeJoinInfo(stake, TienlenRoomType::Winner, /*maxPlayers=*/2));
  bomber.JoinRoom(opponent.RoomId());
  opponent.SendTableOpened();
  bomber.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return opponent.turnSeat == opponent.seat; }));
  opponent.ThrowCards(CardNumbers("2h"));
  ASSERT_TRUE(TryRunUntil([&] { return bomber.turnSeat == bomber.seat; }));
  bomber.ThrowCards(CardNumbers("4h 4d 4c 4s"));
  // The table plays the bomber's last card.
  ASSERT_TRUE(TryRunUntil([&] { return bomber.receivedHandResults == 1; }));
  CollectMissionProgress(bomber);
}

TEST_F(MissionsTest, EveryMissionForAGameIsCountedAtItsTable) {
  XitoGambler xitoPlayer(*this, portal.MakeAccount("Xito"), "xito");
  WinHandAndCollectProgress(xitoPlayer, MakeJoinInfo(stake, sevenCardRoom, /*maxPlayers=*/5));
  RummyGambler rummyPlayer(*this, portal.MakeAccount("Rummy"), "rummy");
  WinHandAndCollectProgress(rummyPlayer, MakeJoinInfo(stake, int(RummyRoomType::MISSION_CHAIN)));
  IdlePlayer maubinhPlayer(*this, portal.MakeAccount("Maubinh"), "maubinh", Common::TUVO);
  // Cards whose numbers differ by 13 have the same rank. So the first hand has six pairs, which win outright.
  portal.QueuePresetDeal(
      {{0, 13, 1, 14, 2, 15, 3, 16, 4, 17, 5, 18, 12}, {6, 19, 32, 8, 21, 10, 23, 25, 38, 27, 40, 42, 43}});
  WinHandAndCollectProgress(maubinhPlayer, MakeJoinInfo(stake, int(TuvoRoomType::Tradition), /*maxPlayers=*/2));
  WinWithBombAndCollectProgress();

  EXPECT_FALSE(progress.empty());
  for (auto [goal, times] : progress) EXPECT_GT(times, 0) << "no table counts the mission goal " << goal;
}

}  // namespace
}  // namespace plazio
