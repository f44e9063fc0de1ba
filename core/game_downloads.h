// Downloads and opens games in the app for all games. Its lobby offers every game, and a game's content is only
// downloaded when a player wants to play it.
//
//   auto bundles = AllinOneAssetBundleManager::GetInstance();
//   bundles->DownloadGameScene(type, [=](float fraction) { … }, [=](bool isComplete) { … });
//   bundles->LoadGameScene(type, false, [=] { … });  // called if the scene cannot be opened
//
// A download continues after its scene has closed. So the callbacks must hold a Ref to the objects that they use.
#pragma once
#include <functional>
#include <map>

#include "core/game_ids.h"
#include "engine/engine.h"

namespace plazio {

class AllinOneAssetBundleManager : public Component {  // created by the first scene of the app for all games
 public:
  // Returns the packages that are downloaded on demand. The app for all games mounts all others when it starts.
  static std::vector<std::string> DownloadablePackages();
  // Returns null before the first scene has created the manager.
  static Ref<AllinOneAssetBundleManager> GetInstance() { return instance_; }

  static constexpr int defaultAssetBundleVersion = 1;  // the stored version of a game that was never downloaded
  // If true, every game counts as not downloaded. The first scene of the app sets it to false.
  bool forceDownload = true;

  // Downloads or updates the game. `progress` gets values from 0 to 1. Then `finished` gets true if the game is
  // complete and up to date on the device. If the game is being downloaded already, the new callbacks replace the
  // earlier ones. For AIO, which has no content of its own, only the server's versions are requested.
  void DownloadGameScene(GameType gameType, std::function<void(float)> progress, std::function<void(bool)> finished);
  // Opens the game's scene, and downloads the game first if necessary. With isAdditive, the game is added to the
  // current scene. `failed` is called if the scene cannot be opened, but not if another scene has opened in the
  // meantime.
  void LoadGameScene(GameType gameType, bool isAdditive, std::function<void()> failed = {});
  // Sets the callback for the game's current or next download, even if LoadGameScene starts it. It is not called if
  // nothing is downloaded.
  void SetProgressCallback(GameType gameType, std::function<void(float)> progress) {
    progress_[gameType] = std::move(progress);
  }

  // Also returns true while the download waits for the server's versions, or for another game with the same bundle.
  bool IsDownloading(GameType gameType) const;
  bool DidDownloadGame(GameType gameType) const;  // also true if the server has an update

  // Returns whether the server has an update. An update that is known to need a newer app does not count. With
  // forceDownload, it is always true.
  bool IsHaveNewVersion(GameType gameType) const;
  // Returns whether the server's version of the game needs a newer app. This is only known after it was downloaded. The
  // version on the device can still be played.
  bool IsUpdateForNewerApp(GameType gameType) const;
  // Returns whether the stored version is not 0. This is also true for a game that was never downloaded. With
  // forceDownload, it is always true.
  bool DidDownloadAssetBundle(GameType gameType) const;
  // Returns defaultAssetBundleVersion if the game was never downloaded.
  int GetCurrentLocalVersion(GameType gameType) const;
  void SetCurrentLocalVersion(GameType gameType, int version);  // only stores the number
  // Returns the server's version, or an assumed one before the server has replied. Returns 0 if the game has no content
  // of its own.
  int GetAssetBundleVersionFromGameType(GameType gameType) const;
  // Returns whether the device has enough free space for the game's download. Even then, the download may delete other
  // games, so that some space stays free.
  bool FitsInFreeSpace(GameType gameType) const;
  static GameType GetGameTypeFollowProductName();  // the single game of this build, or AIO

  // These two unmount the games' packages and remove their objects from the stage. The downloaded files stay.
  void UnloadAllBundleExcept(GameType gameType);
  void UnloadAll() { UnloadAllBundleExcept(GameType::None); }

