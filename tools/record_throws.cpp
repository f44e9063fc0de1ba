// record_throws SEED NUMBER…: throws one die for each number, and prints the throw as a clip that ends with these
// numbers on top. The clip moves the objects die1, die2 and so on in a DiceView. Another SEED gives another throw.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <string>

#include "devtools/trials/dice_body.h"

using namespace engine;

namespace {

constexpr int stepsPerState = 16;              // simulation steps between two recorded states
constexpr float maxDistanceFromMiddle = 1.4f;  // maximum distance of a resting die from the middle of the dish

struct State {
  Vec3 place;
  Quaternion pose;
};

// Returns true if some axis separates the two cubes: an edge direction of either, or the cross product of two of them.
bool AreApart(const DiceBody& a, const DiceBody& b) {
  Vec3 axes[6], way = a.place - b.place;
  for (int i = 0; i < 3; ++i) {
    Vec3 axis(i == 0, i == 1, i == 2);
    axes[i] = a.pose * axis;
    axes[3 + i] = b.pose * axis;
  }
  auto splits = [&](Vec3 axis) {
    float length = Length(axis), reach = 0;
    for (Vec3 side : axes) reach += std::abs(Dot(side, axis)) / 2;
    return length > 1e-3f && std::abs(Dot(way, axis)) > reach;
  };
  for (Vec3 axis : axes) {
    if (splits(axis)) return true;
  }
  for (int i = 0; i < 9; ++i) {
    if (splits(Cross(axes[i / 3], axes[3 + i % 3]))) return true;
  }
  return false;
}

Vec3 NearestAxis(Vec3 way) {  // of the six directions along the axes
  Vec3 size{std::abs(way.x), std::abs(way.y), std::abs(way.z)};
  if (size.x >= size.y && size.x >= size.z) return {way.x > 0 ? 1.f : -1.f, 0, 0};
  if (size.y >= size.z) return {0, way.y > 0 ? 1.f : -1.f, 0};
  return {0, 0, way.z > 0 ? 1.f : -1.f};
}

Quaternion RotationBetween(Vec3 from, Vec3 to) {  // the rotation from one axis to another
  float same = Dot(from, to);
  if (same > 0.5f) return {};
  return same < -0.5f ? Quaternion::FromAxisAngle({from.y, from.z, from.x}, 180)
                      : Quaternion::FromAxisAngle(Cross(from, to), 90);
}

using Throw = std::vector<std::vector<State>>;  // the states of each die, one every keysEach steps

bool RecordThrow(uint32_t seed, size_t count, Throw& recorded) {
  std::mt19937 random(seed);
  auto pick = [&](float low, float high) { return std::uniform_real_distribution(low, high)(random); };
  std::vector<DiceBody> dice(count);
  for (size_t i = 0; i < count; ++i) {
    float across = (static_cast<float>(i) - (count - 1) / 2.f) * 1.5f;
    dice[i].place = {across + pick(-0.1f, 0.1f), pick(3.2f, 4.4f), pick(2.2f, 3)};
    dice[i].pose = Quaternion::FromAxisAngle({pick(-1, 1), pick(-1, 1), pick(0.1f, 1)}, pick(0, 360));
    dice[i].speed = {-across * pick(0.5f, 1.5f), pick(-3, 1), pick(-7, -5)};
    dice[i].spin = {pick(-16, -6), pick(-7, 7), pick(-9, 9)};
  }
  recorded.assign(count, {});
  for (int frame = 0, still = 0; frame < 2.2f / DiceBody::stepSeconds; ++frame) {
    for (DiceBody& die : dice) {
      if (frame % stepsPerState == 0) recorded[&die - dice.data()].push_back({die.place, die.pose});
      die.MoveOneStep();
      die.CollideWithTable();
      die.StayInDish();
    }
    for (size_t a = 0; a < count; ++a) {
      for (size_t b = a + 1; b < count; ++b) {
        DiceBody::Collide(dice[a], dice[b]);
        if (!AreApart(dice[a], dice[b])) return false;
      }
    }
    bool rests = std::ranges::all_of(dice, &DiceBody::IsAtRest);
    still = rests ? still + 1 : 0;
    if (still < 48) continue;
    for (size_t i = 0; i < count; ++i) {  // makes the die lie completely flat at the end
      DiceBody& die = dice[i];
      Vec3 up = die.pose * NearestAxis(die.pose.Inverse() * Vec3(0, 1, 0));
      if (up.y < 0.999f || Vec2(die.place.x, die.place.z).Length() > maxDistanceFromMiddle) return false;
      Vec3 axis = Cross(up, {0, 1, 0});
      if (float tilt = Length(axis); tilt > 1e-5f)
        die.pose = Quaternion::FromAxisAngle(axis, std::asin(tilt) / radiansPerDegree) * die.pose;
      die.place.y = 0.5f;
      recorded[i].push_back({die.place, die.pose});
    }
    return true;
  }
  return false;
}

// ---- output as a clip -----------------------------------------------------------------------------
using KeyValues = std::array<float, 4>;

// Appends the keys that are needed, so that straight lines between them are at most `near` away from the recorded
// values.
void AppendKeys(const std::vector<KeyValues>& all, size_t from, size_t to, float near, std::vector<size_t>& kept) {
  float farthest = near;
  size_t split = 0;
  for (size_t i = from + 1; i < to; ++i) {
    float part = static_cast<float>(i - from) / (to - from), away = 0;
    for (int k = 0; k < 4; ++k)
      away = std::max(away, std::abs(all[from][k] + (all[to][k] - all[from][k]) * part - all[i][k]));
    if (away <= farthest) continue;
    farthest = away;
    split = i;
  }
  if (split) {
    AppendKeys(all, from, split, near, kept);
    AppendKeys(all, split, to, near, kept);
  } else {
    kept.push_back(to);
  }
}

void PrintTrack(const char* field, const std::vector<KeyValues>& all, size_t count, float near) {
  std::vector<size_t> kept{0};
  AppendKeys(all, 0, all.size() - 1, near, kept);
  std::printf(" %s=\"", field);
  for (size_t i : kept) {
    std::printf("%s%.3g:", i ? "; " : "", i * stepsPerState * DiceBody::stepSeconds);
    for (size_t k = 0; k < count; ++k) std::printf(" %.3g", all[i][k]);
  }
  std::printf("\"");
}

void PrintDie(const std::vector<State>& die, int number, int name) {
  static const Vec3 faces[] = {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0},
                               {1, 0, 0}, {0, 1, 0},  {0, 0, -1}};  // directions of 1 to 6
  Vec3 top = NearestAxis(die.back().pose.Inverse() * Vec3(0, 1, 0));
  // Turns the die before the throw, so that it ends with its number on top.
  Quaternion held = RotationBetween(faces[number - 1], top);
  std::vector<KeyValues> places, poses;
  for (const State& state : die) {
    places.push_back({state.place.x, state.place.y, state.place.z});
    Quaternion pose = state.pose * held;
    KeyValues now{pose.w, pose.x, pose.y, pose.z};
    // With the opposite sign, a quaternion is the same pose, but a tween to it would spin the die.
    float same = 0;
    for (int k = 0; k < 4 && !poses.empty(); ++k) same += now[k] * poses.back()[k];
    for (float& value : now) value = same < 0 ? -value : value;
    poses.push_back(now);
  }
  std::printf("  <die%d", name);
  PrintTrack("place", places, 3, 0.02f);
  std::printf("\n       ");
  PrintTrack("pose", poses, 4, 0.015f);
  std::printf("/>\n");
}

}  // namespace

int main(int count, char** words) {
  if (count < 3) {
    std::fprintf(stderr, "record_throws SEED NUMBER...\n");
    return 2;
  }
  Throw thrown;
  uint32_t seed = static_cast<uint32_t>(std::strtoul(words[1], nullptr, 10));
  // The next seed to try is far away. Otherwise, two similar values of SEED would find the same throw.
  while (!RecordThrow(seed, count - 2, thrown)) seed = seed * 1664525 + 1013904223;
  std::printf("<Clip>  <!-- record_throws %u", seed);
  for (int i = 2; i < count; ++i) std::printf(" %s", words[i]);
  std::printf(" -->\n");
  for (int i = 2; i < count; ++i) PrintDie(thrown[i - 2], std::atoi(words[i]), i - 1);
  std::printf("</Clip>\n");
}
