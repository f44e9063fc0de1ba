// Helpers for the rummy table: amounts of gold, names of voice clips, and positions on an arc of cards.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <string>

namespace plazio {

// Returns gold as "999,999", and larger amounts in thousands, such as "1,235K". The sign is left out.
std::string MakeStringMoneyRangeK(int64_t money);

// Returns the name of a voice clip. For the sound "051", it is "11051" if `gender` is 1 (a man), and "12051" otherwise.
std::string GetSoundNameByGender(int gender, const std::string& sound);

// Rotates the point around the centre, counter-clockwise. `angle` is in degrees.
template <class Point> Point RotateByAngle(Point point, Point centre, float angle) {
  const float a = angle * std::numbers::pi_v<float> / 180;
  const float x = point.x - centre.x, y = point.y - centre.y;
  return {centre.x + x * std::cos(a) - y * std::sin(a), centre.y + x * std::sin(a) + y * std::cos(a)};
}

// Moves the point on its circle around `centre` until it is `distance` away from its old position. The direction is
// counter-clockwise, or clockwise if `distance` is negative. Sets `angle` to the rotation in degrees.
template <class Point> Point RotateByDistance(Point point, Point centre, float distance, float& angle) {
  const float radius = std::hypot(point.x - centre.x, point.y - centre.y);
  const float halfChord = radius > 0 ? std::min(std::abs(distance) / 2 / radius, 1.0f) : 0;
  angle = std::copysign(2 * std::asin(halfChord) * 180 / std::numbers::pi_v<float>, distance);
  return RotateByAngle(point, centre, angle);
}

}  // namespace plazio
