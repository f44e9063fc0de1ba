// Sends touches, keys and typed text from the window to the first of these that takes them: the debug panels, the text
// field that has the focus, the game.
#pragma once
#include <SDL_events.h>

#include <span>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

// Returns true for the events that DispatchNextInputGroup handles. The buttons and the wheel of a mouse count as
// touches, and typed text counts as keys. Returns false for mouse movements without a pressed button, which Window
// sends to Input::Hover.
bool IsTouchOrKeyEvent(const SDL_Event& event);

// Returns how many steps of the stage these events need, at least 1. A step gets one group: either successive touches
// or successive keyboard events. A tap may choose the text field for the next key, and a key may close what the next
// tap would hit.
int CountStepsForInput(std::span<const SDL_Event> events);
// Call when a step begins. Removes the first group of events from the list and sends them.
// `pixelsPerMouseUnit` converts SDL's mouse coordinates to real pixels. `frameStartTicks` is when the frame began, in
// milliseconds like the events' timestamps.
void DispatchNextInputGroup(std::vector<SDL_Event>& events, Vec2 pixelsPerMouseUnit, uint32_t frameStartTicks);

}  // namespace engine
