#include "devtools/samples/service_samples.h"

#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"
#include "platform/simulated/analytics.h"

namespace plazio {
namespace {

Velkstrom::LogDemoSettings SettingsFor(Velkstrom::BuildType type) {
  return {.address = "https://localhost", .appKey = "key", .version = "1.0.0", .buildType = type};
}

TEST_SCENE(ABuildForPlayersShowsItsTypeAndVersion) {
  SimulatedLogService service;
  service.logDemoSettings = SettingsFor(Velkstrom::BuildType::Beta);
  auto openSceneAndReadTarget = [&] {
    stage.LoadScene("LogServiceScene");
    stage.RunFor(0.1s);
    return stage.Find("target").Get<Label>()->text;
  };
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget") << "a beta build changed the template's text";
  EXPECT_EQ(*AndroidBuildSample::version, "1.0.0");
  service.logDemoSettings.buildType = Velkstrom::BuildType::Real;
  EXPECT_EQ(openSceneAndReadTarget(), "BuildTarget real1.2.0") << "the sample did not set its own type and version";
}

TEST_SCENE(TheSamplesSendTheHostNameAndTurnOffTheCrashHandler) {
  SimulatedLogService service;
  stage.LoadScene("LogServiceScene");
  stage.RunFor(0.1s);
  EXPECT_TRUE(service.isHostNameRequested);
  EXPECT_FALSE(service.isCrashHandlerRequested);
}

TEST_SCENE(TheLogServiceReportsEachException) {
  SimulatedLogService service;
  service.logDemoSettings = SettingsFor(Velkstrom::BuildType::Real);
  stage.LoadScene("LogServiceScene");
  stage.RunFor(0.1s);
  auto& sample = *stage.SceneRoot().GetInTree<MultihandlerSample>();
  // Each exception adds two lines: the service's HTTP response, and the exception's text.
  for (int i = 1; i <= 2; ++i) {
    ExpectError("OnDebugGui");
    gui.Tap("Exception");
    stage.Step();
    EXPECT_EQ(std::ranges::count(sample.outputMessage, '\n'), 2 * i) << sample.outputMessage;
  }
  SaveScreenshotIfRequested("test-log-service");
  EXPECT_TRUE(sample.outputMessage.starts_with("200 OK\n")) << sample.outputMessage;
}

// Tests recognise each picture by its width.
constexpr int widthOfA = 30, widthOfC = 50, widthOfEnglishPicture = 60, widthOfPictureOutsideCatalogue = 70;

struct ResourcesTest : SceneTest {
  ResourcesTest() {
    auto pictureResponse = [](int width) { return TestWebServer::MakeResponse(Image(width, 20).EncodePng()); };
    responsesByPath = {{"/a.png", pictureResponse(widthOfA)},
                       {"/c.png", pictureResponse(widthOfC)},
                       {"/en/test.png", pictureResponse(widthOfEnglishPicture)},
                       {"/web.png", pictureResponse(widthOfPictureOutsideCatalogue)}};
    // The catalogue also lists b.png, which the server does not have.
    responsesByPath["/list"] = TestWebServer::MakeResponse(R"({"cdnUrl":")" + server.url + R"(","resources":[
        {"name":"a.png","category":"logo","version":1,"type":"image"},
        {"name":"b.png","category":"logo","version":1,"type":"image"},
        {"name":"c.png","category":"logo","version":1,"type":"image"},
        {"name":"test.png","category":"logo","version":1,"type":"logo","localization":["en"]}]})");
    stage.LoadScene("ResourcesScene");
    stage.RunFor(0.1s);
    sample = stage.SceneRoot().GetInTree<DRMSample>();
    sample->MetadataUrl = server.url + "/list";
    sample->pictureUrl = server.url + "/web.png";
  }
  void CallSampleMethod(const char* method) { CallMethod(*sample, method); }
  void LoadCatalogue() {
    CallSampleMethod("OnClickLoad");
    RunUntil("the catalogue", [] { return !ResourceManager::Instance()->GetResourceListWithType("image").empty(); });
  }
  // Waits up to 600 frames for the picture with this width. Returns false if it does not appear.
  bool PictureAppears(int width) {
    const Photo& photo = *stage.Find("picture").Get<Photo>();
    for (int frames = 0; photo.image.Width() != width && frames < 600; ++frames) {
      WaitForBackgroundWork();
      Web::WaitUntilAnyRequestEnds(10ms);
      stage.Step();
    }
    return photo.image.Width() == width;
  }

  std::map<std::string, std::string> responsesByPath;
  TestWebServer server{[this](const TestRequest& request) {
    const auto response = responsesByPath.find(request.path);
    return response == responsesByPath.end() ? TestWebServer::MakeResponse("not here", "404 Not Found")
                                             : response->second;
  }};
  Ref<DRMSample> sample;
};

TEST_F(ResourcesTest, APictureNeedsTheLoadedCatalogue) {
  ExpectError("not loaded");
  CallSampleMethod("OnClickEnglishBtn");
  LoadCatalogue();
  CallSampleMethod("OnClickEnglishBtn");
  EXPECT_TRUE(PictureAppears(widthOfEnglishPicture));
}

TEST_F(ResourcesTest, TheImagesAreShownUntilOneIsMissing) {
  LoadCatalogue();
  CallSampleMethod("OnClickIterateForImagesBtn");
  EXPECT_TRUE(PictureAppears(widthOfA));
  EXPECT_FALSE(PictureAppears(widthOfC)) << "the loop did not end at the missing b.png";
}

TEST_F(ResourcesTest, MissingLogosAreSkipped) {
  LoadCatalogue();
  CallSampleMethod("OnClickIterateBtn");
  EXPECT_TRUE(PictureAppears(widthOfA));
  EXPECT_TRUE(PictureAppears(widthOfC)) << "the loop did not skip the missing b.png";
}

TEST_F(ResourcesTest, APictureFromAnyAddressCanBeShown) {
  CallSampleMethod("OnClickFromUrlBtn");
  EXPECT_TRUE(PictureAppears(widthOfPictureOutsideCatalogue));
  SaveScreenshotIfRequested("test-resources");
}

}  // namespace
}  // namespace plazio
