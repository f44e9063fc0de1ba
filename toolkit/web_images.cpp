#include "toolkit/web_images.h"

#include <filesystem>

#include "engine/services/background.h"
#include "engine/services/storage.h"
#include "toolkit/digests.h"
#include "toolkit/downloads.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ImageLoader)
COMPONENT(WebImageLoader)
COMPONENT(WebImageComponent)

namespace fs = std::filesystem;

namespace {

constexpr std::string_view logCategory = "ImageLoader";
constexpr int minShownWidth = 16;  // pixels; some servers send a smaller placeholder instead of an image

constexpr const char* cacheFolder = "drm__internal/NamedCache/";  // must keep this name; the images have no DRM
constexpr uintmax_t maxCacheFolderBytes = 30'000'000;             // enough for all banners and hundreds of photos

// The path contains a digest of the URL, because different URLs can have the same file name.
std::string CachePath(const std::string& url) {
  return cacheFolder + CreateSHA1String(url) + "/" + url.substr(url.rfind('/') + 1);
}

void MarkUsed(const fs::path& file) {
  std::error_code ignored;
  fs::last_write_time(file, fs::file_time_type::clock::now(), ignored);
}

void TrimCache(const fs::path& folder) {  // if the cache is too large, deletes the least recently used images
  std::vector<std::pair<fs::file_time_type, fs::path>> files;  // the time when each file was last used, and its path
  uintmax_t totalBytes = 0;
  std::error_code ignored;
  for (fs::recursive_directory_iterator file(folder, ignored), end; file != end; file.increment(ignored)) {
    if (!file->is_regular_file(ignored)) continue;
    files.emplace_back(file->last_write_time(ignored), file->path());
    totalBytes += file->file_size(ignored);
  }
  std::ranges::sort(files);
  for (const auto& [usedAt, file] : files) {
    if (totalBytes <= maxCacheFolderBytes) return;
    totalBytes -= fs::file_size(file, ignored);
    fs::remove_all(file.parent_path(), ignored);  // each image has its own folder
  }
}

// Must run in the background, because decoding takes longer than a frame. Scales large images down to the screen's
// width: a photo from a phone's camera would need 48 MB.
Image DecodeForScreen(const std::string& bytes) {
  constexpr int maxSidePixels = 1280;
  const Image image = Image::Decode(bytes);
  const int width = image.Width(), height = image.Height(), longerSide = std::max(width, height);
  if (longerSide <= maxSidePixels) return image;
  return image.Scaled(std::max(1, width * maxSidePixels / longerSide),
                      std::max(1, height * maxSidePixels / longerSide));
}

class Download : public Wait {  // for routines: auto bytes = co_await Download(url)
 public:
  explicit Download(std::string url) : url_(std::move(url)) {}
  void Begin() override {
    Downloads::Get(url_, [state = state_](std::optional<std::string> bytes) { *state = {true, std::move(bytes)}; });
  }
  bool IsOver() override { return state_->isOver; }
  std::optional<std::string> Result() { return std::move(state_->bytes); }

 private:
  struct StateAndBytes {
    bool isOver = false;
    std::optional<std::string> bytes;
  };
  std::string url_;
  std::shared_ptr<StateAndBytes> state_ = std::make_shared<StateAndBytes>();
};

}  // namespace

// ---- from the device or the network -------------------------------------------------------------
void ImageLoader::AwakeEx() { TrimCacheInBackground(); }

void ImageLoader::TrimCacheInBackground() {
  bytesSinceTrim_ = 0;
  RunInBackground([folder = fs::path(Storage::current->cache.path) / cacheFolder] { TrimCache(folder); });
}

bool ImageLoader::LoadImage(const std::string& url, bool alwaysRefresh, bool saveFile, Component& requester,
                            Callback callback) {
  const bool isCached = Storage::current->cache.Has(CachePath(url));
  const UrlAndStopCount key{url, Downloads::stopCount};
  const bool isLoading = requesters_.contains(key);
  // A requester's new request replaces its earlier one for the same URL. But WebImages without a Photo all have this
  // component as requester, so their requests must not replace each other.
  const bool isSharedRequester = &requester == this;
  for (auto& [otherKey, requesters] : requesters_) {
    if (isSharedRequester || otherKey.first != url) continue;
    std::erase_if(requesters, [&](const Requester& earlier) { return earlier.component == &requester; });
  }
  requesters_[key].push_back({requester, std::move(callback)});
  if (!isLoading) Start(Load(url, alwaysRefresh, saveFile));
  return isCached;
}

Routine ImageLoader::Load(std::string url, bool alwaysRefresh, bool saveFile) {
  const UrlAndStopCount key{url, Downloads::stopCount};
  const std::string path = CachePath(url);
  Image image;
  if (!alwaysRefresh) {
    if (const auto cached = Storage::current->cache.Read(path)) {
      MarkUsed(fs::path(Storage::current->cache.path) / path);
      auto decode = [bytes = *cached] { return DecodeForScreen(bytes); };
      image = co_await Background(decode);
    }
  }
  if (!image) {
    if (auto bytes = co_await Download(url)) {
      auto decode = [bytes = *bytes] { return DecodeForScreen(bytes); };
      image = co_await Background(decode);
      if (image && saveFile && Storage::current->cache.Write(path, *bytes)) bytesSinceTrim_ += bytes->size();
      // Trimming the cache only when the app starts is not enough if a server sends many large images.
      if (bytesSinceTrim_ > maxCacheFolderBytes / 10) TrimCacheInBackground();
    }
  }
  const auto requesters = std::move(requesters_[key]);
  requesters_.erase(key);
  for (const Requester& requester : requesters) {
    if (requester.component && requester.callback)
      TryOrLog(*requester.component, "LoadImage", [&] { requester.callback(image); });
  }
}

