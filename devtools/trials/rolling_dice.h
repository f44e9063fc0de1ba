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

  void resetDices();            // shows all three dice
  void onLeftClickMouseDown();  // throws the dice if `isRollingEnd` is true
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  struct Die {
    Ref<Object> object;  // with its Cube and Dice3D
    DiceBody body;
  };
  void TurnWhileInAir(Die& die);
  void ReadResult();              // ends the throw and logs the numbers, once all dice lie still
  Routine Roll(Ref<Object> die);  // begins to read the die half a second after the throw
  std::vector<Ref<Object>> dices_;
  std::vector<Die> simulatedDice_;
  bool isRolling_ = false;  // True from the first press on, so that no later press throws the dice again.
  FIELDS(TestRollingDice, Component, numberOfDices, dices_)
};

}  // namespace plazio
