// Stored data survives a killed app and damaged files, and a file name cannot lead outside its folder.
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
  void KillAndRestart() {  // Ends the app without letting it save, and starts it again.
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
  std::string id = Device::InstallationId();
  Preferences::Set("volume", 0.25f);
  Preferences::Set("coach", 7);
  Preferences::Set("name", "Thu Hà \xff");
  stage.Step();
  Preferences::Set("coach", 8);
  Preferences::DeleteKey("name");
  stage.Step();
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("coach"), 7) << "changes were written more than once a second";
  EXPECT_EQ(Preferences::GetString("name"), "Thu Hà \xff");
  EXPECT_EQ(Preferences::GetFloat("volume"), 0.25f);
  EXPECT_EQ(Preferences::GetInt("volume", 5), 5) << "a fraction was read as a whole number";

  Preferences::Set("coach", 9);
  stage.Advance(2s);
  Preferences::Set("coach", 10);
  stage.Step();
  Preferences::Set("coach", 11);
  stage.SetAppInBackground(true);
  stage.Step(0s);
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("coach"), 11);
  Preferences::DeleteAll();
  Preferences::Save();
  KillAndRestart();
  EXPECT_FALSE(Preferences::HasKey("coach"));
  EXPECT_EQ(Device::InstallationId(), id);
}

TEST_F(StorageTest, DamagedPreferencesAreKeptInAnotherFile) {
  Preferences::Set("coach", 7);
  Preferences::Save();
  std::string good = Read("preferences.json");
  Write("preferences.json.new", good.substr(0, 5));  // the app was killed while it wrote
  KillAndRestart();
  EXPECT_EQ(Preferences::GetInt("coach"), 7);

  for (std::string broken :
       {std::string(), good.substr(0, good.size() - 1), std::string("[7]"), std::string(9, '\0')}) {
    storage.reset();
    Write("preferences.json", broken);
    Open();
    EXPECT_EQ(Preferences::GetInt("coach", 1), 1);
    EXPECT_EQ(Read("preferences.json.broken"), broken);
    Preferences::Set("coach", 2);
    Open();
    EXPECT_EQ(Preferences::GetInt("coach"), 2);
  }
}

TEST_F(StorageTest, FileNamesCannotLeadOutsideTheFolder) {
  const Folder& cache = storage->cache;
  EXPECT_TRUE(cache.Write("logo/sub/a.png?x=1", "picture"));
  EXPECT_EQ(cache.Read("logo/sub/a.png?x=1"), "picture");
  EXPECT_TRUE(cache.Write("logo/sub/a.png?x=1", "new"));
  EXPECT_EQ(cache.Read("logo/sub/a.png?x=1"), "new");
  cache.Delete("logo/sub/a.png?x=1");
  EXPECT_FALSE(cache.Has("logo/sub/a.png?x=1"));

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
  EXPECT_FALSE(cache.Write(std::string("a\0b", 3), "new"));
  EXPECT_FALSE(cache.Write("logo", "new")) << "a file replaced a folder";
  EXPECT_FALSE(cache.Write(std::string(300, 'a'), "new"));
  EXPECT_EQ(Read("outside"), "old");
  EXPECT_FALSE(fs::exists(root / "nowhere"));
}

TEST_F(StorageTest, TheSecretIsEncryptedAndProtectedAgainstChanges) {
  EXPECT_EQ(Secret::Load(), "");
  EXPECT_TRUE(Secret::Store("token-0815"));
  EXPECT_TRUE(Secret::Store("another", "Other"));
  EXPECT_EQ(Secret::Load("Other"), "another");
  Open();
  EXPECT_EQ(Secret::Load(), "token-0815");
  EXPECT_EQ(fs::status(root / "key").permissions(), fs::perms::owner_read | fs::perms::owner_write);

  std::string kept = Read("secret");
  EXPECT_EQ(kept.find("0815"), kept.npos);
  for (size_t i = 0; i <= kept.size(); ++i) {
    std::string changed = kept.substr(0, i);
    if (i < kept.size()) changed += static_cast<char>(kept[i] ^ 1) + kept.substr(i + 1);
    if (i == kept.size()) changed += "x";
    Write("secret", changed);
    EXPECT_EQ(Secret::Load(), "") << i;
  }
  Write("secret", kept);
  EXPECT_EQ(Secret::Load(), "token-0815");
  Write("key", "lost");
  EXPECT_EQ(Secret::Load(), "");
  EXPECT_TRUE(Secret::Store("token-0816"));
  EXPECT_EQ(Secret::Load(), "token-0816");
  EXPECT_TRUE(Secret::Store(""));
  EXPECT_EQ(Secret::Load(), "");
}

}  // namespace
}  // namespace engine
