#include "core/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ANearlySquareScreenShowsTheSecondChild) {
  Object& parent = Show(R"(<AspectRatioSwitch> <Object name="wide"/> <Object name="square"/> </AspectRatioSwitch>)");
  auto shown = [&](int width, int height) {
    screen.SetSize(width, height);
    stage.Step();
    return std::string(parent.FindDescendant("wide")->IsActive() ? "wide" : "") +
           (parent.FindDescendant("square")->IsActive() ? "square" : "");
  };
  EXPECT_EQ(shown(1280, 720), "wide");
  EXPECT_EQ(shown(2048, 1536), "square");
  EXPECT_EQ(shown(2340, 1080), "wide");
}

}  // namespace
}  // namespace plazio
