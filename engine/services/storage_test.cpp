#include "engine/services/storage.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/services/device.h"
#include "engine/stage/stage.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

class StorageTest : public testing::Test {
 protected:
  StorageTest() { Open(); }
  ~StorageTest() override { fs::remove_all(root.parent_path()); }

  void Open() {
    storage.reset();
    storage = std::make_unique<Storage>(root.string());
  }
  void KillAndRestart() {  // the app can't save anything before it ends
    fs::path copy = root.parent_path() / "copy";
    fs::copy(root, copy, fs::copy_options::recursive);
    storage.reset();
    fs::remove_all(root);
    fs::rename(copy, root);
    Open();
  }
  std::string Read(const fs::path& file) {
    std::ifstream in(root / file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  void Write(const fs::path& file, const std::string& text) { std::ofstream(root / file, std::ios::binary) << text; }

  const fs::path root = fs::path(testing::TempDir()) / ("storage" + std::to_string(getpid())) / "app";
  std::unique_ptr<Storage> storage;
  Stage stage;
};

TEST_F(StorageTest, PreferencesSurviveAKilledApp) {
  const std::string invalidUtf8 = "Thu Hà \xff";
  Preferences::Set("volume", 0.25f);
  Preferences::Set("wins", 7);
  Preferences::Set("name", invalidUtf8);
  stage.Step();  // saves
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("wins"), 7);
  EXPECT_EQ(Preferences::GetString("name"), invalidUtf8);
  EXPECT_EQ(Preferences::GetFloat("volume"), 0.25f);
}

TEST_F(StorageTest, PreferencesAreSavedAtMostOnceASecond) {
  Preferences::Set("wins", 7);
  Preferences::Set("name", "Thu Hà");
  stage.Step();  // saves
  Preferences::Set("wins", 8);
  Preferences::DeleteKey("name");
  stage.Step();
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("wins"), 7);
  EXPECT_TRUE(Preferences::HasKey("name"));
}

TEST_F(StorageTest, AFractionIsNotReadAsAWholeNumber) {
  Preferences::Set("volume", 0.25f);
  const int defaultVolume = 5;
  EXPECT_EQ(Preferences::GetInt("volume", defaultVolume), defaultVolume);
}

TEST_F(StorageTest, AnAppInTheBackgroundSavesItsPreferencesImmediately) {
  Preferences::Set("wins", 10);
  stage.Step();  // saves, so the next change would have to wait for a second
  Preferences::Set("wins", 11);
  stage.SetAppInBackground(true);
  stage.Step(0s);  // a frame in which no time passes
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("wins"), 11) << "an app in the background did not save immediately";
}

TEST_F(StorageTest, DeletingAllPreferencesKeepsTheInstallationId) {
  const std::string id = Device::InstallationId();
  Preferences::Set("wins", 7);
  Preferences::Save();
  Preferences::DeleteAll();
  Preferences::Save();
  KillAndRestart();
  EXPECT_FALSE(Preferences::HasKey("wins"));
  EXPECT_EQ(Device::InstallationId(), id);
}

TEST_F(StorageTest, AnInterruptedSaveKeepsTheOldPreferences) {
  Preferences::Set("wins", 7);
  Preferences::Save();
  Write("preferences.json.new", Read("preferences.json").substr(0, 5));  // the app was killed while it wrote
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("wins"), 7);

  const std::string oldText = Read("preferences.json");
  fs::create_hard_link(root / "preferences.json", root / "old");
  Preferences::Set("wins", 8);
  Preferences::Save();
  EXPECT_EQ(Read("old"), oldText) << "the save wrote into the old file instead of replacing it";
}

TEST_F(StorageTest, DamagedPreferencesAreKeptInAnotherFile) {
  Preferences::Set("wins", 7);
  Preferences::Save();
  const std::string good = Read("preferences.json");
  const std::string empty, incomplete = good.substr(0, good.size() - 1), noObject = "[7]", onlyZeros(9, '\0');
  for (const std::string& damaged : {empty, incomplete, noObject, onlyZeros}) {
    storage.reset();
    Write("preferences.json", damaged);
    Open();
    EXPECT_FALSE(Preferences::HasKey("wins"));
    EXPECT_EQ(Read("preferences.json.broken"), damaged);
    Preferences::Set("wins", 2);
    Open();
    EXPECT_EQ(Preferences::GetInt("wins"), 2) << "new preferences cannot be saved";
  }
}

