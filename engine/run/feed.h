// Hands touches, keys and words from the window to whom they are meant for: panels for developers first, then the text
// field that has the focus, then the game.
#pragma once
#include <SDL_events.h>

#include <span>

#include "engine/stage/math.h"

namespace engine {

bool IsInput(const SDL_Event& event);  // a mouse that only passes by is none
// At the beginning of a frame. `pixels`: real ones in a unit that the mouse is measured in.
void Feed(const SDL_Event& event, Vec2 pixels);
// In the order in which they were meant. Returns how many: what is typed behind a tap waits for the next frame.
size_t Feed(std::span<SDL_Event> events, Vec2 pixels);

}  // namespace engine
