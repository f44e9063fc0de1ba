// Links fonts, sounds, lists and the modules' content/ folders into the packages' folders.
#pragma once
#include "tools/pack_lists.h"

namespace plazio {

// Creates links to the original files, so that a changed template needs no build. Removes outdated links, but no other
// files, because those belong to ReplacePackedSprites. Also writes OUT/order.txt, which lists the packages in the order
// in which the app mounts them. Two files with the same path in a package are a mistake.
void UpdatePackageLinksAndOrder(const std::filesystem::path& content, const std::vector<Package>& packages,
                                const std::set<SoundFile>& sounds, const std::set<std::filesystem::path>& fonts,
                                const std::filesystem::path& out, Mistakes& mistakes);

}  // namespace plazio
