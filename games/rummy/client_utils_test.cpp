#include "games/rummy/client_utils.h"

#include <gtest/gtest.h>

namespace plazio {
namespace {

TEST(RummyClientUtils, AmountsFromAMillionAreShortened) {
  EXPECT_EQ(MakeStringMoneyRangeK(0), "0");
  EXPECT_EQ(MakeStringMoneyRangeK(999'999), "999,999");
  EXPECT_EQ(MakeStringMoneyRangeK(1'000'000), "1,000K");
  EXPECT_EQ(MakeStringMoneyRangeK(-1'234'567), "1,235K");  // without the sign
  EXPECT_EQ(MakeStringMoneyRangeK(INT64_MIN), "9,223,372,036,854,776K");
}

TEST(RummyClientUtils, TheVoiceMatchesTheGender) {
  const int man = 1, woman = 2;
  EXPECT_EQ(GetSoundNameByGender(man, "051"), "11051");
  EXPECT_EQ(GetSoundNameByGender(woman, "051"), "12051");
}

TEST(RummyClientUtils, CardsFanOutOnAnArc) {
  struct Point {
    float x, y;
  };
  const float radius = 100;
  const Point top{0, 0}, centre{0, -radius};  // of the circle
  float angle = 0;
  const Point left = RotateByDistance(top, centre, radius, angle);
  EXPECT_NEAR(angle, 60, 0.01);  // the two points and the centre form a triangle with equal sides
  EXPECT_NEAR(left.x, -86.6, 0.01);
  EXPECT_NEAR(left.y, -50, 0.01);
  const Point right = RotateByDistance(top, centre, -radius, angle);
  EXPECT_NEAR(right.x, 86.6, 0.01);
  // No point of the circle is that far away. The result is the opposite point.
  const Point opposite = RotateByDistance(top, centre, 10 * radius, angle);
  EXPECT_NEAR(opposite.y, -2 * radius, 0.01);
}

}  // namespace
}  // namespace plazio
