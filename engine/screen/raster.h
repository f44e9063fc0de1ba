// Draws a list of quads into memory as a graphics card does, smooth when scaled or rotated. Makes screenshots, with or
// without a window.
#pragma once
#include <span>

#include "engine/screen/painter.h"

namespace engine {

// `renderer` has to be the one that made the textures, and `into` has to be RGBA32.
void Rasterise(SDL_Renderer* renderer, std::span<const SDL_Vertex> vertices, std::span<const QuadBatch> batches,
               SDL_Surface& into);
void Blur(SDL_Surface& picture);  // in place; looks the same as the blur of Painter

}  // namespace engine
