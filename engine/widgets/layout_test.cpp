#include "engine/widgets/layout.h"

#include "engine/run/testing.h"

namespace engine {

std::vector<Vec2> PositionsOfChildren(const Object& object) {
  std::vector<Vec2> positions;
  for (auto& child : object.Children()) positions.push_back(child->position.Flat());
  return positions;
}
// Called by GoogleTest when a comparison fails.
void PrintTo(Vec2 position, std::ostream* out) { *out << position.x << ' ' << position.y; }

struct RowsTest : SceneTest {
  RowsTest() { stage.Step(); }
  Object& list = Show(R"(
    <Rows spacing="10" padding="5 5 20 20" align="Left" pivot="0 1">
      <Widget size="100 40"/>
      <Object> <Widget size="60 20" at="0 7"/> </Object>
      <Widget size="80 30" pivot="0 0.5"/>
    </Rows>)");
  Rows& rows = *list.Get<Rows>();
};

TEST_F(RowsTest, PlaceTheirChildrenBelowEachOther) {
  // The first position is the centre of its child: 5 + 100 / 2 from the left edge, 20 + 40 / 2 from the top. The second
  // is 7 below the centre, because the widget is 7 above its object. The third is at the centre of the left side.
  EXPECT_EQ(PositionsOfChildren(list), (std::vector<Vec2>{{55, -40}, {35, -87}, {5, -115}}));
  EXPECT_EQ(rows.Extent(), (Vec2{110, 150}));
}

TEST_F(RowsTest, AreNotArrangedAgainWhileAButtonGrows) {
  list.Children()[2]->position.y = 500;         // a new layout would undo this
  list.Children()[0]->scale = {1.2f, 1.2f, 1};  // a button that grows must not move its neighbours
  stage.Step();
  EXPECT_EQ(list.Children()[2]->position.y, 500);
}

TEST_F(RowsTest, LeaveNoSpaceForAnInactiveChild) {
  list.Children()[1]->SetActive(false);
  EXPECT_EQ(rows.Extent(), (Vec2{110, 120}));  // 150 without the child's 20 and a gap of 10
  EXPECT_EQ(list.Children()[2]->position.Flat(), (Vec2{5, -85}));
}

TEST_F(RowsTest, CanPlaceTheirChildrenSideBySide) {
  rows.flow = Flow::Right;
  stage.Step();
  EXPECT_EQ(PositionsOfChildren(list), (std::vector<Vec2>{{55, -40}, {145, -47}, {185, -40}}));
}

TEST_SCENE(AGridArrangesItsActiveChildrenInLines) {
  // Three active children are in the first line, and the last one is alone in the second. So the grid is 34 wide and 44
  // high, and its centre is at {0, 0}.
  Object& grid = Show(R"(
    <Grid cell="10 20" spacing="2 4" columns="3">
      <Object/> <Object/> <Object/> <Object active="false"/> <Object/>
    </Grid>)");
  Grid& layout = *grid.Get<Grid>();
  auto lastPositionAfterStep = [&] {
    stage.Step();
    return grid.Children().back()->position.Flat();
  };
  EXPECT_EQ(lastPositionAfterStep(), (Vec2{-12, -12}));
  layout.align = Side::Middle;
  EXPECT_EQ(lastPositionAfterStep(), (Vec2{0, -12}));
  layout.upwards = true;
  EXPECT_EQ(lastPositionAfterStep(), (Vec2{0, 12}));
  layout.columns = 0;  // all in one line
  EXPECT_EQ(lastPositionAfterStep(), (Vec2{18, 0}));
  for (auto& child : grid.Children()) child->SetActive(false);
  EXPECT_EQ(layout.Extent(), (Vec2{0, 0}));
}

TEST_SCENE(AnIconStandsBesideItsLabel) {
  Object& scene = Show(R"(
    <Object>
      <Widget name="text" size="100 20"/>
      <Widget.Beside name="icon" at="0 3" size="20 20" label="text" gap="4"/>
    </Object>)");
  Widget& label = *scene.FindDescendant("text")->Get<Widget>();
  Beside& icon = *scene.FindDescendant("icon")->Get<Beside>();
  struct {
    float labelPivot, iconXAtRight, iconXAtLeft;  // half an icon and the gap are 14
  } cases[] = {{0, 100 + 14, -14}, {0.5f, 50 + 14, -50 - 14}, {1, 14, -100 - 14}};
  for (auto& [labelPivot, iconXAtRight, iconXAtLeft] : cases) {
    label.pivot.x = labelPivot;
    icon.side = Side::Right;
    stage.Step();
    EXPECT_EQ(icon.object.position, (Vec3{iconXAtRight, 3}));
    icon.side = Side::Left;
    stage.Step();
    EXPECT_EQ(icon.object.position, (Vec3{iconXAtLeft, 3}));
  }
}

TEST_SCENE(AnIconStandsBesideTheTextOfAWideLabel) {
  Object& scene = Show(R"(
    <Object>
      <Label name="text" size="200 0" text="5,000"/>
      <Widget.Beside name="icon" size="20 20" label="text" gap="4"/>
    </Object>)");
  Label& text = *scene.GetInTree<Label>();
  stage.Step();
  const float gap = 4, halfIconWidth = 10;
  EXPECT_NEAR(scene.FindDescendant("icon")->position.x, text.MeasureText().x / 2 + gap + halfIconWidth, 0.1);
}

// Calls `check` on screens of several shapes.
void OnEachScreenShape(const std::function<void()>& check) {
  for (const auto& [width, height] : {std::pair(2340, 1080), {1024, 768}, {1280, 720}}) {
    SCOPED_TRACE(width);
    Screen::current->SetSize(width, height);
    Stage::current->Step();
    check();
  }
}

TEST_SCENE(AStretchedWidgetFillsTheScreen) {
  Object& scene = Show(R"(
    <Object>
      <Widget name="popup" size="400 300" at="50 0" scale="0.9"> <Widget.Stretch name="dim" screen="true"/> </Widget>
      <Widget.Stretch name="bar" size="0 88" at="0 316" screen="true" height="false"/>
    </Object>)");
  Widget& dim = *scene.FindDescendant("dim")->Get<Widget>();
  Widget& bar = *scene.FindDescendant("bar")->Get<Widget>();
  OnEachScreenShape([&] {
    const Vec2 visible = screen.VisibleSize();
    const float popupScale = 0.9f;
    EXPECT_NEAR(dim.size.x * popupScale, visible.x, 0.01);
    EXPECT_NEAR(dim.size.y * popupScale, visible.y, 0.01);
    EXPECT_NEAR(dim.object.WorldPosition().Length(), 0, 0.01);
    EXPECT_NEAR(bar.size.x, visible.x, 0.01);
    EXPECT_EQ(bar.size.y, 88);
  });
}

TEST_SCENE(AStretchedWidgetFillsItsParentInsideTheMargins) {
  Object& frame = Show(R"(
    <Widget size="400 300" pivot="0 0"> <Widget.Stretch name="rim" margin="10 20 30 40"/> </Widget>)");
  stage.Step();
  const Widget& rim = *frame.FindDescendant("rim")->Get<Widget>();
  const Vec2 sizeInsideMargins{400 - 10 - 20, 300 - 30 - 40};
  EXPECT_EQ(rim.size, sizeInsideMargins);
  EXPECT_EQ(rim.object.position, (Vec3{10 + sizeInsideMargins.x / 2, 40 + sizeInsideMargins.y / 2}));
}

TEST_SCENE(AnObjectKeepsItsDistanceFromTheEdgesOfTheScreen) {
  Object& back = Show(R"(<Widget.AtEdge size="72 72" at="-592 316" edge="Left Top"/>)");
  OnEachScreenShape([&] {
    const Vec2 visible = screen.VisibleSize();
    const Vec2 distanceToEdges{48, 44};  // as on a screen of 1280x720, for which the template is made
    EXPECT_NEAR(back.position.x, distanceToEdges.x - visible.x / 2, 0.01);
    EXPECT_NEAR(back.position.y, visible.y / 2 - distanceToEdges.y, 0.01);
  });
}

TEST_SCENE(ACopyAlsoKeepsItsDistanceFromTheEdgesOfTheScreen) {
  Object& back = Show(R"(<Widget.AtEdge size="72 72" at="-592 316" edge="Left Top"/>)");
  screen.SetSize(1024, 768);
  stage.Step();
  Object& copy = CopyTree(back, stage.SceneRoot());
  screen.SetSize(2340, 1080);
  stage.Step();
  EXPECT_EQ(copy.position, back.position);
}

}  // namespace engine
