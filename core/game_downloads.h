// Downloads and opens games in the all-in-one app. A game's content is downloaded when the player first chooses it.
//
//   auto bundles = AllinOneAssetBundleManager::GetInstance();
//   bundles->DownloadGameScene(type, [=](float fraction) { … }, [=](bool isComplete) { … });
//   bundles->LoadGameScene(type, /*isAdditive=*/false, [=] { … });  // called if the scene cannot be opened
//
// A download continues when another scene opens, so the callbacks must hold a Ref to the objects that they use.
#pragma once
#include <functional>
#include <map>

#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class AllinOneAssetBundleManager : public Component {  // created by the first scene of the all-in-one app
 public:
  // Returns the packages that are downloaded on demand. The all-in-one app mounts all others when it starts.
  static std::vector<std::string> DownloadablePackages();
  // Returns null until the first scene creates the manager.
  static Ref<AllinOneAssetBundleManager> GetInstance() { return instance_; }

  static constexpr int defaultAssetBundleVersion = 1;  // the stored version of a game that was never downloaded
  // If true, every game counts as not downloaded. The first scene of the app sets it to false.
  bool forceDownload = true;

  // Downloads or updates the game. `progress` gets values from 0 to 1. `finished` gets true if the device now has the
  // newest version that this app can open. If the game is already being downloaded, the new callbacks replace the
  // earlier ones.
  // AIO has no content of its own, so only the server's versions are requested for it.
  void DownloadGameScene(GameType gameType, std::function<void(float)> progress, std::function<void(bool)> finished);
  // Opens the game's scene. Downloads the game first if necessary. With `isAdditive`, the game is added to the current
  // scene. `failed` is called if the scene cannot be opened, but not if another scene opens in the meantime.
  void LoadGameScene(GameType gameType, bool isAdditive, std::function<void()> failed = {});
  // Sets the callback for the game's current or next download, even if LoadGameScene starts it. Without a
  // download, the callback is never called.
  void SetProgressCallback(GameType gameType, std::function<void(float)> progress) {
    progress_[gameType] = std::move(progress);
  }

  // Also true while the download waits for the server's versions or for another game with the same bundle.
  bool IsDownloading(GameType gameType) const;
  bool DidDownloadGame(GameType gameType) const;  // also true if the server has an update

  // Also true if nothing is downloaded, and always with forceDownload. Ignores an update known to need a newer app.
  bool IsHaveNewVersion(GameType gameType) const;
  bool DownloadedUpdateNeedsNewerApp(GameType gameType) const;  // the previous version can still be played
  int GetCurrentLocalVersion(GameType gameType) const;          // defaultAssetBundleVersion if nothing is downloaded
  void SetCurrentLocalVersion(GameType gameType, int version);  // only stores the number
  // Returns the server's version, or an assumed one until the server replies. Returns 0 for AIO.
  int GetAssetBundleVersionFromGameType(GameType gameType) const;
  // Even if the game fits, its download may delete other games, so that some space stays free.
  bool FitsInFreeSpace(GameType gameType) const;
  static GameType GetGameTypeFollowProductName();  // the game that Device::appName names; AIO for "Plazio"

  // Unmounts the packages of all other games and removes their objects from the stage. The downloaded files stay.
  void UnloadAllBundleExcept(GameType gameType);

  // Requests the server's versions. This also happens when the lobby opens and before a download.
  void GetServerAssetBundleVersion();
  // Gives every game the version that is built into the app, until the server's versions are known.
  void GetAssetBundleServer_HardCode();
  Event<> serverVersionsReceived;  // not called if the request fails
  static bool IsReal();            // whether the app uses the players' servers, not those for tests

  static inline Hook<uintmax_t()> freeSpaceOverride;  // tests set it to simulate the device's free bytes

  void OnCreated() override;  // also sets AppBuild::UseAssetBundle
  void OnActive() override;   // requests the server's versions whenever the lobby opens

  // ---- not used by the app
  // Returns whether the stored version is not 0, so also true for a game that was never downloaded. With forceDownload
  // always true, unlike DidDownloadGame.
  bool DidDownloadAssetBundle(GameType gameType) const;
  void UnloadAll() { UnloadAllBundleExcept(GameType::None); }
  // Returns the bundle of the game that was last downloaded or opened.
  const std::string& GetAssetBundleName() const { return currentAssetBundleName_; }

 private:
  // A game's downloadable content. The two Tien len games share a bundle.
  struct Bundle {
    std::string name;                    // the bundle's name on the server
    std::string package;                 // the bundle's name in the app
    int version = 0;                     // the server's version
    size_t size = 0;                     // bytes
    std::string digest = {};             // SHA-256; nothing is downloaded while it is empty
    std::string unsupportedDigest = {};  // digest of the last download that this app was too old to open
    bool isDownloading = false;          // if two games share the bundle, the second download waits for the first
  };
  static std::vector<Bundle> CreateBundleList();  // one for each package, in the order of the version file
  Bundle* FindBundle(GameType gameType);
  const Bundle* FindBundle(GameType gameType) const {
    return const_cast<AllinOneAssetBundleManager*>(this)->FindBundle(gameType);
  }
  // Whether the device has the newest version that this app can open.
  bool HasNewestUsableVersion(GameType gameType) const;
  // Mounts the downloaded package. Returns false if there is none or if it is damaged. Deletes a damaged package.
  bool TryMount(GameType gameType);
  void ReportProgress(GameType gameType, float fraction);
  static uintmax_t FreeSpace();  // bytes
  // Deletes the games that were not played for the longest time, until there is enough space for the download. Never
  // deletes the current game.
  void DeleteGamesToFit(const Bundle& download);
  void Uninstall(const Bundle& bundle);               // also removes the game's objects from the stage
  void ApplyVersionFile(const std::string& content);  // updates bundles_
  void OnSceneLoaded(const std::string& name);

  Routine DownloadVersionList();
  // Downloads the game's bundle if it is outdated. The server's versions must be known.
  Routine DownloadBundleIfOutdated(GameType gameType);
  // Errors are only logged, so the caller has to check HasNewestUsableVersion. The next call resumes an interrupted
  // download.
  Routine DownloadAndInstall(GameType gameType);
  // Fills `content`, beginning with the stored part of an earlier download. Continues after an interruption. If a
  // request brings no new bytes, `content` stays incomplete.
  Routine DownloadParts(GameType gameType, Bundle bundle, std::shared_ptr<std::string> content);
  // Stores a complete download on the device. This may delete other games to make space. If the download needs a newer
  // app, the game's previous version stays.
  void Install(GameType gameType, const Bundle& bundle, const std::string& content);
  Routine DownloadLevelAsync(GameType gameType);  // does the work of DownloadGameScene
  // Does the work of LoadGameScene.
  Routine LoadLevelAsync(GameType gameType, bool isAdditive, std::function<void()> failed);

  static inline Ref<AllinOneAssetBundleManager> instance_;
  std::vector<Bundle> bundles_ = CreateBundleList();
  std::string currentAssetBundleName_;
  std::map<GameType, std::function<void(float)>> progress_;
  std::map<GameType, std::function<void(bool)>> finishedCallbacks_;
  std::vector<GameType> downloadingGames_;
  enum class VersionState {  // whether the server's versions are known
    NotRequested,
    NotReceived,  // the last request failed, or the first one is still running
    Known
  };
  VersionState versionState_ = VersionState::NotRequested;
  int openedSceneCount_ = 0;
  FIELDS(AllinOneAssetBundleManager, Component, forceDownload)
};

}  // namespace plazio
