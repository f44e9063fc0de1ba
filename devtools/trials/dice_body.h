// Simulates how a die falls, bounces and slides on a table. Its sides have the length 1, like those of a Cube.
#pragma once
#include <algorithm>
#include <cmath>

#include "engine/widgets/dice_view.h"

namespace engine {

inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
inline Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline float Length(Vec3 a) { return std::sqrt(Dot(a, a)); }

struct DiceBody {
  static constexpr float stepSeconds = 1 / 960.f;
  static constexpr float inertia = 1 / 6.f;  // a cube of mass 1 has this inertia about any axis
  static constexpr float dishRadius = 1.7f;  // the dice bounce back at the edge of this dish

  Vec3 place;          // position of the centre; the table is at y = 0
  Quaternion pose;     // the rotation
  Vec3 velocity;       // side lengths per second
  Vec3 spin;           // angular velocity in radians per second
  float gravity = 34;  // side lengths per second²; the high value makes the dice look small

  // `arm` is the point of the die where the impulse acts, relative to the die's centre.
  void ApplyImpulse(Vec3 arm, Vec3 impulse) {
    velocity = velocity + impulse;
    spin = spin + Cross(arm, impulse) * (1 / inertia);
  }
  // Returns the velocity of a point of the die. `arm` is its position relative to the die's centre.
  Vec3 VelocityAt(Vec3 arm) const { return velocity + Cross(spin, arm); }
  // Returns the mass that a push has to move. `arm` is the pushed point, relative to the die's centre. `direction` must
  // have the length 1.
  static float EffectiveMass(Vec3 arm, Vec3 direction) {
    Vec3 lever = Cross(arm, direction);
    return 1 / (1 + Dot(lever, lever) / inertia);
  }
  void FlyOneStep() {  // moves and turns the die for `stepSeconds`, without collisions
    velocity.y -= gravity * stepSeconds;
    place = place + velocity * stepSeconds;
    float radiansPerSecond = Length(spin);
    if (radiansPerSecond > 0) {
      pose = Quaternion::FromAxisAngle(spin, radiansPerSecond * stepSeconds / radiansPerDegree) * pose;
    }
    // Keeps the quaternion's length at 1 in spite of rounding errors.
    float scale = 1 / std::sqrt(pose.w * pose.w + pose.x * pose.x + pose.y * pose.y + pose.z * pose.z);
    pose = {pose.w * scale, pose.x * scale, pose.y * scale, pose.z * scale};
  }
  void CollideWithTable() {
    constexpr float bounce = 0.42f, friction = 0.4f;
    for (int i = 0; i < 8; ++i) {  // Each bit of i is one coordinate of the corner.
      Vec3 arm = pose * Vec3(i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f);
      float depth = -(place.y + arm.y);
      if (depth <= 0) continue;
      Vec3 cornerVelocity = VelocityAt(arm);
      if (cornerVelocity.y < 0) {
        const Vec3 up{0, 1, 0};
        const bool doesBounce = cornerVelocity.y < -1;  // A slow corner only stops.
        float push = -cornerVelocity.y * (doesBounce ? 1 + bounce : 1) * EffectiveMass(arm, up);
        ApplyImpulse(arm, up * push);
        cornerVelocity = VelocityAt(arm);
        Vec3 slide{cornerVelocity.x, 0, cornerVelocity.z};
        if (float slideSpeed = Length(slide); slideSpeed > 1e-4f) {
          const Vec3 direction = slide * (1 / slideSpeed);
          const float impulseToStop = slideSpeed * EffectiveMass(arm, direction);
          ApplyImpulse(arm, direction * -std::min(friction * push, impulseToStop));
        }
      }
      place.y += depth * 0.2f;  // lifts the die out of the table over several steps
    }
  }
  void BounceOffDishEdge() {  // the die returns with half of its outward speed
    constexpr float edgeHeight = 1.5f;
    Vec3 fromCentre{place.x, 0, place.z};
    if (Length(fromCentre) > dishRadius && Dot(fromCentre, velocity) > 0 && place.y < edgeHeight) {
      velocity = velocity - fromCentre * (1.5f * Dot(fromCentre, velocity) / Dot(fromCentre, fromCentre));
    }
  }
  bool IsAtRest() const { return Length(velocity) < 0.15f && Length(spin) < 0.3f; }
  static void Collide(DiceBody& a, DiceBody& b) {  // treats the dice as balls
    constexpr float diameter = 1.32f;              // between a die's side (1) and its diagonal (1.73)
    Vec3 direction = a.place - b.place;
    float distance = Length(direction);
    if (distance >= diameter || distance <= 0) return;
    direction = direction * (1 / distance);
    float relativeSpeed = Dot(a.velocity - b.velocity, direction);  // below 0 while the dice approach each other
    if (relativeSpeed < 0) {
      // 0.5 would only stop the approach; 0.7 also lets the dice bounce apart.
      a.velocity = a.velocity - direction * (relativeSpeed * 0.7f);
      b.velocity = b.velocity + direction * (relativeSpeed * 0.7f);
    }
    // Moves the dice apart over several steps.
    a.place = a.place + direction * ((diameter - distance) * 0.1f);
    b.place = b.place - direction * ((diameter - distance) * 0.1f);
  }
};

}  // namespace engine
