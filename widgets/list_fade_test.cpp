#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AListFadesAtTheEdgeWithMoreRows) {
  Object& list = Show(R"(
    <Panel.Scroll size="300 200" clip="true">
      <Sprite name="content" picture="shelf" size="300 260"/> <ListFade/>
    </Panel.Scroll>)");
  auto fadeAlphas = [&] {
    stage.Step();
    return std::pair(list.FindDescendant("above")->Get<Sprite>()->alpha,
                     list.FindDescendant("below")->Get<Sprite>()->alpha);
  };
  EXPECT_EQ(fadeAlphas(), std::pair(0.f, 1.f));
  list.Get<Scroll>()->SetNormalizedPosition(1);
  EXPECT_EQ(fadeAlphas(), std::pair(1.f, 0.f));
}

}  // namespace
}  // namespace plazio
