// Motions: numbers that slide from their present value to a goal, with delay, ease, loops and one call at the end.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

// From 0..1 to about 0..1. One that ends at 0 comes back: its motion leaves things where it found them, even when it is
// stopped or replaced on the way.
using Ease = std::function<float(float)>;
float Linear(float t);
float InOutQuad(float t);
float InQuad(float t);
float OutQuad(float t);
float InBack(float t);
float OutBack(float t);
float InOutBack(float t);
float OutElastic(float t);
Ease Curve(std::vector<Vec2> points);  // smooth from point to point, x ascending; it peaks at points only

class Motion : public Wait {  // what MoveTo and its kin return; it may be forgotten, and the motion goes on
 public:
  Motion After(Seconds delay);
  Motion With(Ease ease);  // InOutQuad, unless it is told or an empty one is given
  Motion Loop();           // for ever, from the beginning each time
  Motion Beside();         // lets earlier motions of the same kind go on; otherwise they end when this one begins
  Motion Then(std::function<void()> call);  // one call at the end; a later Then replaces it
  void Stop();                              // where it is; nobody is called
  bool IsOver() override;
  uint32_t id = 0;
};

// A motion of some numbers of an object or component.
Motion Slide(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time);
// A motion that hands each value to a call. `kind` says what it replaces: any address that means it.
Motion Slide(Entity& owner, const void* kind, std::function<void(float part)> each, Seconds time);
// A motion on any path: `way` makes the present value of the first one and the part that has passed.
template <class T, class Way> Motion SlideAlong(Entity& owner, T& value, Way way, Seconds time) {
  auto step = [&value, way, from = std::optional<T>()](float part) mutable {
    if (!from) from = value;
    value = way(*from, part);
  };
  return Slide(owner, &value, step, time);
}
// A plain number, from one value to another.
Motion Count(Entity& owner, float from, float to, Seconds time, std::function<void(float)> each);

void StopMotions(Object& object);  // of the object and its components
// What it stands beside has moved so far: it goes along, and arrives there if it is on its way.
void Carry(Object& object, Vec2 way);

class Motions {  // all that run; the stage steps them once a frame
 public:
  void Step(double now);

 private:
  friend class Motion;
  friend Motion Slide(Entity&, std::span<float>, std::span<const float>, Seconds);
  friend Motion Slide(Entity&, const void*, std::function<void(float)>, Seconds);
  friend void StopMotions(Object&);
  friend void Carry(Object&, Vec2);

  struct Track {
    uint32_t id;
    Ref<Entity> owner;         // none once it is over
    const Object* object;      // the owner, or the owner's
    const void* kind;          // what it moves
    std::span<float> numbers;  // or nothing, and each is called
    float from[4], to[4];
    std::function<void(float)> each;
    double start;
    double duration;
    Ease ease;
    std::function<void()> then;
    bool begun = false, loop = false, beside = false, isDelayed = false;
  };
  Motion Add(Track track);
  Track* Find(uint32_t id);
  void EndReplaced(size_t index);  // what has not arrived before it begins
  void Begin(size_t index);
  void End(Track& track);  // before its time; the call in it may move the list
  std::vector<Track> tracks_;
  uint32_t last_ = 0;
};

}  // namespace engine
