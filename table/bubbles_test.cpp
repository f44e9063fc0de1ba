#include "table/bubbles.h"

#include "core/testing.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

TEST_SCENE(ABubbleShowsTheLastLineForThreeSeconds) {
  auto& bubble = *Show("<TalkBubble/>").Get<Bubble_TalkMessage>();
  Label& text = *stage.Find("text").Get<Label>();
  bubble.Show("Chào");
  stage.Advance(2s);
  bubble.Show("");
  EXPECT_EQ(text.text, "...");
  EXPECT_GE(stage.Find("bubbleBG").Get<Sprite>()->size.x, 47);
  stage.Advance(2s);
  EXPECT_TRUE(bubble.object.IsActive());
  stage.Advance(1.1s);
  EXPECT_FALSE(bubble.object.IsActive());
  bubble.Show("[b]Chào");
  EXPECT_EQ(text.text, PlayerText("[b]Chào").Shown());
  finger.Tap(bubble);
  EXPECT_FALSE(bubble.object.IsActive()) << "a tap hides it";
}

TEST_SCENE(AnEmoticonMovesTwice) {
  auto& bubble = *Show("<EmoticonBubble/>").Get<Bubble_Emoticon>();
  const std::string& picture = stage.Find("emoticon").Get<Sprite>()->picture;
  for (int unknown : {0, 13, -1}) {
    bubble.ShowAnimationView(unknown);
    EXPECT_FALSE(bubble.object.IsActive());
  }
  bubble.ShowAnimationView(1);
  std::string frames;
  for (; bubble.object.IsActive(); stage.Advance(0.13s)) frames += picture.back();
  EXPECT_EQ(frames, "1234344412343444");
}

TEST_SCENE(AfterThreeHoursABreakWouldDoGood) {
  Show(R"(
    <BubbleManager>
      <Sprite.Button name="remainTimeBtn" picture="btn-icon"/> <TalkBubble name="remainTime" at="0 200"/>
    </BubbleManager>)");
  auto remaining = [&] {
    finger.Tap(stage.Find("remainTimeBtn"));
    return stage.Find("text").IsActive() ? stage.Find("text").Get<Label>()->text : "hidden";
  };
  EXPECT_EQ(remaining(), PlayerText("03:00").Shown());
  EXPECT_EQ(remaining(), "hidden");
  stage.Step(Seconds(135min));
  EXPECT_EQ(remaining(), PlayerText("00:45").Shown());
  auto notices = [&] {
    int count = 0;
    stage.Each<NoticeZelto>([&](NoticeZelto&) { ++count; });
    return count;
  };
  EXPECT_EQ(notices(), 0);
  stage.Step(Seconds(45min));
  EXPECT_EQ(notices(), 1);
  EXPECT_EQ(remaining(), PlayerText("03:00").Shown()) << "it counts anew";
}

TEST(Bubbles, TellWhatIsLeftInWholeMinutes) {
  const std::pair<int, const char*> cases[] = {{8100, "02:15"}, {3599, "01:00"}, {61, "00:02"}, {0, "00:00"}};
  for (auto& [seconds, text] : cases) EXPECT_EQ(BubbleManager::GetTimeString(seconds), text);
}

}  // namespace
}  // namespace plazio
