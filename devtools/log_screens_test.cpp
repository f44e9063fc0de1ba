#include "devtools/log_screens.h"

#include "engine/run/testing.h"
#include "platform/simulated/analytics.h"
#include "toolkit/logger.h"

namespace plazio {
namespace {

TEST_SCENE(TheLogScreenSendsMessagesOfEachKind) {
  SimulatedLogService service;
  stage.LoadScene("LogScreenScene");
  stage.Step();
  auto& sample = *stage.SceneRoot().GetInTree<VelkstromSample>();
  auto press = [&](const char* button) {
    stage.Step();
    DebugGui::current->Tap(button);
    stage.Step();
  };
  press("SendInfo");
  EXPECT_TRUE(service.lines.empty());  // The service has not started.
  Device::appVersion = "1.0.0";
  press("Asset Init");
  press("SendError");
  press("Handled Warn");
  ExpectError("OnDebugGui");
  press("IndexOut");
  press("Send Repeat");
  stage.Advance(1s);
  press("Send Repeat");
  SaveScreenshot("test-log-screen");
  ASSERT_GT(service.lines.size(), 10u);
  EXPECT_EQ(service.lines[0], "Error: ERROR MESSAGE 1");
  EXPECT_TRUE(sample.DebugText().find("Velkstrom.Warn(HANLED WARN MESSAGE, Exception") != std::string::npos);
}

TEST_SCENE(TheLogIsShownOnTheScreen) {
  Object& shown = Show(R"(
    <GUILogger>
      <Object name="labels"> <Label at="0 30"/> <Label/> </Object>
      <Label name="single" at="0 -60"/>
    </GUILogger>)");
  auto& view = *shown.Get<GUILogger>();
  for (const char* text : {"one", "two", "three"}) view.Log(text);
  EXPECT_EQ(shown.FindDescendant("labels")->Children()[1]->Get<Label>()->text, PlayerText("two").EscapedForMarkup());

  SimulatedLogService service;
  service.Initialize("here", "key", "1", 443, false);
  NewObject(stage.SceneRoot()).Add<DebugHanlder>();
  Print(LogType::Log, "a line");
  EXPECT_EQ(service.lines, std::vector<std::string>{"Fatal: a line"});
}

}  // namespace
}  // namespace plazio
