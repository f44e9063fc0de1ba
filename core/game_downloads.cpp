#include "core/game_downloads.h"

#include <boost/algorithm/string.hpp>
#include <filesystem>

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/remote_config.h"
#include "engine/services/background.h"
#include "protocol/numbers.h"
#include "toolkit/digests.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(AllinOneAssetBundleManager)

namespace {

constexpr int assumedServerVersion = 17;           // version of every bundle until the server's versions are known
constexpr uintmax_t targetFreeBytes = 20'000'000;  // a download deletes other games to leave this much space
// A download is kept in memory until it is complete, so its size is limited. Real bundles are about a hundred times
// smaller.
constexpr uintmax_t maxBundleBytes = 256 << 20;
constexpr Seconds versionTimeout = 10s;

// The server's folder with the bundles and version.txt.
std::string BaseDownloadUrl() {
  return QuenvarConfigData::Instance().GetClientText("assetBundleURL") +
         "/webgl/All-in-one-asset-bundle/Android08102019/";
}

std::string PartialDownloadPath(const std::string& bundle) { return "bundles/" + bundle; }

std::string ElapsedTimeSuffix(double startedAt) { return " in " + std::to_string(RealTime() - startedAt) + " seconds"; }

}  // namespace

void AllinOneAssetBundleManager::OnCreated() {
  if (instance_) instance_->object.DestroyNow();
  instance_ = *this;
  AppBuild::UseAssetBundle = true;
  object.KeepAcrossScenes();
  GetAssetBundleServer_HardCode();
}

void AllinOneAssetBundleManager::OnActive() {
  ListenUntilInactive(Stage::current->onSceneLoaded, &AllinOneAssetBundleManager::OnSceneLoaded);
}

void AllinOneAssetBundleManager::OnSceneLoaded(const std::string& name) {
  ++openedSceneCount_;
  if (name == SceneNameAIOLobby) GetServerAssetBundleVersion();
}

// ---- versions ------------------------------------------------------------------------------------
std::vector<AllinOneAssetBundleManager::Bundle> AllinOneAssetBundleManager::CreateBundleList() {
  std::vector<Bundle> bundles;
  for (const GameDefinition& game : AllGamesIncludingAio()) {
    const std::string package = game.package;  // empty for AIO
    const bool isKnown = std::ranges::count(bundles, package, &Bundle::package);
    if (!package.empty() && !isKnown) bundles.push_back({game.appAndBundleName, package});
  }
  return bundles;
}

std::vector<std::string> AllinOneAssetBundleManager::DownloadablePackages() {
  std::vector<std::string> packages;
  for (const Bundle& bundle : CreateBundleList()) packages.push_back(bundle.package);
  return packages;
}

AllinOneAssetBundleManager::Bundle* AllinOneAssetBundleManager::FindBundle(GameType gameType) {
  auto bundle = std::ranges::find(bundles_, GameOf(gameType).package, &Bundle::package);
  return bundle == bundles_.end() ? nullptr : &*bundle;
}

static std::string VersionKey(const std::string& bundle) { return "AssetBundleVersion" + bundle; }

int AllinOneAssetBundleManager::GetCurrentLocalVersion(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  return PlayerPrefs::GetInt(VersionKey(bundle ? bundle->name : ""), defaultAssetBundleVersion);
}

void AllinOneAssetBundleManager::SetCurrentLocalVersion(GameType gameType, int version) {
  const Bundle* bundle = FindBundle(gameType);
  PlayerPrefs::Set(VersionKey(bundle ? bundle->name : ""), version);
}

int AllinOneAssetBundleManager::GetAssetBundleVersionFromGameType(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  return bundle ? bundle->version : 0;
}

bool AllinOneAssetBundleManager::IsHaveNewVersion(GameType gameType) const {
  const bool isOutdated = GetCurrentLocalVersion(gameType) < GetAssetBundleVersionFromGameType(gameType);
  return forceDownload || (isOutdated && !DownloadedUpdateNeedsNewerApp(gameType));
}

bool AllinOneAssetBundleManager::DownloadedUpdateNeedsNewerApp(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  return bundle && !bundle->unsupportedDigest.empty() && bundle->unsupportedDigest == bundle->digest;
}

bool AllinOneAssetBundleManager::DidDownloadGame(GameType gameType) const {
  return !forceDownload && GetCurrentLocalVersion(gameType) != defaultAssetBundleVersion;
}

bool AllinOneAssetBundleManager::DidDownloadAssetBundle(GameType gameType) const {
  return forceDownload || GetCurrentLocalVersion(gameType) != 0;
}

bool AllinOneAssetBundleManager::IsDownloading(GameType gameType) const {
  return std::ranges::count(downloadingGames_, gameType);
}

