// Dice: three-dimensional ones that are thrown, and flat ones that show one face.
//   <Cube.Dice3D name="die1"/> in a DiceView, and <Sprite.Dices picture="icon_dice_1"/>
#pragma once
#include "engine/engine.h"

namespace plazio {

enum class DiceState {
  normal,  // not thrown yet
  rolling,
  stopRolling  // at rest, and its value is known
};

// A die that is thrown. Needs a Cube on the same object. If an animation clip moves the die, the same face is always up
// at the end, so SetDiceMaterial gives this face the right number. If other code simulates the throw, this component
// detects when the die rests and which face is up.
class Dice3D : public Component {
 public:
  int value = 0;              // result of the last simulated throw; 0 if no face is up
  Vec3 localHitNormalized;    // where a ray from above hits the die, in the die's coordinates; set by isLocalHit
  float validMargin = 0.45f;  // tolerance on each axis for isValid
  // Set by the code that moves the die. Only used to find out when the die rests.
  Vec3 reportedVelocity, reportedAngularVelocity;

  // The directions of the faces in the die's coordinates. sideValues has their numbers.
  std::vector<Vec3> directions{{0, 1, 0}, {0, -1, 0}, {-1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
  std::vector<int> sideValues{5, 2, 3, 4, 1, 6};

  // Changes the numbers on the faces. The face that normally has the number `dice` gets `value`. The functions below
  // still return the normal numbers.
  void SetDiceMaterial(int dice, int value);

  // Must be called when the die begins to move. Does not set the velocities.
  void roll() { state_ = DiceState::rolling; }
  bool isFinishedRolling() const { return state_ == DiceState::stopRolling; }
  bool isRolling() const;  // whether the velocities are above a small limit
  bool isLocalHit();       // updates localHitNormalized; returns false if there is no Cube
  void getValue();         // stores the number of the upper face in `value`; call isLocalHit first
  // Direction of the face with this number; zero if there is no such face.
  static Vec3 hitVector(int side);
  // Returns whether `t` differs from `v` by less than validMargin.
  bool isValid(float t, float v) const { return t > v - validMargin && t < v + validMargin; }
  // Returns the number of the face that points in this direction; -1 if all differ by more than epsilonDeg degrees.
  int GetNumber(Vec3 referenceVectorUp, float epsilonDeg) const;

  void OnCreated() override;
  void OnFrame() override;  // stores the result in `value` when the die comes to rest

 private:
  DiceState state_ = DiceState::normal;
  FIELDS(Dice3D, Component, validMargin, directions, sideValues)
};

class Dices : public Component {  // one flat die, not several; needs a Sprite
 public:
  void SetDiceUI(int diceSide);  // shows this number, from 1 to 6
  void RandomDices();            // shows random faces for two seconds; call SetDiceUI only after that
  FIELDS(Dices, Component)

 private:
  Routine Roll();
};

// Stores whether one face of a die touches the ground. The app does not use it yet.
class DiceSide : public Component {
 public:
  int numberDiceSide = 0;
  bool isGrounded = false;  // set by the code that moves the die
  bool OnGround() const { return isGrounded; }
  FIELDS(DiceSide, Component, numberDiceSide)
};

}  // namespace plazio
