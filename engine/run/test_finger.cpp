#include "engine/run/test_finger.h"

#include "engine/screen/screen.h"

namespace engine {

constexpr double frameRate = 60;

// A person touches what was seen; a test may do so before the first frame, when layouts have not had their turn.
static void PutInPlace() { Stage::current->frameEnds(); }

Vec2 TestFinger::MiddleOf(const Object& object) {
  PutInPlace();
  Widget* face = FaceOf(object);
  if (!face) throw std::runtime_error(object.name + " shows nothing that could be touched");
  Vec2 extent = face->Extent(), pivot = face->pivot;
  Vec2 middle{extent.x * (0.5f - pivot.x), extent.y * (0.5f - pivot.y)};
  return face->object.ToWorld() * middle * (1 / Stage::current->Scene().scale.x);
}

void TestFinger::Tell(void (Input::*what)(int64_t finger, Vec2 place, Seconds ago), Vec2 place) {
  place_ = place;
  (Input::current->*what)(number_, Screen::current->ToReal(place), 0s);
}

void TestFinger::LookAt(Vec2 place) {
  while (!Input::current->IsMeant(place)) frame_();
}

void TestFinger::Tap(Vec2 place) {
  LookAt(place);
  TapInHaste(place);
}

void TestFinger::Tap(const Object& object) {
  const Ref target(object);
  while (target && !Input::current->IsMeant(MiddleOf(*target))) frame_();
  if (target) TapInHaste(*target);  // else it has gone, perhaps with its scene
}

void TestFinger::TapInHaste(Vec2 place, Seconds down) {
  PutInPlace();
  Tell(&Input::Down, place);
  for (double frames = std::round(down.count() * frameRate); frames > 0; --frames) frame_();
  Tell(&Input::Up, place);
  frame_();
}

void TestFinger::Press(Vec2 place) {
  LookAt(place);
  ComeDown(place);
}

void TestFinger::ComeDown(Vec2 place) {
  PutInPlace();
  Tell(&Input::Down, place);
  frame_();
}

void TestFinger::MoveTo(Vec2 place, Seconds time) {
  int frames = std::max(1, static_cast<int>(std::lround(time.count() * frameRate)));
  Vec2 from = place_;
  for (int i = 1; i <= frames; ++i) {
    Tell(&Input::Move, from + (place - from) * (static_cast<float>(i) / static_cast<float>(frames)));
    frame_();
  }
}

void TestFinger::Release() {
  Tell(&Input::Up, place_);
  frame_();
}

void TestFinger::Drag(std::initializer_list<Vec2> path, Seconds time) {
  ComeDown(*path.begin());
  for (auto place = path.begin() + 1; place != path.end(); ++place) {
    MoveTo(*place, time / static_cast<double>(path.size() - 1));
  }
  MoveTo(place_, 0.1s);
  Release();
}

void TestFinger::Flick(Vec2 from, Vec2 to, Seconds time) {
  ComeDown(from);
  MoveTo(to, time);
  Release();
}

}  // namespace engine
