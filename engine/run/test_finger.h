// A finger that is moved by code, for tests. Its touches are handled like real ones, so covered buttons don't react.
#pragma once
#include <functional>

#include "engine/screen/input.h"

namespace engine {

class TestFinger {  // its functions run the stage's frames while the finger moves or waits
 public:
  TestFinger(int64_t number, std::function<void()> runFrame) : number_(number), runFrame_(std::move(runFrame)) {}

  // Positions are in design pixels from the centre of the screen. Tap and Press first run frames until a tap there
  // counts, like a player who looks at the screen before tapping; see TapResolver.
  void Tap(Vec2 point);
  void Tap(const Object& object);  // does nothing if the object is destroyed while the finger waits
  void Tap(const Component& component) { Tap(component.object); }
  template <class T> void Tap(const Ref<T>& target) { Tap(*target); }
  // Taps immediately, even if the tap will be ignored. Runs frames for `holdTime` while the finger is down, and one
  // frame after it is lifted.
  void TapImmediately(Vec2 point, Seconds holdTime = 0s);
  void TapImmediately(const Object& object, Seconds holdTime = 0s) { TapImmediately(CentreOf(object), holdTime); }
  void Press(Vec2 point);
  void Press(const Object& object) { Press(CentreOf(object)); }
  void MoveTo(Vec2 point, Seconds time = 0s);
  void Release();
  void Drag(std::initializer_list<Vec2> path, Seconds time);  // the finger rests before it is lifted
  void Flick(Vec2 from, Vec2 to, Seconds time);               // the finger is lifted at full speed

  static Vec2 CentreOf(const Object& object);

 private:
  void SendEvent(void (Input::*event)(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame), Vec2 point);
  void WaitWhileTapsAreIgnored(Vec2 point);
  void PressImmediately(Vec2 point);
  int64_t number_;
  std::function<void()> runFrame_;
  Vec2 position_;
};

}  // namespace engine
