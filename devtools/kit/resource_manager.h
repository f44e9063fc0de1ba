// Content files that a catalogue lists with their versions. A file is kept on the device until its version rises.
#pragma once
#include <map>

#include "engine/screen/image.h"
#include "toolkit/downloads.h"

namespace plazio {

struct ResourceInfo {
  std::string name, type;
  std::string category;         // a path: "logo/vi"
  std::string urlResourcePath;  // between the server's address and the name; may be empty
  int version = 0;
};

struct Metadata {  // the catalogue
  // {"cdnUrl": "https://…", "resources": [{"name": "a.png", "category": "logo", "version": 3, "type": "image",
  //   "urlResourcePath": "img", "localization": ["en", "ko"]}, …]}; the last two may be missing. An entry with
  //   languages
  // stands for one file in a category of its own per language. None: it can't be read.
  static std::optional<Metadata> Parse(std::string_view text);

  std::string cdnUrl;
  std::vector<ResourceInfo> resources;                                 // in the document's order
  std::map<std::string, std::vector<const ResourceInfo*>> byCategory;  // without those that have no name
  const ResourceInfo* Find(const std::string& name, const std::string& category) const;

  Metadata() = default;
  Metadata(Metadata&&) = default;  // the entries keep their places
  Metadata& operator=(Metadata&&) = default;
};

enum class VersionResult { Removed, WillDownload, UseCachedFile };
enum class LocalizationCode { EN, KO };

class ResourceManager : public MonoSingleton<ResourceManager> {
 public:
  // True: the catalogue has arrived, readable or not. False: the earlier one stays.
  void LoadAsync(const std::string& metadataUrl, std::function<void(bool)> callback);

  // These throw std::out_of_range for what the catalogue does not list; asking for files throws std::logic_error before
  // the first catalogue is there.
  std::vector<ResourceInfo> GetResourceList(const std::string& category) const;
  std::vector<std::string> GetFileNameList(const std::string& category) const;
  std::vector<ResourceInfo> GetResourceListWithType(const std::string& type) const;
  void GetFileAsync(const std::string& name, const std::string& category, Downloads::Callback callback);
  void GetTextureAsync(const std::string& name, const std::string& category, std::function<void(Image)> callback);
  void GetTextureAsync(const std::string& name, const std::string& category, LocalizationCode language,
                       std::function<void(Image)> callback);

  void CleanUpUnnecessaryFiles() const;  // of categories that the catalogue has given up

  static bool ExistsInCache(const std::string& name, const std::string& category);
  VersionResult IsExpired(const std::string& name, const std::string& category) const;

 private:
  using Check = std::function<bool(const std::string&)>;  // only what it accepts is kept and handed on
  void GetChecked(const std::string& name, const std::string& category, Check isGood, Downloads::Callback callback);
  void Take(const std::string& document);
  bool isLoaded_ = false;
  std::optional<Metadata> previous_, current_;  // what the cache was filled by, and what holds now
  FIELDS(ResourceManager, Component)
};

}  // namespace plazio
