#include "devtools/kit/talk_message.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ASpeechBubbleHidesAfterAFewSecondsOrATap) {
  auto& bubble = *Show(R"(
    <TalkMessage>
      <Sprite.Button name="bubbleBG" picture="badge-pass"> <Label name="text" font="label"/> </Sprite.Button>
    </TalkMessage>)")
                      .Get<TalkMessage>();
  const auto isShown = [&] { return stage.Find("text").IsActive(); };
  EXPECT_FALSE(isShown());
  bubble.Show("Chào");
  stage.RunFor(2s);
  bubble.Show("Chào nhé");
  stage.RunFor(2s);
  EXPECT_TRUE(isShown()) << "the second text was hidden with the first one";
  stage.RunFor(1.1s);  // 3.1 s after the second text; each is shown for 3 s
  EXPECT_FALSE(isShown());

  bubble.Show("Chào");
  finger.Tap(stage.Find("bubbleBG"));
  EXPECT_FALSE(isShown());
}

}  // namespace
}  // namespace plazio
