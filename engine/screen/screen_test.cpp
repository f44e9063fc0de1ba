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
  constexpr int popupDepth = 500, side = 200;
  auto addPanelWithSquare = [&](int depth, Vec2 place, Colour colour) -> Object& {
    Object& panel = NewObject(stage.SceneRoot());
    panel.position = place;
    panel.Add<Panel>().depth = depth;
    Photo& square = NewObject(panel).Add<Photo>();
    square.image = Image(side, side);
    for (int y = 0; y < side; ++y) {
      for (int x = 0; x < side; ++x) square.image.At(x, y) = colour;
    }
    square.size = {side, side};
    return panel;
  };
  auto colourAt = [&](int x, int y) {  // design pixels from the middle of the screen
    screen.DrawIfChanged();            // otherwise TakeScreenshot would force another redraw
    return screen.TakeScreenshot().At(640 + x, 360 - y);
  };
  const Colour green{0, 200, 0}, red{200, 0, 0}, background = screen.background;
  Object& table = addPanelWithSquare(0, {-200, 0}, green);
  Object& popup = addPanelWithSquare(popupDepth, {200, 0}, red);
  const int tableMiddle = -200, tableRightEdge = -100, popupLeftEdge = 100;
  EXPECT_EQ(colourAt(tableRightEdge - 1, 0), green);

  screen.BlurPanelsBelow(popupDepth);
  EXPECT_EQ(colourAt(tableMiddle, 0), green);
  EXPECT_NE(colourAt(tableRightEdge - 2, 0), green) << "the table's edge is sharp";
  EXPECT_NE(colourAt(tableRightEdge + 3, 0), background) << "the table's edge is sharp";
  EXPECT_EQ(colourAt(popupLeftEdge + 2, 0), red) << "the popup is blurred";
  EXPECT_EQ(colourAt(popupLeftEdge - 2, 0), background) << "the popup is blurred";
  EXPECT_FALSE(screen.DrawIfChanged()) << "a blurred screen is drawn again without a change";

  // What moves is drawn in its new place, above and below the blur.
  popup.position.x += 40;
  EXPECT_EQ(colourAt(popupLeftEdge + 40 + 2, 0), red);
  EXPECT_EQ(colourAt(tableMiddle, 0), green);
  const int newTableY = 300;
  table.position.y = newTableY;
  EXPECT_EQ(colourAt(tableMiddle, 0), background);
  EXPECT_EQ(colourAt(tableMiddle, newTableY), green);

  screen.BlurPanelsBelow({});
  EXPECT_EQ(colourAt(tableRightEdge - 1, newTableY), green);
  popup.SetActive(false);
  screen.BlurPanelsBelow(popupDepth);  // now all panels are below this depth
  EXPECT_NE(colourAt(tableRightEdge - 2, newTableY), green);
  table.SetActive(false);
  EXPECT_EQ(colourAt(tableMiddle, newTableY), background);
}

}  // namespace
}  // namespace engine
