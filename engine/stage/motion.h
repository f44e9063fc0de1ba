// Motions: numbers that slide from their present value to a goal, with delay, ease, loops and one call at the end.
#pragma once
#include <functional>
#include <span>
#include <vector>

#include "engine/stage/object.h"
#include "engine/stage/routine.h"

namespace engine {

using Ease = std::function<float(float)>;  // from 0..1 to about 0..1
float Linear(float t);
float InOutQuad(float t);
float OutQuad(float t);
float InBack(float t);
float OutBack(float t);
float InOutBack(float t);
float OutElastic(float t);

class Motion : public Wait {  // what MoveTo and its kin return; it may be forgotten, and the motion goes on
 public:
  Motion After(Seconds delay);
  Motion With(Ease ease);
  Motion Loop();    // for ever, from the beginning each time
  Motion Beside();  // lets earlier motions of the same kind go on; otherwise they end when this one begins
  Motion Then(std::function<void()> call);  // one call at the end; a later Then replaces it
  void Stop();                              // where it is; nobody is called
  bool IsOver() override;
  uint32_t id = 0;
};

// A motion of some numbers of an object or component.
Motion Slide(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time);
// A motion that hands each value to a call. `kind` says what it replaces: any address that means it.
Motion Slide(Entity& owner, const void* kind, std::function<void(float part)> each, Seconds time);
// A plain number, from one value to another.
Motion Count(Entity& owner, float from, float to, Seconds time, std::function<void(float)> each);

void StopMotions(Object& object);  // of the object and its components

class Motions {  // all that run; the stage steps them once a frame
 public:
  void Step(double now);

 private:
  friend class Motion;
  friend Motion Slide(Entity&, std::span<float>, std::span<const float>, Seconds);
  friend Motion Slide(Entity&, const void*, std::function<void(float)>, Seconds);
  friend void StopMotions(Object&);

  struct Track {
    uint32_t id;
    Ref<Entity> owner;
    const void* kind;          // what it moves
    std::span<float> numbers;  // or nothing, and each is called
    float from[4], to[4];
    std::function<void(float)> each;
    double start;
    double duration;
    Ease ease;
    std::function<void()> then;
    bool begun = false, loop = false, beside = false;
  };
  Motion Add(Track track);
  Track* Find(uint32_t id);
  void Begin(Track& track);
  std::vector<Track> tracks_;
  uint32_t last_ = 0;
};

}  // namespace engine