bool AllinOneAssetBundleManager::HasNewestUsableVersion(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  const bool isLatest = bundle && GetCurrentLocalVersion(gameType) == bundle->version;
  return (isLatest || DownloadedUpdateNeedsNewerApp(gameType)) && Packages::HasDownload(bundle->package);
}

GameType AllinOneAssetBundleManager::GetGameTypeFollowProductName() {
  for (const GameDefinition& game : AllGamesIncludingAio()) {
    if (Device::appName == ToString(game.type)) return game.type;
  }
  return GameType::AIO;
}

bool AllinOneAssetBundleManager::IsReal() { return boost::iequals(Preferences::Environment.Get(), "REAL"); }

void AllinOneAssetBundleManager::GetAssetBundleServer_HardCode() {
  for (Bundle& bundle : bundles_) bundle.version = assumedServerVersion;
}

void AllinOneAssetBundleManager::GetServerAssetBundleVersion() { Start(DownloadVersionList()); }

Routine AllinOneAssetBundleManager::DownloadVersionList() {
  if (versionState_ == VersionState::NotRequested) versionState_ = VersionState::NotReceived;
  const WebResponse response = co_await Web::Get(BaseDownloadUrl() + "version.txt", versionTimeout);
  versionState_ = response ? VersionState::Known : VersionState::NotReceived;
  if (!response) co_return;
  ApplyVersionFile(response.body);
  serverVersionsReceived();
}

// Each bundle has a line "name<tab>version" and a line "name<tab>size<tab>SHA-256". A version line with an unknown name
// belongs to the bundle at the same position in bundles_, unless another version line names that bundle.
void AllinOneAssetBundleManager::ApplyVersionFile(const std::string& content) {
  std::vector<std::string> lines, cells;
  std::vector<std::vector<std::string>> versionLines;
  const auto findBundle = [&](const std::string& name) { return std::ranges::find(bundles_, name, &Bundle::name); };
  boost::split(lines, content, boost::is_any_of("\n"));
  for (std::string& line : lines) {
    boost::trim_right(line);
    boost::split(cells, line, boost::is_any_of("\t"));
    if (cells.size() == 2) versionLines.push_back(cells);
    if (cells.size() != 3) continue;
    auto bundle = findBundle(cells[0]);
    const auto size = ParseInteger<uintmax_t>(cells[1]);
    if (bundle == bundles_.end() || !size || *size > maxBundleBytes) continue;
    bundle->size = *size;
    bundle->digest = cells[2];
  }
  for (size_t position = 0; position < bundles_.size(); ++position) {
    Bundle& bundle = bundles_[position];
    auto line = std::ranges::find(versionLines, bundle.name, [](auto& cells) { return cells[0]; });
    if (line == versionLines.end()) {
      const bool hasLineAtPosition = position < versionLines.size();
      if (!hasLineAtPosition || findBundle(versionLines[position][0]) != bundles_.end()) continue;
      line = versionLines.begin() + position;
    }
    const std::string version = boost::trim_copy((*line)[1]);
    bundle.version = ParseInteger<int>(version).value_or(bundle.version);
  }
}

// ---- downloads -----------------------------------------------------------------------------------
void AllinOneAssetBundleManager::DownloadGameScene(GameType gameType, std::function<void(float)> progress,
                                                   std::function<void(bool)> finished) {
  const Bundle* bundle = FindBundle(gameType);
  currentAssetBundleName_ = bundle ? bundle->name : "";
  progress_[gameType] = std::move(progress);
  finishedCallbacks_[gameType] = std::move(finished);
  if (!IsDownloading(gameType)) Start(DownloadLevelAsync(gameType));
}

void AllinOneAssetBundleManager::ReportProgress(GameType gameType, float fraction) {
  // A copy, because the callback may replace itself.
  if (auto progress = progress_[gameType]) progress(fraction);
}

Routine AllinOneAssetBundleManager::DownloadLevelAsync(GameType gameType) {
  const double startedAt = RealTime();
  downloadingGames_.push_back(gameType);
  ReportProgress(gameType, 0);
  Bundle* bundle = FindBundle(gameType);
  while (bundle && bundle->isDownloading) co_await NextFrame();
  if (bundle) bundle->isDownloading = true;
  co_await DownloadVersionList();
  const bool hasVersions = versionState_ == VersionState::Known;
  if (bundle) {
    Logger::Info("Current local version " + std::to_string(GetCurrentLocalVersion(gameType)));
    Logger::Info("Current server version " + std::to_string(bundle->version));
    if (hasVersions) co_await DownloadBundleIfOutdated(gameType);
    bundle->isDownloading = false;
  } else if (hasVersions) {
    SetCurrentLocalVersion(gameType, 0);  // AIO has no content of its own; 0 marks it as downloaded
  }
  const bool isComplete = hasVersions && (!bundle || HasNewestUsableVersion(gameType));
  std::erase(downloadingGames_, gameType);
  if (isComplete && bundle) Logger::Info("Finished downloading scene " + bundle->name + ElapsedTimeSuffix(startedAt));
  ReportProgress(gameType, 1);
  progress_.erase(gameType);
  const auto finished = std::exchange(finishedCallbacks_[gameType], {});
  if (finished) finished(isComplete);
}

