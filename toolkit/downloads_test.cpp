#include "toolkit/downloads.h"

#include <filesystem>

#include "engine/services/background.h"
#include "toolkit/testing.h"
#include "toolkit/web_images.h"

namespace plazio {
namespace {

TEST_F(DownloadsTest, StoppedDownloadsReportAFailure) {
  SetPage("/slow", std::string(TestWebServer::keepOpen));
  int failed = 0;
  for (int i = 0; i < 3; ++i) Downloads::Get(server->url + "/slow", [&](auto bytes) { failed += !bytes; });
  stage.Step();
  Downloads::StopAllRequest();
  RunUntil([&] { return failed == 3; });
  Downloads::StopAllRequest();
}

struct WebImagesTest : DownloadsTest {
  WebImageComponent& Show() {
    Object& object = NewObject(stage.SceneRoot());
    object.Add<Photo>();
    return object.Add<WebImageComponent>();
  }
  Image Shown(WebImageComponent& component) { return component.object.Get<Photo>()->image; }
};

TEST_F(WebImagesTest, OneDownloadServesAllRequestsForThePicture) {
  SetPage("/photo.png", MakePng(40));
  WebImageComponent &first = Show(), &second = Show(), &gone = Show();
  int told = 0;
  for (WebImageComponent* component : {&first, &second, &gone, &second}) {
    component->LoadImage(server->url + "/photo.png", [&](const Image&) { ++told; });
  }
  gone.object.DestroyNow();
  RunUntil([&] { return told == 2; });
  EXPECT_TRUE(Shown(first) && Shown(first) == Shown(second));
  Show().LoadImage(server->url + "/photo.png", [&](const Image&) { ++told; });
  EXPECT_EQ(told, 3);
  EXPECT_EQ(RequestCount("/photo.png"), 1);
}

TEST_F(WebImagesTest, AStoppedDownloadCanBeStartedAgain) {
  SetPage("/photo.png", std::string(TestWebServer::keepOpen));
  WebImageComponent &last = Show(), &next = Show();
  std::vector<int> widths;
  auto tell = [&](const Image& image) { widths.push_back(image.Width()); };
  last.LoadImage(server->url + "/photo.png", tell);
  Downloads::StopAllRequest();
  SetPage("/photo.png", MakePng(40));
  next.LoadImage(server->url + "/photo.png", tell);
  RunUntil([&] { return widths.size() == 2; });
  Show().LoadImage(server->url + "/photo.png", tell);  // already in memory
  EXPECT_EQ(widths, (std::vector{0, 40, 40}));
}

TEST_F(WebImagesTest, OnlyTheLastRequestedPictureIsShown) {
  SetPage("/first.png", MakePng(30));
  SetPage("/second.png", MakePng(40));
  WebImage place;
  place.image = stage.Add<Photo>();
  int told = 0;
  for (const char* path : {"/first.png", "/second.png", "/second.png"}) {
    place.LoadImage(server->url + path, true, false, true, [&](bool isThere) { told += isThere; });
  }
  RunUntil([&] { return told == 1; });
  EXPECT_EQ(place.image->size.x, 40);

  int fetched = 0;  // downloads that only fill the cache, without a widget
  for (int i = 0; i < 2; ++i) {
    WebImage().CacheImage(server->url + "/first.png", [&](const Image& image) { fetched += bool(image); });
  }
  RunUntil([&] { return fetched == 2; });
}

TEST_F(WebImagesTest, LargePicturesAreScaledToTheScreen) {
  SetPage("/camera.png", MakePng(2560));
  Image image;
  Show().LoadImage(server->url + "/camera.png", [&](const Image& came) { image = came; });
  RunUntil([&] { return bool(image); });
  EXPECT_EQ(std::pair(image.Width(), image.Height()), std::pair(1280, 10));
}

TEST_F(WebImagesTest, OnlyValidPicturesAreCached) {
  SetPage("/error.png", "<html>busy</html>");
  SetPage("/a/photo.png", MakePng(40));
  SetPage("/b/photo.png", MakePng(50));
  SetPage("/dot.png", MakePng(1));
  WebImageComponent& asker = Show();
  auto load = [&](const std::string& path, bool refresh = false) {
    int width = -1;
    ImageLoader::Instance()->LoadImage(server->url + path, refresh, true, asker, [&](auto& i) { width = i.Width(); });
    RunUntil([&] { return width >= 0; });
    return width;
  };
  EXPECT_EQ(load("/error.png"), 0);
  SetPage("/error.png", MakePng(30));
  EXPECT_EQ(load("/error.png"), 30);
  EXPECT_EQ(load("/a/photo.png"), 40);
  EXPECT_EQ(load("/b/photo.png"), 50);
  SetPage("/a/photo.png", MakePng(60));
  EXPECT_EQ(load("/a/photo.png"), 40);
  EXPECT_EQ(load("/a/photo.png", true), 60);

  int width = -1;
  asker.LoadImage(server->url + "/dot.png", [&](const Image& image) { width = image.Width(); });
  RunUntil([&] { return width == 1; });
  EXPECT_FALSE(Shown(asker));

  std::vector<int> widths;  // as when a banner is shown again
  for (const std::string& answer : {std::string("<html>busy</html>"), MakePng(40)}) {
    SetPage("/banner.png", answer);
    width = -1;
    asker.LoadImage(server->url + "/banner.png", [&](const Image& image) { width = image.Width(); });
    RunUntil([&] { return width >= 0; });
    widths.push_back(width);
  }
  EXPECT_EQ(widths, (std::vector{0, 40}));
}

TEST_F(WebImagesTest, TheCacheRemovesTheLeastRecentlySeenPictures) {
  namespace fs = std::filesystem;
  Downloads::timeoutSeconds = 60;  // real seconds; the machine may be busy
  WebImageComponent& asker = Show();
  auto isKept = [&](const std::string& path) {
    bool isThere = false;
    const bool isCached =
        ImageLoader::Instance()->LoadImage(server->url + path, false, true, asker, [&](auto&) { isThere = true; });
    RunUntil([&] { return isThere; });
    return isCached;
  };
  for (const char* path : {"/seen.png", "/forgotten.png"}) {
    SetPage(path, MakePng(40));
    EXPECT_FALSE(isKept(path));
  }
  for (const fs::path& file : fs::recursive_directory_iterator(storage.cache.path)) {
    if (!fs::is_regular_file(file)) continue;
    fs::last_write_time(file, fs::file_time_type::clock::now() - (file.filename() == "seen.png" ? 48h : 24h));
    if (file.filename() == "forgotten.png") fs::resize_file(file, 40'000'000);
  }
  EXPECT_TRUE(isKept("/seen.png"));
  ImageLoader::Instance()->object.DestroyNow();  // as at the next start of the app
  ImageLoader::Instance();
  WaitForBackgroundWork();
  EXPECT_FALSE(isKept("/forgotten.png"));
  EXPECT_TRUE(isKept("/seen.png"));
}

TEST_F(WebImagesTest, TheCacheOnTheDeviceHasALimitedSize) {
  namespace fs = std::filesystem;
  WebImageComponent& asker = Show();
  for (int i = 0; i < 5; ++i) {
    const std::string path = "/" + std::to_string(i);
    SetPage(path, MakePng(40) + std::string(11'000'000, '.'));
    bool isThere = false;
    asker.LoadImage(server->url + path, [&](const Image& image) { isThere = bool(image); });
    RunUntil([&] { return isThere; });
  }
  WaitForBackgroundWork();
  uintmax_t size = 0;
  for (const fs::path& file : fs::recursive_directory_iterator(storage.cache.path)) {
    if (fs::is_regular_file(file)) size += fs::file_size(file);
  }
  EXPECT_LT(size, 40'000'000u);
  EXPECT_GT(size, 20'000'000u);
}

TEST_F(WebImagesTest, MemoryHoldsTwentyPicturesAndDropsHiddenOnesFirst) {
  std::vector<WebImageComponent*> shown;
  int told = 0;
  auto load = [&](int number) {
    const std::string path = "/" + std::to_string(number);
    SetPage(path, MakePng(20));
    shown.push_back(&Show());
    shown.back()->LoadImage(server->url + path, [&](const Image&) { ++told; });
    RunUntil([&] { return told == int(shown.size()); });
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
