// Lays what is not drawn into the folders of the packages: fonts, sounds, lists, and the rooms' own files.
#pragma once
#include "tools/pack_lists.h"

namespace plazio {

// Everything is a link to where its maker works on it, so a change in a template is there at once, without a build.
// Links that nobody wants any more go away; other files in these folders belong to PackSprites. OUT/order.txt names the
// packages in the order in which they are mounted.
void LinkFiles(const std::filesystem::path& content, const std::vector<Package>& packages,
               const std::set<SoundFile>& sounds, const std::set<std::filesystem::path>& fonts,
               const std::filesystem::path& out, Mistakes& mistakes);

}  // namespace plazio
