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
}

class BlurTest : public SceneTest {
 protected:
  static constexpr int popupDepth = 500;
  // Design pixels from the centre of the screen.
  static constexpr int squareSide = 200, tableCentreX = -200, tableRightEdge = -100;
  static constexpr int popupCentreX = 200, popupLeftEdge = 100;

  Object& AddPanelWithSquare(int depth, Vec2 position, Colour colour) {
    Object& panel = NewObject(stage.SceneRoot());
    panel.position = position;
    panel.Add<Panel>().depth = depth;
    Photo& square = NewObject(panel).Add<Photo>();
    square.image = Image(squareSide, squareSide);
    for (int y = 0; y < squareSide; ++y) {
      for (int x = 0; x < squareSide; ++x) square.image.At(x, y) = colour;
    }
    square.size = {squareSide, squareSide};
    return panel;
  }

  const Colour green{0, 200, 0}, red{200, 0, 0}, background = screen.background;
  Object& table = AddPanelWithSquare(/*depth=*/0, {tableCentreX, 0}, green);
  Object& popup = AddPanelWithSquare(popupDepth, {popupCentreX, 0}, red);
};

TEST_F(BlurTest, OnlyPanelsBelowTheDepthAreBlurred) {
  EXPECT_EQ(ColourAt({tableRightEdge - 1, 0}), green);
  screen.BlurPanelsBelow(popupDepth);
  EXPECT_EQ(ColourAt({tableCentreX, 0}), green);
  EXPECT_NE(ColourAt({tableRightEdge - 2, 0}), green) << "the table's edge is sharp";
  EXPECT_NE(ColourAt({tableRightEdge + 3, 0}), background) << "the table's edge is sharp";
  EXPECT_EQ(ColourAt({popupLeftEdge + 2, 0}), red) << "the popup is blurred";
  EXPECT_EQ(ColourAt({popupLeftEdge - 2, 0}), background) << "the popup is blurred";
  screen.BlurPanelsBelow({});
  EXPECT_EQ(ColourAt({tableRightEdge - 1, 0}), green) << "the table is still blurred";
}

TEST_F(BlurTest, ABlurredScreenIsNotDrawnAgainWithoutAChange) {
  screen.BlurPanelsBelow(popupDepth);
  EXPECT_TRUE(screen.DrawToBackBufferIfChanged());
  EXPECT_FALSE(screen.DrawToBackBufferIfChanged());
}

TEST_F(BlurTest, PanelsCanMoveWhileSomeAreBlurred) {
  screen.BlurPanelsBelow(popupDepth);
  EXPECT_EQ(ColourAt({tableCentreX, 0}), green);
  constexpr int popupMovement = 40;
  popup.position.x += popupMovement;
  EXPECT_EQ(ColourAt({popupLeftEdge + popupMovement + 2, 0}), red);
  EXPECT_EQ(ColourAt({tableCentreX, 0}), green);
  const int newTableY = 300;
  table.position.y = newTableY;
  EXPECT_EQ(ColourAt({tableCentreX, 0}), background);
  EXPECT_EQ(ColourAt({tableCentreX, newTableY}), green);
}

TEST_F(BlurTest, AllPanelsCanBeBlurred) {
  popup.SetActive(false);
  screen.BlurPanelsBelow(popupDepth);
  EXPECT_NE(ColourAt({tableRightEdge - 2, 0}), green);
  table.SetActive(false);
  EXPECT_EQ(ColourAt({tableCentreX, 0}), background) << "the blurred table is still visible";
}

}  // namespace
}  // namespace engine
