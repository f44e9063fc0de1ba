// pack_content sprites|files ROOT OUT LAYER…: builds the content packages in the folder OUT, either their sprites or
// all other files. Each LAYER has the folders of its modules, separated by blanks. The lowest layer comes first.
#include <algorithm>
#include <iostream>

#include "tools/pack_files.h"
#include "tools/pack_sprites.h"

int main(int count, char** arguments) try {
  using namespace plazio;
  if (count < 5) {
    std::cerr << "pack_content sprites|files ROOT OUT LAYER...\n";
    return 2;
  }
  const std::filesystem::path root = arguments[2], content = root / "content", out = arguments[3];
  const std::vector<Package> packages = ReadLayers(root, {arguments + 4, arguments + count});
  Mistakes mistakes;
  if (std::string(arguments[1]) == "sprites") {
    const std::filesystem::path list = content / "art/sprites.tsv";
    auto sprites = ReadSprites(list, packages, mistakes);
    if (mistakes.empty()) PackSprites(list, sprites, packages, out, mistakes);
  } else {
    CheckTexts(content / "texts.tsv", mistakes);
    auto sounds = ReadSounds(content / "sounds/sounds.tsv", packages, mistakes);
    auto fonts = ReadFonts(content / "fonts.txt", "/usr/share/fonts/truetype", mistakes);
    LinkFiles(content, packages, sounds, fonts, out, mistakes);
  }
  constexpr size_t enough = 20;  // a single slip in an editor can break every line
  for (size_t i = 0; i < std::min(mistakes.size(), enough); ++i) std::cerr << mistakes[i] << '\n';
  if (mistakes.size() > enough) std::cerr << "... and " << mistakes.size() - enough << " more\n";
  return mistakes.empty() ? 0 : 1;
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
