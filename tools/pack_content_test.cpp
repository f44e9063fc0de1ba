// Tests the packages' folders, their sprites, and the messages about mistakes in the lists.
#include <gmock/gmock.h>
#include <lz4.h>

#include <fstream>

#include "tools/pack_files.h"
#include "tools/pack_sprites.h"

namespace plazio {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::MatchesRegex;

class PackingTest : public testing::Test {
 protected:
  PackingTest() { fs::remove_all(root); }
  ~PackingTest() override { fs::remove_all(root); }

  void Write(const fs::path& file, const std::string& text) {
    fs::create_directories((root / file).parent_path());
    std::ofstream(root / file) << text;
  }
  std::string Read(const fs::path& file) {
    std::ifstream in(root / file);
    return {std::istreambuf_iterator<char>(in), {}};
  }

  struct ListMistakeCase {
    std::string rows;
    std::string mistake;  // the line in the list and how the message begins; empty if the list is correct
  };
  // Checks the mistakes that `read` reports for a list with the rows of each case.
  void CheckMistakes(const std::function<void(const fs::path&)>& read, const std::vector<ListMistakeCase>& cases) {
    for (const auto& [rows, mistake] : cases) {
      SCOPED_TRACE(rows);
      mistakes.clear();
      Write("list", rows);
      read(root / "list");
      if (mistake.empty()) {
        EXPECT_THAT(mistakes, IsEmpty());
      } else {
        EXPECT_THAT(mistakes, ElementsAre(testing::StartsWith((root / "list").string() + ":" + mistake)));
      }
    }
  }

