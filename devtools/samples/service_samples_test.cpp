#include "devtools/samples/service_samples.h"

#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"
#include "platform/simulated/analytics.h"

namespace plazio {
namespace {

TEST_SCENE(TheBuildTypeDecidesHowTheLogServiceStarts) {
  SimulatedLogService service;
  service.devtoolsSettings = {"https://localhost", "key", "1.0.0", Velkstrom::BuildType::Beta};
  auto openSceneAndReadTarget = [&] {
    stage.LoadScene("LogServiceScene");
    stage.Advance(0.1s);
    return stage.Find("target").Get<Label>()->text;
  };
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget") << "a beta build changed the template's text";
  EXPECT_EQ(*AndroidBuildSample::version, "1.0.0");
  service.devtoolsSettings.buildType = Velkstrom::BuildType::Real;
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget real1.2.0");
  EXPECT_TRUE(service.isHostNameRequested && !service.isCrashHandlerRequested);
}

TEST_SCENE(TheLogServiceReportsEachException) {
  SimulatedLogService service;
  service.devtoolsSettings = {"https://localhost", "key", "1.0.0", Velkstrom::BuildType::Real};
  stage.LoadScene("LogServiceScene");
  stage.Advance(0.1s);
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
  // The test recognises each picture by its width.
  constexpr int widthOfA = 30, widthOfC = 50, widthOfEnglishPicture = 60, widthOfPictureOutsideCatalogue = 70;
  auto pictureResponse = [](int width) { return TestWebServer::MakeResponse(Image(width, 20).EncodePng()); };
  std::map<std::string, std::string> pages{{"/a.png", pictureResponse(widthOfA)},
                                           {"/c.png", pictureResponse(widthOfC)},
                                           {"/en/test.png", pictureResponse(widthOfEnglishPicture)},
                                           {"/web.png", pictureResponse(widthOfPictureOutsideCatalogue)}};
  TestWebServer server([&](const TestRequest& request) {
    const auto page = pages.find(request.path);
    return page == pages.end() ? TestWebServer::MakeResponse("not here", "404 Not Found") : page->second;
  });
  // The catalogue also lists b.png, which the server does not have.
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
      WaitForBackgroundWork();
      Web::WaitForAnyRequest(10ms);
      stage.Step();
    }
    return photo.image.Width() == width;
  };
  ExpectError("not loaded");  // The catalogue is needed first.
  press("OnClickEnglishBtn");
  press("OnClickLoad");
  ExpectSoon("the catalogue", [] { return !ResourceManager::Instance()->GetResourceListWithType("image").empty(); });
  press("OnClickEnglishBtn");
  EXPECT_TRUE(pictureAppears(widthOfEnglishPicture));
  press("OnClickIterateForImagesBtn");
  EXPECT_TRUE(pictureAppears(widthOfA));
  EXPECT_FALSE(pictureAppears(widthOfC)) << "the loop did not end at the missing b.png";
  press("OnClickIterateBtn");
  EXPECT_TRUE(pictureAppears(widthOfC)) << "the loop did not skip the missing b.png";
  press("OnClickFromUrlBtn");
  EXPECT_TRUE(pictureAppears(widthOfPictureOutsideCatalogue));
  SaveScreenshot("test-resources");
}

}  // namespace
}  // namespace plazio
