// Downloads the content of games from a real portal and opens their tables.
#include "core/game_downloads.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "core/remote_config.h"
#include "core/testing.h"
#include "engine/run/test_web_server.h"
#include "portal/scene_testing.h"
#include "toolkit/config_loader.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;
using enum GameType;

constexpr int packageBytes = 300'000;
constexpr int firstServedVersion = 17;  // the portal adds 1 whenever a package changes
// Free bytes on the device. If a download would leave less than 20 MB, the app deletes other games.
constexpr uintmax_t enoughSpace = 100'000'000, spaceWithoutReserve = 1'000'000;

struct PackageFolder {  // a folder with zip files, from which the portal serves the games' packages
  const fs::path path = fs::path(testing::TempDir()) / ("bundles" + std::to_string(getpid()));
  PackageFolder() { fs::create_directories(path); }
  ~PackageFolder() { fs::remove_all(path); }
  // Adds or changes a package. Its scene has a label with this text.
  void Add(const std::string& package, const std::string& scene, const std::string& text,
           int size = packageBytes) const {
    const fs::path folder = path / package;
    fs::create_directories(folder / "scenes");
    std::ofstream(folder / "scenes" / (scene + ".xml")) << "<Scene><Label name='title' text='" << text << "'/></Scene>";
    std::ofstream art(folder / "art.bin", std::ios::binary);  // large enough to arrive in several pieces
    std::mt19937 noise(1);                                    // random bytes, which the zip file cannot compress
    while (art.tellp() < size) art.put(static_cast<char>(noise()));
    art.close();
    const std::string zipCommand =
        "cd " + folder.string() + " && cmake -E tar cf ../" + package + ".zip --format=zip .";
    ASSERT_EQ(std::system(zipCommand.c_str()), 0);
  }
};

class GameDownloadsTest : public SceneTest {
 public:
  GameDownloadsTest() {
    for (auto& package : AllinOneAssetBundleManager::DownloadablePackages()) packages.UnmountAndDestroyObjects(package);
    served.Add("tienlen", "TienlenVSScene", "for two");
    served.Add("tienlen", "TienlenScene", "first");
    BrovikCoreInspector& serverSettings = NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>();
    serverSettings.targetServer = TargetServer::LOCAL;
    serverSettings.localServer.configUrl = portal.ConfigUrl();
    LoadConfigurationFromPortal();
    RestartApp();
  }
  void LoadConfigurationFromPortal() {
    bool isConfigured = false;
    ConfigLoader::Instance()->LoadStart([&](auto) { isConfigured = true; });
    portal.RunUntil([&] { return isConfigured; });
    QuenvarConfigData::Instance().LoadData();
  }
  void UseContentServer(const TestWebServer& server) {
    portal.server.clientSettings["assetBundleURL"] = server.url;
    LoadConfigurationFromPortal();
  }
  void RestartApp() {
    if (bundles) bundles->object.DestroyNow();
    bundles = NewObject(stage.SceneRoot()).Add<AllinOneAssetBundleManager>();
    bundles->forceDownload = false;
  }
  bool Download(GameType type) {  // returns whether the newest version that this app can open is there
    std::optional<bool> isComplete;
    progress.clear();
    bundles->DownloadGameScene(
        type, [&](float part) { progress.push_back(part); }, [&](bool result) { isComplete = result; });
    EXPECT_TRUE(bundles->IsDownloading(type));
    portal.RunUntil([&] { return isComplete.has_value(); });
    EXPECT_FALSE(bundles->IsDownloading(type));
    EXPECT_EQ(progress.front(), 0);
    EXPECT_EQ(progress.back(), 1);
    return isComplete.value_or(false);
  }
  // Updates Tien len with a file that this app can't use. Returns the path of this file.
  fs::path ServeFileForNewerApp() const {
    const fs::path newPart = served.path / "tienlen/templates/NewPart.xml";
    fs::create_directories(newPart.parent_path());
    std::ofstream(newPart) << "<ComponentOfANewerApp/>";
    served.Add("tienlen", "TienlenScene", "second");
    return newPart;
  }
  // The next download stops after 40 % of the package.
  void InterruptNextDownload() {
    portal.CutNextDownloadAfter(packageBytes * 2 / 5);
    // The client then requests the rest, and gives up after a reply without a single byte.
    portal.CutNextDownloadAfter(0);
  }
  // Whether the last download began with the stored part, which is at least a third of the package. The first progress
  // is always 0, so the second one counts.
  bool HasResumed() const { return progress.at(1) > 0.3f; }
  std::string OpenTableAndGetTitle(GameType type) {  // returns the text of the scene's label, or "failed"
    bool failed = false;
    const std::string scene = GetSceneName(type);
    bundles->LoadGameScene(type, /*isAdditive=*/false, [&] { failed = true; });
    portal.RunUntil([&] { return failed || stage.SceneName() == scene; });
    return failed ? "failed" : stage.Find("title").Get<Label>()->text;
  }

