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
    std::vector<int> positions;  // where the screen shows each of the server's seats; -1: nowhere
  } cases[] = {
      {4, 2, {2, 3, 0, 1}}, {4, 0, {0, 1, 2, 3}}, {2, 1, {2, 0}}, {2, 0, {0, 2, -1}},  // a third player finds no seat
  };
  for (auto& c : cases) {
    seats.SetRoomType(c.seatCount, RoomType::NONE);
    seats.SetUserSeat(c.ownSeat);
    const int playerCount = static_cast<int>(c.positions.size());
    for (int seat = playerCount - 1; seat >= 0; --seat) SitDown(seat);
    for (int seat = 0; seat < playerCount; ++seat) {
      EXPECT_EQ(seats.GetClientIndex(seat), c.positions[seat])
          << "seat " << seat << " of " << c.seatCount << ", own seat " << c.ownSeat;
    }
    EXPECT_TRUE(seats.IsFull());
  }
}

TEST_F(SeatsTest, TheBossMayStartWithEnoughPlayers) {
  auto seatsWithMark = [&](const char* name) {  // seat indexes, such as "03"
    std::string marked;
    for (int seat = 0; seat < 4; ++seat) {
      PlayerUI* player = seats.GetPlayerUI(seat);
      if (player && player->object.FindDescendant(name)->IsActive()) marked += std::to_string(seat);
    }
    return marked;
  };
  seats.SetBoss(ownSeat);
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
  SitDown(3);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Ranking));
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Poker5)) << "two players can start a hand that needs three";
  SitDown(0);
  EXPECT_TRUE(seats.IsAvailableGameStart(RoomType::Poker5));
  seats.SetBoss(3);
  seats.SetBoss(-1);  // is ignored
  seats.SetHostData(0);
  EXPECT_EQ(seatsWithMark("bossMark"), "3");
  EXPECT_EQ(seatsWithMark("hostMark"), "0");
  EXPECT_FALSE(seats.IsAvailableGameStart(RoomType::Ranking));
  EXPECT_EQ(seatsWithMark("waiting"), "023") << "players who wait for the next hand are not marked";
  seats.SetGameStart();
  EXPECT_EQ(seatsWithMark("bossMark"), "");
  ExpectError("1 player is null");
  seats.LeavePlayer(1);  // this seat is free
}

TEST_F(SeatsTest, TheLastSecondsOfATurnTick) {
  // Sounds have consecutive ids, so the difference of two ids is the number of sounds.
  auto playSoundAndGetId = [] { return Sound::Play("e_In").id; };
  const struct {
    float passedSeconds;  // when the timer starts
    Seconds untilGaugeCheck;
    const char* gaugePicture;
    float gaugeAmount;  // the part of the time that is left
    Seconds untilJustBeforeTimeout;
    uint32_t tickCount;
  } cases[] = {{0, 4.9s, "turn-arc", 0.51f, 5.05s, 5}, {7.5f, 0.05s, "turn-arc-late", 0.25f, 2.4s, 3}};
  constexpr float turnSeconds = 10;
  for (const auto& c : cases) {
    int timeoutCount = 0;
    const uint32_t idBefore = playSoundAndGetId();
    stage.Advance(0.1s);  // the same sound does not start again sooner
    seats.User().StartTimer(turnSeconds, c.passedSeconds, [&] { ++timeoutCount; });
    auto& gauge = *stage.Find("timerGauge").Get<Sprite>();
    stage.Advance(c.untilGaugeCheck);
    EXPECT_EQ(gauge.picture, c.gaugePicture);
    EXPECT_NEAR(gauge.amount, c.gaugeAmount, 0.01f);
    stage.Advance(c.untilJustBeforeTimeout);
    EXPECT_EQ(timeoutCount, 0);
    const uint32_t soundsSinceStart = playSoundAndGetId() - idBefore - 1;
    EXPECT_EQ(soundsSinceStart, c.tickCount);
    stage.Advance(0.2s);
    EXPECT_EQ(timeoutCount, 1);
    EXPECT_FALSE(gauge.object.IsActive());
  }
}

}  // namespace
}  // namespace plazio
