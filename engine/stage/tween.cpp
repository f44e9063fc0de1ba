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
float InBack(float t) { return t * t * (2.70158f * t - 1.70158f); }  // these factors overshoot by 10 %
float OutBack(float t) { return 1 - InBack(1 - t); }
float InOutBack(float t) {
  constexpr float overshoot = 2.5949095f;  // makes the curve go 10 % too far
  if (t < 0.5f) return 2 * t * t * ((overshoot + 1) * 2 * t - overshoot);
  t = 2 * t - 2;
  return (t * t * ((overshoot + 1) * t + overshoot) + 2) / 2;
}
float OutElastic(float t) {
  if (t <= 0) return 0;
  if (t >= 1) return 1;
  constexpr float swingTime = 0.3f;  // as a part of the tween's time
  return std::pow(2.f, -10 * t) * std::sin((t - swingTime / 4) * 360 * radiansPerDegree / swingTime) + 1;
}

Ease SmoothCurve(std::vector<Vec2> points) {
  return [points = std::make_shared<const std::vector<Vec2>>(std::move(points))](float t) {
    auto& p = *points;
    if (t <= p.front().x) return p.front().y;
    if (t >= p.back().x) return p.back().y;
    size_t i = 1;
    while (p[i].x <= t) ++i;  // t is between the points i - 1 and i
    // Slope of the straight line from the previous point to this one.
    auto lineSlope = [&](size_t to) { return (p[to].y - p[to - 1].y) / (p[to].x - p[to - 1].x); };
    // Slope of the curve at a point: 0 at a peak, otherwise the harmonic mean of the lines on both sides.
    auto curveSlope = [&](size_t at) {
      if (at == 0) return lineSlope(1);
      if (at + 1 == p.size()) return lineSlope(at);
      float before = lineSlope(at), after = lineSlope(at + 1);
      return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    };
    // Cubic Hermite interpolation; `s` is the part of the way from the left point to the right one.
    const Vec2 left = p[i - 1], right = p[i];
    const float width = right.x - left.x;
    const float s = (t - left.x) / width;
    const float r = 1 - s;
    return left.y * (1 + 2 * s) * r * r + curveSlope(i - 1) * width * s * r * r + right.y * s * s * (3 - 2 * s) -
           curveSlope(i) * width * s * s * r;
  };
}

Tween Tween::After(Seconds delay) {
  if (auto* tween = Stage::current->tweenRunner.Find(id)) {
    tween->startAtGameTime += delay.count();
    tween->isDelayed = true;
  }
  return *this;
}
Tween Tween::With(Ease ease) {
  if (auto* tween = Stage::current->tweenRunner.Find(id); tween && ease) tween->ease = std::move(ease);
  return *this;
}
Tween Tween::Loop() {
  if (auto* tween = Stage::current->tweenRunner.Find(id)) tween->isLooping = true;
  return *this;
}
Tween Tween::KeepEarlierTweens() {
  if (auto* tween = Stage::current->tweenRunner.Find(id)) tween->keepsEarlierTweens = true;
  return *this;
}
Tween Tween::Then(std::function<void()> call) {
  if (auto* tween = Stage::current->tweenRunner.Find(id)) tween->onEnd = std::move(call);
  return *this;
}
void Tween::Stop() {
  if (auto* tween = Stage::current->tweenRunner.Find(id)) Stage::current->tweenRunner.Stop(*tween);
}
bool Tween::IsOver() {
  auto* tween = Stage::current->tweenRunner.Find(id);
  return !tween || !tween->owner;
}

Tween StartTween(Entity& owner, std::span<float> numbers, std::span<const float> goal, Seconds time) {
  TweenRunner::RunningTween tween{};
  tween.owner = owner;
  tween.target = numbers.data();
  tween.values = numbers;
  std::copy(goal.begin(), goal.end(), tween.to);
  tween.durationSeconds = time.count();
  return Stage::current->tweenRunner.Add(std::move(tween));
}

Tween StartTween(Entity& owner, const void* target, std::function<void(float)> onUpdate, Seconds time) {
  TweenRunner::RunningTween tween{};
  tween.owner = owner;
  tween.target = target;
  tween.onUpdate = std::move(onUpdate);
  tween.durationSeconds = time.count();
  return Stage::current->tweenRunner.Add(std::move(tween));
}

Tween StartNumberTween(Entity& owner, float from, float to, Seconds time, std::function<void(float)> onUpdate) {
  return StartTween(
             owner, nullptr, [=](float progress) { onUpdate(from + (to - from) * progress); }, time)
      .KeepEarlierTweens();
}