  PackageFolder served;
  PortalForSceneTests portal{served.path};
  Ref<AllinOneAssetBundleManager> bundles;
  std::vector<float> progress;  // the values that the last Download reported, from 0 to 1
};

TEST_F(GameDownloadsTest, AGameIsDownloadedOnce) {
  EXPECT_FALSE(bundles->DidDownloadGame(Tienlen));
  EXPECT_TRUE(Download(Tienlen));
  EXPECT_TRUE(std::ranges::is_sorted(progress));
  EXPECT_TRUE(bundles->DidDownloadGame(Tienlen));
  EXPECT_FALSE(bundles->IsHaveNewVersion(Tienlen));
  EXPECT_EQ(PlayerPrefs::GetInt("AssetBundleVersiontienlen"), firstServedVersion);
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "first");
  portal.FailNextDownload();  // has no effect if the app requests no package
  EXPECT_TRUE(Download(Tienlen)) << "a game that is up to date was downloaded again";
}

TEST_F(GameDownloadsTest, TheTwoModesOfAGameShareTheirContent) {
  EXPECT_TRUE(Download(TienlenVS));
  EXPECT_TRUE(bundles->DidDownloadGame(Tienlen));
  portal.FailNextDownload();
  EXPECT_TRUE(Download(Tienlen)) << "the content was downloaded again";
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "first");
}

TEST_F(GameDownloadsTest, WithForceDownloadAGameCountsAsMissing) {
  ASSERT_TRUE(Download(Tienlen));
  bundles->forceDownload = true;
  EXPECT_TRUE(bundles->IsHaveNewVersion(Tienlen));
  EXPECT_FALSE(bundles->DidDownloadGame(Tienlen));
}

TEST_F(GameDownloadsTest, AFailedUpdateIsRepeatedBeforeTheTableOpens) {
  ASSERT_EQ(OpenTableAndGetTitle(Tienlen), "first");
  served.Add("tienlen", "TienlenScene", "second");
  served.Add("xito", "XitoScene", "another game");
  bundles->GetServerAssetBundleVersion();
  portal.RunUntil([&] { return bundles->IsHaveNewVersion(Tienlen); });
  portal.FailNextDownload();
  EXPECT_FALSE(Download(Tienlen));
  EXPECT_TRUE(bundles->IsHaveNewVersion(Tienlen));
  // Closes the old table, so that the next call waits for the new one.
  EXPECT_EQ(OpenTableAndGetTitle(Xito), "another game");
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "second");
}

TEST_F(GameDownloadsTest, ADamagedDownloadIsDiscarded) {
  portal.DamageNextDownload();
  EXPECT_FALSE(Download(Tienlen));
  EXPECT_FALSE(bundles->DidDownloadGame(Tienlen));
  EXPECT_FALSE(Packages::HasDownload("tienlen"));
}

TEST_F(GameDownloadsTest, AnInterruptedDownloadResumes) {
  InterruptNextDownload();
  EXPECT_FALSE(Download(Tienlen));
  EXPECT_FALSE(Packages::HasDownload("tienlen"));
  // The server is slow, and the connection is lost once more. The download continues by itself.
  portal.DelayNextDownload(1s);
  portal.CutNextDownloadAfter(packageBytes * 2 / 5);
  EXPECT_TRUE(Download(Tienlen));
  EXPECT_TRUE(HasResumed()) << "the download did not resume where the last one stopped";
}

TEST_F(GameDownloadsTest, ADamagedPartialDownloadStartsAgain) {
  InterruptNextDownload();
  EXPECT_FALSE(Download(Tienlen));
  std::string storedPart = *storage.cache.Read("bundles/tienlen");
  storedPart.back() ^= 1;  // damages the last byte
  storage.cache.Write("bundles/tienlen", storedPart);
  EXPECT_TRUE(Download(Tienlen)) << "a damaged partial download was not started again";
}

