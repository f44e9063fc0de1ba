#include "toolkit/ui_console.h"

#include "engine/run/testing.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {
namespace {

constexpr int consoleOff = 0, consoleOn = 1;
constexpr Seconds untilNextGestureCounts = 1.1s;  // the console opens or closes at most once per second

struct ConsoleGestureTest : SceneTest {
  ConsoleGestureTest() {
    core.SetUIConsoleMode(consoleOn);
    stage.RunFor(untilNextGestureCounts);  // gestures in the app's first second have no effect
  }
  void Hold(int fingers, Seconds time) {
    for (int i = 1; i <= fingers; ++i) input.Down(i, {100.f * i, 600});
    stage.RunFor(time);
    for (int i = 1; i <= fingers; ++i) input.Up(i, {100.f * i, 600});
    stage.Step();
  }
  BrovikCoreInspector& core = *Show(R"(<BrovikCoreInspector consoleObject="UIConsole"/>)").Get<BrovikCoreInspector>();
};

TEST_F(ConsoleGestureTest, ThreeFingersToggleTheConsole) {
  Hold(2, 0.1s);
  EXPECT_FALSE(UIConsole::IsOpen());
  Hold(3, 0.5s);
  EXPECT_TRUE(UIConsole::IsOpen());
  stage.RunFor(untilNextGestureCounts);
  Hold(3, 0.5s);
  EXPECT_FALSE(UIConsole::IsOpen());
  stage.RunFor(untilNextGestureCounts);
  Hold(3, 1.5s);  // the console opens, and closes again after a second
  EXPECT_FALSE(UIConsole::IsOpen());
}

TEST_F(ConsoleGestureTest, TheMiddleMouseButtonTogglesTheConsole) {
  input.Down(Input::middleButton, {600, 600});
  stage.Step();
  EXPECT_TRUE(UIConsole::IsOpen());
  input.Up(Input::middleButton, {600, 600});
  stage.RunFor(untilNextGestureCounts);
  input.Down(Input::middleButton, {600, 600});
  stage.Step();
  EXPECT_FALSE(UIConsole::IsOpen());
}

TEST_F(ConsoleGestureTest, AConsoleThatIsSwitchedOffStaysClosed) {
  core.SetUIConsoleMode(consoleOff);
  Hold(3, 0.1s);
  EXPECT_FALSE(UIConsole::IsOpen());
}

struct ConsoleTest : SceneTest {
  ConsoleTest() { console.visible = true; }
  void Press(const std::string& button) {  // throws if there is no such button
    gui.Tap(button);
    stage.Step();
    stage.Step();  // now the button shows its new text
  }
  std::vector<std::string> Texts() {
    std::vector<std::string> lines;
    for (const ConsoleMessage& entry : console.Entries()) lines.push_back(entry.messageText);
    return lines;
  }
  UIConsole& console = *UIConsole::Instance();
};

TEST_F(ConsoleTest, ATapExpandsAnError) {
  Print(LogType::Log, "a plain line");
  Print(LogType::Warning, "a warning");
  ExpectError("went wrong");
  Print(LogType::Error, "something went wrong");
  UIConsole::Log("a trace", "where it began", ConsoleMessageType::Trace);
  ASSERT_EQ(console.Entries().size(), 5u);  // the first line reports that the console was created
  const ConsoleMessage& plainLine = console.Entries()[1];
  const ConsoleMessage& error = console.Entries()[3];
  stage.Step();
  Press("[" + error.timestamp + "]: " + error.messageText);
  EXPECT_TRUE(error.expanded);
  EXPECT_FALSE(error.hiddenText.empty());
  EXPECT_ANY_THROW(gui.Tap("[" + plainLine.timestamp + "]: a plain line")) << "a plain line is a button";
}

TEST_F(ConsoleTest, TheListAndTheFontHaveSeveralSizes) {
  stage.Step();
  // Each button shows the current size, and selects the next one. Press throws if the button shows another size.
  for (const char* height : {"1X", "1.5X", "2X", "2.5X", "1X"}) Press(height);
  for (const char* fontSize : {"16pt", "20pt", "24pt", "28pt", "32pt", "16pt"}) Press(fontSize);
}

TEST_F(ConsoleTest, OneCategoryCanBeShownAlone) {
  Print(LogType::Log, "before the category");
  UIConsole::SetCategory(3);
  Print(LogType::Log, "in the category");
  UIConsole::UnsetCategory();
  Print(LogType::Log, "after the category");

  const std::string header = "=========== State Index : 000", footer = "===============================";
  console.ShowCategoryData(3);
  Print(LogType::Log, "not shown");
  EXPECT_EQ(Texts(), (std::vector{header + "3 =====", std::string("in the category"), footer}));
  console.ShowCategoryData(4);
  EXPECT_EQ(Texts(), (std::vector{header + "4 =====", std::string("Not Found Log Data"), footer}));
  stage.Step();
  Press("CLEAR");
  Print(LogType::Log, "shown again");
  EXPECT_EQ(Texts(), std::vector<std::string>{"shown again"});
}

TEST_F(ConsoleTest, AButtonClosesTheConsole) {
  stage.Step();
  Press("HIDE LOG");
  EXPECT_FALSE(UIConsole::IsOpen());
}

}  // namespace
}  // namespace plazio
