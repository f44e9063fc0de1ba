// Limits that the server and the app share, so that neither sends what the other rejects.
#pragma once
#include <cstdint>

namespace plazio {

// Of a player's photo. Each one takes up to 4 MB of memory in other players' apps.
constexpr int maxPhotoPixels = 1024;          // width and height
constexpr int64_t maxPhotoBytes = 512 << 10;  // size of its PNG file

constexpr int maxSilentLevel = 10;  // players up to this level can read the chat in the channels, but not write

}  // namespace plazio