TEST_F(GameDownloadsTest, ADownloadResumesAfterTheAppWasClosed) {
  served.Add("tienlen", "TienlenScene", "long", 10 * packageBytes);  // downloaded in parts of 1 MB
  bundles->DownloadGameScene(Tienlen, {}, {});
  portal.RunUntil([&] { return storage.cache.Has("bundles/tienlen"); });  // the first part is stored
  RestartApp();
  EXPECT_TRUE(Download(Tienlen));
  EXPECT_TRUE(HasResumed());
}

TEST_F(GameDownloadsTest, AfterARestartATableOpensWithTheNewestContent) {
  ASSERT_TRUE(Download(Tienlen));
  served.Add("tienlen", "TienlenScene", "second");
  RestartApp();
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "second");
}

TEST_F(GameDownloadsTest, AMissingPackageIsNoUpdate) {
  ASSERT_TRUE(Download(Tienlen));
  const fs::path package = served.path / "tienlen.zip", movedPackage = served.path / "moved.zip";
  fs::rename(package, movedPackage);
  EXPECT_TRUE(Download(AIO));  // requests only the versions
  EXPECT_FALSE(bundles->IsHaveNewVersion(Tienlen));
  fs::rename(movedPackage, package);
  EXPECT_TRUE(Download(AIO));
  EXPECT_FALSE(bundles->IsHaveNewVersion(Tienlen)) << "the same package would be downloaded again";
}

TEST_F(GameDownloadsTest, ContentForANewerAppIsDownloadedOnce) {
  ASSERT_TRUE(Download(Tienlen));
  ServeFileForNewerApp();
  EXPECT_TRUE(Download(Tienlen));
  for (int starts = 0; starts < 2; ++starts) {
    RestartApp();
    portal.FailNextDownload();  // has no effect if the app requests no package
    EXPECT_TRUE(Download(Tienlen)) << "the content was downloaded again";
    EXPECT_TRUE(bundles->DownloadedUpdateNeedsNewerApp(Tienlen));
  }
}

TEST_F(GameDownloadsTest, AGameKeepsItsContentUntilTheAppCanUseANewVersion) {
  ASSERT_TRUE(Download(Tienlen));
  const fs::path newPart = ServeFileForNewerApp();
  EXPECT_TRUE(Download(Tienlen));
  EXPECT_TRUE(bundles->DownloadedUpdateNeedsNewerApp(TienlenVS));  // shares its content with Tienlen
  EXPECT_FALSE(bundles->IsHaveNewVersion(Tienlen)) << "the app offers an update that it cannot use";
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "first");

  fs::remove(newPart);  // this app can use the next version
  served.Add("tienlen", "TienlenVSScene", "third");
  EXPECT_TRUE(Download(Tienlen));
  EXPECT_FALSE(bundles->DownloadedUpdateNeedsNewerApp(Tienlen));
  EXPECT_EQ(OpenTableAndGetTitle(TienlenVS), "third");
}

TEST_F(GameDownloadsTest, ATableOpensIfTheContentServerDoesNotReply) {
  ASSERT_TRUE(Download(Tienlen));
  std::atomic<int> requestCount = 0;
  TestWebServer server([&](const TestRequest&) {
    ++requestCount;
    return std::string(TestWebServer::keepOpenSuffix);  // sends nothing, but stays connected
  });
  UseContentServer(server);
  RestartApp();
  bundles->GetServerAssetBundleVersion();  // as the lobby does
  portal.RunUntil([&] { return requestCount == 1; });
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "first");
  EXPECT_EQ(requestCount, 1) << "opening a table sent another request to a server that does not reply";
}

// A game that version.txt does not name keeps its built-in version. But if the line in the game's usual place has an
// unknown name, the game gets that line's version.
TEST_F(GameDownloadsTest, VersionsAreMatchedToGamesByName) {
  constexpr int builtInVersion = 17;  // each game's version until the server sends another one
  const struct {
    const char* description;
    const char* file;                   // what the server sends as version.txt
    std::vector<int> expectedVersions;  // one for each game: Xi to, Tien len, Mau binh and rummy
  } cases[] = {
      {"all games in another order, and an unknown name",
       "kimbo\t21\nchess\t30\r\nxito\t18\ntienlen\t 19\ntuvo\t20\n",
       {18, 19, 20, 21}},
      {"only two games", "tienlen\t29\ntuvo\t30\n", {builtInVersion, 29, 30, builtInVersion}},
      {"one game in another game's place, and unknown names",
       "a\t18\n\r\nb\t19\nkimbo\t21\nc\t20\nd\t22",
       {18, 19, builtInVersion, 21}},
      {"only unknown names", "a\t18\nb\t19\nc\t20\nd\t21\ne\t22", {18, 19, 20, 21}},
  };
  std::atomic<const char*> file;
  TestWebServer server([&](const TestRequest&) { return TestWebServer::MakeResponse(file.load()); });
  UseContentServer(server);
  for (const auto& c : cases) {
    file = c.file;
    RestartApp();
    EXPECT_TRUE(Download(AIO));
    std::vector<int> versions;
    for (GameType game : {Xito, Tienlen, Tuvo, Kimbo}) {
      versions.push_back(bundles->GetAssetBundleVersionFromGameType(game));
    }
    EXPECT_EQ(versions, c.expectedVersions) << c.description;
  }
}

