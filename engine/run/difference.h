// Compares pictures roughly as a person does: a pixel may have moved by one, and its colour may differ a little.
#pragma once
#include "engine/screen/image.h"

namespace engine {

// Returns how much of the first picture looks different in the second, from 0 to 1. Pictures of different sizes give 1.
// `differencePicture` gets a pale copy of the first one, with the differences in red.
double ShareOfDifferentPixels(const Image& picture, const Image& expected, Image* differencePicture = nullptr);

}  // namespace engine
