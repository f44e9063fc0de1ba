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
constexpr int minImageWidth = 16;  // smaller images are placeholders of some servers

constexpr const char* cacheFolder = "drm__internal/NamedCache/";
constexpr uintmax_t maxCacheBytes = 30'000'000;  // enough for all banners and hundreds of photos

std::string CachePath(const std::string& url) {  // the digest distinguishes URLs with the same file name
  return cacheFolder + CreateSHA1String(url) + "/" + url.substr(url.rfind('/') + 1);
}

void MarkUsed(const fs::path& file) {
  std::error_code failed;
  fs::last_write_time(file, fs::file_time_type::clock::now(), failed);
}

void TrimCache(const fs::path& folder) {  // deletes the images that were not used for the longest time
  std::vector<std::pair<fs::file_time_type, fs::path>> pictures;
  uintmax_t size = 0;
  std::error_code none;
  for (fs::recursive_directory_iterator at(folder, none), end; at != end; at.increment(none)) {
    if (!at->is_regular_file(none)) continue;
    pictures.emplace_back(at->last_write_time(none), at->path());
    size += at->file_size(none);
  }
  std::ranges::sort(pictures);
  for (auto& [used, picture] : pictures) {
    if (size <= maxCacheBytes) return;
    size -= fs::file_size(picture, none);
    fs::remove_all(picture.parent_path(), none);  // each image has its own folder
  }
}

Image DecodeImage(const std::string& bytes) {  // takes longer than a frame, so it runs in the background
  constexpr int longest = 1280;                // the screen's width; a photo from a phone's camera would need 48 MB
  const Image image = Image::Decode(bytes);
  const int width = image.Width(), height = image.Height(), side = std::max(width, height);
  if (side <= longest) return image;
  return image.Scaled(std::max(1, width * longest / side), std::max(1, height * longest / side));
}

class Download : public Wait {
 public:
  explicit Download(std::string url) : url_(std::move(url)) {}
  void Begin() override {
    Downloads::Get(url_, [answer = outcome_](std::optional<std::string> bytes) { *answer = {true, std::move(bytes)}; });
  }
  bool IsOver() override { return outcome_->isOver; }
  std::optional<std::string> Result() { return std::move(outcome_->bytes); }

 private:
  struct Outcome {
    bool isOver = false;
    std::optional<std::string> bytes;
  };
  std::string url_;
  std::shared_ptr<Outcome> outcome_ = std::make_shared<Outcome>();
};

}  // namespace

// ---- from the device or the network -------------------------------------------------------------
void ImageLoader::AwakeEx() { TrimCacheInBackground(); }

void ImageLoader::TrimCacheInBackground() {
  bytesSinceTrim_ = 0;
  RunInBackground([folder = fs::path(Storage::current->cache.path) / cacheFolder] { TrimCache(folder); });
}

bool ImageLoader::LoadImage(const std::string& url, bool alwaysRefresh, bool saveFile, Component& asker,
                            Callback callback) {
  const bool isCached = Storage::current->cache.Has(CachePath(url));
  const Key key{url, Downloads::stopCount};
  const bool isLoading = requesters_.contains(key);
  for (auto& [other, askers] : requesters_) {
    // Requests without a Photo share this component and must not replace each other.
    if (other.first != url || &asker == this) continue;
    std::erase_if(askers, [&](const Requester& earlier) { return earlier.component == &asker; });
  }
  requesters_[key].push_back({asker, std::move(callback)});
  if (!isLoading) Start(Load(url, alwaysRefresh, saveFile));
  return isCached;
}

Routine ImageLoader::Load(std::string url, bool alwaysRefresh, bool saveFile) {
  const Key key{url, Downloads::stopCount};
  const std::string path = CachePath(url);
  Image image;
  if (!alwaysRefresh) {
    if (const auto cached = Storage::current->cache.Read(path)) {
      MarkUsed(fs::path(Storage::current->cache.path) / path);
      auto read = [bytes = *cached] { return DecodeImage(bytes); };
      image = co_await Background(read);
    }
  }
  if (!image) {
    if (auto bytes = co_await Download(url)) {
      auto read = [bytes = *bytes] { return DecodeImage(bytes); };
      image = co_await Background(read);
      if (image && saveFile && Storage::current->cache.Write(path, *bytes)) bytesSinceTrim_ += bytes->size();
      if (bytesSinceTrim_ > maxCacheBytes / 10)
        TrimCacheInBackground();  // also during a run, because a server may send many large images
    }
  }
  const auto askers = std::move(requesters_[key]);
  requesters_.erase(key);
  for (const Requester& asker : askers) {
    if (asker.component && asker.callback) TryOrLog(*asker.component, "LoadImage", [&] { asker.callback(image); });
  }
}

// ---- in memory ----------------------------------------------------------------------------------
bool WebImageLoader::WebImageCache::IsShown() const {
  return std::ranges::any_of(displays, [&](const Ref<Photo>& photo) { return photo && photo->image == image; });
}

WebImageLoader::WebImageCache* WebImageLoader::FindEntry(const std::string& url) {
  auto found = std::ranges::find(cache_, url, &WebImageCache::url);
  return found == cache_.end() ? nullptr : &*found;
}

const Image* WebImageLoader::FindImage(const std::string& url) {
  const WebImageCache* entry = FindEntry(url);
  return entry ? &entry->image : nullptr;
}

void WebImageLoader::AddToCache(const std::string& url, const Image& image, Photo* display) {
  WebImageCache* entry = FindEntry(url);
  if (!entry) entry = &SaveDataToCache(url, image);
  entry->image = image;
  if (!display) return;
  std::erase_if(entry->displays, [&](const Ref<Photo>& photo) { return !photo || photo == display; });
  entry->displays.push_back(display);
}

void WebImageLoader::LoadTextureFromURL(const std::string& url, Component& asker, Photo* display,
                                        ImageLoader::Callback callback) {
  auto show = [this, url, display = Ref<Photo>(display), callback](const Image& image) {
    if (callback) callback(image);
    if (image) AddToCache(url, image, display.Get());  // a failed download is not kept, so the next request tries again
  };
  if (const WebImageCache* known = FindEntry(url)) {
    Logger::Log("Reuse image in images cache", logCategory);
    return show(Image(known->image));
  }
  Logger::Log("Start to download image type", logCategory);
  const bool isCached = ImageLoader::Instance()->LoadImage(url, false, true, asker, [url, show](const Image& image) {
    if (!image) Logger::Log("Failed to download " + url, logCategory);
    show(image);
    Logger::Log("End to download image type", logCategory);
  });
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
      [photo = image, wanted = requestedUrl_, url, makePixelPerfect, callback](const Image& loaded) {
        if (*wanted != url) return;  // another image has been requested in the meantime
        if (loaded && photo) {
          photo->image = loaded;
          photo->alpha = 1;
          if (makePixelPerfect) photo->size = {float(loaded.Width()), float(loaded.Height())};
        } else if (!loaded) {
          wanted->clear();  // so that the same URL can be requested again
          Logger::Error("LoadImage fail URL = " + url);
        }
        if (callback) callback(bool(loaded));
      });
}

void WebImage::CacheImage(const std::string& url, ImageLoader::Callback callback) {
  Clear();
  ImageLoader::Instance()->LoadImage(url, false, true, RequestingComponent(), std::move(callback));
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
    if (url != imageUrl) return;  // another image has been requested in the meantime
    if (image.Width() >= minImageWidth) {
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
