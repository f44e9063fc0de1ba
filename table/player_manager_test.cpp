#include "table/player_manager.h"

#include "core/testing.h"
#include "table/testing.h"

namespace plazio {
namespace {

class FourSeats : public GamePlayerManager<PlayerUI> {
 public:
  std::vector<int> GetSeatOrder(int players) const override {
    return players == 2 ? std::vector{0, 2} : std::vector{0, 1, 2, 3};
  }
  FIELDS(FourSeats, GamePlayerManager)
};
COMPONENT(FourSeats)

struct SeatsTest : SceneTest {
  SeatsTest() {
    seats.SetRoomType(4, RoomType::NONE);
    seats.SetUserSeat(2);
    SitDown(2);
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
  void SitDown(int seat) { seats.JoinPlayer(MakeTestPlayer(seat), false); }
  FourSeats& seats = CreateSeats();
};

TEST_F(SeatsTest, ThePlayerAlwaysSitsAtTheBottom) {
  const struct {
    int size, own;
    std::vector<int> clients;  // positions of the server's seats on the screen; -1 means none
  } cases[] = {{4, 2, {2, 3, 0, 1}}, {4, 0, {0, 1, 2, 3}}, {2, 1, {2, 0}}, {2, 0, {0, 2, -1}}};
  for (auto& c : cases) {
    seats.SetRoomType(c.size, RoomType::NONE);
    seats.SetUserSeat(c.own);
    for (int seat = static_cast<int>(c.clients.size()); seat-- > 0;) SitDown(seat);
    for (size_t seat = 0; seat < c.clients.size(); ++seat) {
      EXPECT_EQ(seats.GetClientIndex(static_cast<int>(seat)), c.clients[seat]) << c.size << c.own << seat;
    }
    EXPECT_TRUE(seats.IsFull());
  }
}

TEST_F(SeatsTest, TheBossMayStartWithEnoughPlayers) {
  auto seatsWithMark = [&](const char* name) {
    std::string shown;
    for (int seat = 0; seat < 4; ++seat) {
      PlayerUI* player = seats.GetPlayerUI(seat);
      if (player && player->object.FindDescendant(name)->IsActive()) shown += std::to_string(seat);
    }
    return shown;
  };
  seats.SetBoss(2);
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
  SitDown(3);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Ranking));
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Poker5));
  SitDown(0);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Poker5));
  seats.SetBoss(3);
  seats.SetBoss(-1);
  seats.SetHostData(0);
  EXPECT_EQ(seatsWithMark("bossMark"), "3");
  EXPECT_EQ(seatsWithMark("hostMark"), "0");
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
  EXPECT_EQ(seatsWithMark("waiting"), "023") << "players who wait for the next hand are not marked";
  seats.SetGameStart();
  EXPECT_EQ(seatsWithMark("bossMark"), "");
  ExpectError("1 player is null");
  seats.LeavePlayer(1);
}

TEST_F(SeatsTest, TheLastSecondsOfATurnTick) {
  // Sounds have consecutive ids, so the difference of two ids is the number of sounds.
  auto playSoundAndGetId = [] { return Sound::Play("e_In").id; };
  const struct {
    float passedSeconds;  // when the timer starts
    Seconds untilGaugeCheck;
    const char* picture;
    float amount;
    Seconds untilJustBeforeTimeout;
    uint32_t tickCount;
  } cases[] = {{0, 4.9s, "turn-arc", 0.51f, 5.05s, 5}, {7.5f, 0.05s, "turn-arc-late", 0.25f, 2.4s, 3}};
  for (const auto& c : cases) {
    int timeoutCount = 0;
    const uint32_t idBefore = playSoundAndGetId();
    stage.Advance(0.1s);  // the same sound does not start again sooner
    seats.User().StartTimer(10, c.passedSeconds, [&] { ++timeoutCount; });
    auto& gauge = *stage.Find("timerGauge").Get<Sprite>();
    stage.Advance(c.untilGaugeCheck);
    EXPECT_EQ(gauge.picture, c.picture);
    EXPECT_NEAR(gauge.amount, c.amount, 0.01f);
    stage.Advance(c.untilJustBeforeTimeout);
    EXPECT_EQ(timeoutCount, 0);
    EXPECT_EQ(playSoundAndGetId() - idBefore - 1, c.tickCount);
    stage.Advance(0.2s);
    EXPECT_EQ(timeoutCount, 1);
    EXPECT_FALSE(gauge.object.IsActive());
  }
}

}  // namespace
}  // namespace plazio
