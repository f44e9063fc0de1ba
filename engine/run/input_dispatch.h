// Sends touches, keys and typed text from the window to the first of these that takes them: the debug panels, the text
// field that has the focus, the game.
#pragma once
#include <SDL_events.h>

#include <span>
#include <vector>

#include "engine/stage/math.h"

namespace engine {

// Returns whether DispatchInputForStep should get this event. It gets no mouse movements without a pressed button:
// Window sends them to Input::Hover.
bool IsInput(const SDL_Event& event);

// Returns how many steps of the stage these events need. A step gets either touches or keyboard events, because a tap
// may choose the text field for the next key, and a key may close what the next tap would hit.
int CountInputSteps(std::span<const SDL_Event> events);
// Call when a step begins. Removes the events for this step from the list and sends them. If a key ends a word that the
// keyboard is composing, SDL reports the key before the word. This function sends the word first.
// `pixelsPerMouseUnit`: real pixels per unit of SDL's mouse coordinates. `now`: when the frame began, in SDL ticks.
void DispatchInputForStep(std::vector<SDL_Event>& events, Vec2 pixelsPerMouseUnit, uint32_t now);

}  // namespace engine