TEST_F(GameDownloadsTest, AGameOfMoreThan256MBIsNotDownloaded) {
  std::atomic<int> downloadCount = 0;
  TestWebServer server([&](const TestRequest& request) {
    if (request.path.ends_with("version.txt")) {  // the last line says that Tien len has 256 MB and one byte
      return TestWebServer::MakeResponse("xito\t18\ntienlen\t18\ntuvo\t18\nkimbo\t18\ntienlen\t268435457\tabc");
    }
    ++downloadCount;
    return TestWebServer::MakeResponse("");
  });
  AllinOneAssetBundleManager::freeSpaceOverride = [] { return uintmax_t(1'000'000'000); };  // enough for the game
  UseContentServer(server);
  EXPECT_FALSE(Download(Tienlen));
  EXPECT_EQ(downloadCount, 0);
}

TEST_F(GameDownloadsTest, OpeningAGameWithoutContentReportsFailure) {
  for (GameType type : {Xito, AIO}) {
    ExpectError("There is no scene with name");
    EXPECT_EQ(OpenTableAndGetTitle(type), "failed");
  }
}

// AIO has no content of its own.
TEST_F(GameDownloadsTest, ADownloadOfAioRequestsOnlyTheVersions) {
  EXPECT_TRUE(Download(AIO));
  EXPECT_EQ(progress, (std::vector<float>{0, 1}));
}

TEST_F(GameDownloadsTest, ADamagedGameIsDownloadedAgain) {
  ASSERT_TRUE(Download(Tienlen));
  std::ofstream(storage.files.path + "/packages/tienlen.zip") << "damaged";
  EXPECT_EQ(OpenTableAndGetTitle(Tienlen), "first") << "a damaged package was not downloaded again";
}

TEST_F(GameDownloadsTest, ADownloadToAFullDeviceDeletesTheLeastRecentlyPlayedGame) {
  served.Add("xito", "XitoScene", "xito");
  served.Add("rummy", "RummyScene", "rummy");
  ASSERT_TRUE(Download(Tienlen));
  ASSERT_TRUE(Download(Kimbo));
  for (GameType played : {Tienlen, Kimbo, Tienlen}) EXPECT_NE(OpenTableAndGetTitle(played), "failed");
  AllinOneAssetBundleManager::freeSpaceOverride = [] {
    // Deleting rummy (Kimbo) makes enough space.
    return Packages::HasDownload("rummy") ? spaceWithoutReserve : enoughSpace;
  };
  ASSERT_TRUE(Download(Xito));
  EXPECT_FALSE(bundles->DidDownloadGame(Kimbo));
  EXPECT_TRUE(bundles->DidDownloadGame(Tienlen));
}

TEST_F(GameDownloadsTest, TheGameThatThePlayerSitsAtIsNotDeleted) {
  served.Add("xito", "XitoScene", "xito");
  served.Add("rummy", "RummyScene", "rummy");
  ASSERT_TRUE(Download(Tienlen));
  ASSERT_TRUE(Download(Xito));
  Show("<GameModeManager currentGameType='Tienlen'/>");  // the player sits at a Tien len table
  AllinOneAssetBundleManager::freeSpaceOverride = [] { return spaceWithoutReserve; };
  ASSERT_TRUE(Download(Kimbo));
  EXPECT_FALSE(bundles->DidDownloadGame(Xito));
  EXPECT_TRUE(bundles->DidDownloadGame(Tienlen));
}

TEST_F(GameDownloadsTest, ADownloadWithoutSpaceDoesNotBegin) {
  served.Add("xito", "XitoScene", "xito");
  AllinOneAssetBundleManager::freeSpaceOverride = [] { return uintmax_t(1000); };
  EXPECT_FALSE(Download(Xito));
  EXPECT_EQ(progress, (std::vector<float>{0, 1})) << "a download began although there is no space for it";
}

}  // namespace
}  // namespace plazio