  // Requests the server's versions. This also happens when the lobby opens and before a download.
  void GetServerAssetBundleVersion();
  // Gives every game the version number that is built into the app. It counts until the server's versions are known.
  void GetAssetBundleServer_HardCode();
  Event<> serverVersionsReceived;  // not called if the request fails
  static bool IsReal();            // whether the app uses the players' servers, not those for tests
  // Returns the bundle of the game that was last downloaded or opened.
  const std::string& GetAssetBundleName() const { return currentAssetBundleName_; }

  static inline Hook<uintmax_t()> freeSpaceOverride;  // for tests: free bytes on the device, instead of the real value

  void OnCreated() override;  // also sets AppBuild::UseAssetBundle
  void OnActive() override;   // requests the server's versions whenever the lobby opens

 private:
  // A game's downloadable content. The two Tien len games share one.
  struct Bundle {
    std::string name;                    // on the server
    std::string package;                 // its name in the app
    int version = 0;                     // the server's version
    size_t size = 0;                     // bytes
    std::string digest = {};             // SHA-256; empty if it is not known yet. Then nothing is downloaded.
    std::string unsupportedDigest = {};  // digest of the last download that this app was too old to open
    bool isDownloading = false;          // if two games share the bundle, the second download waits for the first
  };
  static std::vector<Bundle> CreateBundleList();  // one for each package, in the order of the version file
  Bundle* FindBundle(GameType gameType);
  const Bundle* FindBundle(GameType gameType) const {
    return const_cast<AllinOneAssetBundleManager*>(this)->FindBundle(gameType);
  }
  // Returns whether the device has the newest version that this app can open.
  bool IsUpToDate(GameType gameType) const;
  // Mounts the downloaded package. Returns false if there is none. Also returns false if it is damaged, and deletes it.
  bool Open(GameType gameType);
  void ReportProgress(GameType gameType, float fraction);
  static uintmax_t Space();  // free bytes on the device
  // Deletes the games that were not played for the longest time, until there is enough space for the download. Never
  // deletes the current game.
  void DeleteGamesToFit(const Bundle& download);
  void UnloadAndDeleteDownload(const Bundle& bundle);
  void ApplyVersionFile(const std::string& content);  // updates bundles_
  void OnSceneLoaded(const std::string& name);        // counts the scene; in the lobby, requests the server's versions

  Routine DownloadVersions();
  // The server's versions must be known already.
  Routine DownloadBundleIfOutdated(GameType gameType);
  // Downloads the game's bundle and installs it. This may delete other games, to make space. Errors are only logged, so
  // the caller has to check IsUpToDate. An interrupted download continues with the next call.
  Routine DownloadAndInstall(GameType gameType);
  // Appends to `content`. Stops at the first part that fails.
  Routine DownloadParts(GameType gameType, Bundle bundle, std::shared_ptr<std::string> content);
  // Stores a complete download on the device. Deletes other games first if there is no space for it. If the download
  // needs a newer app, the game's previous version stays.
  void MakeSpaceAndInstall(GameType gameType, const Bundle& bundle, const std::string& content);
  // In these two names, a level is a game's scene. DownloadLevelAsync updates the game if necessary, and calls the
  // callbacks of DownloadGameScene. LoadLevelAsync opens the scene, and downloads the game first if necessary.
  Routine DownloadLevelAsync(GameType gameType);
  Routine LoadLevelAsync(GameType gameType, bool isAdditive, std::function<void()> failed);

  static inline Ref<AllinOneAssetBundleManager> instance_;
  std::vector<Bundle> bundles_ = CreateBundleList();
  std::string currentAssetBundleName_;  // of the game that was last downloaded or opened
  std::map<GameType, std::function<void(float)>> progress_;
  std::map<GameType, std::function<void(bool)>> finishedCallbacks_;
  std::vector<GameType> downloadingGames_;
  // Whether the server's versions are known. NoReply: the last request has failed, or the first one is still running.
  enum class VersionState { NotRequested, NoReply, Known };
  VersionState versionState_ = VersionState::NotRequested;
  int openedSceneCount_ = 0;  // since this object was created
  FIELDS(AllinOneAssetBundleManager, Component, forceDownload)
};

}  // namespace plazio
