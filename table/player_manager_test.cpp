#include "table/player_manager.h"

#include "core/testing.h"
#include "table/testing.h"

namespace plazio {
namespace {

class FourSeats : public GamePlayerManager<PlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int playerMaxCount) const override {
    return playerMaxCount == 2 ? std::vector{0, 2} : std::vector{0, 1, 2, 3};
  }
  FIELDS(FourSeats, GamePlayerManager)
};
COMPONENT(FourSeats)

struct SeatsTest : SceneTest {
  static constexpr int ownSeat = 2;  // seat index
  SeatsTest() {
    seats.SetRoomType(/*playerMaxCount=*/4, RoomType::NONE);
    seats.SetUserSeat(ownSeat);
    SitDown(ownSeat);
  }
  FourSeats& CreateSeats() {
    AddTestSeatTemplate(templates);
    return *Show(R"(
      <FourSeats>
        <Object name="playersUI">
          <TestSeat clientIndex="0" at="0 -200"/> <TestSeat clientIndex="1" at="400 0"/>
          <TestSeat clientIndex="2" at="0 200"/> <TestSeat clientIndex="3" at="-400 0"/>
        </Object>
      </FourSeats>)")
                .Get<FourSeats>();
  }
  void SitDown(int seat) { seats.JoinPlayer(MakeTestPlayer(seat), /*isRoomStateWait=*/false); }
  FourSeats& seats = CreateSeats();
};

TEST_F(SeatsTest, TheLocalPlayerSitsAtTheBottom) {
  const struct {
    int seatCount, ownSeat;
    std::vector<int> expectedPositions;  // where the screen shows each of the server's seats; -1: nowhere
  } cases[] = {
      {4, 2, {2, 3, 0, 1}}, {4, 0, {0, 1, 2, 3}}, {2, 1, {2, 0}}, {2, 0, {0, 2, -1}},  // a third player finds no seat
  };
  for (auto& c : cases) {
    seats.SetRoomType(c.seatCount, RoomType::NONE);
    seats.SetUserSeat(c.ownSeat);
    const int playerCount = static_cast<int>(c.expectedPositions.size());
    // The local player gets position 0, even if others sit down earlier.
    for (int seat = playerCount - 1; seat >= 0; --seat) SitDown(seat);
    for (int seat = 0; seat < playerCount; ++seat) {
      EXPECT_EQ(seats.GetClientIndex(seat), c.expectedPositions[seat])
          << "seat " << seat << " of " << c.seatCount << ", own seat " << c.ownSeat;
    }
    EXPECT_TRUE(seats.IsFull());
  }
}

TEST_F(SeatsTest, TheBossMayStartWithEnoughPlayers) {
  seats.SetBoss(ownSeat);
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
  SitDown(3);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Ranking));
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Poker5)) << "two players can start a hand that needs three";
  SitDown(0);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Poker5));
  seats.SetBoss(3);
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
}

TEST_F(SeatsTest, MarksAreShownAtTheSeatsOfTheirPlayers) {
  auto seatsWithMark = [&](const char* name) {  // seat indexes, such as "03"
    std::string marked;
    for (int seat = 0; seat < 4; ++seat) {
      PlayerUI* player = seats.GetPlayerUI(seat);
      if (player && player->object.FindDescendant(name)->IsActive()) marked += std::to_string(seat);
    }
    return marked;
  };
  for (int seat : {3, 0}) SitDown(seat);
  seats.SetBoss(3);
  seats.SetBoss(-1);  // is ignored
  seats.SetHostData(0);
  EXPECT_EQ(seatsWithMark("bossMark"), "3");
  EXPECT_EQ(seatsWithMark("hostMark"), "0");
  EXPECT_EQ(seatsWithMark("waiting"), "023") << "players who wait for the next hand are not marked";
  seats.SetGameStart();
  EXPECT_EQ(seatsWithMark("bossMark"), "") << "the boss is still marked during a hand";
}

TEST_F(SeatsTest, NobodyCanLeaveAFreeSeat) {
  ExpectError("1 player is null");
  seats.LeavePlayer(1);
}

constexpr float turnSeconds = 10;

TEST_F(SeatsTest, TheLastFiveSecondsOfATurnTick) {
  for (const auto& [passedSeconds, tickCount] : {std::pair(0.f, 5u), {7.5f, 3u}}) {
    int timeoutCount = 0;
    SoundCounter sounds;
    seats.User().StartTimer(turnSeconds, passedSeconds, [&] { ++timeoutCount; });
    stage.RunFor(Seconds(turnSeconds - passedSeconds - 0.05f));  // just before the end of the turn
    EXPECT_EQ(timeoutCount, 0);
    EXPECT_EQ(sounds.CountNew(), tickCount);
    stage.RunFor(0.2s);
    EXPECT_EQ(timeoutCount, 1);
    EXPECT_FALSE(stage.Find("timerGauge").IsActive());
  }
}

TEST_F(SeatsTest, TheTimerShowsWhichPartOfTheTurnIsLeft) {
  const auto& gauge = *stage.Find("timerGauge").Get<Sprite>();
  seats.User().StartTimer(turnSeconds, /*flowTime=*/0);
  stage.RunFor(4.9s);
  EXPECT_EQ(gauge.picture, "turn-arc");
  EXPECT_NEAR(gauge.amount, 0.51f, 0.01f);
  seats.User().StartTimer(turnSeconds, /*flowTime=*/7.5f);
  stage.RunFor(0.05s);
  EXPECT_EQ(gauge.picture, "turn-arc-late");
  EXPECT_NEAR(gauge.amount, 0.25f, 0.01f);
}

}  // namespace
}  // namespace plazio
