#include "engine/run/testing.h"

#include "engine/content/fields.h"

namespace engine {

TEST_SCENE(CoveredButtonDoesNotAnswer) {
  auto add = [&](int depth) -> Button& {
    Object& object = NewObject(stage.Scene());
    Widget& area = object.Add<Widget>();
    area.size = {100, 100};
    area.depth = depth;
    return object.Add<Button>();
  };
  Button &below = add(0), &above = add(1);
  int lower = 0, upper = 0;
  below.clicked.Add([&] { ++lower; });
  above.clicked.Add([&] { ++upper; });
  Step("tap both", [&] { finger.Tap(below.object); });
  EXPECT_EQ(upper, 1);
  EXPECT_EQ(lower, 0);
  Step("the upper one goes", [&] { above.object.Destroy(); });
  Step("tap again", [&] { finger.Tap(below.object); });
  EXPECT_EQ(lower, 1);
}

}  // namespace engine
