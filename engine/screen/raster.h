// Draws a list of quads into memory the way a graphics card does, smooth when scaled or turned: for pictures without a
// window, and of what a window shows.
#pragma once
#include <span>

#include "engine/screen/painter.h"

namespace engine {

// The renderer is the one that made the textures; the surface is RGBA32.
void Rasterise(SDL_Renderer* renderer, std::span<const SDL_Vertex> vertices, std::span<const Batch> batches,
               SDL_Surface& into);
void Blur(SDL_Surface& picture);  // as the painter does: halved three times and stretched back

}  // namespace engine
