// Packages that are installed, removed or edited while the app runs, and damaged packages.
#include "engine/content/packages.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "engine/content/fields.h"
#include "engine/run/testing.h"
#include "engine/widgets/sprite.h"

namespace engine {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;

struct ChipMaker : Component {
  TemplateRef chip;
  FIELDS(ChipMaker, Component, chip)
};
COMPONENT(ChipMaker)

class PackagesTest : public SceneTest {
 public:
  PackagesTest() {
    Write("core/templates/Chip.xml", "<Sprite picture='chip'/>");
    Write("core/core.txt", "chip core.png 0 0 12 12 8 8\n");  // a picture; see Pictures::AddIndex
    Write("core/scenes/LobbyScene.xml", "<Scene unit='0.5'>\n  <Chip name='chip'/>\n</Scene>");
    Write("tienlen/templates/CardView.xml", "<Sprite picture='card'/>");
    Write("tienlen/scenes/TienlenScene.xml", "<Scene>\n  <CardView name='card'/>\n</Scene>");
    Write("tienlen/tienlen.txt", "card tienlen.png 0 0 12 12 8 8\nbet = chip\n");  // "bet" shows core's picture
    packages.Mount("core");
  }
  ~PackagesTest() override { fs::remove_all(root); }

  void Write(const fs::path& file, const std::string& text) {
    fs::create_directories((root / file).parent_path());
    std::ofstream(root / file) << text;
  }
  // Gives the file a later time, because two changes within a moment could get the same time.
  void Change(const fs::path& file, const std::string& text) {
    Write(file, text);
    fs::last_write_time(root / file, fs::file_time_type::clock::now() + 1min);
  }
  std::string Zip(const std::string& package) {  // returns the bytes of a zip with the package's folder
    std::string command = "cd " + (root / package).string() + " && cmake -E tar cf ../made.zip --format=zip .";
    EXPECT_EQ(std::system(command.c_str()), 0);
    std::ifstream in(root / "made.zip", std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  void OpenScene(const std::string& scene) {
    stage.LoadScene(scene);
    stage.Step();
  }

  const fs::path root = fs::path(testing::TempDir()) / ("packages" + std::to_string(getpid()));
  Packages packages{root.string()};  // instead of the app's
};

TEST_F(PackagesTest, AGameCanBeInstalledAtRunTime) {
  OpenScene("LobbyScene");
  EXPECT_TRUE(packages.UnmountAndReplaceDownload("tienlen", Zip("tienlen"), "TienlenScene"));
  fs::remove_all(root / "tienlen");  // now only the download can be mounted
  packages.Mount("tienlen");
  EXPECT_THAT(packages.FilePathsIn("tienlen"),
              ElementsAre("scenes/TienlenScene.xml", "templates/CardView.xml", "tienlen.txt"));
  EXPECT_TRUE(screen.pictures.Has("bet"));
  OpenScene("TienlenScene");
  EXPECT_EQ(stage.Find("card").Get<Sprite>()->picture, "card");
}

TEST_F(PackagesTest, EachSceneHasItsOwnUnit) {
  packages.Mount("tienlen");
  OpenScene("LobbyScene");
  EXPECT_FLOAT_EQ(stage.WorldUnitsPerDesignPixel(), 0.5f);
  OpenScene("TienlenScene");
  EXPECT_FLOAT_EQ(stage.WorldUnitsPerDesignPixel(), 1);
}

TEST_F(PackagesTest, AGameCanBeRemovedAtRunTime) {
  packages.Mount("tienlen");
  OpenScene("TienlenScene");
  stage.Find("card").KeepAcrossScenes();
  OpenScene("LobbyScene");
  Ref<Object> card = stage.Find("card"), chip = stage.Find("chip");
  packages.UnmountAndDestroyObjects("tienlen");
  EXPECT_FALSE(card);
  EXPECT_TRUE(chip);
  EXPECT_FALSE(screen.pictures.Has("bet"));
  EXPECT_FALSE(templates.FindOrLoad("CardView"));
  ExpectError("no scene TienlenScene.xml");
  OpenScene("TienlenScene");
  EXPECT_EQ(stage.SceneName(), "LobbyScene");
}

// A zip has a header before each file. After the files come a directory with an entry for each, and an end record.
const std::string fileHeader = "PK\3\4", directoryEntry = "PK\1\2", directoryEnd = "PK\5\6";

// Returns the zip with a false size of its last file. `sizeBytes` are four bytes, the lowest one first.
std::string WithFileSize(std::string zip, const std::string& sizeBytes) {
  for (auto& [signature, sizeOffset] : {std::pair(directoryEntry, 24), std::pair(fileHeader, 22)}) {
    zip.replace(zip.rfind(signature) + sizeOffset, 4, sizeBytes);
  }
  return zip;
}

// Returns the zip with its last file inside `depth` nested folders.
std::string WithNestedFolders(std::string zip, size_t depth) {
  std::string folders;
  for (size_t i = 0; i < depth; ++i) folders += "a/";
  const size_t entry = zip.rfind(directoryEntry), end = zip.rfind(directoryEnd);
  const size_t nameLengthAt = entry + 28, nameAt = entry + 46, directorySizeAt = end + 12;
  for (size_t offset : {nameLengthAt, directorySizeAt}) {
    const size_t newSize = folders.size() + uint8_t(zip[offset]) + 256 * uint8_t(zip[offset + 1]);
    zip[offset] = static_cast<char>(newSize);
    zip[offset + 1] = static_cast<char>(newSize >> 8);
  }
  return zip.insert(nameAt, folders);
}

TEST_F(PackagesTest, ABrokenDownloadLeavesTheOldGamePlayable) {
  const std::string zip = Zip("tienlen");
  EXPECT_TRUE(packages.UnmountAndReplaceDownload("tienlen", zip, "TienlenScene"));
  Write("crowd/scenes/TienlenScene.xml", "<Scene/>");
  for (int i = 0; i < 300; ++i) Write("crowd/templates/Card" + std::to_string(i) + ".xml", "<Object/>");
  const std::pair<const char*, std::string> brokenDownloads[] = {
      {"nothing", ""},
      {"half of the zip", zip.substr(0, zip.size() / 2)},
      {"a zip without its last byte", zip.substr(0, zip.size() - 1)},
      {"a file of 512 MB", WithFileSize(zip, {"\0\0\0\x20", 4})},
      {"3 MB of text, whose objects could need 300 MB", WithFileSize(zip, {"\0\0\x30\0", 4})},
      {"a path that is too long", WithNestedFolders(zip, 1000)},
      {"too many folders", WithNestedFolders(zip, 30000)},
      {"a web page", "<html>Sign in to this network</html>"},
      {"a package without the scene", Zip("core")},
      {"300 templates, whose objects could need 300 MB", Zip("crowd")},
  };
  for (auto& [fault, download] : brokenDownloads) {
    EXPECT_FALSE(packages.UnmountAndReplaceDownload("tienlen", download, "TienlenScene")) << fault;
  }
  Write("tienlen/tienlen.txt", "an index that needs a newer app");
  EXPECT_THROW(packages.UnmountAndReplaceDownload("tienlen", Zip("tienlen"), "TienlenScene"), BadFile);
  EXPECT_FALSE(packages.IsMounted("tienlen"));
  EXPECT_EQ(std::distance(fs::directory_iterator(storage.files.path + "/packages"), {}), 1)
      << "a rejected download left files behind";
  packages.Mount("tienlen");
  OpenScene("TienlenScene");
  EXPECT_EQ(stage.SceneName(), "TienlenScene");
}

TEST_F(PackagesTest, AChangedTemplateAppearsWhenItsSceneOpensAgain) {
  OpenScene("LobbyScene");
  Change("core/templates/Chip.xml", "<Sprite picture='new-chip'/>");
  OpenScene("LobbyScene");
  EXPECT_EQ(stage.Find("chip").Get<Sprite>()->picture, "new-chip");
}

TEST_F(PackagesTest, AnObjectKeepsTheTemplateThatItRefersTo) {
  OpenScene("LobbyScene");
  auto& chipMaker = stage.Create<ChipMaker>();
  chipMaker.object.KeepAcrossScenes();
  chipMaker.chip.prototype = templates.Get("Chip");
  Change("core/templates/Chip.xml", "<Sprite picture='new-chip'/>");
  OpenScene("LobbyScene");
  EXPECT_EQ(CopyTree(*chipMaker.chip.prototype, stage.SceneRoot()).Get<Sprite>()->picture, "chip");
}

TEST_F(PackagesTest, TheOldSceneStaysIfAChangedTemplateIsBroken) {
  OpenScene("LobbyScene");
  Change("core/templates/Chip.xml", "<Sprite>\n  <Sprite colur='red'/>\n</Sprite>");
  ExpectError("Chip.xml:2: no field \"colur\"");
  OpenScene("LobbyScene");
  EXPECT_TRUE(stage.Find("chip").IsActive());
}

TEST_F(PackagesTest, AMissingPackageCannotBeMounted) {
  EXPECT_THROW(packages.Mount("xito"), std::runtime_error);
  EXPECT_FALSE(packages.IsMounted("xito"));
}

TEST_F(PackagesTest, TwoTemplatesWithTheSameNameAreReported) {
  Write("xito/templates/Chip.xml", "<Sprite/>");
  ExpectError("templates/Chip.xml is in two packages, core and xito");
  packages.Mount("xito");
}

}  // namespace
}  // namespace engine
