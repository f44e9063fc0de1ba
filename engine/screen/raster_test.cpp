#include "engine/run/testing.h"

namespace engine {
namespace {

// What a screenshot shows of a half transparent white square on black. Where a square's two triangles leave a gap, the
// screenshot is black. Where they overlap, it is brighter.
constexpr int halfWhite = 128;

void AddHalfTransparentSquare(Object& parent, float side, float turnDegrees = 0) {
  PlainRectangle& square = NewObject(parent).Add<PlainRectangle>();
  square.size = {side, side};
  square.colour.a = 128;
  square.object.rotation.z = turnDegrees;
}

TEST_SCENE(TurnedQuadsHaveNeitherGapsNorOverlaps) {
  screen.background = {0, 0, 0, 255};
  constexpr float side = 200, turnDegrees = 33;
  AddHalfTransparentSquare(stage.SceneRoot(), side, turnDegrees);
  Image picture = screen.TakeScreenshot();
  int coveredPixels = 0;
  for (int y = 0; y < picture.Height(); ++y) {
    for (int x = 0; x < picture.Width(); ++x) {
      int red = picture.At(x, y).r;
      ASSERT_TRUE(red == 0 || red == halfWhite) << red << " at " << x << " " << y;
      if (red == halfWhite) ++coveredPixels;
    }
  }
  constexpr double roundingAtEdges = 60;  // pixels; a pixel on an edge is either covered or not
  EXPECT_NEAR(coveredPixels, side * side, roundingAtEdges);
}

TEST_SCENE(AClippingPanelHidesWhatIsOutsideIt) {
  screen.background = {0, 0, 0, 255};
  Panel& panel = NewObject(stage.SceneRoot()).Add<Panel>();
  panel.clip = true;
  panel.size = {50, 100};
  AddHalfTransparentSquare(panel.object, 200);  // larger than the panel
  Image picture = screen.TakeScreenshot();
  const int centreX = 640, centreY = 360;  // the screen and the panel have the same centre
  const int panelLeft = centreX - 25, panelTop = centreY - 50;
  EXPECT_EQ(picture.At(panelLeft, centreY).r, halfWhite);
  EXPECT_EQ(picture.At(panelLeft - 1, centreY).r, 0);
  EXPECT_EQ(picture.At(centreX, panelTop).r, halfWhite);
  EXPECT_EQ(picture.At(centreX, panelTop - 1).r, 0);
  panel.size.x = 0;  // a panel without width hides its content, like a banner before it opens
  EXPECT_EQ(screen.TakeScreenshot().At(centreX, centreY).r, 0);
}

}  // namespace
}  // namespace engine
