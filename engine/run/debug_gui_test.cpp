#include "engine/run/debug_gui.h"

#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

class Console : public Component {
 public:
  std::vector<std::string> lines;
  std::string filter;
  float offset = 1e9f;  // scrolled to the newest line
  int size = 16;

 private:
  void OnDebugGui() override {
    Vec2 screen = DebugGui::ScreenSize();
    if (DebugGui::Button({screen.x - 240, 0, 200, 80}, "CLEAR", {.size = 24})) lines.clear();
    if (DebugGui::Button({screen.x - 240, 80, 200, 80}, std::to_string(size) + "pt", {.size = 24})) size += 4;
    DebugGui::TextField({screen.x - 240, 160, 200, 40}, filter, {.size = 20, .align = TextAlign::Left});
    DebugGui::Box({40, 0, screen.x - 280, 320});
    DebugGui::Scroll({40, 0, screen.x - 280, 320}, offset, [&] {
      float y = 0, width = screen.x - 290;
      for (auto& line : lines) {
        DebugTextStyle style{.size = float(size), .colour = {255, 220, 80, 255}, .align = TextAlign::Left};
        float height = DebugGui::TextHeight(line, width, style);
        DebugGui::Text({0, y, width, height}, line, style);
        y += height;
      }
    });
  }
};

class Cover : public Component {  // a box in front of the console's CLEAR button
  void OnDebugGui() override {
    DebugGui::Text({40, 600, 400, 30}, "under the black box");
    DebugGui::BringNextElementsToFront();
    DebugGui::Box({1040, 0, 100, 40});
    throw std::runtime_error("a panel that fails");
  }
};

TEST_SCENE(AConsoleCanBeScrolledAndTypedInto) {
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  for (int i = 0; i < 40; ++i) {
    console.lines.push_back("[12:00:" + std::to_string(10 + i) +
                            "]: a line that is so long that it has to go on below, " +
                            "where it can be read as well as above if the letters are not too small for that");
  }
  Step("it shows the newest lines", [] {});
  float end = console.offset;
  EXPECT_TRUE(end > 500 && end < 5000) << end;
  Step("it is scrolled", [&] {
    EXPECT_TRUE(gui.HandleFingerDown(1, {300, 100}));
    EXPECT_FALSE(gui.HandleFingerDown(2, {300, 500}));
    for (int y = 100; y <= 300; y += 50) EXPECT_TRUE(gui.HandleFingerMove(1, {300, float(y)}));
    EXPECT_TRUE(gui.HandleFingerUp(1, {300, 300}));
  });
  EXPECT_NEAR(console.offset, end - 200, 51);
  Step("larger letters", [&] { gui.Tap("16pt"); });
  EXPECT_EQ(console.size, 20);

  Step("the field is touched", [&] { gui.Tap(""); });
  Step("a word is typed", [&] {
    EXPECT_TRUE(gui.HandleTypedText("Tiê"));
    EXPECT_TRUE(gui.HandleTypedText("\bến"));
  });
  EXPECT_EQ(console.filter, "Tiến");
}

TEST_SCENE(APanelTakesTouchesFromTheGameBelowIt) {
  auto tap = [&](Vec2 place) {  // Returns false if the touch went to the game.
    bool taken = gui.HandleFingerDown(1, place);
    gui.HandleFingerUp(1, place);
    stage.Step();
    return taken;
  };
  EXPECT_FALSE(tap({1100, 40}));
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  console.lines = {"one"};
  ExpectError("OnDebugGui: a panel that fails");
  Cover& cover = NewObject(stage.SceneRoot()).Add<Cover>();
  stage.Step();
  ExpectError("a panel that fails");
  EXPECT_TRUE(tap({1100, 20}));
  EXPECT_FALSE(console.lines.empty());  // the box in front of the button took the touch
  cover.object.DestroyNow();
  stage.Step();
  EXPECT_TRUE(tap({1100, 20}));
  EXPECT_TRUE(console.lines.empty());
  EXPECT_FALSE(tap({1100, 500}));
}

}  // namespace
}  // namespace engine
