#include "engine/stage/motion.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/log.h"
#include "engine/stage/stage.h"

namespace engine {

float Linear(float t) { return t; }
float InOutQuad(float t) { return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t); }
float OutQuad(float t) { return t * (2 - t); }
float InBack(float t) { return t * t * (2.70158f * t - 1.70158f); }
float OutBack(float t) { return 1 - InBack(1 - t); }
float InOutBack(float t) {
  constexpr float k = 2.5949095f;
  if (t < 0.5f) return 2 * t * t * ((k + 1) * 2 * t - k);
  t = 2 * t - 2;
  return (t * t * ((k + 1) * t + k) + 2) / 2;
}
float OutElastic(float t) {
  if (t <= 0 || t >= 1) return t <= 0 ? 0.f : 1.f;
  return std::pow(2.f, -10 * t) * std::sin((t - 0.075f) * 2 * 180 * Radians / 0.3f) + 1;
}

Motion Motion::After(Seconds delay) {
  if (auto* track = Stage::current->motions.Find(id)) track->start += delay.count();
  return *this;
}
Motion Motion::With(Ease ease) {
  if (auto* track = Stage::current->motions.Find(id)) track->ease = std::move(ease);
  return *this;
}
Motion Motion::Loop() {
  if (auto* track = Stage::current->motions.Find(id)) track->loop = true;
  return *this;
}
Motion Motion::Beside() {
  if (auto* track = Stage::current->motions.Find(id)) track->beside = true;
  return *this;
}
Motion Motion::Then(std::function<void()> call) {
  if (auto* track = Stage::current->motions.Find(id)) track->then = std::move(call);
  return *this;
}
void Motion::Stop() {
  if (auto* track = Stage::current->motions.Find(id)) track->owner = nullptr;
}
bool Motion::IsOver() {
  auto* track = Stage::current->motions.Find(id);
  return !track || !track->owner;
}

Motion Slide(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time) {
  Motions::Track track{};
  track.owner = owner;
  track.kind = numbers.data();
  track.numbers = numbers;
  std::copy(goal.begin(), goal.end(), track.to);
  track.duration = time.count();
  return Stage::current->motions.Add(std::move(track));
}

Motion Slide(Entity& owner, const void* kind, std::function<void(float)> each, Seconds time) {
  Motions::Track track{};
  track.owner = owner;
  track.kind = kind;
  track.each = std::move(each);
  track.duration = time.count();
  return Stage::current->motions.Add(std::move(track));
}

Motion Count(Entity& owner, float from, float to, Seconds time, std::function<void(float)> each) {
  return Slide(
             owner, nullptr, [=](float part) { each(from + (to - from) * part); }, time)
      .Beside();
}

void StopMotions(Object& object) {
  for (auto& track : Stage::current->motions.tracks_) {
    Entity* owner = track.owner.Get();
    auto* component = dynamic_cast<Component*>(owner);
    if (owner == &object || (component && &component->object == &object)) track.owner = nullptr;
  }
}

Motion Motions::Add(Track track) {
  track.id = ++last_;
  track.start = Now();
  track.ease = InOutQuad;
  tracks_.push_back(std::move(track));
  Motion motion;
  motion.id = last_;
  return motion;
}

Motions::Track* Motions::Find(uint32_t id) {
  auto at = std::ranges::lower_bound(tracks_, id, {}, &Track::id);
  return at != tracks_.end() && at->id == id ? &*at : nullptr;
}

void Motions::Begin(Track& track) {
  track.begun = true;
  std::copy(track.numbers.begin(), track.numbers.end(), track.from);
  if (track.beside) return;
  for (auto& earlier : tracks_) {
    if (&earlier == &track) return;
    if (earlier.kind == track.kind) earlier.owner = nullptr;
  }
}

void Motions::Step(double now) {
  for (size_t i = 0, count = tracks_.size(); i < count; ++i) {
    if (!tracks_[i].owner || now < tracks_[i].start) continue;
    if (!tracks_[i].begun) Begin(tracks_[i]);
    double passed = now - tracks_[i].start, duration = tracks_[i].duration;
    bool over = passed + 1e-6 >= duration;
    if (over && tracks_[i].loop && duration > 0) {
      passed = std::fmod(passed, duration);
      tracks_[i].start = now - passed;
      over = false;
    }
    float part = over ? tracks_[i].ease(1) : tracks_[i].ease(static_cast<float>(passed / duration));
    Track& track = tracks_[i];
    for (size_t k = 0; k < track.numbers.size(); ++k) {
      track.numbers[k] = over ? track.to[k] : track.from[k] + (track.to[k] - track.from[k]) * part;
    }
    if (track.each) {  // it may start further motions, and so move the list
      auto each = std::move(track.each);
      Guard("motion", "value", [&] { each(part); });
      tracks_[i].each = std::move(each);
    }
    if (over && tracks_[i].owner) {
      tracks_[i].owner = nullptr;
      if (auto then = std::move(tracks_[i].then)) Guard("motion", "end", then);
    }
  }
  std::erase_if(tracks_, [](Track& track) { return !track.owner; });
}

}  // namespace engine
