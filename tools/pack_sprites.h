// Draws the sprites of every package into one file, and writes an index that says where each of them lies.
#pragma once
#include "tools/pack_lists.h"

namespace plazio {

// LIST is where the sprites were read from. OUT/table/ gets table.lz4 and table.txt, whose lines content/README.md
// explains.
void PackSprites(const std::filesystem::path& list, const std::vector<Sprite>& sprites,
                 const std::vector<Package>& packages, const std::filesystem::path& out, Mistakes& mistakes);

}  // namespace plazio