// ---- in memory ----------------------------------------------------------------------------------
bool WebImageLoader::WebImageCache::IsShown() const {
  return std::ranges::any_of(photosGivenThisImage,
                             [&](const Ref<Photo>& photo) { return photo && photo->image == image; });
}

WebImageLoader::WebImageCache* WebImageLoader::FindEntry(const std::string& url) {
  auto found = std::ranges::find(cache_, url, &WebImageCache::url);
  return found == cache_.end() ? nullptr : &*found;
}

const Image* WebImageLoader::FindImage(const std::string& url) {
  const WebImageCache* entry = FindEntry(url);
  return entry ? &entry->image : nullptr;
}

void WebImageLoader::AddToMemoryCache(const std::string& url, const Image& image, Photo* shownBy) {
  WebImageCache* entry = FindEntry(url);
  if (!entry) entry = &SaveDataToCache(url, image);
  entry->image = image;
  if (!shownBy) return;
  std::erase_if(entry->photosGivenThisImage, [&](const Ref<Photo>& photo) { return !photo || photo == shownBy; });
  entry->photosGivenThisImage.push_back(shownBy);
}

void WebImageLoader::LoadTextureFromURL(const std::string& url, Component& requester, Photo* shownBy,
                                        ImageLoader::Callback callback) {
  auto finish = [this, url, shownBy = Ref<Photo>(shownBy), callback](const Image& image) {
    if (callback) callback(image);
    // If the image is already in memory, this only stores which widget shows it.
    if (image) AddToMemoryCache(url, image, shownBy.Get());
  };
  if (const WebImageCache* cached = FindEntry(url)) {
    Logger::Log("Reuse image in images cache", logCategory);
    finish(Image(cached->image));  // a copy, because the callback may remove the cached one
    return;
  }
  Logger::Log("Start to download image type", logCategory);
  auto finishDownload = [url, finish](const Image& image) {
    if (!image) Logger::Log("Failed to download " + url, logCategory);
    finish(image);
    Logger::Log("End to download image type", logCategory);
  };
  const bool isCached =
      ImageLoader::Instance()->LoadImage(url, /*alwaysRefresh=*/false, /*saveFile=*/true, requester, finishDownload);
  Logger::Log(isCached ? "There is this file in Cache" : "There is not this file in Cache, so start to download",
              logCategory);
}

WebImageLoader::WebImageCache& WebImageLoader::SaveDataToCache(const std::string& url, const Image& image) {
  Logger::Log("Try to save the image to cache", logCategory);
  if (cache_.size() >= IMAGE_CACHE_NUMBER_LIMIT) {
    ClearImageCache();
    if (!cache_.empty()) cache_.pop_front();
  }
  WebImageCache& entry = cache_.emplace_back(WebImageCache{url, image, {}});
  Logger::Log("Cache's size: " + std::to_string(GetImageCacheSizeInMB()) + "Mb", logCategory);
  return entry;
}

void WebImageLoader::ClearImageCache() {
  Print(LogType::Log, "<color=red>WEBIMAGELOADER : clear cache</color>");
  std::erase_if(cache_, [](const WebImageCache& entry) { return !entry.IsShown(); });
}

size_t WebImageLoader::GetImageCacheSize() const {
  size_t bytes = 0;
  for (const WebImageCache& entry : cache_) bytes += size_t(entry.image.Width()) * entry.image.Height() * sizeof(Pixel);
  return bytes;
}

// ---- on the screen ------------------------------------------------------------------------------
void WebImage::LoadImage(const std::string& url, bool makePixelPerfect, bool alwaysRefresh, bool saveFile,
                         Done callback) {
  if (url.empty() || url == *requestedUrl_) return;
  Clear();
  *requestedUrl_ = imageURL = url;
  ImageLoader::Instance()->LoadImage(
      url, alwaysRefresh, saveFile, RequestingComponent(),
      [photo = image, requestedUrl = requestedUrl_, url, makePixelPerfect, callback](const Image& loaded) {
        if (*requestedUrl != url) return;  // another image was requested in the meantime
        if (loaded && photo) {
          photo->image = loaded;
          photo->alpha = 1;
          if (makePixelPerfect) photo->size = {float(loaded.Width()), float(loaded.Height())};
        } else if (!loaded) {
          requestedUrl->clear();  // so that the same URL can be requested again
          Logger::Error("LoadImage fail URL = " + url);
        }
        if (callback) callback(bool(loaded));
      });
}

void WebImage::CacheImage(const std::string& url, ImageLoader::Callback callback) {
  Clear();
  ImageLoader::Instance()->LoadImage(url, /*alwaysRefresh=*/false, /*saveFile=*/true, RequestingComponent(),
                                     std::move(callback));
}

void WebImage::Clear() {
  imageURL.clear();
  requestedUrl_->clear();
  if (!image) return;
  image->image = {};
  image->alpha = 0;
}

Component& WebImage::RequestingComponent() const {
  if (image) return *image;
  return *ImageLoader::Instance();
}

void WebImageComponent::LoadImage(const std::string& url, ImageLoader::Callback callback) {
  if (url.empty()) return;
  imageUrl = url;
  Photo* photo = object.Get<Photo>();
  WebImageLoader::Instance()->LoadTextureFromURL(url, *this, photo, [this, url, photo, callback](const Image& image) {
    if (url != imageUrl) return;  // another image was requested in the meantime
    if (image.Width() >= minShownWidth) {
      photo->image = image;
    } else {
      Print(LogType::Log, "LoadImage fail URL = " + url);
    }
    if (callback) callback(image);
  });
}

void WebImageComponent::Clear() {
  imageUrl.clear();
  object.Get<Photo>()->image = {};
}

}  // namespace plazio
