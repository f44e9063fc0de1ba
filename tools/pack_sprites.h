// Packs the sprites of each package into one file and writes an index of it.
#pragma once
#include "tools/pack_lists.h"

namespace plazio {

// `list` is the file from which the sprites were read. For the package "table", this writes table.lz4 and table.txt to
// OUT/table/. content/README.md explains the lines of table.txt. First deletes all files in the packages' folders, but
// keeps links and subfolders.
void ReplacePackedSprites(const std::filesystem::path& list, const std::vector<Sprite>& sprites,
                          const std::vector<Package>& packages, const std::filesystem::path& out, Mistakes& mistakes);

}  // namespace plazio
