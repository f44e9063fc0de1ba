#include "engine/run/testing.h"

#include "engine/content/fields.h"
#include "engine/run/difference.h"

namespace engine {

TEST_SCENE(ACoveredButtonGetsNoTaps) {
  auto addButton = [&](int depth) -> Button& {
    Object& object = NewObject(stage.SceneRoot());
    Widget& area = object.Add<Widget>();
    area.size = {100, 100};
    area.depth = depth;
    return object.Add<Button>();
  };
  Button& below = addButton(/*depth=*/0);
  Button& above = addButton(/*depth=*/1);  // in the same place
  int clicksBelow = 0, clicksAbove = 0;
  below.clicked.Add([&] { ++clicksBelow; });
  above.clicked.Add([&] { ++clicksAbove; });
  Step("tap the lower one", [&] { finger.Tap(below.object); });
  EXPECT_EQ(clicksAbove, 1);
  EXPECT_EQ(clicksBelow, 0);
  Step("the upper one is destroyed", [&] { above.object.DestroyAtFrameEnd(); });
  Step("tap again", [&] { finger.Tap(below.object); });
  EXPECT_EQ(clicksBelow, 1);
}

TEST_SCENE(OnlyVisibleDifferencesOfPicturesCount) {
  auto add = [&](Vec3 position, Vec2 size) -> PlainRectangle& {
    PlainRectangle& rectangle = NewObject(stage.SceneRoot()).Add<PlainRectangle>();
    rectangle.object.position = position;
    rectangle.size = size;
    return rectangle;
  };
  PlainRectangle& background = add({0, 0}, {400, 300});
  background.colour = {30, 90, 70, 255};
  PlainRectangle& button = add({0, -50}, {200, 60});
  PlainRectangle& text = add({0, -50}, {120, 3});
  button.colour = {200, 160, 80, 255};
  text.colour = {20, 10, 10, 255};
  Image before = screen.TakeScreenshot();
  auto difference = [&] { return ShareOfDifferentPixels(screen.TakeScreenshot(), before); };
  EXPECT_EQ(difference(), 0);
  text.object.position = {0.7f, -50.6f};  // less than a pixel away
  button.colour = {206, 155, 84, 255};    // nearly the same colour
  EXPECT_EQ(difference(), 0) << "a difference was counted that nobody can see";
  text.object.position = {0, -45};  // 5 pixels higher
  const double differenceOfText = difference(), textShareOfScreen = 120 * 3 / (1280. * 720);
  EXPECT_GT(differenceOfText, textShareOfScreen);  // both the old and the new place of the text differ
  button.size.x = 204;                             // 4 pixels wider
  EXPECT_GT(difference(), differenceOfText);
  screen.SetSize(1280, 640);
  EXPECT_EQ(difference(), 1) << "pictures of different sizes were compared";
}

}  // namespace engine
