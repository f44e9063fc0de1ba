#include "engine/run/testing.h"

namespace engine {
namespace {

PlainRectangle& AddTranslucentSquare(Object& parent, float side, float turnDegrees) {
  PlainRectangle& square = NewObject(parent).Add<PlainRectangle>();
  square.size = {side, side};
  square.colour.a = 128;
  square.object.rotation.z = turnDegrees;
  return square;
}

TEST_SCENE(TurnedQuadsHaveNeitherSeamsNorGaps) {
  screen.background = {0, 0, 0, 255};
  AddTranslucentSquare(stage.SceneRoot(), 200, 33);
  Image picture = screen.TakeScreenshot();
  int covered = 0;
  for (int y = 0; y < 720; ++y) {
    for (int x = 0; x < 1280; ++x) {
      int red = picture.At(x, y).r;
      ASSERT_TRUE(red == 0 || red == 128) << red << " at " << x << " " << y;
      covered += red == 128;
    }
  }
  EXPECT_NEAR(covered, 200 * 200, 60);
}

TEST_SCENE(AClippingPanelHidesWhatIsOutsideIt) {
  screen.background = {0, 0, 0, 255};
  Panel& panel = NewObject(stage.SceneRoot()).Add<Panel>();
  panel.clip = true;
  panel.size = {50, 100};
  AddTranslucentSquare(panel.object, 200, 0);
  Image picture = screen.TakeScreenshot();
  // The panel covers the pixels from {615, 310} to {664, 409}.
  EXPECT_EQ(picture.At(615, 360).r, 128);
  EXPECT_EQ(picture.At(614, 360).r, 0);
  EXPECT_EQ(picture.At(640, 310).r, 128);
  EXPECT_EQ(picture.At(640, 309).r, 0);
  panel.size.x = 0;  // without width it shows nothing, like a banner before it opens
  EXPECT_EQ(screen.TakeScreenshot().At(640, 360).r, 0);
}

}  // namespace
}  // namespace engine
