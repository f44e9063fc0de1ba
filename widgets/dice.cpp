#include "widgets/dice.h"

#include <algorithm>

#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(Dice3D)
COMPONENT(Dices)
COMPONENT(DiceSide)

namespace {

constexpr int defaultFaceNumbers[] = {5, 2, 3, 4, 1, 6};  // the numbers on a Cube, in the order of Cube::faces

// Each row has the new numbers for the faces 1 to 6 of a normal die. Each column contains all numbers, so any face can
// get any number.
constexpr int waysToRenumberFaces[6][6] = {{2, 5, 4, 6, 1, 3}, {5, 1, 6, 3, 2, 4}, {4, 6, 2, 5, 3, 1},
                                           {6, 3, 5, 1, 4, 2}, {1, 2, 3, 4, 5, 6}, {3, 4, 1, 2, 6, 5}};

float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }

bool IsFace(int number) { return number >= 1 && number <= 6; }

}  // namespace

// ---- thrown dice ---------------------------------------------------------------------------------
void Dice3D::OnCreated() {
  if (directions.size() != sideValues.size()) Logger::Error("Not consistent list sizes");
}

void Dice3D::SetDiceMaterial(int dice, int value) {
  const auto* newNumbers = &waysToRenumberFaces[0];  // used if one of the arguments is not from 1 to 6
  if (IsFace(dice) && IsFace(value)) {
    const auto hasValue = [&](const auto& numbers) { return numbers[dice - 1] == value; };
    newNumbers = std::ranges::find_if(waysToRenumberFaces, hasValue);
  }
  auto& faces = object.Get<Cube>()->faces;
  faces.clear();
  for (int normalNumber : defaultFaceNumbers) faces.push_back((*newNumbers)[normalNumber - 1]);
}

void Dice3D::OnFrame() {
  if (state_ != DiceState::rolling || isRolling()) return;
  const bool hasCube = isLocalHit();  // also updates localHitNormalized, which getValue reads
  if (!hasCube) return;
  getValue();
  state_ = DiceState::stopRolling;
}

bool Dice3D::isRolling() const {
  constexpr float minSquaredSpeed = 0.05f;
  return Dot(reportedVelocity, reportedVelocity) >= minSquaredSpeed ||
         Dot(reportedAngularVelocity, reportedAngularVelocity) >= minSquaredSpeed;
}

// A ray from above, towards the die's centre, hits the die at the point that is right above the centre.
bool Dice3D::isLocalHit() {
  const Cube* cube = object.Get<Cube>();
  if (!cube) return false;
  localHitNormalized = cube->pose.Inverse() * Vec3(0, 1, 0);
  return true;
}

Vec3 Dice3D::hitVector(int side) {
  static const Vec3 sides[] = {{0, 0, 1}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}};
  return IsFace(side) ? sides[side - 1] : Vec3();
}

void Dice3D::getValue() {
  value = 0;
  float smallestDistance = 1;  // a face that is farther away does not count
  const Vec3 hit = localHitNormalized;
  for (int side = 1; side <= 6; ++side) {
    const Vec3 face = hitVector(side);
    if (!isValid(hit.x, face.x) || !isValid(hit.y, face.y) || !isValid(hit.z, face.z)) continue;
    const float distance = std::abs(hit.x - face.x) + std::abs(hit.y - face.y) + std::abs(hit.z - face.z);
    if (distance >= smallestDistance) continue;
    smallestDistance = distance;
    value = side;
  }
}

int Dice3D::GetNumber(Vec3 referenceVectorUp, float epsilonDeg) const {
  const Vec3 up = object.Get<Cube>()->pose.Inverse() * referenceVectorUp;
  int number = -1;
  float smallestAngle = std::numeric_limits<float>::max();
  for (size_t i = 0; i < std::min(directions.size(), sideValues.size()); ++i) {
    const float cosine = Dot(directions[i], up) / std::sqrt(Dot(directions[i], directions[i]) * Dot(up, up));
    const float angle = std::acos(std::clamp(cosine, -1.f, 1.f)) / radiansPerDegree;
    if (angle > epsilonDeg || angle >= smallestAngle) continue;
    smallestAngle = angle;
    number = sideValues[i];
  }
  Logger::Log("DiceVALUE-->" + std::to_string(number));
  return number;
}

// ---- flat dice -----------------------------------------------------------------------------------
void Dices::SetDiceUI(int diceSide) {
  if (Sprite* sprite = object.Get<Sprite>()) sprite->picture = "icon_dice_" + std::to_string(diceSide);
}

void Dices::RandomDices() { Start(Roll()); }

Routine Dices::Roll() {
  constexpr int faceCount = 21;  // the last one appears after two seconds
  for (int i = 0; i < faceCount; ++i) {
    SetDiceUI(RandomBetween(1, 6));
    co_await 0.1s;
  }
}

}  // namespace plazio
