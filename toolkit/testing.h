// For tests of what comes over the web: a server whose pages a test changes, and frames until something holds.
#pragma once
#include "engine/run/test_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"

namespace plazio {

inline std::string Painting(int width) {
  Image image(width, 20);
  image.At(0, 0) = {200, 40, 40, 255};
  return image.EncodePng();
}

struct DownloadsTest : StageTest {
  DownloadsTest() {
    stage.buildScene = [](const std::string&, Object&) {};
    server = std::make_unique<TestServer>([this](const TestRequest& request) {
      std::scoped_lock lock(guard);
      ++asked[request.path];
      auto page = pages.find(request.path);
      if (page == pages.end()) return TestServer::Page("not here", "404 Not Found");
      return page->second == TestServer::hold ? page->second : TestServer::Page(page->second);
    });
  }
  ~DownloadsTest() override { server.reset(); }
  void Put(const std::string& path, const std::string& page) {
    std::scoped_lock lock(guard);
    pages[path] = page;
  }
  int Asked(const std::string& path) {
    std::scoped_lock lock(guard);
    return asked[path];
  }
  template <class Condition> void Until(Condition holds) {
    for (int frames = 0; !holds() && frames < 100'000; ++frames) {
      Web::AwaitAnswer(1s);
      FinishBackground();
      stage.Step();
    }
    ASSERT_TRUE(holds());
  }
  std::mutex guard;
  std::map<std::string, std::string> pages;
  std::map<std::string, int> asked;
  std::unique_ptr<TestServer> server;
};

}  // namespace plazio
