#include "engine/screen/screen.h"

#include "engine/run/testing.h"
#include "engine/widgets/photo.h"

namespace engine {
namespace {

// Checks nothing. Shows in a preview how a table looks while a popup blurs it.
TEST_SCENE(BlurredTablePreview) {
  templates.Add("Table", R"(
    <Object>
      <Sprite picture="table"/>
      <Sprite name="card" at="-90 -200" picture="card-7-spade" turn="5"/>
      <Sprite at="0 -200" picture="card-8-heart"/>
      <Sprite at="90 -200" picture="card-9-club" turn="-5"/>
      <Sprite at="-560 60" picture="avatar-man" size="90 90"/>
      <Sprite at="560 60" picture="avatar-woman" size="90 90"/>
      <Sprite at="450 -280" picture="btn-primary"/>
    </Object>)");
  templates.Add("Popup", R"(
    <Panel depth="500">
      <Sprite picture="panel" size="480 260"/>
      <Sprite at="-115 -70" picture="btn-secondary" size="210 72"/>
      <Sprite at="115 -70" picture="btn-primary" size="210 72"/>
    </Panel>)");
  CopyTree(templates.Get("Table"), stage.SceneRoot());
  Step("a popup opens", [&] {
    CopyTree(templates.Get("Popup"), stage.SceneRoot());
    screen.BlurPanelsBelow(500);
  });
  stage.Advance(0.1s);
}

TEST_SCENE(OnlyPanelsBelowTheDepthAreBlurred) {
  auto add = [&](int depth, Vec2 place, Colour colour) -> Object& {
    Object& panel = NewObject(stage.SceneRoot());
    panel.position = place;
    panel.Add<Panel>().depth = depth;
    Photo& square = NewObject(panel).Add<Photo>();
    square.image = Image(200, 200);
    for (int i = 0; i < 200 * 200; ++i) square.image.At(i % 200, i / 200) = colour;
    square.size = {200, 200};
    return panel;
  };
  auto seen = [&](int x, int y) {  // design pixels
    screen.DrawIfChanged();
    return screen.TakeScreenshot().At(640 + x, 360 - y);
  };
  Colour green{0, 200, 0}, red{200, 0, 0}, ground = screen.background;
  Object &below = add(0, {-200, 0}, green), &above = add(500, {200, 0}, red);
  EXPECT_EQ(seen(-101, 0), green);

  screen.BlurPanelsBelow(500);
  EXPECT_EQ(seen(-200, 0), green);
  EXPECT_NE(seen(-102, 0), green);  // the edge is blurred on both sides
  EXPECT_NE(seen(-97, 0), ground);
  EXPECT_EQ(seen(102, 0), red);
  EXPECT_EQ(seen(98, 0), ground);
  EXPECT_FALSE(screen.DrawIfChanged());

  above.position.x = 240;
  EXPECT_EQ(seen(142, 0), red);
  EXPECT_EQ(seen(-200, 0), green);
  below.position.y = 300;
  EXPECT_EQ(seen(-200, 0), ground);
  EXPECT_EQ(seen(-200, 300), green);

  screen.BlurPanelsBelow({});
  EXPECT_EQ(seen(-101, 300), green);
  above.SetActive(false);
  screen.BlurPanelsBelow(500);  // everything is below this depth
  EXPECT_NE(seen(-102, 300), green);
  below.SetActive(false);
  EXPECT_EQ(seen(-200, 300), ground);
}

}  // namespace
}  // namespace engine
