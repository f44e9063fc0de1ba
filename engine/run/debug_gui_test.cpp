#include "engine/run/debug_gui.h"

#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

class Console : public Component {  // a list of lines, and on its right two buttons and a text field
 public:
  std::vector<std::string> lines;
  std::string fieldText;
  float scrollOffset = 1e9f;  // far beyond the end, so the panel shows the newest line
  int fontSize = 16;

 private:
  void OnDebugGui() override {
    const float screenWidth = DebugGui::ScreenSize().x, rightColumn = screenWidth - 240;
    if (DebugGui::Button({rightColumn, 0, 200, 80}, "CLEAR", {.size = 24})) lines.clear();
    if (DebugGui::Button({rightColumn, 80, 200, 80}, std::to_string(fontSize) + "pt", {.size = 24})) fontSize += 4;
    DebugGui::TextField({rightColumn, 160, 200, 40}, fieldText, {.size = 20, .align = TextAlign::Left});
    const DebugGui::Rect list{40, 0, screenWidth - 280, 320};
    DebugGui::TouchBlockingBackground(list);
    DebugGui::Scroll(list, scrollOffset, [&] {
      const float lineWidth = list.w - 10;  // leaves space for the scroll bar
      float y = 0;
      for (auto& line : lines) {
        DebugTextStyle style{.size = float(fontSize), .colour = {255, 220, 80, 255}, .align = TextAlign::Left};
        float height = DebugGui::TextHeight(line, lineWidth, style);
        DebugGui::Text({0, y, lineWidth, height}, line, style);
        y += height;
      }
    });
  }
};

class BackgroundOverClearButton : public Component {
  void OnDebugGui() override {
    DebugGui::BringNextElementsToFront();
    DebugGui::TouchBlockingBackground({1040, 0, 100, 40});
  }
};

class FailingPanel : public Component {
  void OnDebugGui() override { throw std::runtime_error("a panel that fails"); }
};

TEST_SCENE(AConsoleCanBeScrolled) {
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  for (int i = 0; i < 40; ++i) {
    console.lines.push_back("[12:00:" + std::to_string(10 + i) +
                            "]: a line that is so long that it has to go on below, " +
                            "where it can be read as well as above if the letters are not too small for that");
  }
  Step("it shows the newest lines", [] {});
  const float newestLineOffset = console.scrollOffset;  // no longer far beyond the end
  EXPECT_GT(newestLineOffset, 500);
  EXPECT_LT(newestLineOffset, 5000);
  Step("it is scrolled by 200 pixels", [&] {
    EXPECT_TRUE(gui.HandleFingerDown(1, {300, 100}));
    EXPECT_FALSE(gui.HandleFingerDown(2, {300, 500}));  // a second finger, below the console
    for (int y = 100; y <= 300; y += 50) EXPECT_TRUE(gui.HandleFingerMove(1, {300, float(y)}));
    EXPECT_TRUE(gui.HandleFingerUp(1, {300, 300}));
  });
  EXPECT_FLOAT_EQ(console.scrollOffset, newestLineOffset - 200);
}

TEST_SCENE(AButtonOfAPanelCanBeTapped) {
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  stage.Step();
  Step("larger letters", [&] { gui.Tap("16pt"); });
  EXPECT_EQ(console.fontSize, 20);
}

TEST_SCENE(AFieldOfAPanelTakesTypedText) {
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  stage.Step();
  Step("the empty text field is touched", [&] { gui.Tap(""); });
  Step("a word is typed", [&] {
    EXPECT_TRUE(gui.HandleTypedText("Tiê"));
    EXPECT_TRUE(gui.HandleTypedText("\bến"));
  });
  EXPECT_EQ(console.fieldText, "Tiến");
}

TEST_SCENE(AFailingPanelDoesNotStopTheOthers) {
  NewObject(stage.SceneRoot()).Add<FailingPanel>();
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();
  ExpectError("OnDebugGui: a panel that fails");
  stage.Step();
  ExpectError("OnDebugGui: a panel that fails");
  Step("a button of the other panel is tapped", [&] { gui.Tap("16pt"); });
  EXPECT_EQ(console.fontSize, 20);
}

// Returns false if the touch goes to the game.
bool TapPanel(Vec2 point) {
  const bool isTakenByPanel = DebugGui::current->HandleFingerDown(1, point);
  DebugGui::current->HandleFingerUp(1, point);
  return isTakenByPanel;
}
constexpr Vec2 onClearButton{1100, 20}, belowConsole{1100, 500};

TEST_SCENE(APanelTakesTouchesFromTheGameBelowIt) {
  EXPECT_FALSE(TapPanel(onClearButton));  // there is no console yet
  NewObject(stage.SceneRoot()).Add<Console>();
  stage.Step();
  EXPECT_TRUE(TapPanel(onClearButton));
  EXPECT_FALSE(TapPanel(belowConsole));
}

TEST_SCENE(AnElementInFrontTakesTheTouchesOfAButton) {
  BackgroundOverClearButton& background = NewObject(stage.SceneRoot()).Add<BackgroundOverClearButton>();
  Console& console = NewObject(stage.SceneRoot()).Add<Console>();  // added later, so usually in front
  console.lines = {"one"};
  stage.Step();
  EXPECT_TRUE(TapPanel(onClearButton));
  stage.Step();
  EXPECT_FALSE(console.lines.empty()) << "the button below the background was clicked";
  background.object.DestroyNow();
  stage.Step();
  EXPECT_TRUE(TapPanel(onClearButton));
  stage.Step();
  EXPECT_TRUE(console.lines.empty());
}

}  // namespace
}  // namespace engine
