#include "widgets/label_set.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AnIconStaysBesideItsLabel) {
  Object& shown = Show(R"(
    <Object>
      <Label.WidgetLabelSet name="label" size="100 30" font="num" text="5,000" moveWidget="icon" padding="4"/> <Sprite name="icon" picture="coin" size="20 20" at="0 7"/>
    </Object>)");
  auto& set = *shown.GetInTree<WidgetLabelSet>();
  Label& label = *shown.GetInTree<Label>();
  using enum WidgetLabelSet::Direction;
  // The label is 100 wide, the padding 4, and half of the icon 10. So the icon's centre is 14 from the label's edge.
  struct {
    float labelPivot;
    WidgetLabelSet::Direction direction;
    float expectedIconX;
  } cases[] = {{0, Right, 114}, {0, Left, -14}, {0.5f, Right, 64}, {0.5f, Left, -64}, {1, Right, 14}, {1, Left, -114}};
  for (auto& c : cases) {
    label.pivot.x = c.labelPivot;
    set.direction = c.direction;
    stage.Step();
    EXPECT_EQ(set.moveWidget->object.position, (Vec3{c.expectedIconX, 7})) << c.labelPivot;
  }
  const float lastX = set.moveWidget->object.position.x;
  set.direction = None;
  label.pivot.x = 0.5f;
  set.SortPosition(label);
  EXPECT_EQ(set.moveWidget->object.position.x, lastX) << "the icon moved although it has no direction";
}

}  // namespace
}  // namespace plazio
