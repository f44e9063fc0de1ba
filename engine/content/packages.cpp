#include "engine/content/packages.h"

#include <SDL.h>
#include <physfs.h>

#include <filesystem>
#include <fstream>
#include <optional>

#include "engine/content/fields.h"
#include "engine/content/templates.h"
#include "engine/content/texts.h"
#include "engine/screen/screen.h"
#include "engine/services/sound.h"
#include "engine/services/storage.h"
#include "engine/stage/stage.h"

namespace engine {

namespace fs = std::filesystem;

namespace {

constexpr std::string_view templateFolders[] = {"templates/", "scenes/"};
constexpr int appendToSearchPath = 1;  // any order works, because each archive is mounted in a folder of its own

bool IsTemplate(std::string_view path) {
  return std::ranges::any_of(templateFolders, [&](auto folder) { return path.starts_with(folder); });
}

std::string FileName(std::string_view path) { return fs::path(path).filename().string(); }
std::string Stem(std::string_view path) { return fs::path(path).stem().string(); }

int64_t XmlFileChangeStamp(const std::string& folder, const std::string& path) {
  if (!path.ends_with(".xml")) return 0;
  std::error_code error;
  auto time = fs::last_write_time(fs::path(folder) / path, error);  // for a link, the time of its target
  return error ? 0 : time.time_since_epoch().count();
}

// Returns false if the zip has too many files and folders, or if the bytes are no zip. Mounting takes time for each
// file and each folder in its path. A malicious zip could take minutes.
bool IsZipWithinEntryLimit(std::string_view zipBytes) {
  constexpr int maxEntries = 5000;  // our largest game has a twentieth of this
  constexpr std::string_view fileSignature = "PK\3\4", entrySignature = "PK\1\2";
  // An entry of the zip's directory has the length of the file's name and the name itself at these offsets.
  constexpr size_t lengthOffset = 28, nameOffset = 46;
  // PhysFS also mounts other kinds of archives, whose entries this function cannot count.
  if (!zipBytes.starts_with(fileSignature)) return false;
  int count = 0;
  size_t entry = zipBytes.find(entrySignature);
  while (entry != zipBytes.npos && entry + nameOffset < zipBytes.size()) {
    const auto lowByte = static_cast<uint8_t>(zipBytes[entry + lengthOffset]);
    const auto highByte = static_cast<uint8_t>(zipBytes[entry + lengthOffset + 1]);
    const size_t length = lowByte | highByte << 8;
    const auto isSeparator = [](char c) { return c == '/' || c == '\\'; };
    count += 1 + static_cast<int>(std::ranges::count_if(zipBytes.substr(entry + nameOffset, length), isSeparator));
    if (count > maxEntries) return false;
    entry = zipBytes.find(entrySignature, entry + 1);
  }
  return true;
}

constexpr int64_t maxPackageMemoryBytes = 256 << 20;  // our largest game has a fifth of this

// Returns bytes, or nothing if the archive is damaged or exceeds a limit. The archive states the sizes of its files,
// and PhysFS never unpacks more.
std::optional<int64_t> EstimateMemoryUseIfValid(const std::string& mountedFolder) {
  constexpr size_t maxPathLength = 255;  // six times our longest; each additional level of folders takes more time
  constexpr std::string_view textFileTypes[] = {".xml", ".txt", ".tsv"};
  constexpr int loadedBytesPerTextByte = 100;            // for the objects or names that a text file describes
  constexpr int64_t loadedBytesPerTextFile = 1'000'000;  // for the copies of other templates in it
  if (mountedFolder.size() > maxPathLength) return {};
  int64_t size = 0;
  std::unique_ptr<char*, decltype(&PHYSFS_freeList)> names(PHYSFS_enumerateFiles(mountedFolder.c_str()),
                                                           PHYSFS_freeList);
  for (char** name = names.get(); name && *name; ++name) {
    const std::string path = mountedFolder + "/" + *name;
    PHYSFS_Stat info{};
    if (!PHYSFS_stat(path.c_str(), &info)) return {};
    std::optional<int64_t> entrySize;
    if (info.filetype == PHYSFS_FILETYPE_DIRECTORY) {
      entrySize = EstimateMemoryUseIfValid(path);
    } else if (info.filesize >= 0 && info.filesize <= maxPackageMemoryBytes) {
      const bool isText = std::ranges::any_of(textFileTypes, [&](auto type) { return path.ends_with(type); });
      entrySize = isText ? info.filesize * loadedBytesPerTextByte + loadedBytesPerTextFile : info.filesize;
    }
    if (!entrySize) return {};
    size += *entrySize;
  }
  return size;
}

bool IsValidDownload(const std::string& zipPath, const std::string& scene) {
  const std::string mountedFolder = "fresh";  // no package has this name
  if (!PHYSFS_mount(zipPath.c_str(), mountedFolder.c_str(), appendToSearchPath)) return false;
  const bool hasScene = PHYSFS_exists((mountedFolder + "/scenes/" + scene + ".xml").c_str());
  const std::optional<int64_t> memoryBytes = EstimateMemoryUseIfValid(mountedFolder);
  PHYSFS_unmount(zipPath.c_str());
  return hasScene && memoryBytes && *memoryBytes <= maxPackageMemoryBytes;
}

Folder DownloadFolder() { return Folder(Storage::current->files.path + "/packages"); }

[[noreturn]] void ThrowPhysfsError(const std::string& what) {
  throw std::runtime_error(what + ": " + PHYSFS_getErrorByCode(PHYSFS_getLastErrorCode()));
}

}  // namespace

std::string Packages::FindBundledPackagesFolder() {
  std::unique_ptr<char, decltype(&SDL_free)> base(SDL_GetBasePath(), SDL_free);
  for (fs::path folder = base ? base.get() : ""; !folder.empty(); folder = folder.parent_path()) {
    if (fs::exists(folder / "packages/order.txt")) return (folder / "packages").string();
    if (folder == folder.root_path()) break;
  }
  throw std::runtime_error("no packages/ beside the program; build the target \"packages\"");
}

Packages::Packages(std::string folder) : bundledPackagesFolder_(std::move(folder)) {
  if (PHYSFS_isInit()) PHYSFS_deinit();  // a new Packages replaces the last one
  if (!PHYSFS_init(nullptr)) ThrowPhysfsError("content packages");
  PHYSFS_permitSymbolicLinks(1);  // during development, packages contain many links
  current = this;

  Templates::current->readXmlFile = [this](std::string_view name) {
    for (auto templateFolder : templateFolders) {
      std::string text = ReadIfExists(std::string(templateFolder).append(name).append(".xml"));
      if (!text.empty()) return text;
    }
    return std::string();
  };
  Templates::current->clips.readXmlFile = [this](std::string_view name) {
    return ReadIfExists("clips/" + std::string(name) + ".xml");
  };
  Stage::current->buildScene = [this](const std::string& name, Object& root) { BuildScene(name, root); };
  if (Sound::current)
    Sound::current->loadFile = [this](const std::string& file) { return ReadIfExists("sounds/" + file); };
  if (!Screen::current) return;
  Screen::current->fonts.load = [this](const std::string& file) { return ReadIfExists("fonts/" + file); };
  Screen::current->pictures.load = [this](const std::string& file) { return ReadIfExists(file); };
}

Packages::~Packages() {
  if (current != this) return;
  Templates::current->readXmlFile = nullptr;
  Templates::current->clips.readXmlFile = nullptr;
  Stage::current->buildScene = nullptr;
  if (Sound::current) Sound::current->loadFile = nullptr;
  if (Screen::current) {
    Screen::current->fonts.load = nullptr;
    Screen::current->pictures.load = nullptr;
  }
  PHYSFS_deinit();
  current = nullptr;
}

void Packages::MountBundledPackages(const std::vector<std::string>& excluded) {
  std::ifstream order(fs::path(bundledPackagesFolder_) / "order.txt");
  for (std::string name; order >> name;) {
    if (!std::ranges::count(excluded, name)) Mount(name);
  }
}

bool Packages::IsMounted(const std::string& name) const {
  return std::ranges::find(mounted_, name, &PackageSource::name) != mounted_.end();
}

void Packages::Mount(const std::string& name) {
  std::string path = bundledPackagesFolder_ + "/" + name;
  if (fs::exists(path + ".zip")) path += ".zip";
  if (Storage::current && HasDownload(name)) {
    path = DownloadFolder().path + "/" + name + ".zip";
    std::error_code ignored;
    // DownloadsByLastUse sorts by this time.
    fs::last_write_time(path, fs::file_time_type::clock::now(), ignored);
  }
  if (!IsMounted(name)) MountPackage({name, path});
}

void Packages::MountPackage(const PackageSource& package) {
  if (!PHYSFS_mount(package.path.c_str(), package.name.c_str(), appendToSearchPath))
    ThrowPhysfsError("package " + package.name);
  mounted_.push_back(package);
  IndexFiles(package);
  LoadResourceLists(package.name);
}

bool Packages::UnmountAndReplaceDownload(const std::string& name, std::string_view zipBytes,
                                         const std::string& requiredScene) {
  const Folder downloads = DownloadFolder();
  const std::string newFile = name + ".new", newFilePath = downloads.path + "/" + newFile;
  const auto refuse = [&](const char* reason) {
    Print(LogType::Warning, "package " + name + " was downloaded, but " + reason);
    downloads.Delete(newFile);
    return false;
  };
  if (!IsZipWithinEntryLimit(zipBytes)) return refuse("has too many files, or is no zip");
  if (!downloads.Write(newFile, zipBytes)) return refuse("cannot be written");
  if (!IsValidDownload(newFilePath, requiredScene)) return refuse("is broken");
  UnmountAndDestroyObjects(name);
  try {
    MountPackage({name, newFilePath});
    ValidateContent(name);
    UnmountAndDestroyObjects(name);
  } catch (const std::exception& error) {  // the zip is intact, so its content must be for a newer app
    UnmountAndDestroyObjects(name);
    downloads.Delete(newFile);
    throw BadFile(error.what());
  }
  std::error_code failed;
  fs::rename(newFilePath, downloads.path + "/" + name + ".zip", failed);
  if (failed) return refuse("cannot be written");
  return true;
}

bool Packages::HasDownload(const std::string& name) { return DownloadFolder().Has(name + ".zip"); }
void Packages::RemoveDownload(const std::string& name) { DownloadFolder().Delete(name + ".zip"); }

std::vector<std::string> Packages::DownloadsByLastUse() {
  std::vector<std::pair<fs::file_time_type, std::string>> found;
  std::error_code ignored;
  for (auto& file : fs::directory_iterator(DownloadFolder().path, ignored)) {
    if (file.path().extension() == ".zip") found.emplace_back(file.last_write_time(ignored), file.path().stem());
  }
  std::ranges::sort(found);
  std::vector<std::string> names;
  for (auto& [time, name] : found) names.push_back(name);
  return names;
}

void Packages::UnmountAndDestroyObjects(const std::string& name) {
  auto package = std::ranges::find(mounted_, name, &PackageSource::name);
  if (package == mounted_.end()) return;
  UnloadTemplatesAndClips(name);
  std::vector<Ref<Object>> objects;
  // Finds the outermost objects that came from this package. Their descendants are destroyed with them.
  auto search = [&](auto& self, Object& object) -> void {
    auto isSource = [&](const UnloadedTemplate& unloaded) {
      return unloaded.package == name && object.sourceTemplateContainer == unloaded.container.get();
    };
    if (std::ranges::any_of(unloadedTemplates_, isSource)) {
      objects.push_back(object);
    } else {
      for (auto& child : object.Children()) self(self, *child);
    }
  };
  search(search, Stage::current->SceneRoot());
  search(search, Stage::current->PersistentRoot());
  for (auto& object : objects) {
    if (object) object->DestroyNow();
  }
  std::erase_if(unloadedTemplates_, [&](const UnloadedTemplate& unloaded) { return unloaded.package == name; });
  if (Screen::current) Screen::current->pictures.RemoveIndex(name);
  for (auto& [path, file] : filesByPath_) {
    if (Sound::current && file.package == name && path.starts_with("sounds/"))
      Sound::current->StopAndUnload(FileName(path));
  }

  PHYSFS_unmount(package->path.c_str());
  mounted_.erase(package);
  filesByPath_.clear();  // files that this package had hidden are found again
  for (auto& other : mounted_) IndexFiles(other);
}

void Packages::IndexFiles(const PackageSource& package, const std::string& folder) {
  std::unique_ptr<char*, decltype(&PHYSFS_freeList)> names(PHYSFS_enumerateFiles((package.name + "/" + folder).c_str()),
                                                           PHYSFS_freeList);
  for (char** name = names.get(); name && *name; ++name) {
    std::string path = folder + *name;
    PHYSFS_Stat info{};
    PHYSFS_stat((package.name + "/" + path).c_str(), &info);
    if (info.filetype == PHYSFS_FILETYPE_DIRECTORY) {
      IndexFiles(package, path + "/");
      continue;
    }
    auto& file = filesByPath_[path];
    if (path.ends_with(".xml") && !file.package.empty()) {
      Print(LogType::Error,
            path + " is in two packages, " + file.package + " and " + package.name + "; rename one of them");
    }
    file = {package.name, XmlFileChangeStamp(package.path, path)};
  }
}

void Packages::LoadResourceLists(const std::string& package) {
  auto readFromPackage = [&](const std::string& list) {
    auto found = filesByPath_.find(list);
    return found != filesByPath_.end() && found->second.package == package ? ReadIfExists(list) : "";
  };
  if (Texts::current) Texts::current->AddMissingTexts(readFromPackage("texts.tsv"));
  if (Sound::current) Sound::current->AddSounds(readFromPackage("sounds.tsv"));
  if (!Screen::current) return;
  Screen::current->fonts.AddStyles(readFromPackage("fonts.txt"));
  Screen::current->pictures.AddIndex(package, readFromPackage(package + ".txt"));
}

std::string Packages::ReadIfExists(std::string_view path) const {
  auto found = filesByPath_.find(path);
  if (found == filesByPath_.end()) return "";
  std::string full = found->second.package + "/" + found->first;
  std::unique_ptr<PHYSFS_File, decltype(&PHYSFS_close)> file(PHYSFS_openRead(full.c_str()), PHYSFS_close);
  if (!file) ThrowPhysfsError(full);
  std::string bytes(PHYSFS_fileLength(file.get()), '\0');
  if (PHYSFS_readBytes(file.get(), bytes.data(), bytes.size()) != static_cast<PHYSFS_sint64>(bytes.size()))
    ThrowPhysfsError(full);
  return bytes;
}

std::vector<std::string> Packages::FilePathsIn(std::string_view package) const {
  std::vector<std::string> paths;
  for (auto& [path, file] : filesByPath_) {
    if (file.package == package) paths.push_back(path);
  }
  return paths;
}

int Packages::CurrentDevtoolsSceneIndex() const {
  auto found = std::ranges::find(devtoolsScenes, Stage::current->SceneName());
  return found == devtoolsScenes.end() ? -1 : static_cast<int>(found - devtoolsScenes.begin());
}

static void ThrowIfRequiredRefIsEmpty(const Object& object) {
  for (auto& component : object.Components()) {
    for (auto& field : component->Info().fields) {
      if (!field.type->isEmptyRequiredRef(field.addressIn(*component))) continue;
      throw BadFile(component->DebugName() + ": no descendant \"" + std::string(field.name) + "\" of the right type");
    }
  }
  for (auto& child : object.Children()) ThrowIfRequiredRefIsEmpty(*child);
}

void Packages::ValidateContent(std::string_view package) {
  for (const std::string& path : FilePathsIn(package)) {
    if (path.starts_with("clips/")) Templates::current->clips.FindOrLoad(Stem(path));
    if (IsTemplate(path)) ThrowIfRequiredRefIsEmpty(Templates::current->Get(Stem(path)));
  }
}

void Packages::BuildScene(const std::string& name, Object& root) {
  ReloadTemplatesIfChanged();
  if (!filesByPath_.contains("scenes/" + name + ".xml")) {
    throw std::runtime_error("no scene " + name + ".xml in the scenes/ of a package that is mounted");
  }
  CopyTree(Templates::current->Get(name), root);
}

void Packages::ReloadTemplatesIfChanged() {
  bool hasChanges = false;
  for (auto& [path, file] : filesByPath_) {
    if (!file.xmlChangeStamp) continue;
    auto package = std::ranges::find(mounted_, file.package, &PackageSource::name);
    const int64_t newStamp = XmlFileChangeStamp(package->path, path);
    if (newStamp != file.xmlChangeStamp) hasChanges = true;
    file.xmlChangeStamp = newStamp;
  }
  if (hasChanges) UnloadTemplatesAndClips("");  // of all packages, because templates contain copies of others
}

void Packages::UnloadTemplatesAndClips(std::string_view package) {
  for (auto& [path, file] : filesByPath_) {
    if (!package.empty() && file.package != package) continue;
    if (path.starts_with("clips/")) Templates::current->clips.Unload(Stem(path));
    if (!IsTemplate(path)) continue;
    if (auto container = Templates::current->UnloadContainerOf(Stem(path)))
      unloadedTemplates_.push_back({file.package, std::move(container)});
  }
}

void Scene::OnCreated() { Stage::current->SetWorldUnitsPerDesignPixel(unit); }

COMPONENT(Scene)

}  // namespace engine
