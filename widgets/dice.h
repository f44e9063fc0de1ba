// Dice of the games: solid ones that are thrown, and flat ones that show a face.
//   <Cube.Dice3D name="die1"/> below a DiceView, and <Sprite.Dices picture="icon_dice_1"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class DiceState { normal, rolling, stopRolling };  // at rest, moving, come to rest and read

// Stands on a Cube. Either a recording throws it, and SetDiceMaterial has the right numbers end on top; or its owner
// moves it by force, and it tells when it lies and which face is up.
class Dice3D : public Component {
 public:
  int value = 0;                   // read after the last roll; 0 when it lies on no face
  Vec3 localHitNormalized;         // from its middle to where it is hit from above, on its own axes
  float validMargin = 0.45f;       // on each axis
  Vec3 velocity, angularVelocity;  // whoever moves it by force sets them

  // Faces by where they look, on the die's own axes.
  std::vector<Vec3> directions{{0, 1, 0}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
  std::vector<int> sideValues{5, 2, 3, 4, 1, 6};

  void SetDiceMaterial(int dice, int value);  // other dots, so that this one shows where `dice` had been

  void roll() { state_ = DiceState::rolling; }
  bool isFinishedRolling() const { return state_ == DiceState::stopRolling; }
  bool isRolling() const;
  bool isLocalHit();  // a ray from above finds it, and localHitNormalized is new
  void getValue();
  static Vec3 hitVector(int side);  // nothing for a side that is none
  bool isValid(float t, float v) const { return t > v - validMargin && t < v + validMargin; }
  int GetNumber(Vec3 referenceVectorUp, float epsilonDeg) const;  // on the side that looks there, or -1

  void OnCreated() override;
  void OnFrame() override;

 private:
  DiceState state_ = DiceState::normal;
  FIELDS(Dice3D, Component, validMargin, directions, sideValues)
};

class Dices : public Component {  // a flat die, on a sprite
 public:
  void SetDiceUI(int diceSide);
  void RandomDices();  // shows one face after the other for two seconds
  FIELDS(Dices, Component)

 private:
  Routine Roll();
};

class DiceSide : public Component {  // on one face: whether it touches the ground
 public:
  int numberDiceSide = 0;
  bool isGrounded = false;  // whoever moves the die by force says so
  bool OnGround() const { return isGrounded; }
  FIELDS(DiceSide, Component, numberDiceSide)
};

}  // namespace plazio
