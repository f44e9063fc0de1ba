// The build of all games: its lobby offers each of them, and their content is downloaded when it is wanted.
//
//   auto bundles = AllinOneAssetBundleManager::GetInstance();
//   bundles->DownloadGameScene(type, [=](float part) { … }, [=](bool arrived) { … });
//   bundles->LoadGameScene(type, false, [=] { … });  // the way on when there is no table to show
//
// A download outlives the scene that asked for it: its callbacks hold a Ref to whoever they call.
#pragma once
#include <functional>
#include <map>

#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class AllinOneAssetBundleManager : public Component {  // the first scene of that build holds it
 public:
  // That build mounts all packages but these at its start: MountAll(DownloadedPackages()).
  static std::vector<std::string> DownloadablePackages();
  static Ref<AllinOneAssetBundleManager> GetInstance() { return instance_; }  // none before one has started

  static constexpr int defaultAssetBundleVersion = 1;  // kept of a game that was never downloaded
  bool forceDownload = true;                           // every game counts as not downloaded yet

  // Progress goes from 0 to 1. Then `finished` hears whether the game is on the device, whole and up to date. Of a game
  // that is downloading already, the callbacks take the place of the earlier ones. AIO has no content of its own: for
  // it only the versions of the others are read.
  void DownloadGameScene(GameType gameType, std::function<void(float)> progress, std::function<void(bool)> finished);
  // Downloads it first if need be. `failed` is called when there is no such scene to load, and not at all once another
  // scene has opened.
  void LoadGameScene(GameType gameType, bool isAdditive, std::function<void()> failed = {});
  // Of whatever download of that game runs or comes next, LoadGameScene's too. Not called if there is none.
  void SetProgressCallback(GameType gameType, std::function<void(float)> progress) {
    progress_[gameType] = std::move(progress);
  }

  bool IsHaveNewVersion(GameType gameType) const;  // one that this app can open, as far as it knows
  bool NeedsNewerApp(GameType gameType) const;     // the server's version does; what is on the device stays playable
  bool IsDownloading(GameType gameType) const;
  bool DidDownloadGame(GameType gameType) const;
  bool DidDownloadAssetBundle(GameType gameType) const;  // or has tried to: the kept version is not 0
  int GetCurrentLocalVersion(GameType gameType) const;
  void SetCurrentLocalVersion(GameType gameType, int version);
  int GetAssetBundleVersionFromGameType(GameType gameType) const;  // the server's; 0 without a bundle
  bool HasSpaceFor(GameType gameType) const;                       // on the device
  static GameType GetGameTypeFollowProductName();                  // AIO unless the product is a single game

  void UnloadAllBundleExcept(GameType gameType);  // and what shows of them
  void UnloadAll() { UnloadAllBundleExcept(GameType::None); }

  void GetServerAssetBundleVersion();  // read anew whenever the lobby of all games opens, and before a download
  void GetAssetBundleServer_HardCode();
  Event<> versionsChanged;  // the server's have been read
  static bool IsReal();     // the environment that players use
  const std::string& GetAssetBundleName() const { return currentAssetBundleName_; }

  static inline Hook<uintmax_t()> freeSpaceOverride;  // free on the device, in place of the system's, for tests

  void OnCreated() override;
  void OnActive() override;

 private:
  struct Bundle {
    std::string name, package;  // as the server calls it, and as the build does
    int version = 0;            // the server's
    size_t size = 0;
    std::string digest = {};             // SHA-256; empty: not known yet, so nothing is taken
    std::string unsupportedDigest = {};  // the digest of what this app could not open
    bool isBusy = false;
  };
  static std::vector<Bundle> AllBundles();  // one for each package, in the order of the version file
  Bundle* Find(GameType gameType);
  const Bundle* Find(GameType gameType) const { return const_cast<AllinOneAssetBundleManager*>(this)->Find(gameType); }
  bool IsUpToDate(GameType gameType) const;
  bool Open(GameType gameType);
  void ReportProgress(GameType gameType, float part);
  static uintmax_t Space();
  void FreeSpaceFor(const Bundle& wanted);
  void DeleteDownload(const Bundle& bundle);
  void ParseVersions(const std::string& file);
  void OnSceneLoaded(const std::string& name);

  Routine DownloadVersions();
  Routine BringUpToDate(GameType gameType);
  Routine Fetch(GameType gameType);
  Routine FetchParts(GameType gameType, Bundle bundle, std::shared_ptr<std::string> content);  // as many as come
  void Install(GameType gameType, const Bundle& bundle, const std::string& content);
  Routine DownloadLevelAsync(GameType gameType);
  Routine LoadLevelAsync(GameType gameType, bool isAdditive, std::function<void()> failed);

  static inline Ref<AllinOneAssetBundleManager> instance_;
  std::vector<Bundle> bundles_ = AllBundles();
  std::string currentAssetBundleName_;
  std::map<GameType, std::function<void(float)>> progress_;
  std::map<GameType, std::function<void(bool)>> finished_;
  std::vector<GameType> downloading_;
  enum class VersionState { Unasked, Silent, Known };  // what it has said of the versions in this run
  VersionState versionState_ = VersionState::Unasked;
  int sceneCount_ = 0;  // that have opened
  FIELDS(AllinOneAssetBundleManager, Component, forceDownload)
};

}  // namespace plazio
