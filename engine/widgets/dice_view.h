// Dice, the only 3D objects of the games. Throws are recorded clips, which move the dice.
#pragma once
#include "engine/screen/widget.h"

namespace engine {

struct ReadContext;

struct Quaternion {  // a rotation; its length need not be 1, so clips can change it gradually
  float w = 1, x = 0, y = 0, z = 0;
  static Quaternion FromAxisAngle(Vec3 axis, float degrees);
  Quaternion operator*(Quaternion first) const;  // the rotation by `first`, then by this one
  Quaternion Inverse() const { return {w, -x, -y, -z}; }
  Vec3 operator*(Vec3 point) const;  // rotates a point about the origin
};
// Reads the four numbers "w x y z". Throws BadValue if there are more or fewer.
void Read(std::string_view text, Quaternion& value, const ReadContext&);
inline std::span<float> AnimatableNumbers(Quaternion& value) { return {&value.w, 4}; }

// A die. It is drawn by the DiceView on its parent object.
class Cube : public Component {
 public:
  // Position of the centre, in sides of a die. x goes to the right, y up from the table, and z towards the camera.
  Vec3 place{0, 0.5f, 0};
  Quaternion pose;  // rotation
  // The numbers on the top, bottom, left, right, front and back of a die that is not rotated.
  std::vector<int> faces{5, 2, 3, 4, 1, 6};
  FIELDS(Cube, Component, place, pose, faces)
};

// Draws all children that have a Cube, as a camera above the table sees them.
class DiceView : public Widget {
 public:
  std::string pips = "pips-";  // prefix of the pictures of a face's dots, "pips-1" to "pips-6"
  float side = 58;             // length of a die's side at the centre of the table, in design pixels
  float tilt = 55;             // the camera's angle in degrees: 0 looks along the table, 90 from above
  float distance = 14;         // the camera's distance from the table, in sides of a die
  Colour lit{255, 251, 241};   // colour of faces in full light
  Colour dark{217, 196, 160};  // colour of faces in shadow
  Colour rim{43, 21, 18};      // colour of the edges

  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;

 private:
  struct Camera;
  void DrawShadow(Painter& painter, const Camera& camera, const Cube& cube) const;
  void DrawDie(Painter& painter, const Camera& camera, const Cube& cube) const;
  std::vector<Cube*> cubesBeingDrawn_;  // filled by each Draw, and valid only until it ends
  FIELDS(DiceView, Widget, pips, side, tilt, distance, lit, dark, rim)
};

}  // namespace engine
