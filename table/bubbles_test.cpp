#include "table/bubbles.h"

#include "core/testing.h"
#include "table/chat_bubbles.h"

namespace plazio {
namespace {

TEST_SCENE(ABubbleShowsTheLastMessageForThreeSeconds) {
  auto& bubble = *Show("<TalkBubble/>").Get<Bubble_TalkMessage>();
  bubble.Show("Chào");
  stage.RunFor(2s);
  bubble.Show("cả nhà");
  EXPECT_EQ(stage.Find("text").Get<Label>()->text, PlayerText("cả nhà").EscapedForMarkup());
  stage.RunFor(2s);  // four seconds after the first message, and two after the second
  EXPECT_TRUE(bubble.object.IsActive());
  stage.RunFor(1.1s);
  EXPECT_FALSE(bubble.object.IsActive());
}

TEST_SCENE(AnEmptyMessageShowsThreeDotsInABubbleOfMinimumWidth) {
  Show("<TalkBubble/>").Get<Bubble_TalkMessage>()->Show("");
  EXPECT_EQ(stage.Find("text").Get<Label>()->text, "...");
  constexpr float minWidth = 47;
  EXPECT_GE(stage.Find("bubbleBG").Get<Sprite>()->size.x, minWidth) << "the bubble is too narrow";
}

TEST_SCENE(MarkupInAMessageHasNoEffect) {
  Show("<TalkBubble/>").Get<Bubble_TalkMessage>()->Show("[b]Chào");
  EXPECT_EQ(stage.Find("text").Get<Label>()->text, PlayerText("[b]Chào").EscapedForMarkup());
}

TEST_SCENE(ATapHidesABubble) {
  auto& bubble = *Show("<TalkBubble/>").Get<Bubble_TalkMessage>();
  bubble.Show("Chào");
  finger.Tap(bubble);
  EXPECT_FALSE(bubble.object.IsActive()) << "a tap did not hide the bubble";
}

TEST_SCENE(ALongMessageDoesNotCoverTheTable) {
  auto& bubble = *Show("<TalkBubble/>").Get<Bubble_TalkMessage>();
  auto& item = *Show("<ChatBubbleItem/>").Get<ChatBubbleItem>();
  constexpr float maxHeight = 170;  // the height of five lines
  for (const std::string& text : {std::string(400, '\n'), std::string(400, 'W')}) {
    bubble.Show(text);
    EXPECT_LT(stage.Find("bubbleBG").Get<Sprite>()->size.y, maxHeight);
    item.ShowMessage(text, /*emoticonOrZero=*/0);
    EXPECT_LT(stage.Find("TxtMessager").Get<Label>()->MeasureText().y, maxHeight);
  }
}

TEST_SCENE(AnEmoticonPlaysItsAnimationTwice) {
  auto& bubble = *Show("<EmoticonBubble/>").Get<Bubble_Emoticon>();
  const std::string& picture = stage.Find("emoticon").Get<Sprite>()->picture;
  constexpr Seconds pictureTime = 0.13s;
  bubble.ShowAnimationView(/*emoticon=*/1);
  std::string frames;
  while (bubble.object.IsActive()) {
    frames += picture.back();
    stage.RunFor(pictureTime);
  }
  EXPECT_EQ(frames, "1234344412343444");
}

TEST_SCENE(AnUnknownEmoticonIsNotShown) {
  auto& bubble = *Show("<EmoticonBubble/>").Get<Bubble_Emoticon>();
  for (int unknown : {0, 13, -1}) {
    bubble.ShowAnimationView(unknown);
    EXPECT_FALSE(bubble.object.IsActive());
  }
}

}  // namespace
}  // namespace plazio
