// pack_content sprites|files ROOT OUT LAYER…: builds the content packages of the repository ROOT in the folder OUT,
// either their sprites or all other files. Each LAYER is a list of its modules' folders, separated by spaces. The
// lowest layer comes first.
#include <algorithm>
#include <iostream>

#include "tools/pack_files.h"
#include "tools/pack_sprites.h"

int main(int argc, char** argv) try {
  using namespace plazio;
  if (argc < 5) {
    std::cerr << "pack_content sprites|files ROOT OUT LAYER...\n";
    return 2;
  }
  const std::filesystem::path root = argv[2], content = root / "content", out = argv[3];
  const std::vector<Package> packages = MakePackagePerModule(root, {argv + 4, argv + argc});
  Mistakes mistakes;
  if (std::string(argv[1]) == "sprites") {
    const std::filesystem::path list = content / "art/sprites.tsv";
    auto sprites = ReadSprites(list, packages, mistakes);
    if (mistakes.empty()) ReplacePackedSprites(list, sprites, packages, out, mistakes);
  } else {
    CheckTexts(content / "texts.tsv", mistakes);
    auto sounds = ReadSoundFiles(content / "sounds/sounds.tsv", packages, mistakes);
    auto fonts = ReadFonts(content / "fonts.txt", "/usr/share/fonts/truetype", mistakes);
    UpdatePackageLinksAndOrder(content, packages, sounds, fonts, out, mistakes);
  }
  constexpr size_t maxPrinted = 20;  // because one wrong edit can break every line of a list
  for (size_t i = 0; i < std::min(mistakes.size(), maxPrinted); ++i) std::cerr << mistakes[i] << '\n';
  if (mistakes.size() > maxPrinted) std::cerr << "... and " << mistakes.size() - maxPrinted << " more\n";
  return mistakes.empty() ? 0 : 1;
} catch (const std::exception& error) {
  std::cerr << error.what() << '\n';
  return 1;
}
