// Pictures from the network, such as players' photos, banners and event icons. They are cached on the device and in
// memory.
//
//   <Photo name="banner" size="300 120"> <WebImageComponent/> </Photo>
//   banner->Get<WebImageComponent>()->LoadImage(url);
#pragma once
#include <list>
#include <map>

#include "engine/widgets/photo.h"
#include "toolkit/singleton.h"

namespace plazio {

// Downloads each URL only once, even if several components request it at the same time. Decodes images in the
// background.
class ImageLoader : public MonoSingleton<ImageLoader> {
 public:
  using Callback = std::function<void(const Image&)>;  // gets an empty image if loading failed

  // Passes the image to the callback. Uses the device's copy if there is one and alwaysRefresh is not set, otherwise
  // downloads the image. With saveFile, a download is stored on the device. Returns whether the device already has a
  // copy.
  //
  // The callback is not called if `requester` is destroyed or requests the same URL again before the image arrives.
  bool LoadImage(const std::string& url, bool alwaysRefresh, bool saveFile, Component& requester, Callback callback);
  void AwakeEx() override;  // deletes images from the device if they need too much space

 private:
  struct Requester {
    Ref<Component> component;
    Callback callback;
  };
  // Passes the image to all callbacks that wait for this URL.
  Routine Load(std::string url, bool alwaysRefresh, bool saveFile);
  void TrimCacheInBackground();
  // A URL and Downloads::stopCount, so that a new request does not join a cancelled download.
  using UrlAndStopCount = std::pair<std::string, int>;
  std::map<UrlAndStopCount, std::vector<Requester>> requesters_;
  size_t bytesSinceTrim_ = 0;  // bytes stored since the cache was last trimmed
  FIELDS(ImageLoader, Component)
};

// Keeps the last images in memory, because some are shown in several places.
class WebImageLoader : public MonoSingleton<WebImageLoader> {
 public:
  static constexpr size_t IMAGE_CACHE_NUMBER_LIMIT = 20;  // images in memory
  // Passes the image to the callback: immediately if it is in memory, otherwise by ImageLoader. `shownBy` is the widget
  // that will show the image, or null. Images that no widget shows are the first to be removed from memory.
  void LoadTextureFromURL(const std::string& url, Component& requester, Photo* shownBy, ImageLoader::Callback callback);
  const Image* FindImage(const std::string& url);                                     // null if it is not in memory
  void AddToMemoryCache(const std::string& url, const Image& image, Photo* shownBy);  // `shownBy` may be null
  void ClearImageCache();  // removes images that are not shown anywhere
  // Only for the log: how much memory the images need. Files on the device don't count.
  size_t GetImageCacheSize() const;  // bytes
  double GetImageCacheSizeInMB() const { return double(GetImageCacheSize()) / 1024 / 1024; }
  // Unused. Removes nothing; returns whether the image is in memory.
  bool RemoveImageReference(const std::string& url) { return FindEntry(url); }

 private:
  struct WebImageCache {  // one image in memory
    std::string url;
    Image image;
    std::vector<Ref<Photo>> photosGivenThisImage;  // some may show another image now
    bool IsShown() const;
  };
  WebImageCache* FindEntry(const std::string& url);
  // Adds an image. If the cache is full, first removes all that are not shown, and the oldest shown one.
  WebImageCache& SaveDataToCache(const std::string& url, const Image& image);
  std::list<WebImageCache> cache_;  // oldest first
  FIELDS(WebImageLoader, Component)
};

// An image from the network, as a member of a screen's class. Doesn't use the images in WebImageLoader.
struct WebImage {
  Ref<Photo> image;      // null if images are only downloaded
  std::string imageURL;  // set by the last LoadImage, even if it failed; empty after Clear
  using Done = std::function<void(bool isLoaded)>;
  // Does nothing if the URL is empty or the current one. With makePixelPerfect, the Photo gets the size of the image.
  void LoadImage(const std::string& url, bool makePixelPerfect, bool alwaysRefresh, bool saveFile, Done callback = {});
  // Unused. Stores the image on the device for later use, without showing it. Also clears the image that is shown now.
  void CacheImage(const std::string& url, ImageLoader::Callback callback);
  void Clear();  // removes the image; a running LoadImage no longer shows its image, nor calls its callback

 private:
  Component& RequestingComponent() const;  // the Photo, or ImageLoader if there is none
  // URL of the last LoadImage; empty after Clear or a failure. Running downloads share it, because they may outlive
  // this object.
  std::shared_ptr<std::string> requestedUrl_ = std::make_shared<std::string>();
};

class WebImageComponent : public Component {  // shows an image in the Photo of the same object
 public:
  // Does nothing if the URL is empty. `callback` is called immediately if the image is in memory, and not at all if
  // another image is requested, or Clear is called, before this one arrives. Images narrower than 16 pixels are passed
  // to `callback`, but not shown.
  void LoadImage(const std::string& url, ImageLoader::Callback callback = {});
  void Clear();          // removes the image; a running LoadImage no longer shows its image
  std::string imageUrl;  // set by the last LoadImage, even if it failed; empty after Clear

 private:
  FIELDS(WebImageComponent, Component)
};

}  // namespace plazio
