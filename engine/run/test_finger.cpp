#include "engine/run/test_finger.h"

#include "engine/screen/screen.h"

namespace engine {

constexpr double frameRate = 60;

// Layouts position their objects when a frame ends. A test may touch an object before the first frame.
static void UpdateLayouts() { Stage::current->updatesEnded(); }

Vec2 TestFinger::CentreOf(const Object& object) {
  UpdateLayouts();
  Widget* widget = MainWidgetInTree(object);
  if (!widget) throw std::runtime_error(object.name + " shows nothing that could be touched");
  Vec2 extent = widget->Extent(), pivot = widget->pivot;
  Vec2 centre{extent.x * (0.5f - pivot.x), extent.y * (0.5f - pivot.y)};
  return widget->object.ToWorld() * centre * (1 / Stage::current->WorldUnitsPerDesignPixel());
}

void TestFinger::SendEvent(void (Input::*event)(int64_t finger, Vec2 realPoint, Seconds timeBeforeFrame), Vec2 point) {
  position_ = point;
  (Input::current->*event)(number_, Screen::current->ToReal(point), 0s);
}

void TestFinger::WaitWhileTapsAreIgnored(Vec2 point) {
  while (Input::current->WouldIgnoreTapAt(point)) runFrame_();
}

void TestFinger::Tap(Vec2 point) {
  WaitWhileTapsAreIgnored(point);
  TapImmediately(point);
}

void TestFinger::Tap(const Object& object) {
  const Ref target(object);
  while (target && Input::current->WouldIgnoreTapAt(CentreOf(*target))) runFrame_();
  if (target) TapImmediately(*target);
}

void TestFinger::TapImmediately(Vec2 point, Seconds holdTime) {
  UpdateLayouts();
  SendEvent(&Input::Down, point);
  const long holdFrames = std::lround(holdTime.count() * frameRate);
  for (long frame = 0; frame < holdFrames; ++frame) runFrame_();
  SendEvent(&Input::Up, point);
  runFrame_();
}

void TestFinger::Press(Vec2 point) {
  WaitWhileTapsAreIgnored(point);
  PressImmediately(point);
}

void TestFinger::PressImmediately(Vec2 point) {
  UpdateLayouts();
  SendEvent(&Input::Down, point);
  runFrame_();
}

void TestFinger::MoveTo(Vec2 point, Seconds time) {
  int frames = std::max(1, static_cast<int>(std::lround(time.count() * frameRate)));
  Vec2 from = position_;
  for (int i = 1; i <= frames; ++i) {
    SendEvent(&Input::Move, from + (point - from) * (static_cast<float>(i) / static_cast<float>(frames)));
    runFrame_();
  }
}

void TestFinger::Release() {
  SendEvent(&Input::Up, position_);
  runFrame_();
}

void TestFinger::Drag(std::initializer_list<Vec2> path, Seconds time) {
  PressImmediately(*path.begin());
  for (auto point = path.begin() + 1; point != path.end(); ++point) {
    MoveTo(*point, time / static_cast<double>(path.size() - 1));
  }
  MoveTo(position_, 0.1s);  // the finger rests, so the dragged object gets no speed
  Release();
}

void TestFinger::Flick(Vec2 from, Vec2 to, Seconds time) {
  PressImmediately(from);
  MoveTo(to, time);
  Release();
}

}  // namespace engine
