// Downloads content files that a catalogue lists with their versions. A file stays in the device's cache until the
// catalogue has a higher version.
#pragma once
#include <map>

#include "engine/screen/image.h"
#include "toolkit/downloads.h"

namespace plazio {

struct ResourceInfo {           // a file in the catalogue
  std::string name;             // such as "a.png"
  std::string type;             // such as "image"
  std::string category;         // a path, such as "logo/vi"
  std::string urlResourcePath;  // path between the server's address and the name; may be empty
  int version = 0;              // the cached file is deleted when the version rises
};

struct Metadata {  // the catalogue
  // Returns nothing if the text is invalid. This is a valid catalogue:
  //   {"cdnUrl": "https://…", "resources": [{"name": "a.png", "category": "logo", "version": 3, "type": "image",
  //     "urlResourcePath": "img", "localization": ["en", "ko"]}, …]}
  // "urlResourcePath" and "localization" may be missing. An entry with languages lists one file per language, each in a
  // category of its own, such as "logo/en".
  static std::optional<Metadata> Parse(std::string_view text);

  std::string cdnUrl;                                                  // address of the server with the files
  std::vector<ResourceInfo> resources;                                 // in the document's order
  std::map<std::string, std::vector<const ResourceInfo*>> byCategory;  // only entries with a name
  const ResourceInfo* Find(const std::string& name, const std::string& category) const;

  Metadata() = default;
  Metadata(Metadata&&) = default;  // can't be copied, as `byCategory` points to `resources`
  Metadata& operator=(Metadata&&) = default;
};

enum class VersionResult {
  Removed,       // the catalogue does not list the file
  WillDownload,  // the next request for the file downloads it
  UseCachedFile
};
enum class LocalizationCode { EN, KO };

class ResourceManager : public MonoSingleton<ResourceManager> {
 public:
  // Downloads the catalogue. The callback gets true if the download succeeded, even if the catalogue is invalid. If the
  // download failed, the earlier catalogue stays.
  void LoadAsync(const std::string& metadataUrl, std::function<void(bool)> callback);

  // The next two return an empty list without a valid catalogue, and throw std::out_of_range for an unknown category.
  std::vector<ResourceInfo> GetResourceList(const std::string& category) const;
  std::vector<std::string> GetFileNameList(const std::string& category) const;
  std::vector<ResourceInfo> GetResourceListWithType(const std::string& type) const;  // searches all categories

  // Passes the file to the callback, from the cache or after a download. The result is empty if the download fails or
  // the catalogue does not list the file. If LoadAsync found no cached catalogue, an unlisted file throws
  // std::out_of_range instead. Throws std::logic_error before LoadAsync has received a catalogue.
  void GetFileAsync(const std::string& name, const std::string& category, Downloads::Callback callback);
  // Like GetFileAsync, for a picture. The image is also empty if the file is no valid picture.
  void GetTextureAsync(const std::string& name, const std::string& category, std::function<void(Image)> callback);
  // Like the function above, for a picture that has a file for each language.
  void GetTextureAsync(const std::string& name, const std::string& category, LocalizationCode language,
                       std::function<void(Image)> callback);

  void CleanUpUnnecessaryFiles() const;  // deletes files of categories that the catalogue no longer has

  static bool ExistsInCache(const std::string& name, const std::string& category);  // in any version
  // Returns what the next request for the file will do. Always WillDownload if LoadAsync found no cached catalogue.
  VersionResult IsExpired(const std::string& name, const std::string& category) const;

 private:
  // Returns whether a file's content is valid. Invalid files are neither cached nor returned.
  using Check = std::function<bool(const std::string&)>;
  void GetVerifiedFile(const std::string& name, const std::string& category, Check isValid,
                       Downloads::Callback callback);
  void UpdateCatalogueAndCache(const std::string& document);  // also deletes cached files that are out of date
  bool hasReceivedCatalogue_ = false;                         // also true if the catalogue was invalid
  std::optional<Metadata> previous_, current_;  // the cached catalogue that LoadAsync found, and the downloaded one
  FIELDS(ResourceManager, Component)
};

}  // namespace plazio
