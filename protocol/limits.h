// Numbers that a server and its apps both hold to, so that what one of them lets through is welcome at the other.
#pragma once
#include <cstdint>

namespace plazio {

// Of a player's photo: others have to read it, 4 MB each.
constexpr int maxPhotoPixels = 1024;          // pixels
constexpr int64_t maxPhotoBytes = 512 << 10;  // bytes of its PNG

constexpr int maxSilentLevel = 10;  // up to it a player only listens in the channels

}  // namespace plazio
