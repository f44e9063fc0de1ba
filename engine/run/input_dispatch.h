// Hands touches, keys and words from the window to whom they are meant for: panels for developers first, then the text
// field that has the focus, then the game.
#pragma once
#include <SDL_events.h>

#include <span>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

bool IsInput(const SDL_Event& event);  // a mouse that only passes by is none

// How many it takes to hear them all, each time either touches, or keys and words: a tap may choose the field for what
// he types next, and a key close what he taps next.
int CountInputSteps(std::span<const SDL_Event> events);
// At the beginning of a step. Takes out what it hears, in the order in which it was meant. `pixels`: real ones in a
// unit that the mouse is measured in. `now`: when the frame began.
void DispatchInput(std::vector<SDL_Event>& events, Vec2 pixelsPerMouseUnit, uint32_t now);

}  // namespace engine
