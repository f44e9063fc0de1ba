// Draws a list of quads into memory as a graphics card does, smooth when scaled or rotated. Makes screenshots, with or
// without a window.
#pragma once
#include <span>

#include "engine/screen/painter.h"

namespace engine {

// `renderer` must be the one that created the textures. The format of `into` must be RGBA32.
void Rasterise(SDL_Renderer* renderer, std::span<const SDL_Vertex> vertices, std::span<const QuadBatch> batches,
               SDL_Surface& into);
void Blur(SDL_Surface& picture);  // in place; looks the same as the blur of Painter

}  // namespace engine
