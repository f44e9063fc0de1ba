// Limits that the server and the app share, so that neither sends what the other rejects.
#pragma once
#include <cstdint>

namespace plazio {

// Limits for a player's photo. Each photo takes up to 4 MB of memory in other players' apps.
constexpr int maxPhotoSidePixels = 1024;      // for width and height
constexpr int64_t maxPhotoBytes = 512 << 10;  // size of its PNG file

// Players up to this level can read the chat in channels and in the dice game, but not write there. The chat at tables
// is open to all levels.
constexpr int maxMutedLevel = 10;

}  // namespace plazio
