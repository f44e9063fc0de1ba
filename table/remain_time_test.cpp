#include "table/remain_time.h"

#include "core/testing.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

TEST_SCENE(ThePlayerIsAdvisedToRestAfterThreeHours) {
  Object& clock = Show("<RemainTime/>");
  auto tapClock = [&] {  // returns the text that is visible after the tap
    finger.Tap(stage.Find("remainTimeBtn"));
    return stage.Find("text").IsActive() ? stage.Find("text").Get<Label>()->text : "hidden";
  };
  auto timeLeftText = [](const char* time) {
    return PlayerText(Format(Translate("@Table_PlayTimeLeft"), time)).EscapedForMarkup();
  };
  EXPECT_EQ(tapClock(), timeLeftText("03:00"));
  EXPECT_EQ(tapClock(), "hidden");
  stage.Step(Seconds(135min));
  EXPECT_EQ(tapClock(), timeLeftText("00:45"));
  auto noticeCount = [&] {
    int count = 0;
    stage.ForEach<NoticeZelto>([&](NoticeZelto&) { ++count; });
    return count;
  };
  EXPECT_EQ(noticeCount(), 0);
  stage.Step(Seconds(45min));
  EXPECT_EQ(noticeCount(), 1);
  EXPECT_EQ(tapClock(), timeLeftText("03:00")) << "the time did not start again";

  clock.DestroyNow();
  Show(R"(<RemainTime reminds="false"/>)");
  stage.Step();
  stage.Step(Seconds(181min));
  EXPECT_EQ(noticeCount(), 1) << "a table without the reminder showed it";
  EXPECT_EQ(tapClock(), timeLeftText("00:00"));
}

TEST(RemainTime, TheTimeIsRoundedUpToWholeMinutes) {
  const std::pair<int, const char*> cases[] = {
      {8100, "02:15"}, {3599, "01:00"}, {61, "00:02"}, {0, "00:00"}, {-1, "00:00"}};
  for (auto& [seconds, text] : cases) EXPECT_EQ(GetTimeString(seconds), text);
}

}  // namespace
}  // namespace plazio
