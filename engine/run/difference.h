// Compares pictures the way a person does: a pixel may lie beside its place, and its colour may be a little off.
#pragma once
#include "engine/screen/image.h"

namespace engine {

// The part of the first picture, from 0 to 1, that looks different in the second; all of it, when their sizes differ.
// `marks` becomes a pale copy that shows what differs in red.
double Difference(const Image& picture, const Image& expected, Image* marks = nullptr);

}  // namespace engine
