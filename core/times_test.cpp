#include "core/times.h"

#include <gtest/gtest.h>

namespace plazio {
namespace {

using namespace std::chrono_literals;

TEST(Times, AreShownInTheTimeZoneOfVietnam) {
  // ConvertHourFromSeconds takes milliseconds, in spite of its name.
  auto shownTime = [](std::chrono::milliseconds since1970) { return ConvertHourFromSeconds(since1970.count()); };
  EXPECT_EQ(shownTime(0h), "07:00:00");
  EXPECT_EQ(shownTime(17h + 30min + 5s), "00:30:05");
  EXPECT_EQ(shownTime(24h * 20000 + 18h), "01:00:00");  // in 2024
  EXPECT_EQ(MakeDateTime(0, vietnamOffsetHours), DateTime(7h));
}

TEST(Times, AfterTheYear9999CountAsItsLastDay) {
  EXPECT_EQ(FormatDateTime(MakeDateTime(std::numeric_limits<int64_t>::max(), vietnamOffsetHours)),
            "31 - 12 - 9999  07:00");  // midnight UTC
}

TEST(Times, DurationsAreShownWithoutTheirHours) {
  EXPECT_EQ(ConvertTimeFromSecond(65), "01 : 05");
  EXPECT_EQ(ConvertTimeFromSecond(3725), "02 : 05");
}

TEST(Times, TheServersDatesAreShownWithoutSeconds) {
  EXPECT_EQ(FormatDateTime(ParseIsoDateTime("2020-05-26 21:40:07").value()), "26 - 05 - 2020  21:40");
  EXPECT_EQ(FormatDateTime(ParseIsoDateTime("2020-05-26").value()), "26 - 05 - 2020  00:00");
}

TEST(Times, AnImpossibleDateIsNotRead) {
  for (const char* text : {"", "yesterday", "2020-13-01 10:00:00", "2021-02-29"})
    EXPECT_FALSE(ParseIsoDateTime(text)) << text;
}

}  // namespace
}  // namespace plazio