  const fs::path root = fs::path(testing::TempDir()) / ("packing" + std::to_string(getpid()));
  const std::vector<Package> packages = MakePackagePerModule(root, {"core", "lobby", "games/tienlen games/xito"});
  Mistakes mistakes;
};

TEST_F(PackingTest, MistakesInTheListOfSpritesAreReported) {
  Write("kit.svg", R"(<svg xmlns="http://www.w3.org/2000/svg"><defs><g id="coin"/><g id="card"/></defs></svg>)");
  const std::string correct = "# name...\ncoin\tkit.svg\tcoin\t0 0 48 48\t\tcore\n";
  auto read = [&](const fs::path& list) { ReadSprites(list, packages, mistakes); };
  CheckMistakes(
      read, {
                {correct, ""},
                {correct + "card\tkit.svg\tcard\t0 0 48 48\tcore\n", "3: 5 columns instead of 6: name, "},
                {correct + "card kit.svg card 0 0 48 48  core\n", "3: 1 columns"},
                {correct + "\ncoin\tkit.svg\tcoin\t0 0 48 48\t\tcore\n", "4: \"core/coin\" is already in line 2"},
                {correct + "my coin\tkit.svg\tcoin\t0 0 48 48\t\tcore\n", "3: a name is one word"},
                {correct + "card\tkit.svg\tcrad\t0 0 48 48\t\tcore\n", "3: kit.svg has no drawing \"crad\""},
                {correct + "card\tkid.svg\tcard\t0 0 48 48\t\tcore\n", "3: there is no file \"kid.svg\""},
                {correct + "card\tkit.svg\tcard\t0 0 48\t\tcore\n", "3: a box is x, y, width and height"},
                {correct + "card\tkit.svg\tcard\t0 0 48 0\t\tcore\n", "3: a box is"},
                {correct + "card\tkit.svg\tcard\t0,0,48,48\t\tcore\n", "3: a box is"},
                {correct + "card\tkit.svg\tcard\t0 0 48 48\t30 20 0 0\tcore\n", "3: borders are"},
                {correct + "card\tkit.svg\tcard\t0 0 48 48\t\ttienlne\n", "3: there is no package \"tienlne\""},
                {correct + "coin\tkit.svg\tcard\t0 0 48 48\t\txito\n", "3: \"coin\" looks different in core, line 2"},
                {"coin\tkit.svg\tcoin\t0 0 48 48\t\tcore\r\n", "1: has Windows line ends"},
            });
}

TEST_F(PackingTest, MistakesInDrawingsAreReportedWithTheirLine) {
  Write("broken.svg", "<svg>\n<g id='coin'>\n</svg>");
  Write("list", "coin\tbroken.svg\tcoin\t0 0 48 48\t\tcore\n");
  ReadSprites(root / "list", packages, mistakes);
  EXPECT_THAT(mistakes, ElementsAre(testing::StartsWith((root / "broken.svg").string() + ":3: ")));
}

TEST_F(PackingTest, MistakesInTheListOfSoundsAreReported) {
  Write("click.ogg", "");
  const std::string correct = "# key...\nclick\tclick.ogg\teffect\tcore\t0.07\ta fingertip\n";
  auto read = [&](const fs::path& list) { ReadSoundFiles(list, packages, mistakes); };
  CheckMistakes(
      read,
      {
          {correct, ""},
          {correct + "click\tclick.ogg\teffect\tcore\t0.07\ttwice\n", "3: \"click\" is already in line 2"},
          {correct + "clack\tclack.ogg\teffect\tcore\t0.07\tgone\n", "3: there is no file \"clack.ogg\""},
          {correct + "clack\tclick.ogg\teffects\tcore\t0.07\ttypo\n", "3: a sound is an effect, a voice or music"},
          {correct + "clack\tclick.ogg\teffect\t0.07\tno package\n", "3: 5 columns"},
          {correct + "clack\tclick.ogg\teffect\tcore\tshort\ttypo\n", "3: \"short\" is not a number"},
      });
}

TEST_F(PackingTest, MistakesInTheListOfTextsAreReported) {
  const std::string correct = "# key...\n@Gold\t{0} vàng\t{0} gold\t{0} amount\tsafe\n";
  auto read = [&](const fs::path& list) { CheckTexts(list, mistakes); };
  CheckMistakes(read, {
                          {correct, ""},
                          {correct + "@Ok\tĐồng ý\t\t\tbutton\n", "3: \"@Ok\" has no English text"},
                          {correct + "@Ok\t\tOK\t\tbutton\n", "3: \"@Ok\" has no Vietnamese text"},
                          {correct + "@Gold\tvàng\tgold\t\tagain\n", "3: \"@Gold\" is already in line 2"},
                          {correct + "@Win\t{0} thắng {1}\t{0} wins\t\t\n", "3: \"@Win\" has different placeholders"},
                          {correct + "@Win\t{name} thắng\t{nmae} wins\t\t\n", "3: \"@Win\" has different placeholders"},
                          {correct + "@Win\t{0} thắng\t{0 wins\t\t\n", "3: \"@Win\" has different placeholders"},
                      });
}

TEST_F(PackingTest, MistakesInTheListOfFontsAreReported) {
  Write("fonts/lato/Lato-Bold.ttf", "");
  const std::string correct = "# style...\nlabel  Lato-Bold.ttf  24  f7ecd6  1.35\n";
  auto read = [&](const fs::path& list) { ReadFonts(list, root / "fonts", mistakes); };
  CheckMistakes(read, {
                          {correct, ""},
                          {correct + "head Lato-Blak.ttf 26 f7ecd6 1.35\n", "3: there is no font \"Lato-Blak.ttf\""},
                          {correct + "head Lato-Bold.ttf 26 #f7ecd6 1.35\n", "3: a colour is"},
                          {correct + "head Lato-Bold.ttf 26px f7ecd6 1.35\n", "3: \"26px\" is not a number"},
                      });
}

// The first sprite in a package's index, decompressed in the same way as in the app.
struct FirstSprite {
  explicit FirstSprite(const fs::path& package) {
    const std::string packageName = package.filename();
    std::ifstream index(package / (packageName + ".txt")), file(package / (packageName + ".lz4"), std::ios::binary);
    std::string spriteName, fileName;
    size_t offset = 0, length = 0;
    index >> spriteName >> fileName >> offset >> length >> width >> height;
    const std::string packed{std::istreambuf_iterator(file), {}};
    pixels.resize(size_t(width) * height * 4);
    const int size = static_cast<int>(pixels.size());
    constexpr size_t headerSize = 4;  // Each block begins with its length. This sprite has only one block.
    const int blockSize = static_cast<int>(length - headerSize);
    isComplete = LZ4_decompress_safe(&packed.at(offset + headerSize), pixels.data(), blockSize, size) == size;
  }
  std::array<int, 4> PixelAt(int x, int y) const {
    const auto* pixel = reinterpret_cast<const unsigned char*>(&pixels.at((size_t(y) * width + x) * 4));
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
  }
  int width = 0, height = 0;
  std::string pixels;
  bool isComplete = false;
};

class SpritePackingTest : public PackingTest {
 protected:
  SpritePackingTest() {
    // "red" has its centre at 0 0, an opacity, and a transparent quarter at the lower right. "wall" is too wide for an
    // image with other sprites. The blue rectangle belongs to no sprite and must not be visible. "red-again" and
    // "red-tienlen" are second names for "red", in its own package and in another one.
    Write("art/kit.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" color="#E8C07A" viewBox="0 0 100 900">
        <defs><g id="red"><path d="M-10-10H10V0H0V10H-10Z" fill="#f00" opacity=".5"/></g>
        <rect id="icon" width="20" height="10" fill="currentColor"/></defs>
        <rect width="100" height="900" fill="#00f"/><rect id="wall" width="1400" height="4" fill="#0f0"/></svg>)");
    Write("art/sprites.tsv",
          "red\tkit.svg\tred\t-10 -10 20 20\t\tcore\n"
          "red-again\tkit.svg\tred\t-10 -10 20 20\t\tcore\n"
          "wall\tkit.svg\twall\t0 0 1400 4\t\tcore\n"
          "icon\tkit.svg\ticon\t0 0 20 10\t2 2 3 3\ttienlen\n"
          "red-tienlen\tkit.svg\tred\t-10 -10 20 20\t\ttienlen\n"
          "icon\tkit.svg\ticon\t0 0 20 10\t2 2 3 3\txito\n");
    Write("out/core/core-gone.lz4", "of an earlier list");
    const fs::path list = root / "art/sprites.tsv";
    const auto sprites = ReadSprites(list, packages, mistakes);
    ReplacePackedSprites(list, sprites, packages, root / "out", mistakes);
    EXPECT_THAT(mistakes, IsEmpty());
  }
};

TEST_F(SpritePackingTest, EachPackageHasAnIndexOfItsSprites) {
  // name, file, offset and length in this file, size in pixels, size in design pixels, and borders
  EXPECT_THAT(Read("out/core/core.txt"), MatchesRegex("red core.lz4 [0-9]+ [0-9]+ 30 30 20 20\nred-again = red\n"
                                                      "wall core.lz4 [0-9]+ [0-9]+ 2100 6 1400 4\n"));
  EXPECT_THAT(Read("out/tienlen/tienlen.txt"),
              MatchesRegex("icon tienlen.lz4 0 [0-9]+ 30 15 20 10 2 2 3 3\nred-tienlen = red\n"));
  EXPECT_THAT(Read("out/xito/xito.txt"), MatchesRegex("icon xito.lz4 0 [0-9]+ 30 15 20 10 2 2 3 3\n"))
      << "a game uses the drawings of another game, which may not be installed";
}

TEST_F(SpritePackingTest, SpritesOfAnEarlierListAreDeleted) {
  EXPECT_FALSE(fs::exists(root / "out/core/core-gone.lz4"));
}

TEST_F(SpritePackingTest, SpritesLookLikeTheirDrawings) {
  const FirstSprite red(root / "out/core"), icon(root / "out/tienlen");
  ASSERT_TRUE(red.isComplete);
  ASSERT_TRUE(icon.isComplete);
  const auto redPixel = red.PixelAt(4, 4), transparentBesideRed = red.PixelAt(15, 15);
  const auto transparentFarFromRed = red.PixelAt(24, 24);
  EXPECT_THAT(redPixel, ElementsAre(255, 0, 0, testing::AllOf(testing::Ge(127), testing::Le(128))));
  EXPECT_THAT(transparentBesideRed, ElementsAre(255, 0, 0, 0)) << "rotated sprites would have dark edges";
  EXPECT_THAT(transparentFarFromRed, ElementsAre(0, 0, 0, 0));
  EXPECT_THAT(icon.PixelAt(14, 7), ElementsAre(255, 255, 255, 255))
      << "currentColor is not white, so the app can't give the sprite another colour";
}

TEST_F(PackingTest, ACompletelyTransparentSpriteIsAMistake) {
  Write("kit.svg", R"(<svg xmlns="http://www.w3.org/2000/svg"><rect id="coin" width="9" height="9"/></svg>)");
  Write("list", "coin\tkit.svg\tcoin\t50 50 20 20\t\tcore\n");
  const auto sprites = ReadSprites(root / "list", packages, mistakes);
  ReplacePackedSprites(root / "list", sprites, packages, root / "out", mistakes);
  EXPECT_THAT(mistakes, ElementsAre((root / "list").string() + ":1: the box of \"coin\" is completely transparent"));
}

TEST_F(PackingTest, PackageFoldersFollowChangesInTheModules) {
  Write("lobby/content/templates/RoomRow.xml", "<RoomRow/>");
  Write("games/xito/content/scenes/XitoScene.xml", "<Scene/>");
  Write("content/texts.tsv", "texts");
  Write("content/sounds/sounds.tsv", "sounds");
  Write("content/sounds/chip.ogg", "chip");
  Write("fonts/Lato-Bold.ttf", "letters");
  Write("out/lobby/lobby.lz4", "sprites");
  std::set<SoundFile> sounds{{"chip.ogg", "xito"}};
  auto updateLinks = [&] {
    UpdatePackageLinksAndOrder(root / "content", packages, sounds, {root / "fonts/Lato-Bold.ttf"}, root / "out",
                               mistakes);
  };
  updateLinks();
  EXPECT_EQ(Read("out/lobby/templates/RoomRow.xml"), "<RoomRow/>");
  EXPECT_EQ(Read("out/xito/scenes/XitoScene.xml"), "<Scene/>");
  EXPECT_EQ(Read("out/xito/sounds/chip.ogg"), "chip");
  EXPECT_EQ(Read("out/core/texts.tsv"), "texts");
  EXPECT_EQ(Read("out/core/sounds.tsv"), "sounds");
  EXPECT_EQ(Read("out/core/fonts/Lato-Bold.ttf"), "letters");

  Write("lobby/content/templates/RoomRow.xml", "<RoomRow wide='1'/>");
  EXPECT_EQ(Read("out/lobby/templates/RoomRow.xml"), "<RoomRow wide='1'/>") << "a changed template needs a build";

  fs::remove(root / "lobby/content/templates/RoomRow.xml");
  Write("lobby/content/templates/Tab.xml", "<Tab/>");
  sounds = {{"chip.ogg", "tienlen"}};
  updateLinks();
  EXPECT_FALSE(fs::is_symlink(root / "out/lobby/templates/RoomRow.xml"));
  EXPECT_EQ(Read("out/lobby/templates/Tab.xml"), "<Tab/>");
  EXPECT_FALSE(fs::exists(root / "out/xito/sounds/chip.ogg"));
  EXPECT_EQ(Read("out/tienlen/sounds/chip.ogg"), "chip");
  EXPECT_EQ(Read("out/lobby/lobby.lz4"), "sprites") << "a file that is not a link was changed";
  EXPECT_THAT(mistakes, IsEmpty());
}

TEST_F(PackingTest, TwoFilesWithTheSamePathInAPackageAreAMistake) {
  Write("content/texts.tsv", "texts");
  Write("core/content/texts.tsv", "more texts");
  UpdatePackageLinksAndOrder(root / "content", packages, {}, {}, root / "out", mistakes);
  EXPECT_THAT(mistakes, ElementsAre(testing::HasSubstr("core/content/texts.tsv: the package already has this file")));
}

}  // namespace
}  // namespace plazio
