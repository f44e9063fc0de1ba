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
    RunUntil([&] { return callbackCount == 2; });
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
  const auto logIn = [&] {
    bool isFinished = false;
    sdk.LoginForLastLoggedInProvider([&](auto&&...) { isFinished = true; });
    RunUntil([&] { return isFinished; });
  };
  responseBody = R"({"member":{"userId":"1"},"token":{"accessToken":"secret"}})";
  logIn();  // stores the token
  responseBody = R"({"error":{"code":)" + std::to_string(TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED) + "}}";
  logIn();  // sends the expired token
  EXPECT_NE(requestBody.find("secret"), requestBody.npos);

  bool isLoggedOut = false;
  sdk.Logout([&](auto&&...) { isLoggedOut = true; });
  RunUntil([&] { return isLoggedOut; });
  EXPECT_EQ(requestBody.find("secret"), requestBody.npos)
      << "the logout sent the expired token, which would also end the newer login of a second copy of the app";
}

class SimulatedWebPageTest : public engine::StageTest {
 protected:
  SimulatedWebPageTest() {
    gifts.url = "http://portal/gifts";
    gifts.closed = [this](const TavenrixError& error) {
      ++closedCount;
      errorCode = error.code;
    };
  }
  void ReplaceBrowserWithCounter() {
    Device::openUrlOverride = [this](const std::string&) { ++openedCount; };
  }
  SimulatedTavenrix sdk{""};
  Tavenrix::Page gifts;
  int openedCount = 0, closedCount = 0;
  int errorCode = TavenrixErrorCode::SUCCESS;
};

TEST_F(SimulatedWebPageTest, ASecondTapDoesNotOpenThePageAgain) {
  ReplaceBrowserWithCounter();
  sdk.ShowWebView(gifts);
  sdk.ShowWebView(gifts);
  EXPECT_EQ(openedCount, 1);
}

TEST_F(SimulatedWebPageTest, ThePageCountsAsClosedWhenThePlayerReturns) {
  ReplaceBrowserWithCounter();
  sdk.ShowWebView(gifts);
  stage.RunFor(10s);
  EXPECT_EQ(closedCount, 0) << "the page counted as closed while the player was reading it";
  stage.windowFocusGained();  // the player returns from the browser
  stage.windowFocusGained();  // the page is closed already
  EXPECT_EQ(closedCount, 1);
}

TEST_F(SimulatedWebPageTest, ThePageCanBeOpenedAgainAfterThePlayerReturned) {
  ReplaceBrowserWithCounter();
  for (int i = 0; i < 2; ++i) {
    sdk.ShowWebView(gifts);
    stage.windowFocusGained();
  }
  EXPECT_EQ(openedCount, 2);
}

TEST_F(SimulatedWebPageTest, ThePageFailsImmediatelyWithoutABrowser) {
  const std::string oldPath = getenv("PATH");
  setenv("PATH", "/nowhere", /*overwrite=*/1);  // so that no browser is found
  sdk.ShowWebView(gifts);
  EXPECT_EQ(errorCode, TavenrixErrorCode::WEBVIEW_NOT_OPENED);
  setenv("PATH", oldPath.c_str(), /*overwrite=*/1);
}

}  // namespace
}  // namespace plazio
