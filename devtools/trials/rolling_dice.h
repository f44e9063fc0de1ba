// Throws three simulated dice. Developers can check how they fly, and whether their faces are read correctly.
#pragma once
#include "devtools/trials/dice_body.h"
#include "engine/engine.h"

namespace plazio {

class TestRollingDice : public Component {  // throws three dice at the first press in a scene
 public:
  int numberOfDices = 3;  // number of dice that are read; resetDices sets it to 3
  // False from half a second after the throw until the numbers of all dice have been read.
  bool isRollingEnd = false;

  void resetDices();             // shows all three dice
  void onLeftClickMouseDown();   // throws the dice if `isRollingEnd` is true
  void OnFirstFrame() override;  // the dice lie still until they are thrown
  void OnFrame() override;       // throws the dice at the first press, moves them, and reads the result

 private:
  struct Die {
    Ref<Object> object;  // with its Cube and Dice3D
    DiceBody body;
  };
  void TurnWhileInAir(Die& die);    // turns a die that is high in the air, in addition to its spin
  void ReadResult();                // ends the throw and logs the numbers, once all dice lie still
  Routine Roll(Ref<Object> die);    // begins to read the die half a second after the throw
  std::vector<Ref<Object>> dices_;  // the three dice of the scene
  std::vector<Die> simulatedDice_;  // the same dice, with their movement
  bool isRolling_ = false;          // True from the first press on, so that no later press throws the dice again.
  FIELDS(TestRollingDice, Component, numberOfDices, dices_)
};

}  // namespace plazio
