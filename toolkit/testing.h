// Helpers for tests of downloads. The test sets the pages of a local web server, and runs frames until a condition
// holds.
#pragma once
#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"

namespace plazio {

constexpr int pngHeight = 20;
inline std::string MakePngOfWidth(int width) {  // returns the file's bytes
  return Image(width, pngHeight).EncodePng();
}

struct DownloadsTest : StageTest {
  DownloadsTest() {
    server = std::make_unique<TestWebServer>([this](const TestRequest& request) {
      std::scoped_lock lock(mutex);
      ++requestCounts[request.path];
      auto page = pages.find(request.path);
      if (page == pages.end()) return TestWebServer::MakeResponse("not here", "404 Not Found");
      // After NeverRespondTo, the server sends nothing, but stays connected.
      if (page->second == TestWebServer::keepOpenSuffix) return page->second;
      return TestWebServer::MakeResponse(page->second);
    });
  }
  // Sets the body of the responses for this path. Paths without a page get the status 404.
  void SetPage(const std::string& path, const std::string& page) {
    std::scoped_lock lock(mutex);
    pages[path] = page;
  }
  void NeverRespondTo(const std::string& path) { SetPage(path, std::string(TestWebServer::keepOpenSuffix)); }
  int RequestCount(const std::string& path) {
    std::scoped_lock lock(mutex);
    return requestCounts[path];
  }
  template <class Condition> void RunUntil(Condition holds) {
    for (int frames = 0; !holds() && frames < 100'000; ++frames) {
      Web::WaitUntilAnyRequestEnds(1s);
      WaitForBackgroundWork();
      stage.Step();
    }
    ASSERT_TRUE(holds());
  }
  std::mutex mutex;  // protects `pages` and `requestCounts`, which the server's thread uses
  std::map<std::string, std::string> pages;
  std::map<std::string, int> requestCounts;
  std::unique_ptr<TestWebServer> server;
};

}  // namespace plazio
