#include "platform/simulated/tavenrix.h"

#include "engine/engine.h"
#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"

namespace plazio {
namespace {

using SimulatedTavenrixTest = engine::StageTest;

TEST_F(SimulatedTavenrixTest, TheStoreCallsBackEvenAfterInvalidReplies) {
  std::string answer;
  TestWebServer server{[&](const TestRequest&) { return TestWebServer::MakeResponse(answer); }};
  SimulatedTavenrix sdk(server.url);
  for (const char* odd : {R"({"items":[{"itemSeq":7,"price":"much"},{},5],"receipts":[{"itemSeq":7.5}]})",
                          R"({"items":{},"receipts":null})", "[]", "<html>"}) {
    answer = odd;
    int answers = 0;
    sdk.RequestItemListPurchasable([&](auto&, auto&) { ++answers; });
    sdk.RequestItemListOfNotConsumed([&](auto&, auto&) { ++answers; });
    for (int i = 0; i < 10000 && answers < 2; ++i) {
      Web::WaitForResponse(1ms);
      stage.Step(1ms);
    }
    EXPECT_EQ(answers, 2) << odd;
  }
}

TEST_F(SimulatedTavenrixTest, LogoutDoesNotSendAnExpiredToken) {
  std::string answer, heard;
  TestWebServer server{[&](const TestRequest& request) {
    heard = request.body;
    return TestWebServer::MakeResponse(answer);
  }};
  SimulatedTavenrix sdk(server.url);
  auto waitFor = [&](auto call) {
    bool isAnswered = false;
    call([&](auto&&...) { isAnswered = true; });
    for (int i = 0; i < 10000 && !isAnswered; ++i) {
      Web::WaitForResponse(1ms);
      stage.Step(1ms);
    }
    EXPECT_TRUE(isAnswered);
  };
  auto login = [&](auto done) { sdk.LoginForLastLoggedInProvider(done); };
  answer = R"({"member":{"userId":"1"},"token":{"accessToken":"secret"}})";
  waitFor(login);
  answer = R"({"error":{"code":3101}})";
  waitFor(login);
  EXPECT_NE(heard.find("secret"), heard.npos);
  waitFor([&](auto done) { sdk.Logout(done); });
  EXPECT_EQ(heard.find("secret"), heard.npos)
      << "the logout would also sign out another window, which uses the newer login";
}

TEST_F(SimulatedTavenrixTest, AWebPageCountsAsClosedWhenThePlayerReturns) {
  SimulatedTavenrix sdk("");
  int opened = 0, closed = 0;
  Device::openUrlOverride = [&](const std::string&) { ++opened; };
  const Tavenrix::Page gifts{"http://portal/gifts", {}, [&](const TavenrixError&) { ++closed; }, {}, {}};
  sdk.ShowWebView(gifts);
  sdk.ShowWebView(gifts);
  EXPECT_EQ(opened, 1) << "a second tap opened the page again";
  stage.Advance(10s);
  EXPECT_EQ(closed, 0) << "the page counts as closed while the player reads it";
  stage.windowFocusGained();
  stage.windowFocusGained();
  EXPECT_EQ(closed, 1);
  for (int i = 0; i < 2; ++i) {
    sdk.ShowWebView(gifts);
    stage.windowFocusGained();
  }
  EXPECT_EQ(opened, 3) << "a player who came back could not open the page again";

  Device::openUrlOverride = nullptr;
  const std::string programs = getenv("PATH");
  setenv("PATH", "/nowhere", true);
  int error = 0;
  sdk.ShowWebView({"http://portal/gifts", {}, [&](const TavenrixError& why) { error = why.code; }, {}, {}});
  EXPECT_EQ(error, TavenrixErrorCode::WEBVIEW_NOT_OPENED);
  setenv("PATH", programs.c_str(), true);
}

}  // namespace
}  // namespace plazio
