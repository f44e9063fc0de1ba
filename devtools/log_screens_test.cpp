#include "devtools/log_screens.h"

#include "engine/run/testing.h"
#include "platform/simulated/analytics.h"
#include "toolkit/logger.h"

namespace plazio {
namespace {

TEST_SCENE(TheButtonsOfTheLogScreenSendMessages) {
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
  EXPECT_TRUE(service.sentLines.empty()) << "the service sent a line before it started";
  Device::appVersion = "1.0.0";  // Without a version, "Asset Init" does not start the service.
  press("Asset Init");
  press("SendError");
  press("Handled Warn");
  ExpectError("OnDebugGui");
  press("IndexOut");     // throws an exception, which is logged
  press("Send Repeat");  // sends a message every 0.1 s
  stage.RunFor(1s);
  press("Send Repeat");  // stops
  SaveScreenshotIfRequested("test-log-screen");
  const auto repeatedMessages = std::ranges::count_if(
      service.sentLines, [](const std::string& line) { return line.starts_with("Info: SendRepeat"); });
  ASSERT_GT(repeatedMessages, 5);
  EXPECT_EQ(service.sentLines[0], "Error: ERROR MESSAGE 1");
  EXPECT_NE(sample.DebugLog().find("Velkstrom.Warn(HANLED WARN MESSAGE, Exception"), std::string::npos);
}

TEST_SCENE(TheNewestTextIsShownAboveTheOthers) {
  Object& shown = Show(R"(
    <GUILogger>
      <Object name="labels"> <Label at="0 30"/> <Label/> </Object>
      <Label name="single" at="0 -60"/>
    </GUILogger>)");
  auto& view = *shown.Get<GUILogger>();
  for (const char* text : {"one", "two", "three"}) view.Log(text);
  const auto& labels = shown.FindDescendant("labels")->Children();
  EXPECT_EQ(labels[0]->Get<Label>()->text, PlayerText("three").EscapedForMarkup());
  EXPECT_EQ(labels[1]->Get<Label>()->text, PlayerText("two").EscapedForMarkup());
}

TEST_SCENE(EachLineOfTheLogIsSentAsACrashReport) {
  SimulatedLogService service;
  service.Initialize("address", "key", "version", /*port=*/443, /*enableSyncStart=*/false);
  std::vector<std::string> crashReports;
  service.crashSentDelegate.push_back([&](const std::string& message) { crashReports.push_back(message); });
  NewObject(stage.SceneRoot()).Add<DebugHanlder>();
  Print(LogType::Log, "a line");
  EXPECT_EQ(crashReports, std::vector<std::string>{"a line"});
}

}  // namespace
}  // namespace plazio
