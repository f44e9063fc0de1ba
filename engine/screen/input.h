// Delivers touches, mouse events and keys from the window to the game. TapResolver finds the object that a tap is for.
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

  // ---- events from the window; the next frame begins by handling them
  // Positions are in real pixels from the upper left corner. `timeBeforeFrame` is the time from the event to its frame,
  // and is needed for the speed of a flick. Mouse buttons count as fingers with the numbers below, and only the left
  // button touches things. SDL must not also report fingers as mouse events.
  static constexpr int64_t leftButton = -1, middleButton = -2, rightButton = -3;
  void Down(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame = 0s);
  void Move(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame = 0s);  // ignored if this finger is not down
  void Up(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame = 0s);
  void Hover(Vec2 realPoint);              // the mouse, with no button pressed
  void Wheel(Vec2 realPoint, Vec2 steps);  // one step up or to the right is 1
  void KeyDown(int key);                   // SDL key codes; repeats are ignored
  void KeyUp(int key);
  // Call when the app is paused. Ends all touches without a click. Held keys end without counting as newly released.
  void CancelAll();

  // ---- the state in this frame
  // All fingers that are down or were just lifted, in the order they came down.
  std::span<const Finger> FingersThisFrame() const { return fingersThisFrame_; }
  // Whether a finger is down or was just lifted, or a key went down. A key that is held longer does not count.
  bool HasTouchOrKeyPress() const { return !fingersThisFrame_.empty() || !newlyPressedKeys_.empty(); }
  bool IsHeld(int key) const;
  bool IsNewlyPressed(int key) const;
  bool IsNewlyReleased(int key) const;
  std::span<const int> NewlyPressedKeys() const { return newlyPressedKeys_; }  // in the order they went down

  bool isMultiTouchAllowed = true;  // if false, other fingers are ignored while one is down

  bool IsDragged(const TouchArea& area) const;
  void CancelTouch(const TouchArea& area);  // ends the press or drag; the finger stays down

  // ---- which taps count
  // A tap goes to what the player saw about 0.25 s before the finger came down; see TapResolver. So most changes of the
  // screen need no call.

  // Call when an object looks the same, but a tap on it now does or costs something else. Taps on this object and its
  // descendants are ignored if the player decided to make them before this call.
  void RejectStaleTaps(const Object& changedObject);
  // Call when the player's last tap causes a change in this frame, for example when the server replies to it. The
  // player expects the objects that appear and can tap them immediately. Does nothing if that tap was more than a
  // second ago, because players who wait that long look before they tap.
  void AcceptTapsOnLastTapResult();
  // Call when objects move and the player watches them, for example while a list scrolls. In this frame and for
  // `forSeconds` after it, a tap hits what is there when the finger comes down.
  void AcceptTapsAtNewPositions(double forSeconds = 0);
  // Call when taps work again, for example after a reconnect. If the player's last tap did nothing, taps are ignored
  // until the player pauses for 0.6 s, but for 2 s at most. Otherwise a player who tapped a card in vain, and then taps
  // "play", would play without that card.
  void RequirePauseIfLastTapMissed();
  bool WouldIgnoreTapAt(Vec2 designPoint);  // false if nothing can be touched there

  // Skips `ignored` and its descendants.
  Object* FindTopmostTouchable(Vec2 designPoint, const Object* ignored = nullptr);

 private:
  struct QueuedEvent {
    void (Input::*handle)(const QueuedEvent&);
    int64_t fingerOrKey = 0;  // the finger's number, or the key code
    Vec2 realPoint{};
    Vec2 designPoint{};  // the same point; set when the frame begins
    Vec2 wheelSteps{};
    double secondsBeforeFrame = 0;
    // The actual time. RealTime() can be behind it, see FramePacer::stageLagSeconds.
    double HappenedAt() const;
  };
  void BeginFrame();
  bool IsPauseAfterMissedTapOver(double time) const;
  void HandleDown(const QueuedEvent& event);
  void HandleMove(const QueuedEvent& event);
  void HandleUp(const QueuedEvent& event);
  void HandleHover(const QueuedEvent& event);
  void HandleWheel(const QueuedEvent& event);
  void HandleKeyDown(const QueuedEvent& event);
  void HandleKeyUp(const QueuedEvent& event);
  void HandleCancelAll(const QueuedEvent& event);

  Finger* FindFingerOnScreen(int64_t number);
  bool IsPressed(const TouchArea& area) const;
  void UpdateFinger(Finger& finger, double now);
  void BeginDrag(Finger& finger, TouchArea& area);
  void SendPressOnce(Finger& finger);
  void EndPress(Finger& finger, bool isClick);
  void EndDrag(Finger& finger, bool isLifted);
  void CancelPress(Finger& finger) { EndPress(finger, /*isClick=*/false); }
  void CancelDrag(Finger& finger) { EndDrag(finger, /*isLifted=*/false); }

  Screen& screen_;
  ScopedSubscription frameSubscription_;
  std::vector<QueuedEvent> queuedEvents_;
  std::vector<Finger> fingersThisFrame_;
  std::unique_ptr<TapResolver> tapResolver_;
  static constexpr double longAgo = -10;
  // Real time of the last tap that clicked nothing. A click at least 0.6 s later sets it back to longAgo.
  double tapWithoutClickAt_ = longAgo;
  double pauseRequiredAt_ = longAgo;  // real time of the last call of RequirePauseIfLastTapMissed
  Ref<TouchArea> hoveredArea_;
  std::vector<int> heldKeys_, newlyPressedKeys_, newlyReleasedKeys_;
};

// ---- shortcuts for the functions of Input
inline bool HasTouchOrKeyPress() { return Input::current->HasTouchOrKeyPress(); }
inline std::span<const Finger> FingersThisFrame() { return Input::current->FingersThisFrame(); }
// Without an Input, as in some tests, the following functions do nothing.
inline void RejectStaleTaps(const Object& changed) {
  if (Input::current) Input::current->RejectStaleTaps(changed);
}
inline void AcceptTapsOnLastTapResult() {
  if (Input::current) Input::current->AcceptTapsOnLastTapResult();
}
inline void AcceptTapsAtNewPositions(double forSeconds = 0) {
  if (Input::current) Input::current->AcceptTapsAtNewPositions(forSeconds);
}
inline void RequirePauseIfLastTapMissed() {
  if (Input::current) Input::current->RequirePauseIfLastTapMissed();
}

struct Keys {  // Escape is the back key on a desktop
  static bool IsBackHeld();
  static bool WasBackReleased();                 // in this frame
  static bool WasReturnPressed();                // Return or Enter went down in this frame
  static std::string TypedDigitsAndBackspace();  // in this frame, in order; Backspace is \b
};

}  // namespace engine