TEST_F(StorageTest, AFolderStoresFilesByTheirNames) {
  const Folder& cache = storage->cache;
  const std::string name = "logo/sub/a.png?x=1";
  EXPECT_TRUE(cache.Write(name, "picture"));
  EXPECT_EQ(cache.Read(name), "picture");
  EXPECT_TRUE(cache.Write(name, "new"));
  EXPECT_EQ(cache.Read(name), "new");
  cache.Delete(name);
  EXPECT_FALSE(cache.Has(name));
}

TEST_F(StorageTest, FileNamesCannotLeadOutsideTheFolder) {
  const Folder& cache = storage->cache;
  cache.Write("logo/a.png", "picture");  // creates the folders
  Write("outside", "old");
  fs::create_symlink(root / "outside", root / "cache/link");
  fs::create_symlink(root / "nowhere", root / "cache/dangling");
  fs::create_directory_symlink(root, root / "cache/up");
  for (std::string name : {"", ".", "..", "../outside", "logo/../../outside", "/etc/passwd", "link", "dangling",
                           "up/outside", "logo/", "./a"}) {
    EXPECT_FALSE(cache.Write(name, "new")) << name;
    EXPECT_FALSE(cache.Read(name)) << name;
    EXPECT_FALSE(cache.Has(name)) << name;
    cache.Delete(name);
  }
  const std::string nameWithZero("a\0b", 3);
  EXPECT_FALSE(cache.Write(nameWithZero, "new"));
  EXPECT_EQ(Read("outside"), "old");
  EXPECT_FALSE(fs::exists(root / "nowhere"));
}

TEST_F(StorageTest, AFailedWriteIsReported) {
  const Folder& cache = storage->cache;
  const std::string tooLongName(300, 'a');
  EXPECT_FALSE(cache.Write(tooLongName, "new"));
  cache.Write("logo/a.png", "picture");
  EXPECT_FALSE(cache.Write("logo", "new")) << "a file replaced a folder";
}

TEST_F(StorageTest, EachNameHasItsOwnSecret) {
  EXPECT_EQ(Secrets::Load(), "");
  EXPECT_TRUE(Secrets::Store("token-0815"));
  EXPECT_TRUE(Secrets::Store("another", "Other"));
  Open();  // as in the next start of the app
  EXPECT_EQ(Secrets::Load(), "token-0815");
  EXPECT_EQ(Secrets::Load("Other"), "another");
}

TEST_F(StorageTest, ASecretIsStoredEncrypted) {
  Secrets::Store("token-0815");
  const std::string encrypted = Read("secret");
  EXPECT_EQ(encrypted.find("0815"), encrypted.npos);
  EXPECT_EQ(fs::status(root / "key").permissions(), fs::perms::owner_read | fs::perms::owner_write)
      << "other users of the device can read the key";
}

TEST_F(StorageTest, AChangedSecretIsNotLoaded) {
  Secrets::Store("token-0815");
  const std::string encrypted = Read("secret");
  for (size_t i = 0; i < encrypted.size(); ++i) {
    std::string changed = encrypted;
    changed[i] ^= 1;
    Write("secret", changed);
    EXPECT_EQ(Secrets::Load(), "") << "a change of byte " << i << " was not noticed";
  }
  Write("secret", encrypted + "x");
  EXPECT_EQ(Secrets::Load(), "") << "an added byte was not noticed";
  Write("secret", encrypted);
  EXPECT_EQ(Secrets::Load(), "token-0815");
}

TEST_F(StorageTest, ADamagedKeyIsReplacedWhenASecretIsStored) {
  Secrets::Store("token-0815");
  Write("key", "damaged");
  EXPECT_EQ(Secrets::Load(), "");
  EXPECT_TRUE(Secrets::Store("token-0816"));
  EXPECT_EQ(Secrets::Load(), "token-0816");
}

TEST_F(StorageTest, AnEmptyTextDeletesTheSecret) {
  Secrets::Store("token-0815");
  EXPECT_TRUE(Secrets::Store(""));
  EXPECT_EQ(Secrets::Load(), "");
}

}  // namespace
}  // namespace engine
