// record_throws SEED NUMBER…: throws one die for each number and prints the throw as a clip that ends with these
// numbers on top. The clip moves the objects die1, die2 and so on in a DiceView. Another SEED gives another throw.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <string>

#include "devtools/trials/dice_body.h"

using namespace engine;

namespace {

constexpr int recordIntervalSteps = 16;  // simulation steps between two recorded transforms
constexpr float maxThrowSeconds = 2.2f;
constexpr int minStepsAtRest = 48;         // A throw ends after all dice are at rest for this many steps.
constexpr float maxDistanceAtRest = 1.4f;  // limit for resting dice in the dish, in side lengths of a die

struct Transform {
  Vec3 place;
  Quaternion pose;
};

// Returns true if the two dice, which are cubes, don't overlap. Uses the separating axis theorem: the axes to test are
// the edge directions of both cubes, and the cross products of an edge of one cube and an edge of the other.
bool AreApart(const DiceBody& a, const DiceBody& b) {
  Vec3 axes[6], distance = a.place - b.place;
  const Vec3 unitVectors[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  for (int i = 0; i < 3; ++i) {
    axes[i] = a.pose * unitVectors[i];
    axes[3 + i] = b.pose * unitVectors[i];
  }
  auto separates = [&](Vec3 axis) {
    if (Length(axis) <= 1e-3f) return false;  // the cross product of parallel edges
    // The sum of the cubes' half sizes along the axis. The axis can have any length, because it scales both sides of
    // the comparison equally.
    float extent = 0;
    for (Vec3 edge : axes) extent += std::abs(Dot(edge, axis)) / 2;
    return std::abs(Dot(distance, axis)) > extent;
  };
  for (Vec3 axis : axes) {
    if (separates(axis)) return true;
  }
  for (int i = 0; i < 9; ++i) {
    if (separates(Cross(axes[i / 3], axes[3 + i % 3]))) return true;
  }
  return false;
}

Vec3 NearestAxis(Vec3 direction) {  // one of the six directions along the axes
  Vec3 size{std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)};
  if (size.x >= size.y && size.x >= size.z) return {direction.x > 0 ? 1.f : -1.f, 0, 0};
  if (size.y >= size.z) return {0, direction.y > 0 ? 1.f : -1.f, 0};
  return {0, 0, direction.z > 0 ? 1.f : -1.f};
}

// Returns the direction of the face on top, in the coordinates of the die.
Vec3 TopFace(Quaternion pose) { return NearestAxis(pose.Inverse() * Vec3(0, 1, 0)); }

Quaternion RotationBetweenFaces(Vec3 from, Vec3 to) {  // Both arguments are directions along an axis.
  const float cosine = Dot(from, to);
  const bool isSameDirection = cosine > 0.5f;
  if (isSameDirection) return {};
  // For opposite directions, any axis perpendicular to `from` works.
  if (cosine < -0.5f) return Quaternion::FromAxisAngle({from.y, from.z, from.x}, 180);
  return Quaternion::FromAxisAngle(Cross(from, to), 90);
}

// Turns a resting die so that it is completely level. Returns false if it stands on an edge.
bool LevelDie(DiceBody& die) {
  const Vec3 topDirection = die.pose * TopFace(die.pose);  // straight up if the die is level
  const bool isOnEdge = topDirection.y < 0.999f;
  if (isOnEdge) return false;
  const Vec3 axis = Cross(topDirection, {0, 1, 0});
  const float tiltSine = Length(axis);
  if (tiltSine > 1e-5f) die.pose = Quaternion::FromAxisAngle(axis, std::asin(tiltSine) / radiansPerDegree) * die.pose;
  die.place.y = 0.5f;  // half a side length, so the die lies on the table
  return true;
}

// The transforms of each die, one every recordIntervalSteps steps.
using RecordedThrow = std::vector<std::vector<Transform>>;

// Simulates a throw. Returns false if dice overlap, stand on an edge or end too far from the centre, or if the throw
// takes longer than maxThrowSeconds. Dice can overlap at their corners, because DiceBody::Collide treats them as balls.
bool RecordThrow(uint32_t seed, size_t count, RecordedThrow& recorded) {
  std::mt19937 randomEngine(seed);
  auto random = [&](float min, float max) { return std::uniform_real_distribution(min, max)(randomEngine); };
  std::vector<DiceBody> dice(count);
  for (size_t i = 0; i < count; ++i) {
    const float x = (static_cast<float>(i) - (count - 1) / 2.f) * 1.5f;  // the dice start side by side
    dice[i].place = {x + random(-0.1f, 0.1f), random(3.2f, 4.4f), random(2.2f, 3)};
    dice[i].pose = Quaternion::FromAxisAngle({random(-1, 1), random(-1, 1), random(0.1f, 1)}, random(0, 360));
    dice[i].velocity = {-x * random(0.5f, 1.5f), random(-3, 1), random(-7, -5)};
    dice[i].spin = {random(-16, -6), random(-7, 7), random(-9, 9)};
  }
  recorded.assign(count, {});
  int stepsAtRest = 0;
  for (int step = 0; step < maxThrowSeconds / DiceBody::stepSeconds; ++step) {
    for (size_t i = 0; i < count; ++i) {
      DiceBody& die = dice[i];
      if (step % recordIntervalSteps == 0) recorded[i].push_back({die.place, die.pose});
      die.FlyOneStep();
      die.CollideWithTable();
      die.BounceOffDishEdge();
    }
    for (size_t a = 0; a < count; ++a) {
      for (size_t b = a + 1; b < count; ++b) {
        DiceBody::Collide(dice[a], dice[b]);
        if (!AreApart(dice[a], dice[b])) return false;
      }
    }
    const bool areAtRest = std::ranges::all_of(dice, &DiceBody::IsAtRest);
    stepsAtRest = areAtRest ? stepsAtRest + 1 : 0;
    if (stepsAtRest < minStepsAtRest) continue;
    for (size_t i = 0; i < count; ++i) {
      DiceBody& die = dice[i];
      if (Vec2(die.place.x, die.place.z).Length() > maxDistanceAtRest || !LevelDie(die)) return false;
      recorded[i].push_back({die.place, die.pose});
    }
    return true;
  }
  return false;
}

// ---- output as a clip -----------------------------------------------------------------------------
using KeyValues = std::array<float, 4>;  // one key of the clip: a position (x y z) or a rotation (w x y z)

// Chooses the recorded values that become keys of the clip and appends their indexes. `from` must already be a key, and
// `to` always becomes one. The straight lines between the keys differ from all recorded values by at most `maxError`.
void AppendKeys(const std::vector<KeyValues>& values, size_t from, size_t to, float maxError,
                std::vector<size_t>& keys) {
  float largestError = maxError;
  size_t split = 0;  // the value that is farthest from the line; 0 if all are close enough
  for (size_t i = from + 1; i < to; ++i) {
    const float progress = static_cast<float>(i - from) / (to - from);
    float error = 0;
    for (int k = 0; k < 4; ++k) {
      const float onLine = values[from][k] + (values[to][k] - values[from][k]) * progress;
      error = std::max(error, std::abs(onLine - values[i][k]));
    }
    if (error <= largestError) continue;
    largestError = error;
    split = i;
  }
  if (split) {
    AppendKeys(values, from, split, maxError, keys);
    AppendKeys(values, split, to, maxError, keys);
  } else {
    keys.push_back(to);
  }
}

// Prints an attribute of the clip, with a time and a value for each key: place="0: 1 4 2; 0.1: 1 3.5 1.8"
void PrintAttribute(const char* field, const std::vector<KeyValues>& values, size_t numbersPerKey, float maxError) {
  std::vector<size_t> keys{0};
  AppendKeys(values, 0, values.size() - 1, maxError, keys);
  std::printf(" %s=\"", field);
  for (size_t i : keys) {
    std::printf("%s%.3g:", i ? "; " : "", i * recordIntervalSteps * DiceBody::stepSeconds);
    for (size_t k = 0; k < numbersPerKey; ++k) std::printf(" %.3g", values[i][k]);
  }
  std::printf("\"");
}

// Prints the element of the clip that moves this die. The die is turned before the throw, so that it ends with
// `topNumber` on top. `dieNumber` counts from 1.
void PrintDieAsClipXml(const std::vector<Transform>& transforms, int topNumber, int dieNumber) {
  // The directions of the faces 1 to 6.
  static const Vec3 faces[] = {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}};
  const Quaternion firstRotation = RotationBetweenFaces(faces[topNumber - 1], TopFace(transforms.back().pose));
  std::vector<KeyValues> places, poses;
  for (const Transform& transform : transforms) {
    places.push_back({transform.place.x, transform.place.y, transform.place.z});
    const Quaternion pose = transform.pose * firstRotation;
    KeyValues values{pose.w, pose.x, pose.y, pose.z};
    // With the opposite sign, a quaternion is the same pose, but a tween to it would spin the die.
    const KeyValues previous = poses.empty() ? values : poses.back();
    float dotProduct = 0;
    for (int k = 0; k < 4; ++k) dotProduct += values[k] * previous[k];
    if (dotProduct < 0) {
      for (float& value : values) value = -value;
    }
    poses.push_back(values);
  }
  std::printf("  <die%d", dieNumber);
  constexpr float maxPlaceError = 0.02f;  // side lengths of a die
  constexpr float maxPoseError = 0.015f;  // in each number of the quaternion
  PrintAttribute("place", places, /*numbersPerKey=*/3, maxPlaceError);
  std::printf("\n       ");
  PrintAttribute("pose", poses, /*numbersPerKey=*/4, maxPoseError);
  std::printf("/>\n");
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fprintf(stderr, "record_throws SEED NUMBER...\n");
    return 2;
  }
  const size_t diceCount = argc - 2;
  RecordedThrow recorded;
  uint32_t seed = static_cast<uint32_t>(std::strtoul(argv[1], nullptr, 10));
  // Tries seeds until a throw succeeds. The next seed is far from the last one. Otherwise, two similar values of SEED
  // would find the same throw.
  while (!RecordThrow(seed, diceCount, recorded)) seed = seed * 1664525 + 1013904223;
  std::printf("<Clip>  <!-- record_throws %u", seed);
  for (int i = 2; i < argc; ++i) std::printf(" %s", argv[i]);
  std::printf(" -->\n");
  for (size_t die = 0; die < diceCount; ++die) {
    const int topNumber = std::atoi(argv[2 + die]);
    PrintDieAsClipXml(recorded[die], topNumber, static_cast<int>(die) + 1);
  }
  std::printf("</Clip>\n");
}
