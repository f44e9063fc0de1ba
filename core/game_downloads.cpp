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

constexpr int builtInVersion = 17;              // version of every bundle until the server's versions are known
constexpr uintmax_t minFreeBytes = 20'000'000;  // a download must leave this much space on the device
// A download is kept in memory until it is complete, so its size is limited. Real bundles have about a hundredth of
// this.
constexpr uintmax_t maxBundleBytes = 256 << 20;
constexpr Seconds versionTimeout = 10s;

std::string BaseDownloadUrl() {
  return QuenvarConfigData::Instance().GetClientText("assetBundleURL") +
         "/webgl/All-in-one-asset-bundle/Android08102019/";
}

std::string PartialDownloadPath(const std::string& bundle) { return "bundles/" + bundle; }

std::string ElapsedText(double start) { return " in " + std::to_string(RealTime() - start) + " seconds"; }

}  // namespace

void AllinOneAssetBundleManager::OnCreated() {
  if (instance_) instance_->object.DestroyNow();  // the new instance replaces the earlier one
  instance_ = *this;
  AppBuild::isAllInOne = true;
  object.KeepAcrossScenes();
  GetAssetBundleServer_HardCode();
}

void AllinOneAssetBundleManager::OnActive() {
  Listen(Stage::current->onSceneLoaded, &AllinOneAssetBundleManager::OnSceneLoaded);
}

void AllinOneAssetBundleManager::OnSceneLoaded(const std::string& name) {
  ++openedSceneCount_;
  if (name == SceneNameAIOLobby) GetServerAssetBundleVersion();
}

// ---- versions ------------------------------------------------------------------------------------
std::vector<AllinOneAssetBundleManager::Bundle> AllinOneAssetBundleManager::AllBundles() {
  std::vector<Bundle> bundles;
  for (const GameDefinition& game : AllGames()) {
    const bool isNew = *game.package && !std::ranges::count(bundles, game.package, &Bundle::package);
    if (isNew) bundles.push_back({game.serviceName, game.package});
  }
  return bundles;
}

std::vector<std::string> AllinOneAssetBundleManager::DownloadablePackages() {
  std::vector<std::string> packages;
  for (const Bundle& bundle : AllBundles()) packages.push_back(bundle.package);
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
  return forceDownload ||
         (GetCurrentLocalVersion(gameType) < GetAssetBundleVersionFromGameType(gameType) && !NeedsNewerApp(gameType));
}

