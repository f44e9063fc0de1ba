#include "devtools/samples/service_samples.h"

#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"
#include "platform/simulated/analytics.h"

namespace plazio {
namespace {

TEST_SCENE(TheBuildTypeDecidesHowTheLogServiceStarts) {
  SimulatedLogService service;
  service.sampleSettings = {"https://localhost", "key", "1.0.0", Velkstrom::BuildType::Beta};
  auto openSceneAndReadTarget = [&] {
    stage.LoadScene("LogServiceScene");
    stage.Advance(0.1s);
    return stage.Find("target").Get<Label>()->text;
  };
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget");
  EXPECT_EQ(*AndroidBuildSample::version, "1.0.0");
  service.sampleSettings.buildType = Velkstrom::BuildType::Real;
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget real1.2.0");
  EXPECT_TRUE(service.isHostNameRequested && !service.isCrashHandlerRequested);

  auto& sample = *stage.SceneRoot().GetInTree<MultihandlerSample>();
  // Each exception adds two lines: the service's HTTP response, and the exception's text.
  for (int i = 1; i <= 2; ++i) {
    ExpectError("OnDebugGui");
    gui.Tap("Exception");
    stage.Step();
    EXPECT_EQ(std::ranges::count(sample.outputMessage, '\n'), 2 * i) << sample.outputMessage;
  }
  SaveScreenshot("test-log-service");
  EXPECT_TRUE(sample.outputMessage.starts_with("200 OK\n")) << sample.outputMessage;
}

TEST_SCENE(PicturesOfTheCatalogueAreDownloadedAndShown) {
  auto pictureResponse = [](int width) { return TestWebServer::MakeResponse(Image(width, 20).EncodePng()); };
  std::map<std::string, std::string> pages{{"/a.png", pictureResponse(30)},
                                           {"/c.png", pictureResponse(50)},
                                           {"/en/test.png", pictureResponse(60)},
                                           {"/web.png", pictureResponse(70)}};
  std::atomic<int> requestCount = 0;
  TestWebServer server([&](const TestRequest& request) {
    ++requestCount;
    const auto page = pages.find(request.path);
    return page == pages.end() ? TestWebServer::MakeResponse("not here", "404 Not Found") : page->second;
  });
  pages["/list"] = TestWebServer::MakeResponse(R"({"cdnUrl":")" + server.url + R"(","resources":[
      {"name":"a.png","category":"logo","version":1,"type":"image"},
      {"name":"b.png","category":"logo","version":1,"type":"image"},
      {"name":"c.png","category":"logo","version":1,"type":"image"},
      {"name":"test.png","category":"logo","version":1,"type":"logo","localization":["en"]}]})");
  stage.LoadScene("ResourcesScene");
  stage.Advance(0.1s);
  auto& sample = *stage.SceneRoot().GetInTree<DRMSample>();
  sample.MetadataUrl = server.url + "/list";
  sample.pictureUrl = server.url + "/web.png";
  auto press = [&](const char* method) { CallMethod(sample, method); };
  // Waits up to 600 frames for the picture with this width. Returns false if it does not appear.
  auto pictureAppears = [&](int width) {
    const Photo& photo = *stage.Find("picture").Get<Photo>();
    for (int frames = 0; photo.image.Width() != width && frames < 600; ++frames) {
      if (requestCount) WaitForBackgroundWork();
      Web::BlockUntilAnyRequestEnds(10ms);
      stage.Step();
    }
    return photo.image.Width() == width;
  };
  ExpectError("not loaded");
  press("OnClickEnglishBtn");
  press("OnClickLoad");
  // Waits for the catalogue. No picture has the width -1, so each call runs 600 frames.
  for (int i = 0; i < 300 && !requestCount; ++i) pictureAppears(-1);
  press("OnClickEnglishBtn");
  EXPECT_TRUE(pictureAppears(60));
  press("OnClickIterateForImagesBtn");
  EXPECT_TRUE(pictureAppears(30));
  EXPECT_FALSE(pictureAppears(50)) << "the second picture is missing, so the loop ends there";
  press("OnClickIterateBtn");
  EXPECT_TRUE(pictureAppears(50)) << "missing pictures are skipped";
  press("OnClickFromUrlBtn");
  EXPECT_TRUE(pictureAppears(70));
  SaveScreenshot("test-resources");
}

}  // namespace
}  // namespace plazio
