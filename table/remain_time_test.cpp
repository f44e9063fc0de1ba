#include "table/remain_time.h"

#include "core/testing.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

std::string TapClock(SceneTest& test) {  // returns the text that is visible after the tap
  test.finger.Tap(test.stage.Find("remainTimeBtn"));
  const Object& text = test.stage.Find("text");
  return text.IsActive() ? text.Get<Label>()->text : "hidden";
}
std::string TimeLeftText(const char* time) {  // what the clock's bubble shows
  return PlayerText(Format(Translate("@Table_PlayTimeLeft"), time)).EscapedForMarkup();
}
int CountVisibleReminders() {
  int count = 0;
  Stage::current->ForEach<NoticeZelto>([&](NoticeZelto&) { ++count; });
  return count;
}

TEST_SCENE(ThePlayerIsAdvisedToRestAfterThreeHours) {
  Show("<RemainTime/>");
  EXPECT_EQ(TapClock(*this), TimeLeftText("03:00"));
  EXPECT_EQ(TapClock(*this), "hidden");
  stage.Step(Seconds(135min));
  EXPECT_EQ(TapClock(*this), TimeLeftText("00:45"));
  EXPECT_EQ(CountVisibleReminders(), 0);
  stage.Step(Seconds(45min));  // also hides the text, which disappears after three seconds
  EXPECT_EQ(CountVisibleReminders(), 1);
  EXPECT_EQ(TapClock(*this), TimeLeftText("03:00")) << "the time did not start again";
}

TEST_SCENE(ATableWithoutTheReminderStillShowsTheTime) {
  Show(R"(<RemainTime reminds="false"/>)");
  stage.Step();  // the time starts
  stage.Step(Seconds(181min));
  EXPECT_EQ(CountVisibleReminders(), 0);
  EXPECT_EQ(TapClock(*this), TimeLeftText("00:00"));
}

TEST(RemainTime, TheTimeIsRoundedUpToWholeMinutes) {
  const std::pair<int, const char*> cases[] = {
      {8100, "02:15"}, {3599, "01:00"}, {61, "00:02"}, {0, "00:00"}, {-1, "00:00"}};
  for (auto& [seconds, text] : cases) EXPECT_EQ(GetTimeString(seconds), text);
}

}  // namespace
}  // namespace plazio
