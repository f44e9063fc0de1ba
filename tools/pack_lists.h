// Reads the lists in content/ and collects the mistakes in them.
#pragma once
#include <array>
#include <filesystem>
#include <set>
#include <string>
#include <tuple>
#include <vector>

namespace plazio {

using Mistakes = std::vector<std::string>;  // messages such as "content/texts.tsv:12: …"; empty if all is correct
void AddMistake(Mistakes& mistakes, const std::filesystem::path& file, long line, const std::string& description);

struct Package {
  std::string name;               // the module's folder: "tienlen" for games/tienlen
  std::filesystem::path content;  // folder of the module's scenes, templates and clips; may not exist
  int layer;                      // the lowest layer is 0
  // True if the module is the only one of its layer. If a layer has several modules, such as the games, the app may
  // have only some of them.
  bool isAlwaysInstalled;
};
// Also makes packages for modules without content. Each string in `modulesByLayer` lists the module folders of one
// layer, separated by spaces, as in "games/tienlen games/xito". The lowest layer comes first.
std::vector<Package> MakePackagePerModule(const std::filesystem::path& root,
                                          const std::vector<std::string>& modulesByLayer);

struct Sprite {
  int line;                   // line number in the list
  std::string name;           // as in templates; other packages can have a sprite with the same name
  std::string file;           // SVG file with the drawing, in the folder of the list
  std::string id;             // the drawing's id in this file
  std::array<double, 4> box;  // x, y, width and height in design pixels, the units of the drawing
  std::string borders;        // design pixels that are not stretched: "left right top bottom"; may be empty
  std::string package;
  // All members that decide how the sprite looks, to compare two sprites.
  auto Appearance() const { return std::tie(file, id, box, borders); }
};
// Returns the sprites of the list. Only use them if there are no mistakes, because wrong rows can be among them.
std::vector<Sprite> ReadSprites(const std::filesystem::path& list, const std::vector<Package>& packages,
                                Mistakes& mistakes);

struct SoundFile {  // a file that a package needs; several sounds can use it
  std::string fileName, package;
  auto operator<=>(const SoundFile&) const = default;
};
// Checks the list of sounds and returns the files in it.
std::set<SoundFile> ReadSoundFiles(const std::filesystem::path& list, const std::vector<Package>& packages,
                                   Mistakes& mistakes);

// Checks that no key is used twice, and that each text has a Vietnamese and an English version with the same
// placeholders.
void CheckTexts(const std::filesystem::path& list, Mistakes& mistakes);

// Returns the font files that the text styles use. `fonts` is the system's font folder, which is searched recursively.
std::set<std::filesystem::path> ReadFonts(const std::filesystem::path& list, const std::filesystem::path& fonts,
                                          Mistakes& mistakes);

}  // namespace plazio
