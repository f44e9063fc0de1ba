// Dice: the only solid things of the games. A DiceView is the camera that looks down on the objects with a Cube below
// it. Throws are recorded: clips that move the dice.
#pragma once
#include "engine/screen/widget.h"

namespace engine {

struct ReadContext;

struct Quaternion {  // how a solid thing lies: a quaternion. It need not be of length 1, so clips can slide between two
  float w = 1, x = 0, y = 0, z = 0;
  static Quaternion FromAxisAngle(Vec3 axis, float degrees);
  Quaternion operator*(Quaternion first) const;
  Quaternion Inverse() const { return {w, -x, -y, -z}; }
  Vec3 operator*(Vec3 place) const;
};
void Read(std::string_view text, Quaternion& value, const ReadContext&);
inline std::span<float> NumbersOf(Quaternion& value) { return {&value.w, 4}; }

class Cube : public Component {
 public:
  Vec3 place{0, 0.5f, 0};  // of its middle: right, up from the table, towards the camera; its side is 1
  Quaternion pose;
  // The numbers above, below, left, right, in front and behind, when it lies straight.
  std::vector<int> faces{5, 2, 3, 4, 1, 6};
  FIELDS(Cube, Component, place, pose, faces)
};

class DiceView : public Widget {
 public:
  std::string pips = "pips-";  // pictures of the dots on clear ground, by number
  float side = 58;             // of a die in the middle of the table, in design pixels
  float tilt = 55;             // of the camera, from the table's edge to above it
  float distance = 14;         // of the camera, in dice
  Colour lit{255, 251, 241}, dark{217, 196, 160}, rim{43, 21, 18};

  void Draw(Painter& painter, const Matrix& at, Colour tint) override;

 private:
  struct Camera;
  void DrawShadow(Painter& painter, const Camera& camera, const Cube& cube) const;
  void DrawDie(Painter& painter, const Camera& camera, const Cube& cube) const;
  std::vector<Cube*> cubes_;  // while they are drawn
  FIELDS(DiceView, Widget, pips, side, tilt, distance, lit, dark, rim)
};

}  // namespace engine
