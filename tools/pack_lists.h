// Reads the lists of content/ and tells every mistake in them with its file and line, all at once.
#pragma once
#include <array>
#include <filesystem>
#include <set>
#include <string>
#include <tuple>
#include <vector>

namespace plazio {

using Mistakes = std::vector<std::string>;
void AddMistake(Mistakes& mistakes, const std::filesystem::path& file, long line, const std::string& what);

struct Package {
  std::string name;               // of its room's folder: games/tienlen makes "tienlen"
  std::filesystem::path content;  // scenes, templates and clips of the room, if it has any
  int floor;
  bool alwaysThere;  // alone on its floor; games beside each other come and go
};
// Floors from the lowest up, each with its rooms: "lobby", "games/tienlen games/xito".
std::vector<Package> ReadFloors(const std::filesystem::path& root, const std::vector<std::string>& floors);

struct Sprite {
  int line;
  std::string name, file, id;
  std::array<double, 4> box;  // x y w h in the drawing's own units, which are design pixels
  std::string borders;        // left right top bottom, or nothing
  std::string package;
  auto Look() const { return std::tie(file, id, box, borders); }
};
// Drawings lie in the folder of the list.
std::vector<Sprite> ReadSprites(const std::filesystem::path& list, const std::vector<Package>& packages,
                                Mistakes& mistakes);

struct SoundFile {
  std::string name, package;
  auto operator<=>(const SoundFile&) const = default;
};
std::set<SoundFile> ReadSounds(const std::filesystem::path& list, const std::vector<Package>& packages,
                               Mistakes& mistakes);

void CheckTexts(const std::filesystem::path& list, Mistakes& mistakes);

// The font files that the text styles name, looked for below the system's folder of fonts.
std::set<std::filesystem::path> ReadFonts(const std::filesystem::path& list, const std::filesystem::path& fonts,
                                          Mistakes& mistakes);

}  // namespace plazio
