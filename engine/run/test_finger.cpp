#include "engine/run/test_finger.h"

#include "engine/screen/screen.h"

namespace engine {

constexpr double frameRate = 60;

// A test may touch an object before the first frame, when the layouts have not positioned it yet.
static void UpdateLayouts() { Stage::current->frameEnds(); }

Vec2 TestFinger::MiddleOf(const Object& object) {
  UpdateLayouts();
  Widget* widget = MainWidgetInTree(object);
  if (!widget) throw std::runtime_error(object.name + " shows nothing that could be touched");
  Vec2 extent = widget->Extent(), pivot = widget->pivot;
  Vec2 middle{extent.x * (0.5f - pivot.x), extent.y * (0.5f - pivot.y)};
  return widget->object.ToWorld() * middle * (1 / Stage::current->WorldUnitsPerDesignPixel());
}

void TestFinger::SendEvent(void (Input::*event)(int64_t finger, Vec2 place, Seconds beforeFrame), Vec2 place) {
  place_ = place;
  (Input::current->*event)(number_, Screen::current->ToReal(place), 0s);
}

void TestFinger::WaitUntilTapAccepted(Vec2 place) {
  while (!Input::current->WouldAcceptTapAt(place)) runFrame_();
}

void TestFinger::Tap(Vec2 place) {
  WaitUntilTapAccepted(place);
  TapWithoutWaiting(place);
}

void TestFinger::Tap(const Object& object) {
  const Ref target(object);
  while (target && !Input::current->WouldAcceptTapAt(MiddleOf(*target))) runFrame_();
  if (target) TapWithoutWaiting(*target);  // otherwise it was destroyed, perhaps with its scene
}

void TestFinger::TapWithoutWaiting(Vec2 place, Seconds holdTime) {
  UpdateLayouts();
  SendEvent(&Input::Down, place);
  for (double frames = std::round(holdTime.count() * frameRate); frames > 0; --frames) runFrame_();
  SendEvent(&Input::Up, place);
  runFrame_();
}

void TestFinger::Press(Vec2 place) {
  WaitUntilTapAccepted(place);
  PressWithoutWaiting(place);
}

void TestFinger::PressWithoutWaiting(Vec2 place) {
  UpdateLayouts();
  SendEvent(&Input::Down, place);
  runFrame_();
}

void TestFinger::MoveTo(Vec2 place, Seconds time) {
  int frames = std::max(1, static_cast<int>(std::lround(time.count() * frameRate)));
  Vec2 from = place_;
  for (int i = 1; i <= frames; ++i) {
    SendEvent(&Input::Move, from + (place - from) * (static_cast<float>(i) / static_cast<float>(frames)));
    runFrame_();
  }
}

void TestFinger::Release() {
  SendEvent(&Input::Up, place_);
  runFrame_();
}

void TestFinger::Drag(std::initializer_list<Vec2> path, Seconds time) {
  PressWithoutWaiting(*path.begin());
  for (auto place = path.begin() + 1; place != path.end(); ++place) {
    MoveTo(*place, time / static_cast<double>(path.size() - 1));
  }
  MoveTo(place_, 0.1s);  // the finger rests, so the dragged object gets no speed
  Release();
}

void TestFinger::Flick(Vec2 from, Vec2 to, Seconds time) {
  PressWithoutWaiting(from);
  MoveTo(to, time);
  Release();
}

}  // namespace engine
