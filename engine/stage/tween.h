// Tweens: values that change gradually from the current value to a goal, with delay, ease, loop and a call at the end.
#pragma once
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

// Converts the elapsed part of the time (0 to 1) to the progress: 0 is the first value, 1 the goal. Some eases go below
// 0 or above 1 for a moment. If an ease ends at 0, the tween returns to the first value, even when it is stopped or
// replaced.
using Ease = std::function<float(float)>;
// "In" is about the beginning of the tween, and "Out" about its end. A Quad ease is slow there, a Back ease overshoots
// by 10 %, and an Elastic ease swings about the goal.
float Linear(float t);
float InOutQuad(float t);
float InQuad(float t);
float OutQuad(float t);
float InBack(float t);
float OutBack(float t);
float InOutBack(float t);
float OutElastic(float t);
// Returns a smooth curve through these points, whose x must ascend. Between two points it stays between their values.
Ease SmoothCurve(std::vector<Vec2> points);

// Handle of a tween. The tween continues if the handle is destroyed or the owner is inactive. It ends with its owner.
class Tween : public Wait {
 public:
  Tween After(Seconds delay);  // in game time; delays of several calls add up
  // The default is InOutQuad, or Linear for JumpTo. PunchScale and the shakes must keep their ease, which makes the
  // object return. An empty ease is ignored.
  Tween With(Ease ease);
  Tween Loop();               // repeats the tween until it is stopped; never calls the function given to Then
  Tween KeepEarlierTweens();  // without this, earlier tweens of the same target are stopped when this one begins
  // Makes this call at the end, but not if the tween is stopped or replaced. A second Then replaces the first.
  Tween Then(std::function<void()> call);
  void Stop();  // keeps the current value, unless the ease ends at 0
  bool IsOver() override;
  uint32_t id = 0;
};

// Changes up to 4 numbers of an object or component gradually.
Tween StartTween(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time);
// Calls `onUpdate` with the progress. Replaces earlier tweens of the same owner and `target`, which can be any address.
Tween StartTween(Entity& owner, const void* target, std::function<void(float progress)> onUpdate, Seconds time);
// Changes a value along any path. `valueAt` gets the first value and the progress, and returns the new value.
template <class T, class ValueAt> Tween StartCustomTween(Entity& owner, T& value, ValueAt valueAt, Seconds time) {
  auto update = [&value, valueAt, from = std::optional<T>()](float progress) mutable {
    if (!from) from = value;
    value = valueAt(*from, progress);
  };
  return StartTween(owner, &value, update, time);
}
// Calls `onUpdate` with a number that goes from one value to another. Does not replace earlier tweens.
Tween StartNumberTween(Entity& owner, float from, float to, Seconds time, std::function<void(float)> onUpdate);

void StopObjectTweens(Object& object);  // calls Tween::Stop for its tweens and those of its components
// Moves an object immediately. Of its tweens, shifts only those of MoveTo. `offset` is in the parent's coordinates.
void ShiftObjectAndTweens(Object& object, Vec2 offset);

class TweenRunner {  // holds all running tweens; the stage calls Step once per frame
 public:
  void Step(double gameTime);

 private:
  friend class Tween;
  friend Tween StartTween(Entity&, std::span<float>, std::span<const float>, Seconds);
  friend Tween StartTween(Entity&, const void*, std::function<void(float)>, Seconds);
  friend void StopObjectTweens(Object&);
  friend void ShiftObjectAndTweens(Object&, Vec2);

  struct RunningTween {
    uint32_t id;
    Ref<Entity> owner;          // empty once the tween is over
    const Object* ownerObject;  // the owner, or the object of the owner if that is a component
    const void* target;         // a later tween of the same owner and target replaces this one
    std::span<float> values;    // the numbers that change; empty if `onUpdate` does the work
    float from[4], to[4];       // for `values`; `from` is set when the tween begins
    std::function<void(float)> onUpdate;
    double startAtGameTime;  // includes the delay
    double durationSeconds;
    Ease ease;
    std::function<void()> onEnd;
    bool hasBegun = false, isLooping = false, keepsEarlierTweens = false, isDelayed = false;
  };
  Tween Add(RunningTween tween);
  RunningTween* Find(uint32_t id);  // can return a tween that is already over
  // Called when the tween at `index` begins. Stops earlier tweens of the same target. If the new tween was delayed,
  // those that end by its start are not stopped, so they still reach their goal in this frame.
  void StopReplacedTweens(size_t index);
  // Does not call `onEnd`. May call `onUpdate`, which can reallocate `tweens_`.
  void Stop(RunningTween& tween);
  std::vector<RunningTween> tweens_;  // in ascending order of their ids
  uint32_t lastId_ = 0;
};

}  // namespace engine
