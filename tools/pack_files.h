// Links all files except sprites into the packages' folders: fonts, sounds, lists, and the files in the modules'
// content/ folders.
#pragma once
#include "tools/pack_lists.h"

namespace plazio {

// Creates links to the original files, so that a changed template needs no build. Removes links that are not needed any
// more; all other files in these folders belong to PackSprites. Also writes OUT/order.txt, which lists the packages in
// the order in which they are mounted. Two files with the same path in a package are a mistake.
void UpdatePackageLinks(const std::filesystem::path& content, const std::vector<Package>& packages,
                        const std::set<SoundFile>& sounds, const std::set<std::filesystem::path>& fonts,
                        const std::filesystem::path& out, Mistakes& mistakes);

}  // namespace plazio
