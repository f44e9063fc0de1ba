#include "toolkit/ui_console.h"

#include "engine/run/testing.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {
namespace {

TEST_SCENE(ThreeFingersOpenAndCloseTheConsole) {
  auto& core = *Show(R"(<BrovikCoreInspector consoleObject="UIConsole"/>)").Get<BrovikCoreInspector>();
  core.SetUIConsoleMode(0);
  stage.Advance(1.1s);  // gestures in the app's first second have no effect
  UIConsole& console = *UIConsole::Instance();
  auto hold = [&](int fingers, Seconds time) {
    for (int i = 1; i <= fingers; ++i) input.Down(i, {100.f * i, 600});
    stage.Advance(time);
    for (int i = 1; i <= fingers; ++i) input.Up(i, {100.f * i, 600});
    stage.Step();
  };
  hold(3, 0.1s);
  EXPECT_FALSE(console.visible) << "the console opened although it is switched off";
  core.SetUIConsoleMode(1);
  hold(2, 0.1s);
  EXPECT_FALSE(console.visible);
  hold(3, 0.5s);
  EXPECT_TRUE(console.visible);
  stage.Advance(1s);
  hold(3, 1.5s);
  // While the fingers rest, the console closes, and opens again after a second.
  EXPECT_TRUE(console.visible);
  stage.Advance(1s);
  input.Down(Input::middleButton, {600, 600});
  stage.Step();
  EXPECT_FALSE(console.visible);
}

TEST_SCENE(TheConsoleShowsAndFiltersPrintedLines) {
  UIConsole& console = *UIConsole::Instance();
  console.visible = true;
  Print(LogType::Log, "a plain line");
  Print(LogType::Warning, "a warning");
  UIConsole::SetCategory(3);
  ExpectError("went wrong");
  Print(LogType::Error, "something went wrong");
  UIConsole::UnsetCategory();
  UIConsole::Log("a trace", "where it began", ConsoleMessageType::Trace);
  ASSERT_EQ(console.Entries().size(), 5u);  // the first line reports that the console was created
  const ConsoleMessage& plainLine = console.Entries()[1];
  const ConsoleMessage& error = console.Entries()[3];
  stage.Step();
  auto press = [&](const std::string& button) {
    gui.Tap(button);
    stage.Step();
    stage.Step();  // now the button shows its new text
  };
  press("[" + error.timestamp + "]: " + error.messageText);
  EXPECT_TRUE(error.expanded && !error.hiddenText.empty());
  EXPECT_ANY_THROW(gui.Tap("[" + plainLine.timestamp + "]: a plain line")) << "a plain line is a button";
  for (const char* height : {"1X", "1.5X", "2X", "2.5X", "1X"}) press(height);
  for (const char* size : {"16pt", "20pt", "24pt", "28pt", "32pt", "16pt"}) press(size);

  auto texts = [&] {
    std::vector<std::string> lines;
    for (const ConsoleMessage& entry : console.Entries()) lines.push_back(entry.messageText);
    return lines;
  };
  const std::string header = "=========== State Index : 000", footer = "===============================";
  console.ShowCategoryData(3);
  Print(LogType::Log, "not shown");
  EXPECT_EQ(texts(), (std::vector{header + "3 =====", std::string("something went wrong"), footer}));
  console.ShowCategoryData(4);
  EXPECT_EQ(texts(), (std::vector{header + "4 =====", std::string("Not Found Log Data"), footer}));
  stage.Step();
  press("CLEAR");
  Print(LogType::Log, "shown again");
  EXPECT_EQ(texts(), std::vector<std::string>{"shown again"});
  press("HIDE LOG");
  EXPECT_FALSE(UIConsole::IsOpen());
}

}  // namespace
}  // namespace plazio
