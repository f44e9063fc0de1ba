#include "tools/pack_files.h"

#include <fstream>
#include <map>

namespace plazio {

namespace fs = std::filesystem;

void UpdatePackageLinksAndOrder(const fs::path& content, const std::vector<Package>& packages,
                                const std::set<SoundFile>& sounds, const std::set<fs::path>& fonts, const fs::path& out,
                                Mistakes& mistakes) {
  std::map<fs::path, fs::path> links;  // link -> file
  auto addLink = [&](const fs::path& link, const fs::path& file) {
    auto [other, isNew] = links.try_emplace(link, file);
    if (!isNew)
      mistakes.push_back(file.string() + ": the package already has this file, from " + other->second.string());
  };
  const fs::path core = out / "core";  // for files that the whole app needs
  addLink(core / "texts.tsv", content / "texts.tsv");
  addLink(core / "sounds.tsv", content / "sounds/sounds.tsv");
  addLink(core / "fonts.txt", content / "fonts.txt");
  for (auto& font : fonts) addLink(core / "fonts" / font.filename(), font);
  for (auto& sound : sounds)
    addLink(out / sound.package / "sounds" / sound.fileName, content / "sounds" / sound.fileName);
  for (auto& package : packages) {
    if (!fs::is_directory(package.content)) continue;
    for (auto& entry : fs::recursive_directory_iterator(package.content)) {
      fs::path path = entry.path().lexically_relative(package.content);
      if (entry.is_regular_file()) addLink(out / package.name / path, entry.path());
    }
  }

  std::vector<fs::path> outdatedLinks;
  fs::create_directories(out);
  for (auto& entry : fs::recursive_directory_iterator(out)) {
    if (!entry.is_symlink()) continue;
    auto found = links.find(entry.path());
    if (found != links.end() && fs::read_symlink(entry) == found->second) {
      links.erase(found);  // the link exists already
    } else {
      outdatedLinks.push_back(entry.path());
    }
  }
  for (auto& link : outdatedLinks) fs::remove(link);
  for (auto& [link, file] : links) {
    fs::create_directories(link.parent_path());
    fs::create_symlink(file, link);
  }

  std::ofstream order(out / "order.txt");
  for (auto& package : packages) {
    if (fs::is_directory(out / package.name)) order << package.name << '\n';
  }
}

}  // namespace plazio
