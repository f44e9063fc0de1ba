#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AListFadesWhereItGoesOn) {
  Object& list = Show(R"(
    <Panel.Scroll size="300 200" clip="true">
      <Sprite name="content" picture="shelf" size="300 260"/> <ListFade/>
    </Panel.Scroll>)");
  auto shades = [&] {
    stage.Step();
    return std::pair(list.FindBelow("above")->Get<Sprite>()->alpha, list.FindBelow("below")->Get<Sprite>()->alpha);
  };
  EXPECT_EQ(shades(), std::pair(0.f, 1.f));
  list.Get<Scroll>()->SetAmount(1);
  EXPECT_EQ(shades(), std::pair(1.f, 0.f));
}

}  // namespace
}  // namespace plazio
