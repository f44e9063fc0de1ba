#include "engine/run/input_dispatch.h"

#include <SDL_keycode.h>

#include "engine/run/debug_gui.h"
#include "engine/screen/input.h"
#include "engine/screen/screen.h"
#include "engine/widgets/text_input.h"

namespace engine {

namespace {

template <class ToGui, class ToGame>
void SendTouch(ToGui guiFunction, ToGame gameFunction, int64_t finger, Vec2 realPoint, uint32_t millisecondsAgo) {
  if (!(DebugGui::current->*guiFunction)(finger, realPoint))
    (Input::current->*gameFunction)(finger, realPoint, Seconds(millisecondsAgo / 1000.0));
}

void DispatchTouch(uint32_t type, int64_t finger, Vec2 realPoint, uint32_t millisecondsAgo) {
  switch (type) {
    case SDL_FINGERDOWN:
    case SDL_MOUSEBUTTONDOWN:
      return SendTouch(&DebugGui::HandleFingerDown, &Input::Down, finger, realPoint, millisecondsAgo);
    case SDL_FINGERMOTION:
    case SDL_MOUSEMOTION:
      return SendTouch(&DebugGui::HandleFingerMove, &Input::Move, finger, realPoint, millisecondsAgo);
    case SDL_FINGERUP:
    case SDL_MOUSEBUTTONUP: return SendTouch(&DebugGui::HandleFingerUp, &Input::Up, finger, realPoint, millisecondsAgo);
  }
}

// SDL gives keyboard events lower numbers than mouse and finger events.
bool IsKeyboardInput(const SDL_Event& inputEvent) { return inputEvent.type < SDL_MOUSEMOTION; }

template <class F> void WithFocusedField(F&& function) {
  if (TextInput* field = TextInput::FocusedField()) TryOrLog(*field, "typing", [&] { function(*field); });
}

void DispatchKey(const SDL_Keysym& key) {
  if (key.sym == SDLK_BACKSPACE && DebugGui::current->HandleTypedText("\b")) return;
  bool isUsed = false;
  WithFocusedField([&](TextInput& field) { isUsed = field.HandleKeyPress(key.sym, key.mod); });
  // The game must not react to a key that the text field used. It gets an unknown key instead, because typing shows
  // that the player is active.
  Input::current->KeyDown(isUsed ? SDLK_UNKNOWN : key.sym);
  if (isUsed) Input::current->KeyUp(SDLK_UNKNOWN);
}

void DispatchEvent(const SDL_Event& event, Vec2 pixelsPerMouseUnit, uint32_t millisecondsAgo) {
  auto toRealPixels = [&](int x, int y) { return Vec2{x * pixelsPerMouseUnit.x, y * pixelsPerMouseUnit.y}; };
  Vec2 size = DebugGui::ScreenSize();
  switch (event.type) {
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP: {
      const SDL_TouchFingerEvent& touch = event.tfinger;
      return DispatchTouch(event.type, touch.fingerId, {touch.x * size.x, touch.y * size.y}, millisecondsAgo);
    }
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {  // a button counts as a finger; the left one is -1
      const SDL_MouseButtonEvent& mouse = event.button;
      return DispatchTouch(event.type, -mouse.button, toRealPixels(mouse.x, mouse.y), millisecondsAgo);
    }
    case SDL_MOUSEMOTION:
      for (int button = SDL_BUTTON_LEFT; button <= SDL_BUTTON_RIGHT; ++button) {
        const SDL_MouseMotionEvent& mouse = event.motion;
        if (mouse.state & SDL_BUTTON(button))
          DispatchTouch(event.type, -button, toRealPixels(mouse.x, mouse.y), millisecondsAgo);
      }
      return;
    case SDL_MOUSEWHEEL: {
      const SDL_MouseWheelEvent& wheel = event.wheel;
      Vec2 realPoint = toRealPixels(wheel.mouseX, wheel.mouseY), steps{wheel.preciseX, wheel.preciseY};
      if (!DebugGui::current->HandleWheel(realPoint, steps.y)) Input::current->Wheel(realPoint, steps);
      return;
    }
    case SDL_KEYDOWN: return DispatchKey(event.key.keysym);
    case SDL_KEYUP: return Input::current->KeyUp(event.key.keysym.sym);
    case SDL_TEXTINPUT:
      if (!DebugGui::current->HandleTypedText(event.text.text))
        WithFocusedField([&](TextInput& field) { field.InsertTypedText(event.text.text); });
      return;
    case SDL_TEXTEDITING: WithFocusedField([&](TextInput& field) { field.SetComposition(event.edit.text); }); return;
    case SDL_TEXTEDITING_EXT: {
      const std::unique_ptr<char, decltype(&SDL_free)> text(event.editExt.text, SDL_free);
      WithFocusedField([&](TextInput& field) { field.SetComposition(text.get()); });
    }
  }
}

bool IsKeyPress(const SDL_Event& event) { return event.type == SDL_KEYDOWN; }
bool IsTypedText(const SDL_Event& event) { return event.type == SDL_TEXTINPUT; }

// A key can end the word that the keyboard is composing. SDL then reports the key, the text that the key itself types
// (for example a space), and the word, in this order. The field needs the word first, so this function moves the word
// before the key. If only one text follows the key, it counts as the word, even if it differs from the composed text.
template <class Iterator> void MoveComposedTextBeforeKey(Iterator key, Iterator end, const TextInput& field) {
  const auto nextKey = std::find_if(key + 1, end, IsKeyPress);
  const auto afterKey = key + 1;
  const bool hasOwnText = afterKey != nextKey && IsTypedText(*afterKey) && !field.IsComposing(afterKey->text.text);
  const auto ownTextEnd = hasOwnText ? afterKey + 1 : afterKey;
  const auto word = std::find_if(ownTextEnd, nextKey, IsTypedText);
  if (word == nextKey) {
    std::rotate(key, afterKey, ownTextEnd);  // moves the only text, if there is one
  } else {
    const auto wordEnd = std::find_if_not(word, nextKey, IsTypedText);
    std::rotate(key, ownTextEnd, wordEnd);
  }
}

}  // namespace

bool IsTouchOrKeyEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_MOUSEMOTION: return event.motion.state;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    case SDL_MOUSEWHEEL:
    case SDL_KEYDOWN:
    case SDL_KEYUP:
    case SDL_TEXTINPUT:
    case SDL_TEXTEDITING:
    case SDL_TEXTEDITING_EXT: return true;
  }
  return false;
}

int CountStepsForInput(std::span<const SDL_Event> events) {
  int groups = 1;
  for (size_t i = 1; i < events.size(); ++i) groups += IsKeyboardInput(events[i]) != IsKeyboardInput(events[i - 1]);
  return groups;
}

void DispatchNextInputGroup(std::vector<SDL_Event>& events, Vec2 pixelsPerMouseUnit, uint32_t frameStartTicks) {
  const auto isOtherKind = [&](const SDL_Event& event) {
    return IsKeyboardInput(event) != IsKeyboardInput(events.front());
  };
  const auto groupEnd = std::ranges::find_if(events, isOtherKind);
  for (auto next = events.begin(); next != groupEnd; ++next) {
    const TextInput* field = TextInput::FocusedField();
    if (IsKeyPress(*next) && field && field->IsComposing()) MoveComposedTextBeforeKey(next, groupEnd, *field);
    DispatchEvent(*next, pixelsPerMouseUnit, frameStartTicks - next->common.timestamp);
  }
  events.erase(events.begin(), groupEnd);
}

}  // namespace engine
