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

class Tween : public Wait {  // what MoveTo and its kin return; it may be forgotten, and the motion goes on
 public:
  Tween After(Seconds delay);
  Tween With(Ease ease);  // InOutQuad, unless it is told or an empty one is given
  Tween Loop();           // for ever, from the beginning each time
  Tween KeepOthers();     // lets earlier motions of the same kind go on; otherwise they end when this one begins
  Tween Then(std::function<void()> call);  // one call at the end; a later Then replaces it
  void Stop();                             // where it is; nobody is called
  bool IsOver() override;
  uint32_t id = 0;
};

// A motion of some numbers of an object or component.
Tween StartTween(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time);
// A motion that hands each value to a call. `kind` says what it replaces: any address that means it.
Tween StartTween(Entity& owner, const void* kind, std::function<void(float part)> each, Seconds time);
// A motion on any path: `way` makes the present value of the first one and the part that has passed.
template <class T, class Way> Tween StartCustomTween(Entity& owner, T& value, Way way, Seconds time) {
  auto step = [&value, way, from = std::optional<T>()](float part) mutable {
    if (!from) from = value;
    value = way(*from, part);
  };
  return StartTween(owner, &value, step, time);
}
// A plain number, from one value to another.
Tween StartNumberTween(Entity& owner, float from, float to, Seconds time, std::function<void(float)> each);

void StopTweens(Object& object);  // of the object and its components
// What it stands beside has moved so far: it goes along, and arrives there if it is on its way.
void ShiftWithTweens(Object& object, Vec2 offset);

class TweenRunner {  // all that run; the stage steps them once a frame
 public:
  void Step(double now);

 private:
  friend class Tween;
  friend Tween StartTween(Entity&, std::span<float>, std::span<const float>, Seconds);
  friend Tween StartTween(Entity&, const void*, std::function<void(float)>, Seconds);
  friend void StopTweens(Object&);
  friend void ShiftWithTweens(Object&, Vec2);

  struct RunningTween {
    uint32_t id;
    Ref<Entity> owner;        // none once it is over
    const Object* object;     // the owner, or the owner's
    const void* target;       // what it moves
    std::span<float> values;  // or nothing, and each is called
    float from[4], to[4];
    std::function<void(float)> onUpdate;
    double start;
    double duration;
    Ease ease;
    std::function<void()> onEnd;
    bool begun = false, loop = false, keepsOthers = false, isDelayed = false;
  };
  Tween Add(RunningTween track);
  RunningTween* Find(uint32_t id);
  void EndReplacedBy(size_t index);  // what has not arrived before it begins
  void Begin(size_t index);
  void End(RunningTween& track);  // before its time; the call in it may move the list
  std::vector<RunningTween> tweens_;
  uint32_t lastId_ = 0;
};

}  // namespace engine
