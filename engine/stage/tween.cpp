#include "engine/stage/tween.h"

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
  return std::pow(2.f, -10 * t) * std::sin((t - 0.075f) * 2 * 180 * radiansPerDegree / 0.3f) + 1;
}

Ease Curve(std::vector<Vec2> points) {
  return [points = std::make_shared<const std::vector<Vec2>>(std::move(points))](float t) {
    auto& p = *points;
    if (t <= p.front().x) return p.front().y;
    if (t >= p.back().x) return p.back().y;
    size_t i = 1;
    while (p[i].x <= t) ++i;  // t is between the points i - 1 and i
    auto rise = [&](size_t to) { return (p[to].y - p[to - 1].y) / (p[to].x - p[to - 1].x); };
    auto slope = [&](size_t at) {  // 0 at a peak, otherwise the harmonic mean of both sides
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

Tween Tween::After(Seconds delay) {
  if (auto* track = Stage::current->tweenRunner.Find(id)) {
    track->startAt += delay.count();
    track->isDelayed = true;
  }
  return *this;
}
Tween Tween::With(Ease ease) {
  if (auto* track = Stage::current->tweenRunner.Find(id); track && ease) track->ease = std::move(ease);
  return *this;
}
Tween Tween::Loop() {
  if (auto* track = Stage::current->tweenRunner.Find(id)) track->isLooping = true;
  return *this;
}
Tween Tween::KeepOthers() {
  if (auto* track = Stage::current->tweenRunner.Find(id)) track->keepsOthers = true;
  return *this;
}
Tween Tween::Then(std::function<void()> call) {
  if (auto* track = Stage::current->tweenRunner.Find(id)) track->onEnd = std::move(call);
  return *this;
}
void Tween::Stop() {
  if (auto* track = Stage::current->tweenRunner.Find(id)) Stage::current->tweenRunner.End(*track);
}
bool Tween::IsOver() {
  auto* track = Stage::current->tweenRunner.Find(id);
  return !track || !track->owner;
}

Tween StartTween(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time) {
  TweenRunner::RunningTween track{};
  track.owner = owner;
  track.target = numbers.data();
  track.values = numbers;
  std::copy(goal.begin(), goal.end(), track.to);
  track.duration = time.count();
  return Stage::current->tweenRunner.Add(std::move(track));
}

Tween StartTween(Entity& owner, const void* kind, std::function<void(float)> each, Seconds time) {
  TweenRunner::RunningTween track{};
  track.owner = owner;
  track.target = kind;
  track.onUpdate = std::move(each);
  track.duration = time.count();
  return Stage::current->tweenRunner.Add(std::move(track));
}

Tween StartNumberTween(Entity& owner, float from, float to, Seconds time, std::function<void(float)> each) {
  return StartTween(
             owner, nullptr, [=](float part) { each(from + (to - from) * part); }, time)
      .KeepOthers();
}

void StopTweens(Object& object) {
  TweenRunner& motions = Stage::current->tweenRunner;
  for (size_t i = 0; i < motions.tweens_.size(); ++i) {
    if (motions.tweens_[i].object == &object) motions.End(motions.tweens_[i]);
  }
}

void ShiftWithTweens(Object& object, Vec2 way) {
  object.position = object.position + way;
  for (auto& track : Stage::current->tweenRunner.tweens_) {
    if (track.values.data() != &object.position.x) continue;
    for (float* place : {track.from, track.to}) {
      place[0] += way.x;
      place[1] += way.y;
    }
  }
}

Tween TweenRunner::Add(RunningTween track) {
  auto* component = dynamic_cast<Component*>(track.owner.Get());
  track.object = component ? &component->object : static_cast<Object*>(track.owner.Get());
  track.id = ++lastId_;
  track.startAt = GameTime();
  track.ease = InOutQuad;
  tweens_.push_back(std::move(track));
  Tween motion;
  motion.id = lastId_;
  return motion;
}

TweenRunner::RunningTween* TweenRunner::Find(uint32_t id) {
  auto at = std::ranges::lower_bound(tweens_, id, {}, &RunningTween::id);
  return at != tweens_.end() && at->id == id ? &*at : nullptr;
}

void TweenRunner::End(RunningTween& track) {
  bool comesBack = track.hasBegun && track.owner && track.ease(1) == 0;
  track.owner = nullptr;
  if (!comesBack) return;
  std::copy_n(track.from, track.values.size(), track.values.begin());
  if (auto each = std::move(track.onUpdate)) TryOrLog(track.object->name, "motion", [&] { each(0); });
}

void TweenRunner::EndReplacedBy(size_t index) {
  for (size_t i = 0; i < index && !tweens_[index].keepsOthers; ++i) {
    const RunningTween &next = tweens_[index], &track = tweens_[i];
    if (track.target != next.target || track.owner != next.owner) continue;
    const bool arrivesBefore =
        next.isDelayed && !track.isLooping && track.startAt + track.duration <= next.startAt + 1e-6;
    if (!arrivesBefore) End(tweens_[i]);
  }
}

void TweenRunner::Begin(size_t index) {
  RunningTween& track = tweens_[index];
  track.hasBegun = true;
  std::copy(track.values.begin(), track.values.end(), track.from);
}

void TweenRunner::Step(double now) {
  const size_t count = tweens_.size();
  // A tween that is replaced in this frame must not reach its end in the same frame, so these are ended first.
  for (size_t i = 0; i < count; ++i) {
    if (tweens_[i].owner && now >= tweens_[i].startAt && !tweens_[i].hasBegun) EndReplacedBy(i);
  }
  for (size_t i = 0; i < count; ++i) {
    if (!tweens_[i].owner || now < tweens_[i].startAt) continue;
    if (!tweens_[i].hasBegun) Begin(i);
    RunningTween& track = tweens_[i];
    double passed = now - track.startAt;
    bool over = passed + 1e-6 >= track.duration;
    if (over && track.isLooping && track.duration > 0) {
      passed = std::fmod(passed, track.duration);
      track.startAt = now - passed;
      over = false;
    }
    float part = track.ease(over ? 1 : static_cast<float>(passed / track.duration));
    for (size_t k = 0; k < track.values.size(); ++k) {
      track.values[k] = part == 1 ? track.to[k] : track.from[k] + (track.to[k] - track.from[k]) * part;
    }
    const Object& object = *track.object;  // calls may start tweens, and so reallocate the list
    if (track.onUpdate) {
      auto each = std::move(track.onUpdate);
      TryOrLog(object.name, "motion", [&] { each(part); });
      tweens_[i].onUpdate = std::move(each);
    }
    if (over && tweens_[i].owner) {
      tweens_[i].owner = nullptr;
      if (auto then = std::move(tweens_[i].onEnd)) TryOrLog(object.name, "end of a motion", then);
    }
  }
  std::erase_if(tweens_, [](RunningTween& track) { return !track.owner; });
}

}  // namespace engine