Routine AllinOneAssetBundleManager::DownloadBundleIfOutdated(GameType gameType) {
  const std::string path = PartialDownloadPath(FindBundle(gameType)->name);
  const bool hadPart = Storage::current->cache.Has(path);
  if (!HasNewestUsableVersion(gameType)) co_await DownloadAndInstall(gameType);
  // If the first attempt used a damaged part of an earlier download, it failed and deleted that part. So the second
  // attempt downloads everything again.
  if (!HasNewestUsableVersion(gameType) && hadPart && !Storage::current->cache.Has(path))
    co_await DownloadAndInstall(gameType);
}

Routine AllinOneAssetBundleManager::DownloadAndInstall(GameType gameType) {
  const Bundle bundle = *FindBundle(gameType);  // a copy, because the versions may change during the download
  if (bundle.digest.empty() || !bundle.size) {
    Logger::Warning("the server has sent no valid size or no SHA-256 for " + bundle.name);
    co_return;
  }
  const bool canMakeSpace = !Packages::DownloadsByLastUse().empty();  // by deleting a game
  if (!FitsInFreeSpace(gameType) && !canMakeSpace) {
    Logger::Warning("there is no space on the device for " + bundle.name);
    co_return;
  }
  Logger::Info("downloading....");
  auto content = std::make_shared<std::string>();
  co_await DownloadParts(gameType, bundle, content);
  if (content->size() < bundle.size) co_return;  // the download was interrupted
  auto calculateDigest = [content] { return CreateSHA256Hex(*content); };
  if (co_await Background(calculateDigest) != bundle.digest) {
    Logger::Warning(bundle.name + " does not have the SHA-256 that the server has sent");
    co_return;
  }
  Install(gameType, bundle, *content);
}

// Stores each part immediately, because phones may end an app that is in the background.
Routine AllinOneAssetBundleManager::DownloadParts(GameType gameType, Bundle bundle,
                                                  std::shared_ptr<std::string> content) {
  const Folder& cache = Storage::current->cache;
  std::string& bytes = *content;
  // The digest is stored in front of the bytes, so that parts of different versions are never combined.
  const std::string stored = cache.Read(PartialDownloadPath(bundle.name)).value_or("");
  if (stored.starts_with(bundle.digest)) bytes = stored.substr(bundle.digest.size());
  // Storing a part also rewrites all earlier parts, so there are only about eight.
  const size_t partSize = std::max<size_t>(bundle.size / 8, 1'000'000);
  while (bytes.size() < bundle.size) {
    const size_t first = bytes.size(), end = std::min(first + partSize, bundle.size);
    WebRequest request = Web::Get(BaseDownloadUrl() + bundle.name + "_game_scene.txt")  // in fact a zip file
                             .MaxResponseBytes(bundle.size)
                             .Header("Range", "bytes=" + std::to_string(first) + "-" + std::to_string(end - 1));
    request.Begin();
    while (!request.IsOver()) {
      const double receivedBytes =
          static_cast<double>(first) + static_cast<double>(end - first) * request.DownloadProgress();
      ReportProgress(gameType, static_cast<float>(receivedBytes / static_cast<double>(bundle.size)));
      co_await NextFrame();
    }
    const WebResponse response = request.Result();
    if (response.status == 200) bytes.clear();  // the server ignored the range and sent everything
    if (response.status == 200 || response.status == 206) bytes += response.body;
    if (!response) {
      Logger::Info("the download of " + bundle.name + " was interrupted: " + std::to_string(response.status) + ' ' +
                   response.transferError);
    }
    if (bytes.size() <= first) co_return;  // the request brought nothing new
    if (bytes.size() < bundle.size) cache.Write(PartialDownloadPath(bundle.name), bundle.digest + bytes);
  }
  cache.Delete(PartialDownloadPath(bundle.name));
}