void StopObjectTweens(Object& object) {
  TweenRunner& runner = Stage::current->tweenRunner;
  for (size_t i = 0; i < runner.tweens_.size(); ++i) {
    if (runner.tweens_[i].ownerObject == &object) runner.Stop(runner.tweens_[i]);
  }
}

void ShiftObjectAndTweens(Object& object, Vec2 offset) {
  object.position = object.position + offset;
  for (auto& tween : Stage::current->tweenRunner.tweens_) {
    if (tween.values.data() != &object.position.x) continue;
    for (float* position : {tween.from, tween.to}) {
      position[0] += offset.x;
      position[1] += offset.y;
    }
  }
}

Tween TweenRunner::Add(RunningTween tween) {
  auto* component = dynamic_cast<Component*>(tween.owner.Get());
  tween.ownerObject = component ? &component->object : static_cast<Object*>(tween.owner.Get());
  tween.id = ++lastId_;
  tween.startAtGameTime = GameTime();
  tween.ease = InOutQuad;
  tweens_.push_back(std::move(tween));
  Tween handle;
  handle.id = lastId_;
  return handle;
}

TweenRunner::RunningTween* TweenRunner::Find(uint32_t id) {
  auto at = std::ranges::lower_bound(tweens_, id, {}, &RunningTween::id);
  return at != tweens_.end() && at->id == id ? &*at : nullptr;
}

void TweenRunner::Stop(RunningTween& tween) {
  bool returnsToStart = tween.hasBegun && tween.owner && tween.ease(1) == 0;
  tween.owner = nullptr;
  if (!returnsToStart) return;
  std::copy_n(tween.from, tween.values.size(), tween.values.begin());
  if (auto onUpdate = std::move(tween.onUpdate)) TryOrLog(tween.ownerObject->name, "tween", [&] { onUpdate(0); });
}

void TweenRunner::StopReplacedTweens(size_t index) {
  if (tweens_[index].keepsEarlierTweens) return;
  for (size_t i = 0; i < index; ++i) {
    const RunningTween& newTween = tweens_[index];
    const RunningTween& tween = tweens_[i];
    if (tween.target != newTween.target || tween.owner != newTween.owner) continue;
    const double endAtGameTime = tween.startAtGameTime + tween.durationSeconds;
    const bool endsBeforeNewTween =
        newTween.isDelayed && !tween.isLooping && endAtGameTime <= newTween.startAtGameTime + clockTolerance;
    if (!endsBeforeNewTween) Stop(tweens_[i]);
  }
}

void TweenRunner::Step(double gameTime) {
  const size_t count = tweens_.size();
  // A tween that is replaced in this frame must not reach its end in the same frame. So replaced tweens are stopped
  // before any tween is updated.
  for (size_t i = 0; i < count; ++i) {
    if (tweens_[i].owner && gameTime >= tweens_[i].startAtGameTime && !tweens_[i].hasBegun) StopReplacedTweens(i);
  }
  for (size_t i = 0; i < count; ++i) {
    if (!tweens_[i].owner || gameTime < tweens_[i].startAtGameTime) continue;
    RunningTween& tween = tweens_[i];
    if (!tween.hasBegun) {
      tween.hasBegun = true;
      std::copy(tween.values.begin(), tween.values.end(), tween.from);
    }
    double elapsed = gameTime - tween.startAtGameTime;
    bool isOver = elapsed + clockTolerance >= tween.durationSeconds;
    if (isOver && tween.isLooping && tween.durationSeconds > 0) {
      elapsed = std::fmod(elapsed, tween.durationSeconds);
      tween.startAtGameTime = gameTime - elapsed;
      isOver = false;
    }
    float progress = tween.ease(isOver ? 1 : static_cast<float>(elapsed / tween.durationSeconds));
    for (size_t k = 0; k < tween.values.size(); ++k) {
      tween.values[k] = progress == 1 ? tween.to[k] : tween.from[k] + (tween.to[k] - tween.from[k]) * progress;
    }
    const Object& object = *tween.ownerObject;  // `tween` becomes invalid if a call below starts a tween
    if (tween.onUpdate) {
      auto onUpdate = std::move(tween.onUpdate);
      TryOrLog(object.name, "tween", [&] { onUpdate(progress); });
      tweens_[i].onUpdate = std::move(onUpdate);
    }
    if (isOver && tweens_[i].owner) {
      tweens_[i].owner = nullptr;
      if (auto onEnd = std::move(tweens_[i].onEnd)) TryOrLog(object.name, "end of a tween", onEnd);
    }
  }
  std::erase_if(tweens_, [](RunningTween& tween) { return !tween.owner; });
}

}  // namespace engine
