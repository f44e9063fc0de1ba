// Limits that the server and the app share, so that neither sends what the other rejects.
#pragma once
#include <cstdint>

namespace plazio {

// Maximum width and height of a player's photo. Each photo takes up to 4 MB of memory in other players' apps.
constexpr int maxPhotoSidePixels = 1024;
constexpr int64_t maxPhotoBytes = 512 << 10;  // maximum size of the photo's PNG file

// Players up to this level can read the chat in channels and in the dice game, but not write there. The chat at tables
// is open to all levels.
constexpr int maxLevelMutedInChannels = 10;

}  // namespace plazio
