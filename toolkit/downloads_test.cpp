#include "toolkit/downloads.h"

#include <filesystem>

#include "engine/services/background.h"
#include "toolkit/testing.h"
#include "toolkit/web_images.h"

namespace plazio {
namespace {

TEST_F(DownloadsTest, StoppedDownloadsReportAFailure) {
  NeverRespondTo("/slow");
  int failureCount = 0;
  for (int i = 0; i < 3; ++i) Downloads::Get(server->url + "/slow", [&](auto bytes) { failureCount += !bytes; });
  stage.Step();
  Downloads::StopAllRequest();
  RunUntil([&] { return failureCount == 3; });
  Downloads::StopAllRequest();  // must not use the finished requests
}

struct WebImagesTest : DownloadsTest {
  WebImageComponent& NewComponent() {
    Object& object = NewObject(stage.SceneRoot());
    object.Add<Photo>();
    return object.Add<WebImageComponent>();
  }
  Image ShownImage(WebImageComponent& component) { return component.object.Get<Photo>()->image; }
  // Returns the picture's width, or 0 if there is no valid picture.
  int LoadWidth(WebImageComponent& component, const std::string& path) {
    int width = -1;
    component.LoadImage(server->url + path, [&](const Image& image) { width = image.Width(); });
    RunUntil([&] { return width >= 0; });
    return width;
  }
  // Like LoadWidth, but loads the picture from the device's cache or the server.
  int LoadWidthWithoutMemory(const std::string& path, bool alwaysRefresh = false) {
    int width = -1;
    ImageLoader::Instance()->LoadImage(server->url + path, alwaysRefresh, /*saveFile=*/true, NewComponent(),
                                       [&](const Image& image) { width = image.Width(); });
    RunUntil([&] { return width >= 0; });
    return width;
  }
};

TEST_F(WebImagesTest, OneDownloadServesAllRequestsForThePicture) {
  SetPage("/photo.png", MakePngOfWidth(40));
  WebImageComponent& first = NewComponent();
  WebImageComponent& second = NewComponent();
  WebImageComponent& destroyed = NewComponent();
  int callbackCount = 0;
  for (WebImageComponent* component : {&first, &second, &destroyed, &second}) {
    component->LoadImage(server->url + "/photo.png", [&](const Image&) { ++callbackCount; });
  }
  destroyed.object.DestroyNow();
  RunUntil([&] { return callbackCount == 2; });  // one for `first`, and one for the last request of `second`
  EXPECT_TRUE(ShownImage(first));
  EXPECT_EQ(ShownImage(first), ShownImage(second));
  NewComponent().LoadImage(server->url + "/photo.png", [&](const Image&) { ++callbackCount; });
  EXPECT_EQ(callbackCount, 3);
  EXPECT_EQ(RequestCount("/photo.png"), 1);
}

TEST_F(WebImagesTest, AStoppedDownloadCanBeStartedAgain) {
  NeverRespondTo("/photo.png");
  WebImageComponent& stopped = NewComponent();
  WebImageComponent& restarted = NewComponent();
  std::vector<int> widths;
  auto recordWidth = [&](const Image& image) { widths.push_back(image.Width()); };
  stopped.LoadImage(server->url + "/photo.png", recordWidth);
  Downloads::StopAllRequest();
  SetPage("/photo.png", MakePngOfWidth(40));
  restarted.LoadImage(server->url + "/photo.png", recordWidth);
  RunUntil([&] { return widths.size() == 2; });
  NewComponent().LoadImage(server->url + "/photo.png", recordWidth);  // already in memory
  EXPECT_EQ(widths, (std::vector{0, 40, 40}));                        // the stopped download returned an empty image
}

TEST_F(WebImagesTest, OnlyTheLastRequestedPictureIsShown) {
  SetPage("/first.png", MakePngOfWidth(30));
  SetPage("/second.png", MakePngOfWidth(40));
  WebImage image;
  image.image = stage.Create<Photo>();
  int callbackCount = 0;
  for (const char* path : {"/first.png", "/second.png", "/second.png"}) {  // the repeated request is ignored
    image.LoadImage(server->url + path, /*makePixelPerfect=*/true, /*alwaysRefresh=*/false, /*saveFile=*/true,
                    [&](bool isLoaded) { callbackCount += isLoaded; });
  }
  RunUntil([&] { return callbackCount == 1; });
  EXPECT_EQ(image.image->size.x, 40);
}

TEST_F(WebImagesTest, TwoWebImagesWithoutAPhotoCanCacheTheSamePicture) {
  SetPage("/first.png", MakePngOfWidth(30));
  int cachedCount = 0;
  for (int i = 0; i < 2; ++i) {
    WebImage().CacheImage(server->url + "/first.png", [&](const Image& cached) { cachedCount += bool(cached); });
  }
  RunUntil([&] { return cachedCount == 2; });
}

TEST_F(WebImagesTest, LargePicturesAreScaledToTheScreen) {
  SetPage("/camera.png", MakePngOfWidth(2560));
  Image image;
  NewComponent().LoadImage(server->url + "/camera.png", [&](const Image& loaded) { image = loaded; });
  RunUntil([&] { return bool(image); });
  EXPECT_EQ(std::pair(image.Width(), image.Height()), std::pair(1280, pngHeight / 2));  // half of 2560 x 20
}

TEST_F(WebImagesTest, OnlyValidPicturesAreCached) {
  SetPage("/photo.png", "<html>busy</html>");
  EXPECT_EQ(LoadWidthWithoutMemory("/photo.png"), 0);
  SetPage("/photo.png", MakePngOfWidth(30));
  EXPECT_EQ(LoadWidthWithoutMemory("/photo.png"), 30) << "the invalid page was cached";
  SetPage("/photo.png", MakePngOfWidth(40));
  EXPECT_EQ(LoadWidthWithoutMemory("/photo.png"), 30) << "the picture was not cached";
}

TEST_F(WebImagesTest, PicturesWithTheSameFileNameAreCachedSeparately) {
  SetPage("/a/photo.png", MakePngOfWidth(40));
  SetPage("/b/photo.png", MakePngOfWidth(50));
  EXPECT_EQ(LoadWidthWithoutMemory("/a/photo.png"), 40);
  EXPECT_EQ(LoadWidthWithoutMemory("/b/photo.png"), 50);
}

TEST_F(WebImagesTest, ACachedPictureCanBeDownloadedAgain) {
  SetPage("/photo.png", MakePngOfWidth(40));
  EXPECT_EQ(LoadWidthWithoutMemory("/photo.png"), 40);
  SetPage("/photo.png", MakePngOfWidth(60));
  EXPECT_EQ(LoadWidthWithoutMemory("/photo.png", /*alwaysRefresh=*/true), 60);
}

TEST_F(WebImagesTest, APlaceholderOfOnePixelIsNotShown) {
  SetPage("/dot.png", MakePngOfWidth(1));
  WebImageComponent& component = NewComponent();
  EXPECT_EQ(LoadWidth(component, "/dot.png"), 1);
  EXPECT_FALSE(ShownImage(component));
}

TEST_F(WebImagesTest, AFailedDownloadCanBeRepeated) {
  WebImageComponent& component = NewComponent();
  SetPage("/banner.png", "<html>busy</html>");
  EXPECT_EQ(LoadWidth(component, "/banner.png"), 0);
  SetPage("/banner.png", MakePngOfWidth(40));
  EXPECT_EQ(LoadWidth(component, "/banner.png"), 40);
}

TEST_F(WebImagesTest, TheCacheDeletesTheLeastRecentlyUsedPictures) {
  namespace fs = std::filesystem;
  Downloads::timeoutSeconds = 60;  // real seconds; the machine may be busy
  WebImageComponent& requester = NewComponent();
  auto loadsFromCache = [&](const std::string& path) {
    bool isLoaded = false;
    const bool wasCached =
        ImageLoader::Instance()->LoadImage(server->url + path, /*alwaysRefresh=*/false, /*saveFile=*/true, requester,
                                           [&](const Image&) { isLoaded = true; });
    RunUntil([&] { return isLoaded; });
    return wasCached;
  };
  for (const char* path : {"/used.png", "/unused.png"}) {
    SetPage(path, MakePngOfWidth(40));
    EXPECT_FALSE(loadsFromCache(path));
  }
  // Makes used.png the older file, and unused.png so large that one file must be deleted.
  const uintmax_t moreThanTheCacheMayHave = 40'000'000;
  for (const fs::path& file : fs::recursive_directory_iterator(storage.cache.path)) {
    if (!fs::is_regular_file(file)) continue;
    const bool isUsed = file.filename() == "used.png";
    fs::last_write_time(file, fs::file_time_type::clock::now() - (isUsed ? 48h : 24h));
    if (!isUsed) fs::resize_file(file, moreThanTheCacheMayHave);
  }
  EXPECT_TRUE(loadsFromCache("/used.png"));      // now unused.png is the least recently used
  ImageLoader::Instance()->object.DestroyNow();  // as at the next start of the app
  ImageLoader::Instance();                       // a new loader deletes pictures if the cache is too large
  WaitForBackgroundWork();
  EXPECT_FALSE(loadsFromCache("/unused.png"));
  EXPECT_TRUE(loadsFromCache("/used.png"));
}

TEST_F(WebImagesTest, TheCacheOnTheDeviceHasALimitedSize) {
  namespace fs = std::filesystem;
  WebImageComponent& requester = NewComponent();
  const size_t pictureBytes = 11'000'000;  // the limit of 30 MB is enough for two of them
  for (int i = 0; i < 5; ++i) {
    const std::string path = "/" + std::to_string(i);
    SetPage(path, MakePngOfWidth(40) + std::string(pictureBytes, '.'));
    bool isLoaded = false;
    requester.LoadImage(server->url + path, [&](const Image& image) { isLoaded = bool(image); });
    RunUntil([&] { return isLoaded; });
  }
  WaitForBackgroundWork();
  uintmax_t cacheBytes = 0;
  for (const fs::path& file : fs::recursive_directory_iterator(storage.cache.path)) {
    if (fs::is_regular_file(file)) cacheBytes += fs::file_size(file);
  }
  EXPECT_LT(cacheBytes, 3 * pictureBytes);
  EXPECT_GT(cacheBytes, 2 * pictureBytes) << "more pictures were deleted than necessary";
}

TEST_F(WebImagesTest, AFullMemoryReleasesHiddenPicturesFirst) {
  std::vector<WebImageComponent*> components;
  int callbackCount = 0;
  constexpr int maxPictures = WebImageLoader::IMAGE_CACHE_NUMBER_LIMIT, hiddenPictures = 5, width = 40;
  auto loadAndShow = [&](int number) {
    const std::string path = "/" + std::to_string(number);
    SetPage(path, MakePngOfWidth(width));
    components.push_back(&NewComponent());
    components.back()->LoadImage(server->url + path, [&](const Image&) { ++callbackCount; });
    RunUntil([&] { return callbackCount == int(components.size()); });
  };
  const size_t bytesPerPicture = width * pngHeight * sizeof(Pixel);
  for (int i = 0; i < maxPictures; ++i) loadAndShow(i);
  for (int i = 0; i < hiddenPictures; ++i) components[10 + i]->Clear();  // not the oldest pictures
  EXPECT_EQ(WebImageLoader::Instance()->GetImageCacheSize(), maxPictures * bytesPerPicture);
  loadAndShow(maxPictures);  // removes the hidden pictures and the oldest shown one
  EXPECT_EQ(WebImageLoader::Instance()->GetImageCacheSize(), (maxPictures - hiddenPictures) * bytesPerPicture);
}

}  // namespace
}  // namespace plazio
