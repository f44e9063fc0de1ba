#include "table/bounder_rect.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AFrameFitsItsGroupAndCanAvoidItsNeighbours) {
  const struct {
    const char* attributes;
    Vec2 centre, size;  // of the frame
  } cases[] = {
      {R"(childs="one")", {10, 0}, {100, 50}},
      {R"(childs="one two")", {75, 0}, {230, 50}},
      {R"(childs="low")", {0, -60}, {40, 80}},  // the pivot of "low" is at its lower edge
      // without isHorizontal or isVertical, the frame may overlap its neighbours
      {R"(childs="wide" outSidesObject="right above")", {0, 0}, {200, 50}},
      {R"(childs="wide" outSidesObject="right" isHorizontal="true")", {-10, 0}, {180, 50}},
      {R"(childs="wide" outSidesObject="left right" isHorizontal="true")", {0, 0}, {160, 50}},
      {R"(childs="wide" outSidesObject="above" isVertical="true")", {0, -2.5f}, {200, 45}},
      // "all" covers "two", so no width is left
      {R"(childs="two" outSidesObject="all" isHorizontal="true")", {190, 0}, {0, 25}},
  };
  for (const auto& [attributes, centre, size] : cases) {
    Object& group = Show(Format(R"(
      <Object>
        <Widget name="frame" pivot="0 0.5"/> <BounderRect name="rule" at="5 -7" bounder="frame" {0}/>
        <Widget name="one" at="10 0" size="100 50"/> <Widget name="two" at="165 0" size="25 12.5" scale="2"/>
        <Widget name="low" at="0 -100" size="40 80" pivot="0.5 0"/> <Widget name="wide" size="200 50"/>
        <Widget name="left" at="-100 0" size="40 40"/> <Widget name="right" at="100 0" size="40 40"/>
        <Widget name="above" at="0 30" size="300 20"/> <Widget name="all" at="150 0" size="900 900"/>
      </Object>)",
                                attributes));
    const BounderRect::Box box = group.FindDescendant("rule")->Get<BounderRect>()->SetPadding();
    const Widget& frame = *group.FindDescendant("frame")->Get<Widget>();
    EXPECT_EQ(frame.size, size) << attributes;
    // The frame's pivot is at its left edge.
    EXPECT_EQ(frame.object.position.Flat(), (Vec2{centre.x - size.x / 2, centre.y})) << attributes;
    // The returned rectangle is relative to "rule".
    EXPECT_EQ(box.Middle(), (Vec2{centre.x - 5, centre.y + 7})) << attributes;
    group.DestroyNow();
  }
}

}  // namespace
}  // namespace plazio
