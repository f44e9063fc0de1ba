#include "platform/simulated/tavenrix.h"

#include "engine/engine.h"
#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"

namespace plazio {
namespace {

using SimulatedTavenrixTest = engine::StageTest;

TEST_F(SimulatedTavenrixTest, TheStoreCallsBackEvenAfterInvalidReplies) {
  std::string responseBody;
  TestWebServer server{[&](const TestRequest&) { return TestWebServer::MakeResponse(responseBody); }};
  SimulatedTavenrix sdk(server.url);
  for (const char* invalid : {R"({"items":[{"itemSeq":7,"price":"much"},{},5],"receipts":[{"itemSeq":7.5}]})",
                              R"({"items":{},"receipts":null})", "[]", "<html>"}) {
    responseBody = invalid;
    int callbackCount = 0;
    sdk.RequestItemListPurchasable([&](auto&, auto&) { ++callbackCount; });
    sdk.RequestItemListOfNotConsumed([&](auto&, auto&) { ++callbackCount; });
    for (int i = 0; i < 10000 && callbackCount < 2; ++i) {
      Web::BlockUntilAnyRequestEnds(1ms);
      stage.Step(1ms);
    }
    EXPECT_EQ(callbackCount, 2) << invalid;
  }
}

TEST_F(SimulatedTavenrixTest, LogoutDoesNotSendAnExpiredToken) {
  std::string responseBody, requestBody;
  TestWebServer server{[&](const TestRequest& request) {
    requestBody = request.body;
    return TestWebServer::MakeResponse(responseBody);
  }};
  SimulatedTavenrix sdk(server.url);
  auto waitFor = [&](auto call) {
    bool isFinished = false;
    call([&](auto&&...) { isFinished = true; });
    for (int i = 0; i < 10000 && !isFinished; ++i) {
      Web::BlockUntilAnyRequestEnds(1ms);
      stage.Step(1ms);
    }
    EXPECT_TRUE(isFinished);
  };
  auto login = [&](auto done) { sdk.LoginForLastLoggedInProvider(done); };
  responseBody = R"({"member":{"userId":"1"},"token":{"accessToken":"secret"}})";
  waitFor(login);
  responseBody = R"({"error":{"code":3101}})";  // AUTH_TOKEN_LOGIN_FAILED
  waitFor(login);
  EXPECT_NE(requestBody.find("secret"), requestBody.npos);
  waitFor([&](auto done) { sdk.Logout(done); });
  EXPECT_EQ(requestBody.find("secret"), requestBody.npos)
      << "the logout has sent the old token, and would also sign out another window with a newer login";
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
  EXPECT_EQ(closed, 0) << "the page counted as closed while the player was reading it";
  stage.windowFocusGained();
  stage.windowFocusGained();
  EXPECT_EQ(closed, 1);
  for (int i = 0; i < 2; ++i) {
    sdk.ShowWebView(gifts);
    stage.windowFocusGained();
  }
  EXPECT_EQ(opened, 3) << "a player who came back could not open the page again";

  Device::openUrlOverride = nullptr;
  const std::string oldPath = getenv("PATH");
  setenv("PATH", "/nowhere", true);  // so that no browser is found
  int error = 0;
  sdk.ShowWebView({"http://portal/gifts", {}, [&](const TavenrixError& result) { error = result.code; }, {}, {}});
  EXPECT_EQ(error, TavenrixErrorCode::WEBVIEW_NOT_OPENED);
  setenv("PATH", oldPath.c_str(), true);
}

}  // namespace
}  // namespace plazio
