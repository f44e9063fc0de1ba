// Fingers, keys and the wheel, on their way from the window to the topmost touch area.
#pragma once
#include "engine/screen/touch.h"
#include "engine/stage/stage.h"

namespace engine {

class Screen;
class Sight;

class Input {
 public:
  Input(Stage& stage, Screen& screen);
  ~Input();
  static inline Input* current = nullptr;

  // ---- the window tells what happens, and the next frame begins with it
  // Places are real pixels from the upper left corner. `ago` is how long before that frame it was: the speed of a flick
  // depends on it. Mouse buttons are fingers of these numbers, and only the left one touches things; SDL must not tell
  // of fingers as a mouse as well.
  static constexpr int64_t leftButton = -1, middleButton = -2, rightButton = -3;
  void Down(int64_t finger, Vec2 place, Seconds ago = 0s);
  void Move(int64_t finger, Vec2 place, Seconds ago = 0s);  // does nothing for one that is not down
  void Up(int64_t finger, Vec2 place, Seconds ago = 0s);
  void Hover(Vec2 place);              // a mouse that presses nothing
  void Wheel(Vec2 place, Vec2 steps);  // one step up, or to the right, is 1
  void KeyDown(int key);               // SDL key codes; repeats do no harm
  void KeyUp(int key);
  void Cancel();  // the app goes to the background: everything is let go, and nothing is clicked

  // ---- as of this frame
  std::span<const Finger> Fingers() const { return fingers_; }  // the first one first; also those that have just left
  bool Any() const { return !fingers_.empty() || !keysDown_.empty(); }  // a finger, or a key that went down
  bool IsHeld(int key) const;
  bool WentDown(int key) const;
  bool WentUp(int key) const;
  std::span<const int> KeysDown() const { return keysDown_; }  // those that went down, in their order

  bool manyFingers = true;  // off: while one finger is down, others do not count

  bool IsDragged(const TouchArea& area) const;
  void LetGo(const TouchArea& area);  // by the finger that holds it

  // A tap means what stood there when the finger set out; see Sight, which sees to it.
  void KeepTaps(const Object& where);  // it looks the same, but a tap there does or costs something else from now on
  void Answered();                     // what changes in this frame is what his last tap has asked for
  // The player has moved something, and watches it: for so many seconds more, a tap is for what lies there now.
  void Follow(double seconds = 0);
  // He may have been tapping while nothing could take it. What follows such a tap counts as little, until he pauses:
  // a price without the card that was to be chosen first is not what he means.
  void Resume();
  bool IsMeant(Vec2 tap);  // it would count there now

  // The topmost object that can be touched there, in design pixels; hits go through `without` and all below it.
  Object* Find(Vec2 place, const Object* without = nullptr);

 private:
  struct Happening {
    void (Input::*handle)(const Happening&);
    int64_t number;  // of the finger, or the key
    Vec2 place, steps;
    double ago;
    double Time() const;  // in a late frame the stage has yet to come there
  };
  void BeginFrame();
  bool HasPaused(double when) const;
  void HandleDown(const Happening& event);
  void HandleMove(const Happening& event);
  void HandleUp(const Happening& event);
  void HandleHover(const Happening& event);
  void HandleWheel(const Happening& event);
  void HandleKeyDown(const Happening& event);
  void HandleKeyUp(const Happening& event);
  void HandleCancel(const Happening& event);

  Finger* Held(int64_t number);
  bool IsPressed(const TouchArea& area) const;
  void Follow(Finger& finger, double now);
  void Take(Finger& finger, TouchArea& area);
  void Press(Finger& finger);
  void Release(Finger& finger, bool click);
  void EndDrag(Finger& finger, bool lifted);

  Screen& screen_;
  Subscription frames_;
  std::vector<Happening> events_;
  std::vector<Finger> fingers_;
  std::unique_ptr<Sight> sight_;
  double lostAt_ = -10, resumedAt_ = -10;  // his last tap that did nothing, the last call of Resume; at first long ago
  Ref<TouchArea> hovered_;
  std::vector<int> keys_, keysDown_, keysUp_;  // held, and changed in this frame
};

inline bool AnyInput() { return Input::current->Any(); }
inline std::span<const Finger> Fingers() { return Input::current->Fingers(); }
inline void KeepTaps(const Object& where) {
  if (Input::current) Input::current->KeepTaps(where);
}
inline void Answered() {
  if (Input::current) Input::current->Answered();
}
inline void FollowTaps(double seconds = 0) {
  if (Input::current) Input::current->Follow(seconds);
}
inline void ResumeTaps() {
  if (Input::current) Input::current->Resume();
}

struct Keys {                    // escape is the back key on a desktop
  static bool Back();            // is held
  static bool BackReleased();    // in this frame
  static bool Return();          // Return or Enter went down in this frame
  static std::string Numbers();  // the number keys that did, and \b for Backspace, in their order
};

}  // namespace engine
