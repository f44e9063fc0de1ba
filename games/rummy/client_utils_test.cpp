#include "games/rummy/client_utils.h"

#include <gtest/gtest.h>

namespace plazio {
namespace {

TEST(RummyClientUtils, AmountsFromAMillionAreShortened) {
  EXPECT_EQ(MakeStringMoneyRangeK(0), "0");
  EXPECT_EQ(MakeStringMoneyRangeK(999'999), "999,999");
  EXPECT_EQ(MakeStringMoneyRangeK(1'000'000), "1,000K");
  EXPECT_EQ(MakeStringMoneyRangeK(-1'234'567), "1,235K");
  EXPECT_EQ(MakeStringMoneyRangeK(INT64_MIN), "9,223,372,036,854,776K");
}

TEST(RummyClientUtils, TheVoiceMatchesTheGender) {
  EXPECT_EQ(GetSoundNameByGender(1, "051"), "11051");
  EXPECT_EQ(GetSoundNameByGender(2, "051"), "12051");
}

TEST(RummyClientUtils, CardsFanOutOnAnArc) {
  struct Point {
    float x, y;
  };
  const Point bottom{0, 0}, centre{0, -100};
  float angle = 0;
  const Point left = RotateByDistance(bottom, centre, 100.0f, angle);
  EXPECT_NEAR(angle, 60, 0.01);  // the chord is as long as the radius
  EXPECT_NEAR(left.x, -86.6, 0.01);
  EXPECT_NEAR(left.y, -50, 0.01);
  EXPECT_NEAR(RotateByDistance(bottom, centre, -100.0f, angle).x, 86.6, 0.01);
  // The result is at most the opposite point of the circle.
  EXPECT_NEAR(RotateByDistance(bottom, centre, 1000.0f, angle).y, -200, 0.01);
}

}  // namespace
}  // namespace plazio