bool AllinOneAssetBundleManager::NeedsNewerApp(GameType gameType) const {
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

bool AllinOneAssetBundleManager::IsUpToDate(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  const bool isLatest = bundle && GetCurrentLocalVersion(gameType) == bundle->version;
  return (isLatest || NeedsNewerApp(gameType)) && Packages::HasDownload(bundle->package);
}

GameType AllinOneAssetBundleManager::GetGameTypeFollowProductName() {
  for (const GameDefinition& game : AllGames()) {
    if (Device::product == ToString(game.type)) return game.type;
  }
  return GameType::AIO;
}

bool AllinOneAssetBundleManager::IsReal() { return boost::iequals(Preferences::Environment.Get(), "REAL"); }

void AllinOneAssetBundleManager::GetAssetBundleServer_HardCode() {
  for (Bundle& bundle : bundles_) bundle.version = builtInVersion;
}

void AllinOneAssetBundleManager::GetServerAssetBundleVersion() { Start(DownloadVersions()); }

Routine AllinOneAssetBundleManager::DownloadVersions() {
  if (versionState_ == VersionState::NotRequested) versionState_ = VersionState::NoReply;
  const WebResponse reply = co_await Web::Get(BaseDownloadUrl() + "version.txt", versionTimeout);
  versionState_ = reply ? VersionState::Known : VersionState::NoReply;
  if (!reply) co_return;
  ParseVersions(reply.body);
  versionsChanged();
}

// The file has a line "name<tab>version" for each bundle, then a line "name<tab>size<tab>SHA-256" for each. If the
// server has a name that is unknown here, its version belongs to the bundle at the same position.
void AllinOneAssetBundleManager::ParseVersions(const std::string& file) {
  std::vector<std::string> lines, words;
  std::vector<std::vector<std::string>> versions;
  const auto find = [&](const std::string& name) { return std::ranges::find(bundles_, name, &Bundle::name); };
  boost::split(lines, file, boost::is_any_of("\n"));
  for (std::string& line : lines) {
    boost::trim_right(line);
    boost::split(words, line, boost::is_any_of("\t"));
    if (words.size() == 2) versions.push_back(words);
    if (words.size() != 3) continue;
    auto bundle = find(words[0]);
    const auto size = ParseInteger<uintmax_t>(words[1]);
    if (bundle == bundles_.end() || !size || *size > maxBundleBytes) continue;
    bundle->size = *size;
    bundle->digest = words[2];
  }
  for (size_t i = 0; i < bundles_.size(); ++i) {
    auto line = std::ranges::find(versions, bundles_[i].name, [](auto& words) { return words[0]; });
    if (line == versions.end() && i < versions.size() && find(versions[i][0]) == bundles_.end()) {
      line = versions.begin() + i;
    }
    if (line == versions.end()) continue;
    int& version = bundles_[i].version;
    version = ParseInteger<int>(boost::trim_copy((*line)[1])).value_or(version);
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

void AllinOneAssetBundleManager::ReportProgress(GameType gameType, float part) {
  if (auto progress = progress_[gameType]) progress(part);
}

Routine AllinOneAssetBundleManager::DownloadLevelAsync(GameType gameType) {
  const double start = RealTime();
  downloadingGames_.push_back(gameType);
  ReportProgress(gameType, 0);
  Bundle* bundle = FindBundle(gameType);
  while (bundle && bundle->isBeingUpdated) co_await NextFrame();  // two games can share a bundle
  if (bundle) bundle->isBeingUpdated = true;
  co_await DownloadVersions();
  bool arrived = versionState_ == VersionState::Known;
  if (bundle) {
    Logger::Info("Current local version " + std::to_string(GetCurrentLocalVersion(gameType)));
    Logger::Info("Current server version " + std::to_string(bundle->version));
    if (arrived) co_await BringUpToDate(gameType);
    bundle->isBeingUpdated = false;
    arrived = arrived && IsUpToDate(gameType);
  } else if (arrived) {
    SetCurrentLocalVersion(gameType, 0);
  }
  std::erase(downloadingGames_, gameType);
  if (arrived && bundle) Logger::Info("Finished downloading scene " + bundle->name + ElapsedText(start));
  ReportProgress(gameType, 1);
  progress_.erase(gameType);
  if (auto finished = std::exchange(finishedCallbacks_[gameType], {})) finished(arrived);
}

Routine AllinOneAssetBundleManager::BringUpToDate(GameType gameType) {
  const auto isBegun = [part = PartialDownloadPath(FindBundle(gameType)->name)] {
    return Storage::current->cache.Has(part);
  };
  const bool wasBegun = isBegun();
  if (!IsUpToDate(gameType)) co_await DownloadBundle(gameType);
  // The stored part of an earlier download may be damaged. Then everything is downloaded again.
  if (!IsUpToDate(gameType) && wasBegun && !isBegun()) co_await DownloadBundle(gameType);
}

Routine AllinOneAssetBundleManager::DownloadBundle(GameType gameType) {
  const Bundle bundle = *FindBundle(gameType);  // a copy, because the versions may change during the download
  if (bundle.digest.empty() || !bundle.size) {
    Logger::Warning("the server does not say what " + bundle.name + " has to be");
    co_return;
  }
  if (!HasSpaceFor(gameType) && Packages::FindDownloads().empty()) {
    Logger::Warning("there is no room for " + bundle.name);
    co_return;
  }
  Logger::Info("downloading....");
  auto content = std::make_shared<std::string>();
  co_await DownloadParts(gameType, bundle, content);
  if (content->size() < bundle.size) co_return;  // the download was interrupted
  auto digest = [content] { return CreateSHA256(*content); };
  if (co_await Background(digest) != bundle.digest) {
    Logger::Warning(bundle.name + " is not what the server has promised");
    co_return;
  }
  Install(gameType, bundle, *content);
}

// Downloads the bundle in parts and stores each part at once, because phones may end an app that is in the background.
Routine AllinOneAssetBundleManager::DownloadParts(GameType gameType, Bundle bundle,
                                                  std::shared_ptr<std::string> content) {
  const Folder& cache = Storage::current->cache;
  std::string& bytes = *content;
  const std::string kept = cache.Read(PartialDownloadPath(bundle.name)).value_or("");
  if (kept.starts_with(bundle.digest)) bytes = kept.substr(bundle.digest.size());
  const size_t part = std::max<size_t>(bundle.size / 8, 1'000'000);
  while (bytes.size() < bundle.size) {
    const size_t had = bytes.size(), last = std::min(had + part, bundle.size) - 1;
    WebRequest request = Web::Get(BaseDownloadUrl() + bundle.name + "_game_scene.txt")
                             .MaxBodyBytes(bundle.size)
                             .Header("Range", "bytes=" + std::to_string(had) + "-" + std::to_string(last));
    const auto share = [&](size_t count) { return static_cast<float>(count) / static_cast<float>(bundle.size); };
    for (request.Begin(); !request.IsOver(); co_await NextFrame()) {
      ReportProgress(gameType, share(had) + (share(last + 1) - share(had)) * request.Progress());
    }
    const WebResponse reply = request.Result();
    if (reply.status == 200) bytes.clear();  // the server has ignored the range and sent everything
    if (reply.status == 200 || reply.status == 206) bytes += reply.body;
    if (!reply) Logger::Info(bundle.name + " broke off: " + std::to_string(reply.status) + ' ' + reply.error);
    if (bytes.size() <= had) co_return;  // gives up when a request brings nothing new
    if (bytes.size() < bundle.size) cache.Write(PartialDownloadPath(bundle.name), bundle.digest + bytes);
  }
  cache.Delete(PartialDownloadPath(bundle.name));
}

void AllinOneAssetBundleManager::Install(GameType gameType, const Bundle& bundle, const std::string& content) {
  FreeSpaceFor(bundle);
  try {
    if (Packages::current->Install(bundle.package, content, GetSceneName(gameType))) {
      SetCurrentLocalVersion(gameType, bundle.version);
    }
  } catch (const BadFile& unknown) {
    Logger::Warning(bundle.name + " needs a newer app: " + unknown.what());
    FindBundle(gameType)->unsupportedDigest = bundle.digest;
  }
}

uintmax_t AllinOneAssetBundleManager::Space() {
  std::error_code unknown;  // if the free space cannot be read, it counts as unlimited
  return freeSpaceOverride ? freeSpaceOverride()
                           : std::filesystem::space(Storage::current->files.path, unknown).available;
}

bool AllinOneAssetBundleManager::HasSpaceFor(GameType gameType) const {
  const Bundle* bundle = FindBundle(gameType);
  return !bundle || Space() >= bundle->size;
}

// Deletes the games that were not played for the longest time.
void AllinOneAssetBundleManager::FreeSpaceFor(const Bundle& wanted) {
  const Bundle* present = FindBundle(GameModeManager::GetCurrentGameMode());  // the player may be at its table
  for (const std::string& package : Packages::FindDownloads()) {
    if (Space() >= wanted.size + minFreeBytes) return;
    auto bundle = std::ranges::find(bundles_, package, &Bundle::package);
    if (package != wanted.package && bundle != bundles_.end() && &*bundle != present) DeleteDownload(*bundle);
  }
}

void AllinOneAssetBundleManager::DeleteDownload(const Bundle& bundle) {
  PlayerPrefs::Set(VersionKey(bundle.name), defaultAssetBundleVersion);
  Packages::current->Unmount(bundle.package);
  Packages::RemoveDownload(bundle.package);
}

// ---- scenes --------------------------------------------------------------------------------------
void AllinOneAssetBundleManager::LoadGameScene(GameType gameType, bool isAdditive, std::function<void()> failed) {
  const Bundle* bundle = FindBundle(gameType);
  currentAssetBundleName_ = bundle ? bundle->name : "";
  Start(LoadLevelAsync(gameType, isAdditive, std::move(failed)));
}

Routine AllinOneAssetBundleManager::LoadLevelAsync(GameType gameType, bool isAdditive, std::function<void()> failed) {
  const double start = RealTime();
  const int scene = openedSceneCount_;
  const std::string name = GetSceneName(gameType);
  const Bundle* bundle = FindBundle(gameType);
  if (bundle) {
    while (bundle->isBeingUpdated) co_await NextFrame();
    // The player may return to a table after updating the app, so the versions have to be known first. But if the
    // server has not replied before, a game that can be opened does not wait for it again.
    if (versionState_ == VersionState::NotRequested || (versionState_ == VersionState::NoReply && !Open(gameType)))
      co_await DownloadVersions();
    if (versionState_ == VersionState::Known && !(IsUpToDate(gameType) && Open(gameType)))
      co_await DownloadLevelAsync(gameType);
  }
  if (scene != openedSceneCount_) co_return;  // another scene has opened
  if (!bundle || !Open(gameType)) {           // without a reply from the server, an older version is used
    Logger::Error("There is no scene with name \"" + name + "\" in " + (bundle ? bundle->name : ""));
    if (failed) failed();
    co_return;
  }
  if (isAdditive) {
    CopyTree(Templates::current->Get(name), Stage::current->SceneRoot());
  } else {
    Stage::current->LoadScene(name);
  }
  Logger::Info("Finished loading scene " + name + ElapsedText(start));
}

bool AllinOneAssetBundleManager::Open(GameType gameType) {
  const Bundle& bundle = *FindBundle(gameType);
  if (!Packages::HasDownload(bundle.package)) return false;
  try {
    Packages::current->Mount(bundle.package);
    Templates::current->Get(GetSceneName(gameType));
    return true;
  } catch (const std::exception& error) {
    Logger::Warning(bundle.name + " was damaged on the device: " + error.what());
    DeleteDownload(bundle);
    return false;
  }
}

void AllinOneAssetBundleManager::UnloadAllBundleExcept(GameType gameType) {
  for (const Bundle& bundle : bundles_) {
    if (&bundle != FindBundle(gameType)) Packages::current->Unmount(bundle.package);
  }
}

}  // namespace plazio
