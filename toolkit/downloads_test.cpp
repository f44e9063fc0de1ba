#include "engine/run/test_server.h"
#include "engine/run/testing.h"
#include "engine/services/background.h"
#include "toolkit/resource_manager.h"
#include "toolkit/web_images.h"

namespace plazio {
namespace {

std::string Painting(int width) {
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
  std::string Load(const std::string& resources) {
    Put("/catalogue", R"({"cdnUrl": ")" + server->url + R"(//", "resources": [)" + resources + "]}");
    std::string told;
    ResourceManager::Instance()->LoadAsync(server->url + "/catalogue",
                                           [&](bool good) { told = good ? "good" : "bad"; });
    Until([&] { return !told.empty(); });
    return told;
  }
  std::string File(const std::string& name, const std::string& category) {
    std::optional<std::string> file;
    ResourceManager::Instance()->GetFileAsync(name, category,
                                              [&](std::optional<std::string> bytes) { file = bytes.value_or("none"); });
    Until([&] { return file.has_value(); });
    return *file;
  }
  std::mutex guard;
  std::map<std::string, std::string> pages;
  std::map<std::string, int> asked;
  std::unique_ptr<TestServer> server;
};

TEST_F(DownloadsTest, StoppingEndsEachAsAFailure) {
  Put("/slow", std::string(TestServer::hold));
  int failed = 0;
  for (int i = 0; i < 3; ++i) Downloads::Get(server->url + "/slow", [&](auto bytes) { failed += !bytes; });
  stage.Step();
  Downloads::StopAllRequest();
  Until([&] { return failed == 3; });
  Downloads::StopAllRequest();
}

TEST_F(DownloadsTest, FilesAreKeptUntilTheirVersionRises) {
  auto entry = [](int version) {
    return R"({"name": "a.txt", "category": "logo", "type": "text", "version": )" + std::to_string(version) + "}";
  };
  EXPECT_THROW(File("a.txt", "logo"), std::logic_error);
  Put("/a.txt", "one");
  ASSERT_EQ(Load(entry(1)), "good");
  EXPECT_EQ(File("a.txt", "logo"), "one");
  Put("/a.txt", "two");
  Load(entry(1));
  EXPECT_EQ(File("a.txt", "logo"), "one");
  Load(entry(2));  // it rises, but nobody asks for the file
  Load(entry(2));
  EXPECT_EQ(File("a.txt", "logo"), "two");
  Load("");
  EXPECT_EQ(File("a.txt", "logo"), "none");
  EXPECT_TRUE(ResourceManager::ExistsInCache("a.txt", "logo"));
  ResourceManager::Instance()->CleanUpUnnecessaryFiles();
  EXPECT_FALSE(ResourceManager::ExistsInCache("a.txt", "logo"));
  EXPECT_THROW(ResourceManager::Instance()->GetResourceList("logo"), std::out_of_range);
}

TEST_F(DownloadsTest, AnEntryWithLanguagesStandsForAFileInEach) {
  Load(R"({"name": "t.png", "category": "logo", "type": "image", "version": 1, "urlResourcePath": "/img/",
           "localization": ["en", "ko"]})");
  Put("/img/ko/t.png", Painting(30));
  Image image;
  ResourceManager::Instance()->GetTextureAsync("t.png", "logo", LocalizationCode::KO, [&](Image i) { image = i; });
  Until([&] { return bool(image); });
  EXPECT_EQ(ResourceManager::Instance()->GetResourceListWithType("image").size(), 2u);
  EXPECT_TRUE(ResourceManager::ExistsInCache("t.png", "logo/ko"));
}

TEST_F(DownloadsTest, UnreadableCatalogues) {
  const char* entries[] = {
      R"({"name": "a", "category": "c", "type": "t", "version": 1.0})",
      R"({"name": "a", "category": "c", "type": "t", "version": 3000000000})",
      R"({"name": "a", "category": "c", "type": "t", "version": 1, "urlResourcePath": null})",
      R"({"name": "a", "category": "c", "type": "t", "version": 1}, {"name": "a", "category": "c", "type": "u", "version": 2})",
      R"("a")"};
  for (const char* entry : entries) {
    ExpectError("Failed to parse a metadata");
    EXPECT_EQ(Load(entry), "good") << entry;
    EXPECT_TRUE(ResourceManager::Instance()->GetFileNameList("c").empty()) << entry;
  }
}

struct WebImagesTest : DownloadsTest {
  WebImageComponent& Show() {
    Object& object = NewObject(stage.Scene());
    object.Add<Photo>();
    return object.Add<WebImageComponent>();
  }
  Image Shown(WebImageComponent& component) { return component.object.Get<Photo>()->image; }
};

TEST_F(WebImagesTest, OneDownloadFillsAllWhoAsk) {
  Put("/photo.png", Painting(40));
  WebImageComponent &first = Show(), &second = Show(), &gone = Show();
  int told = 0;
  for (WebImageComponent* component : {&first, &second, &gone, &second}) {
    component->LoadImage(server->url + "/photo.png", [&](const Image&) { ++told; });
  }
  gone.object.DestroyNow();
  Until([&] { return told == 2; });
  EXPECT_TRUE(Shown(first) && Shown(first) == Shown(second));
  Show().LoadImage(server->url + "/photo.png", [&](const Image&) { ++told; });
  EXPECT_EQ(told, 3);
  EXPECT_EQ(Asked("/photo.png"), 1);
}

TEST_F(WebImagesTest, APictureOfTheLastPageMayStandOnTheNextOne) {
  Put("/photo.png", Painting(40));
  WebImageComponent &last = Show(), &next = Show();
  std::vector<int> widths;
  auto tell = [&](const Image& image) { widths.push_back(image.Width()); };
  last.LoadImage(server->url + "/photo.png", tell);
  Downloads::StopAllRequest();
  next.LoadImage(server->url + "/photo.png", tell);
  Until([&] { return widths.size() == 2; });
  Show().LoadImage(server->url + "/photo.png", tell);  // from memory
  EXPECT_EQ(widths, (std::vector{0, 40, 40}));
}

TEST_F(WebImagesTest, APlaceShowsWhatWasAskedForLast) {
  Put("/first.png", Painting(30));
  Put("/second.png", Painting(40));
  WebImage place;
  place.image = stage.Add<Photo>();
  int told = 0;
  for (const char* path : {"/first.png", "/second.png", "/second.png"}) {
    place.LoadImage(server->url + path, true, false, true, [&](bool isThere) { told += isThere; });
  }
  Until([&] { return told == 1; });
  EXPECT_EQ(place.image->size.x, 40);
}

TEST_F(WebImagesTest, NoPictureIsLargerThanTheScreen) {
  Put("/camera.png", Painting(2560));
  Image image;
  Show().LoadImage(server->url + "/camera.png", [&](const Image& came) { image = came; });
  Until([&] { return bool(image); });
  EXPECT_EQ(std::pair(image.Width(), image.Height()), std::pair(1280, 10));
}

TEST_F(WebImagesTest, OnlyPicturesAreKept) {
  Put("/error.png", "<html>busy</html>");
  Put("/a/photo.png", Painting(40));
  Put("/b/photo.png", Painting(50));
  Put("/dot.png", Painting(1));
  WebImageComponent& asker = Show();
  auto load = [&](const std::string& path, bool refresh = false) {
    int width = -1;
    ImageLoader::Instance()->LoadImage(server->url + path, refresh, true, asker, [&](auto& i) { width = i.Width(); });
    Until([&] { return width >= 0; });
    return width;
  };
  EXPECT_EQ(load("/error.png"), 0);
  Put("/error.png", Painting(30));
  EXPECT_EQ(load("/error.png"), 30);
  EXPECT_EQ(load("/a/photo.png"), 40);
  EXPECT_EQ(load("/b/photo.png"), 50);
  Put("/a/photo.png", Painting(60));
  EXPECT_EQ(load("/a/photo.png"), 40);
  EXPECT_EQ(load("/a/photo.png", true), 60);

  int width = -1;
  asker.LoadImage(server->url + "/dot.png", [&](const Image& image) { width = image.Width(); });
  Until([&] { return width == 1; });
  EXPECT_FALSE(Shown(asker));
}

TEST_F(WebImagesTest, MemoryHoldsTheLastTwentyAndLetsGoOfUnshownOnesFirst) {
  std::vector<WebImageComponent*> shown;
  int told = 0;
  auto load = [&](int number) {
    const std::string path = "/" + std::to_string(number);
    Put(path, Painting(20));
    shown.push_back(&Show());
    shown.back()->LoadImage(server->url + path, [&](const Image&) { ++told; });
    Until([&] { return told == int(shown.size()); });
  };
  const size_t each = 20 * 20 * 4;
  for (int i = 0; i < 20; ++i) load(i);
  for (int i = 10; i < 15; ++i) shown[i]->Clear();
  EXPECT_EQ(WebImageLoader::Instance()->GetImageCacheSize(), 20 * each);
  load(20);
  EXPECT_EQ(WebImageLoader::Instance()->GetImageCacheSize(), 15 * each);
}

}  // namespace
}  // namespace plazio
