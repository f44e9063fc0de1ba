// Fingers, keys and the wheel, on their way from the window to the topmost touch area.
#pragma once
#include "engine/screen/touch.h"
#include "engine/stage/stage.h"

namespace engine {

class Screen;
class TapResolver;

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
  bool Any() const { return !fingers_.empty() || !newlyPressedKeys_.empty(); }  // a finger, or a key that went down
  bool IsHeld(int key) const;
  bool WentDown(int key) const;
  bool WentUp(int key) const;
  std::span<const int> NewlyPressedKeys() const { return newlyPressedKeys_; }  // those that went down, in their order

  bool isMultiTouch = true;  // off: while one finger is down, others do not count

  bool IsDragged(const TouchArea& area) const;
  void CancelTouch(const TouchArea& area);  // by the finger that holds it

  // A tap means what stood there when the finger set out; see TapResolver, which sees to it.
  void RejectStaleTaps(
      const Object& where);  // it looks the same, but a tap there does or costs something else from now on
  void AcceptTapsAtOnce();   // what changes in this frame is what his last tap has asked for
  // The player has moved something, and watches it: for so many seconds more, a tap is for what lies there now.
  void MarkAsSeen(double seconds = 0);
  // He may have been tapping while nothing could take it. What follows such a tap counts as little, until he pauses:
  // a price without the card that was to be chosen first is not what he means.
  void Resume();
  bool IsTapAccepted(Vec2 tap);  // it would count there now

  // The topmost object that can be touched there, in design pixels; hits go through `without` and all below it.
  Object* FindTouchable(Vec2 place, const Object* without = nullptr);

 private:
  struct QueuedEvent {
    void (Input::*handle)(const QueuedEvent&);
    int64_t number;  // of the finger, or the key
    Vec2 place, wheelSteps;
    double ago;
    double Time() const;  // in a late frame the stage has yet to come there
  };
  void BeginFrame();
  bool AreTapsAccepted(double when) const;
  void HandleDown(const QueuedEvent& event);
  void HandleMove(const QueuedEvent& event);
  void HandleUp(const QueuedEvent& event);
  void HandleHover(const QueuedEvent& event);
  void HandleWheel(const QueuedEvent& event);
  void HandleKeyDown(const QueuedEvent& event);
  void HandleKeyUp(const QueuedEvent& event);
  void HandleCancel(const QueuedEvent& event);

  Finger* FindFinger(int64_t number);
  bool IsPressed(const TouchArea& area) const;
  void UpdateFinger(Finger& finger, double now);
  void BeginDrag(Finger& finger, TouchArea& area);
  void SendPress(Finger& finger);
  void EndPress(Finger& finger, bool click);
  void EndDrag(Finger& finger, bool lifted);

  Screen& screen_;
  Subscription frameSubscription_;
  std::vector<QueuedEvent> events_;
  std::vector<Finger> fingers_;
  std::unique_ptr<TapResolver> tapResolver_;
  double missedTapAt_ = -10,
         ignoringTapsSince_ = -10;  // his last tap that did nothing, the last call of Resume; at first long ago
  Ref<TouchArea> hovered_;
  std::vector<int> heldKeys_, newlyPressedKeys_, newlyReleasedKeys_;  // held, and changed in this frame
};

inline bool AnyInput() { return Input::current->Any(); }
inline std::span<const Finger> Fingers() { return Input::current->Fingers(); }
inline void RejectStaleTaps(const Object& where) {
  if (Input::current) Input::current->RejectStaleTaps(where);
}
inline void AcceptTapsAtOnce() {
  if (Input::current) Input::current->AcceptTapsAtOnce();
}
inline void FollowTaps(double seconds = 0) {
  if (Input::current) Input::current->MarkAsSeen(seconds);
}
inline void IgnoreTapsUntilPause() {
  if (Input::current) Input::current->Resume();
}

struct Keys {                        // escape is the back key on a desktop
  static bool IsBackHeld();          // is held
  static bool WasBackReleased();     // in this frame
  static bool WasReturnPressed();    // Return or Enter went down in this frame
  static std::string TypedDigits();  // the number keys that did, and \b for Backspace, in their order
};

}  // namespace engine
