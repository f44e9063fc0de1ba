#include "engine/run/testing.h"

#include "engine/content/fields.h"
#include "engine/run/difference.h"

namespace engine {

TEST_SCENE(ACoveredButtonGetsNoTaps) {
  auto add = [&](int depth) -> Button& {
    Object& object = NewObject(stage.SceneRoot());
    Widget& area = object.Add<Widget>();
    area.size = {100, 100};
    area.depth = depth;
    return object.Add<Button>();
  };
  Button &below = add(0), &above = add(1);
  int lower = 0, upper = 0;
  below.clicked.Add([&] { ++lower; });
  above.clicked.Add([&] { ++upper; });
  Step("tap both", [&] { finger.Tap(below.object); });
  EXPECT_EQ(upper, 1);
  EXPECT_EQ(lower, 0);
  Step("the upper one is destroyed", [&] { above.object.DestroyAtFrameEnd(); });
  Step("tap again", [&] { finger.Tap(below.object); });
  EXPECT_EQ(lower, 1);
}

// Differences too small to be seen are ignored.
TEST_SCENE(PicturesDifferOnlyIfAPersonWouldSeeIt) {
  auto add = [&](Vec3 place, Vec2 size) -> PlainRectangle& {
    PlainRectangle& plate = NewObject(stage.SceneRoot()).Add<PlainRectangle>();
    plate.object.position = place;
    plate.size = size;
    return plate;
  };
  add({0, 0}, {400, 300}).colour = {30, 90, 70, 255};
  PlainRectangle &button = add({0, -50}, {200, 60}), &text = add({0, -50}, {120, 3});
  button.colour = {200, 160, 80, 255};
  text.colour = {20, 10, 10, 255};
  Image before = screen.TakeScreenshot();
  auto difference = [&] { return ShareOfDifferentPixels(screen.TakeScreenshot(), before); };
  EXPECT_EQ(difference(), 0);
  text.object.position = {0.7f, -50.6f};
  button.colour = {206, 155, 84, 255};
  EXPECT_EQ(difference(), 0);
  text.object.position = {0, -45};
  EXPECT_GT(difference(), 0.0003);
  button.size.x = 204;
  EXPECT_GT(difference(), 0.0005);
  screen.SetSize(1280, 640);
  EXPECT_EQ(difference(), 1);
}

}  // namespace engine
