#include "engine/stage/motion.h"

#include <algorithm>
#include <cmath>

#include "engine/stage/log.h"
#include "engine/stage/stage.h"

namespace engine {

float Linear(float t) { return t; }
float InOutQuad(float t) { return t < 0.5f ? 2 * t * t : 1 - 2 * (1 - t) * (1 - t); }
float InQuad(float t) { return t * t; }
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

Ease Curve(std::vector<Vec2> points) {
  return [points = std::make_shared<const std::vector<Vec2>>(std::move(points))](float t) {
    auto& p = *points;
    if (t <= p.front().x) return p.front().y;
    if (t >= p.back().x) return p.back().y;
    size_t i = 1;
    while (p[i].x <= t) ++i;  // between i - 1 and i
    auto rise = [&](size_t to) { return (p[to].y - p[to - 1].y) / (p[to].x - p[to - 1].x); };
    auto slope = [&](size_t at) {  // flat at a peak, else the harmonic mean of both sides
      if (at == 0) return rise(1);
      if (at + 1 == p.size()) return rise(at);
      float before = rise(at), after = rise(at + 1);
      return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    };
    float width = p[i].x - p[i - 1].x, s = (t - p[i - 1].x) / width, r = 1 - s;
    return p[i - 1].y * (1 + 2 * s) * r * r + slope(i - 1) * width * s * r * r + p[i].y * s * s * (3 - 2 * s) -
           slope(i) * width * s * s * r;
  };
}

Motion Motion::After(Seconds delay) {
  if (auto* track = Stage::current->motions.Find(id)) {
    track->start += delay.count();
    track->isDelayed = true;
  }
  return *this;
}
Motion Motion::With(Ease ease) {
  if (auto* track = Stage::current->motions.Find(id); track && ease) track->ease = std::move(ease);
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
  if (auto* track = Stage::current->motions.Find(id)) Stage::current->motions.End(*track);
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
  Motions& motions = Stage::current->motions;
  for (size_t i = 0; i < motions.tracks_.size(); ++i) {
    if (motions.tracks_[i].object == &object) motions.End(motions.tracks_[i]);
  }
}

void Carry(Object& object, Vec2 way) {
  object.position = object.position + way;
  for (auto& track : Stage::current->motions.tracks_) {
    if (track.numbers.data() != &object.position.x) continue;
    for (float* place : {track.from, track.to}) {
      place[0] += way.x;
      place[1] += way.y;
    }
  }
}

Motion Motions::Add(Track track) {
  auto* component = dynamic_cast<Component*>(track.owner.Get());
  track.object = component ? &component->object : static_cast<Object*>(track.owner.Get());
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

void Motions::End(Track& track) {
  bool comesBack = track.begun && track.owner && track.ease(1) == 0;
  track.owner = nullptr;
  if (!comesBack) return;
  std::copy_n(track.from, track.numbers.size(), track.numbers.begin());
  if (auto each = std::move(track.each)) Guard(track.object->name, "motion", [&] { each(0); });
}

void Motions::EndReplaced(size_t index) {
  for (size_t i = 0; i < index && !tracks_[index].beside; ++i) {
    const Track &next = tracks_[index], &track = tracks_[i];
    if (track.kind != next.kind || track.owner != next.owner) continue;
    const bool arrivesBefore = next.isDelayed && !track.loop && track.start + track.duration <= next.start + 1e-6;
    if (!arrivesBefore) End(tracks_[i]);
  }
}

void Motions::Begin(size_t index) {
  Track& track = tracks_[index];
  track.begun = true;
  std::copy(track.numbers.begin(), track.numbers.end(), track.from);
}

void Motions::Step(double now) {
  const size_t count = tracks_.size();
  // What is replaced in this frame does not come to its end in it any more.
  for (size_t i = 0; i < count; ++i) {
    if (tracks_[i].owner && now >= tracks_[i].start && !tracks_[i].begun) EndReplaced(i);
  }
  for (size_t i = 0; i < count; ++i) {
    if (!tracks_[i].owner || now < tracks_[i].start) continue;
    if (!tracks_[i].begun) Begin(i);
    Track& track = tracks_[i];
    double passed = now - track.start;
    bool over = passed + 1e-6 >= track.duration;
    if (over && track.loop && track.duration > 0) {
      passed = std::fmod(passed, track.duration);
      track.start = now - passed;
      over = false;
    }
    float part = track.ease(over ? 1 : static_cast<float>(passed / track.duration));
    for (size_t k = 0; k < track.numbers.size(); ++k) {
      track.numbers[k] = part == 1 ? track.to[k] : track.from[k] + (track.to[k] - track.from[k]) * part;
    }
    const Object& object = *track.object;  // calls may start further motions, and so move the list
    if (track.each) {
      auto each = std::move(track.each);
      Guard(object.name, "motion", [&] { each(part); });
      tracks_[i].each = std::move(each);
    }
    if (over && tracks_[i].owner) {
      tracks_[i].owner = nullptr;
      if (auto then = std::move(tracks_[i].then)) Guard(object.name, "end of a motion", then);
    }
  }
  std::erase_if(tracks_, [](Track& track) { return !track.owner; });
}

}  // namespace engine
