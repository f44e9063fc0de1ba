// Pictures from the network: players' photos, banners, event icons.
//
//   <Photo name="banner" size="300 120"> <WebImageComponent/> </Photo>
//   banner->Get<WebImageComponent>()->LoadImage(url);
#pragma once
#include <list>
#include <map>

#include "engine/widgets/photo.h"
#include "toolkit/singleton.h"

namespace plazio {

// Loads each address once, however many ask for it meanwhile, and decodes away from the frame.
class ImageLoader : public MonoSingleton<ImageLoader> {
 public:
  using Callback = std::function<void(const Image&)>;  // none: there is no picture to be had

  // True: a copy lies on the device. It is taken, unless a fresh one is wanted; saveFile keeps the download. An asker
  // that is gone hears nothing, one that asks again is told once.
  bool LoadImage(const std::string& url, bool alwaysRefresh, bool saveFile, Component& asker, Callback callback);
  void AwakeEx() override;

 private:
  struct Requester {
    Ref<Component> component;
    Callback callback;
  };
  Routine Load(std::string url, bool alwaysRefresh, bool saveFile);
  void TrimCacheInBackground();
  using Key = std::pair<std::string, int>;  // an address, and Downloads::stops: nobody joins what was given up
  std::map<Key, std::vector<Requester>> requesters_;
  size_t bytesSinceTrim_ = 0;  // bytes, since there was last made room for them
  FIELDS(ImageLoader, Component)
};

// Keeps the last pictures in memory, for those that many places show.
class WebImageLoader : public MonoSingleton<WebImageLoader> {
 public:
  static constexpr size_t IMAGE_CACHE_NUMBER_LIMIT = 20;
  void LoadTextureFromURL(const std::string& url, Component& asker, Photo* display, ImageLoader::Callback callback);
  const Image* Find(const std::string& url);  // none: it is not kept
  void AddToCache(const std::string& url, const Image& image, Photo* display);
  void ClearImageCache();            // what nobody shows
  size_t GetImageCacheSize() const;  // bytes
  double GetImageCacheSizeInMB() const { return double(GetImageCacheSize()) / 1024 / 1024; }
  // Whether it is kept. Nothing is removed: pictures that nobody shows go when there is no room.
  bool RemoveImageReference(const std::string& url) { return EntryOf(url); }

 private:
  struct WebImageCache {
    std::string url;
    Image image;
    std::vector<Ref<Photo>> displays;
    bool IsShown() const;
  };
  WebImageCache* EntryOf(const std::string& url);
  WebImageCache& SaveDataToCache(const std::string& url, const Image& image);
  std::list<WebImageCache> cache_;  // oldest first
  FIELDS(WebImageLoader, Component)
};

// A place for one picture that a screen holds as a field.
struct WebImage {
  Ref<Photo> image;  // none: pictures are only fetched
  std::string imageURL;
  using Done = std::function<void(bool isThere)>;
  // Nothing happens for the address that it has already. makePixelPerfect: the place becomes as large as the picture.
  void LoadImage(const std::string& url, bool makePixelPerfect, bool alwaysRefresh, bool saveFile, Done callback = {});
  void CacheImage(const std::string& url, ImageLoader::Callback callback);  // for later; nothing shows now
  void Clear();

 private:
  Component& RequestingComponent() const;
  std::shared_ptr<std::string> requestedUrl_ = std::make_shared<std::string>();  // outlives the holder while one comes
};

class WebImageComponent : public Component {  // beside a Photo, which it fills
 public:
  void LoadImage(const std::string& url, ImageLoader::Callback callback = {});
  void Clear();
  std::string imageUrl;

 private:
  FIELDS(WebImageComponent, Component)
};

}  // namespace plazio
