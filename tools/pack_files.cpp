#include "tools/pack_files.h"

#include <fstream>
#include <map>

namespace plazio {

namespace fs = std::filesystem;

void LinkFiles(const fs::path& content, const std::vector<Package>& packages, const std::set<SoundFile>& sounds,
               const std::set<fs::path>& fonts, const fs::path& out, Mistakes& mistakes) {
  std::map<fs::path, fs::path> wanted;  // link -> file
  auto want = [&](const fs::path& link, const fs::path& file) {
    auto [other, isNew] = wanted.try_emplace(link, file);
    if (!isNew)
      mistakes.push_back(file.string() + ": the package already has this file, from " + other->second.string());
  };
  const fs::path lowest = out / "core";  // for files that the whole app needs
  want(lowest / "texts.tsv", content / "texts.tsv");
  want(lowest / "sounds.tsv", content / "sounds/sounds.tsv");
  want(lowest / "fonts.txt", content / "fonts.txt");
  for (auto& font : fonts) want(lowest / "fonts" / font.filename(), font);
  for (auto& sound : sounds) want(out / sound.package / "sounds" / sound.name, content / "sounds" / sound.name);
  for (auto& package : packages) {
    if (!fs::is_directory(package.content)) continue;
    for (auto& entry : fs::recursive_directory_iterator(package.content)) {
      fs::path place = entry.path().lexically_relative(package.content);
      if (entry.is_regular_file()) want(out / package.name / place, entry.path());
    }
  }

  std::vector<fs::path> unwanted;
  fs::create_directories(out);
  for (auto& entry : fs::recursive_directory_iterator(out)) {
    if (!entry.is_symlink()) continue;
    auto known = wanted.find(entry.path());
    if (known != wanted.end() && fs::read_symlink(entry) == known->second) {
      wanted.erase(known);
    } else {
      unwanted.push_back(entry.path());
    }
  }
  for (auto& link : unwanted) fs::remove(link);
  for (auto& [link, file] : wanted) {
    fs::create_directories(link.parent_path());
    fs::create_symlink(file, link);
  }

  std::ofstream order(out / "order.txt");
  for (auto& package : packages) {
    if (fs::is_directory(out / package.name)) order << package.name << '\n';
  }
}

}  // namespace plazio
