#include "devtools/kit/resource_manager.h"

#include <boost/algorithm/string/trim.hpp>
#include <boost/json.hpp>
#include <stdexcept>

#include "engine/services/storage.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ResourceManager)

namespace json = boost::json;

namespace {

constexpr std::string_view metadataName = "metadata.json";  // the catalogue in the cache

std::string CachePath(const std::string& name, const std::string& category) { return category + "/" + name; }

ResourceInfo ReadEntry(const json::object& entry) {
  ResourceInfo info;
  auto text = [&](const char* key) { return std::string(entry.at(key).as_string()); };
  info.name = text("name");
  info.category = text("category");
  info.type = text("type");
  if (!entry.at("version").is_int64()) throw std::invalid_argument("a version must be an integer");
  info.version = json::value_to<int>(entry.at("version"));
  if (entry.contains("urlResourcePath")) info.urlResourcePath = text("urlResourcePath");
  return info;
}

}  // namespace

std::optional<Metadata> Metadata::Parse(std::string_view text) try {
  const json::value document = json::parse(text);
  Metadata metadata;
  metadata.cdnUrl = document.at("cdnUrl").as_string();
  for (const json::value& element : document.at("resources").as_array()) {
    const ResourceInfo info = ReadEntry(element.as_object());
    const json::value* languages = element.as_object().if_contains("localization");
    if (!languages) {
      metadata.resources.push_back(info);
      continue;
    }
    for (const json::value& language : languages->as_array()) {
      ResourceInfo& localized = metadata.resources.emplace_back(info);
      const std::string code(language.as_string());
      localized.category += "/" + code;
      boost::trim_if(localized.urlResourcePath, [](char c) { return c == '/'; });
      localized.urlResourcePath += (localized.urlResourcePath.empty() ? "" : "/") + code;
    }
  }
  for (const ResourceInfo& info : metadata.resources) {
    if (metadata.Find(info.name, info.category)) throw std::invalid_argument(info.name + " is listed twice");
    auto& group = metadata.byCategory[info.category];
    if (!info.name.empty()) group.push_back(&info);  // an entry without a name only adds its category
  }
  return metadata;
} catch (const std::exception& error) {
  Logger::Error("Failed to parse a metadata : " + std::string(error.what()));
  return {};
}

const ResourceInfo* Metadata::Find(const std::string& name, const std::string& category) const {
  auto group = byCategory.find(category);
  if (group == byCategory.end()) return nullptr;
  auto found = std::ranges::find(group->second, name, &ResourceInfo::name);
  return found == group->second.end() ? nullptr : *found;
}

void ResourceManager::LoadAsync(const std::string& metadataUrl, std::function<void(bool)> callback) {
  Downloads::Get(metadataUrl, [this, callback = std::move(callback)](std::optional<std::string> document) {
    if (document) UpdateCatalogueAndCache(*document);
    callback(document.has_value());
  });
}

void ResourceManager::UpdateCatalogueAndCache(const std::string& document) {
  const Folder& cache = Storage::current->cache;
  hasReceivedCatalogue_ = true;
  previous_.reset();
  if (auto cachedDocument = cache.Read(metadataName)) previous_ = Metadata::Parse(*cachedDocument);
  current_ = Metadata::Parse(document);
  if (!current_) return;
  // The next LoadAsync assumes that cached files have the versions of this catalogue. So older files are deleted now.
  for (const ResourceInfo& info : current_->resources) {
    const ResourceInfo* earlier = previous_ ? previous_->Find(info.name, info.category) : nullptr;
    if (!earlier || earlier->version < info.version) cache.Delete(CachePath(info.name, info.category));
  }
  cache.Write(metadataName, document);
}

std::vector<ResourceInfo> ResourceManager::GetResourceList(const std::string& category) const {
  std::vector<ResourceInfo> list;
  if (!current_) return list;
  for (const ResourceInfo* info : current_->byCategory.at(category)) list.push_back(*info);
  return list;
}

