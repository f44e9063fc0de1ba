// Compares pictures, but ignores what a person hardly sees: shifts by one pixel and slightly different colours.
#pragma once
#include "engine/screen/image.h"

namespace engine {

// Returns how much of the first picture looks different in the second, from 0 to 1. Pictures of different sizes give 1.
double ShareOfDifferentPixels(const Image& picture, const Image& expected);

}  // namespace engine
