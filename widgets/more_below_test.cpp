#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AListFadesWhereItGoesOn) {
  Object& list = Show(R"(
    <Panel.Scroll size="300 200" clip="true">
      <Sprite name="content" picture="shelf" size="300 260"/> <MoreBelow name="shade"/>
    </Panel.Scroll>)");
  auto shade = [&] {
    stage.Step();
    return list.FindBelow("shade")->Get<Sprite>()->alpha;
  };
  EXPECT_EQ(shade(), 1);
  list.Get<Scroll>()->SetAmount(1);
  EXPECT_EQ(shade(), 0);
}

}  // namespace
}  // namespace plazio