std::vector<std::string> ResourceManager::GetFileNameList(const std::string& category) const {
  std::vector<std::string> names;
  for (ResourceInfo& info : GetResourceList(category)) names.push_back(std::move(info.name));
  return names;
}

std::vector<ResourceInfo> ResourceManager::GetResourceListWithType(const std::string& type) const {
  std::vector<ResourceInfo> list;
  if (!current_) return list;
  std::ranges::copy_if(current_->resources, std::back_inserter(list),
                       [&](const ResourceInfo& info) { return info.type == type; });
  return list;
}

void ResourceManager::CleanUpUnnecessaryFiles() const {
  if (!previous_ || !current_) return;
  for (const auto& [category, group] : previous_->byCategory) {
    if (current_->byCategory.contains(category)) continue;
    for (const ResourceInfo* info : group) Storage::current->cache.Delete(CachePath(info->name, category));
  }
}

bool ResourceManager::ExistsInCache(const std::string& name, const std::string& category) {
  return Storage::current->cache.Has(CachePath(name, category));
}

VersionResult ResourceManager::IsExpired(const std::string& name, const std::string& category) const {
  if (!previous_) return VersionResult::WillDownload;
  const ResourceInfo* current = current_ ? current_->Find(name, category) : nullptr;
  if (!current) return VersionResult::Removed;
  const ResourceInfo* previous = previous_->Find(name, category);
  // After a version rises, each request downloads the file again, because only LoadAsync updates `previous_`.
  const bool isUpToDate = previous && previous->version >= current->version;
  return isUpToDate && ExistsInCache(name, category) ? VersionResult::UseCachedFile : VersionResult::WillDownload;
}

void ResourceManager::GetVerifiedFile(const std::string& name, const std::string& category, Check isValid,
                                      Downloads::Callback callback) {
  if (!hasReceivedCatalogue_) throw std::logic_error("ResourceManager is not loaded or failed to load!");
  const VersionResult version = IsExpired(name, category);
  if (version == VersionResult::Removed || !current_) return callback({});
  if (version == VersionResult::UseCachedFile) {
    auto cached = Storage::current->cache.Read(CachePath(name, category));
    if (cached && isValid(*cached)) return callback(std::move(cached));
  }
  const ResourceInfo* info = current_->Find(name, category);
  // IsExpired does not notice unlisted files if LoadAsync found no cached catalogue.
  if (!info) throw std::out_of_range("the catalogue has no " + CachePath(name, category));
  std::string url = boost::trim_right_copy_if(current_->cdnUrl, [](char c) { return c == '/'; });
  if (!info->urlResourcePath.empty()) url += "/" + info->urlResourcePath;
  Downloads::Get(url + "/" + name, [=](std::optional<std::string> bytes) {
    if (bytes && !isValid(*bytes)) bytes.reset();
    if (bytes) Storage::current->cache.Write(CachePath(name, category), *bytes);
    callback(std::move(bytes));
  });
}

void ResourceManager::GetFileAsync(const std::string& name, const std::string& category, Downloads::Callback callback) {
  GetVerifiedFile(
      name, category, [](const std::string&) { return true; }, std::move(callback));
}

void ResourceManager::GetTextureAsync(const std::string& name, const std::string& category,
                                      std::function<void(Image)> callback) {
  auto image = std::make_shared<Image>();
  auto decode = [image](const std::string& bytes) {
    *image = Image::Decode(bytes);
    return bool(*image);
  };
  GetVerifiedFile(name, category, decode,
                  [=](const std::optional<std::string>& bytes) { callback(bytes ? *image : Image()); });
}

void ResourceManager::GetTextureAsync(const std::string& name, const std::string& category, LocalizationCode language,
                                      std::function<void(Image)> callback) {
  GetTextureAsync(name, category + (language == LocalizationCode::KO ? "/ko" : "/en"), std::move(callback));
}

}  // namespace plazio