void AllinOneAssetBundleManager::Install(GameType gameType, const Bundle& bundle, const std::string& content) {
  DeleteGamesToFit(bundle);
  try {
    if (Packages::current->UnmountAndReplaceDownload(bundle.package, content, GetSceneName(gameType))) {
      SetCurrentLocalVersion(gameType, bundle.version);
    }
  } catch (const BadFile& error) {
    Logger::Warning(bundle.name + " needs a newer app: " + error.what());
    FindBundle(gameType)->unsupportedDigest = bundle.digest;
    // The content is stored, so the next start of the app need not download it again. A newer app can install it.
    Storage::current->cache.Write(PartialDownloadPath(bundle.name), bundle.digest + content);
  }
}

uintmax_t AllinOneAssetBundleManager::FreeSpace() {
  if (freeSpaceOverride) return freeSpaceOverride();
  std::error_code ignored;  // if the free space cannot be read, it counts as unlimited
  return std::filesystem::space(Storage::current->files.path, ignored).available;
}

bool AllinOneAssetBundleManager::FitsInFreeSpace(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  return !bundle || FreeSpace() >= bundle->size;
}

void AllinOneAssetBundleManager::DeleteGamesToFit(const Bundle& download) {
  const Bundle* current = FindBundle(GameModeManager::GetCurrentGameMode());  // the player may be at its table
  for (const std::string& package : Packages::DownloadsByLastUse()) {
    if (FreeSpace() >= download.size + targetFreeBytes) return;
    auto bundle = std::ranges::find(bundles_, package, &Bundle::package);
    const bool isNeeded = package == download.package || (current && package == current->package);
    if (bundle != bundles_.end() && !isNeeded) Uninstall(*bundle);
  }
}

void AllinOneAssetBundleManager::Uninstall(const Bundle& bundle) {
  PlayerPrefs::Set(VersionKey(bundle.name), defaultAssetBundleVersion);
  Packages::current->UnmountAndDestroyObjects(bundle.package);
  Packages::RemoveDownload(bundle.package);
}

// ---- scenes --------------------------------------------------------------------------------------
void AllinOneAssetBundleManager::LoadGameScene(GameType gameType, bool isAdditive, std::function<void()> failed) {
  const Bundle* bundle = FindBundle(gameType);
  currentAssetBundleName_ = bundle ? bundle->name : "";
  Start(LoadLevelAsync(gameType, isAdditive, std::move(failed)));
}

Routine AllinOneAssetBundleManager::LoadLevelAsync(GameType gameType, bool isAdditive, std::function<void()> failed) {
  const double startedAt = RealTime();
  const int sceneCountBefore = openedSceneCount_;
  const std::string name = GetSceneName(gameType);
  const Bundle* bundle = FindBundle(gameType);
  if (bundle) {
    while (bundle->isDownloading) co_await NextFrame();
    // A login can lead directly to a table, before the lobby has requested the versions. After an update of the app,
    // the table may need newer content. If the last request got no reply, the versions are only requested again if the
    // game cannot be opened without a download.
    bool needsVersions = versionState_ == VersionState::NotRequested;
    if (versionState_ == VersionState::NotReceived) needsVersions = !TryMount(gameType);
    if (needsVersions) co_await DownloadVersionList();
    if (versionState_ == VersionState::Known) {
      const bool isReady = HasNewestUsableVersion(gameType) && TryMount(gameType);
      if (!isReady) co_await DownloadLevelAsync(gameType);
    }
  }
  if (openedSceneCount_ != sceneCountBefore) co_return;  // another scene opened in the meantime
  // Without a reply from the server, an older version is used.
  const bool isMounted = bundle && TryMount(gameType);
  if (!isMounted) {
    Logger::Error("There is no scene with name \"" + name + "\" in " + (bundle ? bundle->name : ""));
    if (failed) failed();
    co_return;
  }
  if (isAdditive) {
    CopyTree(Templates::current->Get(name), Stage::current->SceneRoot());
  } else {
    Stage::current->LoadScene(name);
  }
  Logger::Info("Finished loading scene " + name + ElapsedTimeSuffix(startedAt));
}

bool AllinOneAssetBundleManager::TryMount(GameType gameType) {
  const Bundle& bundle = *FindBundle(gameType);
  if (!Packages::HasDownload(bundle.package)) return false;
  try {
    Packages::current->Mount(bundle.package);
    Templates::current->Get(GetSceneName(gameType));
    return true;
  } catch (const std::exception& error) {
    Logger::Warning("the download of " + bundle.name + " is damaged: " + error.what());
    Uninstall(bundle);
    return false;
  }
}

void AllinOneAssetBundleManager::UnloadAllBundleExcept(GameType gameType) {
  for (const Bundle& bundle : bundles_) {
    if (&bundle != FindBundle(gameType)) Packages::current->UnmountAndDestroyObjects(bundle.package);
  }
}

}  // namespace plazio
